/*
 * Runs the Bills and Subscriptions views in a browser page against a real store. Each test fills
 * an emptied database through `open`, which fixes the clock, mounts the view and waits until
 * loading ends, and then reads the result from the DOM. Both views share one list, so several
 * tests run once for each of them. The expected texts depend on the fixed date.
 */
import { expect, test, vi } from "vitest";
import { restoreBackup } from "#js/import/restore.ts";
import { oddRows } from "#js/odd-rows.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { importTransactions, type TransactionFields } from "#js/store.ts";
import { all, click, expectGone, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import type { ViewModule } from "../view.ts";
import * as bills from "./bills.ts";
import * as subscriptions from "./subscriptions.ts";
import { mountOnStage } from "./testing.ts";

/**
 * `date` comes last, so it overrides a date in `fields`.
 */
function charges(dates: string[], fields: Partial<TransactionFields>) {
  return dates.map((date) => sampleRow({ ...fields, date }));
}

const QUARTER = ["2026-01-17", "2026-02-17", "2026-03-17"];
const NETFLIX = charges(QUARTER, { raw: "NETFLIX.COM", desc: "Netflix", amount: -15.49, cat: "" });
/**
 * The last rent falls in April 2025, the oldest of the twelve months that end in March 2026. Only
 * that charge gets a bar, and the two before it lie outside the strip.
 */
const RENT = charges(["2025-02-01", "2025-03-01", "2025-04-01"], {
  raw: "HILL RENTALS",
  desc: "hill rentals",
  amount: -1500,
  cat: "Housing",
});

async function open(view: ViewModule, rows: readonly object[]) {
  await deleteDatabase();
  // Fresh ids from 1 replace those of the rows, so copies of one row do not share an id.
  await restoreBackup({ transactions: rows.map((row, index) => ({ ...row, id: index + 1 })) });
  // The view reads the clock when it renders, so this must come before the mount. Month 2 is
  // March, which makes March 17 "3d ago".
  vi.setSystemTime(new Date(2026, 2, 20, 12));
  const mounted = mountOnStage(view);
  await expectGone(".view-loading");
  return mounted;
}

const names = () => texts(".cl-row__info-primary");

test("Bills lists each recurring charge with its cost, its months and its last date", async () => {
  await open(bills, [...NETFLIX, ...RENT]);
  // 1500 + 15.49 is 1515.49 a month, which the header shows in whole dollars.
  expect(texts(".cl-group-name, .cl-group-delta, .cl-group-total")).toEqual([
    "Monthly",
    "2 merchants",
    "$1,515/mo",
  ]);
  expect(
    all(".cl-row").map((row) => texts(".cl-row__info > *, .cl-row__trailing > *", row)),
  ).toEqual([
    ["hill rentals", "Housing · Monthly", "$1,500.00/mo", "3× · last Apr 1"],
    ["Netflix", "Monthly", "$15.49/mo", "3× · last 3d ago"],
  ]);
  const heights = all(".bills-bars").map((bars) =>
    all("rect", bars).map((bar) => Number(bar.getAttribute("height"))),
  );
  // 28 is the full height, for the largest month of a row, and 1 is the stub of a month without a
  // charge.
  expect(heights).toEqual([
    [28, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1],
    [1, 1, 1, 1, 1, 1, 1, 1, 1, 28, 28, 28],
  ]);
  // The first row is the rent, whose picture ends up as its initial, possibly some time after the
  // render.
  await expect.poll(() => one(".cl-row__leading").textContent).toBe("H");
  expect(await seriousAxeFindings()).toEqual([]);
});

test("Subscriptions leaves out the rent, and a reload keeps a collapsed group and the focus", async () => {
  const { reload } = await open(subscriptions, [...NETFLIX, ...RENT]);
  expect(names()).toEqual(["Netflix"]);
  await click(".cl-group-chev");
  // The new merchant proves that the reload has rendered again before the focus is checked.
  await importTransactions(charges(QUARTER, { desc: "Club", tags: ["subscription"] }));
  reload?.();
  await expect.poll(names).toEqual(["Netflix", "Club"]);
  expect(document.activeElement?.ariaExpanded).toBe("false");
  expect({ ...localStorage }).toMatchObject({
    "subscriptions.collapsedGroups": '{"monthly":true}',
  });
});

// With an empty store the next step is the import. The rent fills the store but is no
// subscription, so that case leads to the transactions.
test.each([
  [bills, [], "Bills appear here once a merchant", "import"],
  [subscriptions, RENT, "Subscriptions appear here once a tagged merchant", "transactions"],
])("an empty list offers the next step (%#)", async (view, rows, lead, next) => {
  const { navigate } = await open(view, rows);
  expect(texts(".cl-empty p")).toEqual([`${lead} has 3+ recurring charges.`]);
  await click(".cl-empty button");
  expect(navigate).toHaveBeenCalledWith(next);
});

test.each([bills, subscriptions])(
  "odd rows neither empty nor garble the list (%#)",
  async (view) => {
    // Repeating each odd row on three monthly dates gives it the chance to count as recurring and
    // reach the list.
    const repeated = QUARTER.flatMap((date) => oddRows().map((row) => ({ ...row, date })));
    const { host } = await open(view, [...oddRows(), ...repeated, ...NETFLIX]);
    expect(names()).toContain("Netflix");
    expect(host.innerHTML).not.toMatch(/NaN|Infinity|undefined|\[object/);
    expect(all(".injected")).toEqual([]);
  },
);
