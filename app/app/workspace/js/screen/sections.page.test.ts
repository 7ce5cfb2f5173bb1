/*
 * Draws Home, Accounts and Bills in a browser page from small sets of rows, and compares their
 * visible text, tones and icons with sums that can be worked out by hand. The sections are wired
 * once for all tests, because `drawSections` adds listeners that would otherwise fire twice.
 * Before each test the clock is set and the page goes back to the transactions, and `show` then
 * loads rows and opens a section. Page and state are shared by the tests, so what one of them
 * changes can reach the next.
 */
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { dayText } from "#js/lib/days.ts";
import { descending } from "#js/lib/text.ts";
import { oddRows } from "#js/odd-rows.ts";
import { dayOf } from "#js/row-fields.ts";
import { all, click, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { applyFilters } from "../actions/filters.ts";
import { checkSubscriptionAmountChanges } from "../actions/price-changes.ts";
import { _merchantIconSlug } from "../model/row-icons.ts";
import { setMerchantIconLookup } from "../sections/home/home.ts";
import { clearAllNotifications } from "../state/notices.ts";
import { initSections, setSection } from "../state/sections.ts";
import { nextDrawing, row, showRows, state } from "../testing.ts";
import { drawSections } from "./sections.ts";

// The icon lookup is set before `drawSections`, which draws the current section at once and not
// only on the next change.
beforeAll(async () => {
  await showRows([]);
  initSections();
  setMerchantIconLookup(_merchantIconSlug);
  drawSections();
});

beforeEach(() => {
  // Without fake timers this replaces the date alone, so polling and frames go on in real time.
  // The text has no zone and means local time, and the expected "1 hours ago" depends on the hour.
  vi.setSystemTime("2026-03-20T13:00:00");
  onTestFinished(() => void vi.useRealTimers());
  localStorage.clear();
  setSection("transactions");
});

async function show(section: string, rows: Parameters<typeof showRows>[0]): Promise<void> {
  // The rows come first, so that opening the section draws them and not those of the test before.
  await showRows(rows);
  setSection(section);
}

/**
 * The name holds both a shop and a bank: Home is expected to pick the shop's icon and Accounts the
 * bank's.
 */
const CARD = "Costco Capital One Visa";
/**
 * Newest first. Joint Checking has balances, while the other two accounts are worth the sum of
 * their amounts: 900 for the Roth IRA and -500 for the card.
 */
const HOUSEHOLD = [
  row(5, { account: "Roth IRA", date: "2026-03-20", amount: 900, parsed: { merchant: "Ada" } }),
  row(2, { account: "Joint Checking", date: "2026-03-20", amount: -500, balance: -300 }),
  row(4, { account: CARD, date: "2026-03-12", amount: -100 }),
  row(3, { account: CARD, date: "2026-01-10", amount: -400 }),
  row(1, { account: "Joint Checking", date: "2026-01-10", amount: 50, balance: 200 }),
];

const logoOf = (name: string) => {
  // Entries of a section that was left may still be in the document, so hidden ones are passed
  // over.
  const entry = all("li").find(
    (each) => each.checkVisibility() && each.textContent?.includes(name),
  );
  return entry?.querySelector("img")?.getAttribute("src");
};

test("Home shows money with its sign, and a debt as the amount owed", async () => {
  await show("home", HOUSEHOLD);
  // Net worth is -300 + 900 - 500 = 100. A month earlier it was 200 - 400 = -200, hence the rise
  // of 300. March spending is 500 + 100 = 600.
  expect(texts(".hw-hero")).toEqual(["$100↗ $300", "$600this month so far"]);
  expect(texts("[data-testid=hw-net-worth] .hw-value")).toEqual([
    ...["−$300", "−$200", "−$100", "$0", "$100"],
  ]);
  // Cash went from 200 to -300, which is -500 / 200 = -250%. The debt on the card grew from 400 to
  // 500, which is +25%.
  expect(texts(".hw-acct-group")).toEqual([
    "›Cash↘ $500 (-250.0%)1 month change−$300JJoint Checking−$300.00",
    `›Credit Cards↗ $100 (+25.0%)1 month change$500RRoth IRA+$900.00${CARD}$500.00`,
  ]);
  // Cash that falls and debt that rises both count as bad, though their arrows point in opposite
  // directions.
  expect(all(".hw-acct-group-delta").map(({ dataset }) => dataset.kind)).toEqual(["neg", "neg"]);
  expect(texts(".hw-payee > .hw-name")).toEqual([
    "Ada",
    ...[2, 4, 3, 1].map((id) => `Payment ${id}`),
  ]);
  expect(logoOf(CARD)).toContain("/costco.svg");
  expect(await seriousAxeFindings()).toEqual([]);
});

test("another period redraws only the net worth, and the arrow keys read its values", async () => {
  await show("home", HOUSEHOLD);
  const spending = one("[data-testid=hw-spending]");
  await click("[data-testid=hw-net-worth] button", "1w");
  expect(document.activeElement?.textContent).toBe("1w");
  // Compares the element itself and not its text: a redraw of the spending would have put a new
  // one in its place.
  expect(one("[data-testid=hw-spending]")).toBe(spending);
  // A week is drawn as eight days, since both its ends count.
  expect(texts("[data-testid=hw-net-worth] .hw-day")).toHaveLength(8);
  one(".hw-chart").focus();
  await userEvent.keyboard("{ArrowLeft}");
  // One step left of today is Mar 19, when the worth was 200 - 500 = -300. The readout of the
  // spending stays on day 20.
  expect(texts(".hw-readout")).toEqual([
    "Mar 19: −$300.00",
    "Day 20\nThis month $600.00\nLast month $0.00",
  ]);
  await show("transactions", HOUSEHOLD);
  setSection("home");
  expect(one(".hw-head [aria-pressed=true]").textContent).toBe("1w");
});

test("Accounts lists every account, and folds its groups apart from those of Home", async () => {
  await show("accounts", HOUSEHOLD);
  expect(texts(".bs-group-hdr")).toEqual([
    "›Cash↘ $500 (-250.0%)1 month change−$300.00",
    "›Credit Cards↗ $100 (+25.0%)1 month change$500.00",
  ]);
  expect(texts(".bs-row")).toEqual([
    "JJoint CheckingChecking−$300.001 hours ago",
    "RRoth IRARetirement+$900.001 hours ago",
    `${CARD}Credit Card$500.00Mar 12`,
  ]);
  // The tones follow the order of the rows: a balance that fell, savings that grew and a debt that
  // grew.
  expect(all(".bs-row polyline").map(({ dataset }) => dataset.tone)).toEqual([
    "bad",
    "good",
    "bad",
  ]);
  expect(logoOf(CARD)).toContain("/capitalone.svg");

  await click(".bs-group-hdr");
  const folded = () => all("ul.collapsed");
  expect(folded()).toHaveLength(1);
  expect(one(".bs-group-hdr").ariaExpanded).toBe("false");
  await show("home", HOUSEHOLD);
  // Counts over the whole document, so a fold shared with Home would give two.
  expect(folded()).toHaveLength(1);
  setSection("accounts");
  expect(one(".bs-group-body").checkVisibility()).toBe(false);
  expect(await seriousAxeFindings()).toEqual([]);
});

test("a payment on Home leads to its details, unless the table does not show it", async () => {
  await show("home", HOUSEHOLD);
  await click(".hw-payee > .hw-name", "Payment 4");
  await expect.poll(() => all(".detail-row").length).toBe(1);
  expect(state.expandedRow).toBe(4);

  setSection("home");
  // Home still offers payment 4, as it draws all rows and not just the filtered ones.
  state.search = "payment 1";
  applyFilters();
  await nextDrawing();
  await click(".hw-payee > .hw-name", "Payment 4");
  await nextDrawing();
  expect([document.body.dataset.section, state.expandedRow]).toEqual(["transactions", undefined]);
  // The search is shared state that `beforeEach` does not reset.
  state.search = "";
});

test("panels and menus close with the section that they belong to", async () => {
  await showRows([row(1)]);
  const isOpen = () => all(".quib-popover").some((each) => each.checkVisibility());
  // The date button opens a dropdown and the right click a menu. `drawSections` closes them by
  // separate calls, so both are tried.
  for (const [button, selector] of [
    ["left", "#dateBtn"],
    ["right", '#tbody tr[data-id="1"]'],
  ] as const) {
    setSection("transactions");
    await userEvent.click(one(selector), { button });
    expect(isOpen()).toBe(true);
    setSection("home");
    expect(isOpen()).toBe(false);
  }
});

test("the section that is shown follows the rows", async () => {
  await show("accounts", HOUSEHOLD);
  // The section is not opened again here, so the redraw has to come from the change of rows alone.
  await showRows([]);
  expect(one("[data-testid=bs-page]").textContent).toBe(
    "No accounts yetImport a file or connect a bank to see your accounts here.",
  );
  await showRows(HOUSEHOLD);
  expect(all(".bs-row")).toHaveLength(3);
});

test("Bills lists what recurs, and marks a new price once it has been found", async () => {
  const charges = (id: number, desc: string, cat: string, prices: number[]) =>
    prices.map((price, month) => {
      // Months past 11 roll over into the next year: the five charges fall on the 25th from
      // October 2025 to February 2026. The last one plus 31 days gives the expected Mar 28.
      const date = dayText(new Date(2025, 9 + month, 25));
      return row(id + month, { desc, cat, sub: "", amount: -price, date });
    });
  const rows = [
    ...charges(1, "Netflix", "Streaming", [9.99, 9.99, 9.99, 11.99, 11.99]),
    ...charges(11, "Hill Rentals", "Housing", [1000, 1000, 1000, 1000, 1000]),
  ];
  await show(
    "bills",
    rows.sort((a, b) => descending(dayOf(a), dayOf(b))),
  );
  // The total takes 9.99 for Netflix and not the newest 11.99: 9.99 + 1000 = 1009.99, and twelve
  // times that rounds to 12120. The 2 after it begins the next text.
  const summary = "Monthly Total$1009.99Annual Est.$121202 recurring charges";
  await expect.poll(() => one("#billsSummaryStrip").textContent).toBe(summary);
  checkSubscriptionAmountChanges(state.ALL_DATA);
  await expect.poll(() => one("#billsSummaryStrip").textContent).toBe(`${summary}⚠ 1 price change`);
  expect(texts(".bills-group")).toEqual([
    "Subscriptions$9.99/moNetflixprice↑Monthly · Next: Mar 28$9.99",
    "Other Recurring$1000.00/moHill RentalsMonthly · Next: Mar 28$1000.00",
  ]);
  const icons = all(".bills-icon img").map((image) => image.getAttribute("src"));
  // A payee without an icon of its own gets that of its category.
  expect(icons).toEqual(
    ["netflix", "cat-housing"].map((name) => `data/icons/merchants/${name}.svg`),
  );
  clearAllNotifications();
  expect(await seriousAxeFindings()).toEqual([]);
});

test("odd rows blank nothing, and their markup is text", async () => {
  for (const section of ["home", "accounts", "bills"]) {
    await show(section, oddRows());
    // Bills is drawn asynchronously. The other two sections pass at once if they have no such
    // note.
    await expect.poll(() => texts(".section-active .bills-note")).not.toContain("Loading…");
    const text = one(".section-active").textContent;
    expect(text).not.toMatch(/NaN|undefined|Infinity|Invalid/);
    // An empty section would pass the check above, so some text is required as well.
    expect(text?.length).toBeGreaterThan(50);
  }
  expect(all(".injected")).toEqual([]);
});
