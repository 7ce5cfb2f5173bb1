/*
 * Drives the row menu, the two find menus and the list of similar payments by mouse and keyboard,
 * over four rows built so that each filter gives a count that can be worked out by hand. The
 * clipboard is replaced by a spy, which shows what was copied and can be made to refuse. Before
 * each test the spy, the filters and the rows are set up anew.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { all, box, click, one, texts } from "#js/ui/testing.ts";
import { NOTIFICATIONS } from "../../state/notices.ts";
import { initSections } from "../../state/sections.ts";
import { row, showRows, state } from "../../testing.ts";

const write = vi.spyOn(navigator.clipboard, "writeText");

beforeEach(async () => {
  localStorage.setItem("quib.section", "transactions");
  write.mockReset().mockResolvedValue();
  state._activeFilters = [];
  // Rows 4, 3 and 2 share a merchant and the size of the amount, but row 2 is money coming in and
  // has no category. Row 1 is slightly larger, at 13.
  const cafe = { desc: "Cafe", raw: "SQ *CAFE", amount: -12.5 };
  await showRows([
    row(4, { ...cafe, date: "2026-03-01" }),
    row(3, { ...cafe, date: "2026-02-01" }),
    row(2, { ...cafe, amount: 12.5, cat: "", sub: "" }),
    row(1, { amount: -13 }),
  ]);
  initSections();
});

const openMenu = (id: number) =>
  userEvent.click(one(`tr[data-id="${id}"] .date-cell`), { button: "right" });
const choose = (label: string) => click(".ws-menu__label", label);

test("the row's menu copies what the row holds", async () => {
  for (const label of ["Copy Amount", "Copy Description", "Copy as JSON"]) {
    await openMenu(4);
    await choose(label);
  }
  // The amount is copied as it is displayed, with a true minus sign and not a hyphen.
  expect(write.mock.calls.slice(0, 2)).toEqual([["−$12.50"], ["Cafe"]]);
  // The type, the balance and the parsed data are copied too when a row has them. Here they are
  // undefined, and JSON leaves such keys out.
  expect(Object.keys(JSON.parse(write.mock.calls[2]?.[0] ?? ""))).toEqual([
    "id",
    "date",
    "amount",
    "desc",
    "raw",
    "account",
    "cat",
    "sub",
    "tags",
  ]);
  // The messages come only after the clipboard has answered, so they are polled for, and sorting
  // makes their order irrelevant.
  await expect
    .poll(() => NOTIFICATIONS.map(({ title }) => title).sort())
    .toEqual(["Copied", "Copied", "Copied!"]);
  // When the clipboard refuses, the menu still closes, but no fourth message claims that something
  // was copied.
  write.mockRejectedValue(new Error("refused"));
  await openMenu(4);
  await choose("Copy Amount");
  expect(one("#txContextMenu").checkVisibility()).toBe(false);
  expect(NOTIFICATIONS.length).toBe(3);
});

test("Change Category… opens the details and the category list for that row alone", async () => {
  // Two other rows are selected beforehand, to show that the menu replaces the selection and does
  // not add to it.
  state.selectedIds = new Set([1, 2]);
  await openMenu(3);
  await choose("Change Category…");
  expect([state.expandedRow, [...state.selectedIds]]).toEqual([3, [3]]);
  await click("#bulkBarCatDropdown button", "Groceries");
  expect(state.ALL_DATA.map(({ cat }) => cat)).toEqual(["Dining", "Groceries", "", "Dining"]);
});

test("the menu stays inside the window, and Escape closes it", async () => {
  const last = one('tr[data-id="1"]');
  // Two pixels from the corner, the menu would reach outside the window unless it were moved.
  const at = { clientX: innerWidth - 2, clientY: innerHeight - 2 };
  last.dispatchEvent(new MouseEvent("contextmenu", { ...at, bubbles: true, cancelable: true }));
  const { right, bottom } = box(one("#txContextMenu"));
  expect([right <= innerWidth, bottom <= innerHeight]).toEqual([true, true]);
  await userEvent.keyboard("{Escape}");
  expect(one("#txContextMenu").checkVisibility()).toBe(false);
});

test("both find menus offer the same filters with the same counts", async () => {
  await userEvent.hover(one('tr[data-id="4"]'));
  await click('tr[data-id="4"] [aria-label="Find like this"]');
  const shown = () => texts(".ws-menu.open .quib-menu-row");
  const offers = shown();
  // The sign does not matter for amounts, so the exact one finds rows 4, 3 and 2. Five percent of
  // 12.50 is 0.625, which reaches up to 13.125 and so takes in row 1 at 13 as well. Row 2 has no
  // category and is missing from that count.
  expect(offers).toEqual([
    "Same merchant3Cafe",
    "Same category3Dining · Coffee",
    "Exact amount3Transactions of exactly +$12.50",
    "Similar amount ±5%4Within 5% of +$12.50",
    "Similar amount ±10%4Within 10% of +$12.50",
  ]);
  await userEvent.keyboard("{Escape}");
  await click('tr[data-id="4"] .date-cell');
  await click(".find-like-btn");
  expect(shown()).toEqual(offers);
  // The same button closes the menu that it opened, and the next click opens it again.
  await click(".find-like-btn");
  expect(shown()).toEqual([]);
  await click(".find-like-btn");
  await choose("Exact amount");
  expect(state.filtered.map(({ id }) => id).sort()).toEqual([2, 3, 4]);
});

test("the list of similar payments leads to each of them", async () => {
  await click('tr[data-id="4"] .date-cell');
  await click(".detail-insights button", "2 transactions like this");
  // These are rows 4 and 3, twice −12.50. Row 2 has the same merchant, but its money goes the
  // other way, and it is not listed.
  expect(one("#similarPopupSummary").textContent).toBe("2 transactions · 1 month · total −$25.00");
  expect(texts("#similarPopupBody button")).toEqual([
    "Mar 1, 26Everyday−$12.50",
    "Feb 1, 26Everyday−$12.50",
  ]);
  // The second entry is the payment of February 1, row 3, whose details must then follow it
  // directly in the table.
  await userEvent.click(all("#similarPopupBody button")[1] as HTMLElement);
  expect(one("#similarPopupOverlay").checkVisibility()).toBe(false);
  expect(one('tr[data-id="3"]').nextElementSibling?.className).toBe("detail-row");
});
