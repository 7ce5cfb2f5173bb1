/*
 * Drives the detail fields of two sample rows in a real browser page and checks what reaches the
 * database, the table, the toasts and the focus. Each test starts from freshly stored rows. The
 * tests open a row's details, type, and leave the field by a click or a key, which starts the
 * commit in the background, so most results are polled for. Where the interface is not the point,
 * they call DetailEdit directly.
 */
import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { sampleRow } from "#js/store/sample-rows.ts";
import { failWrites, recordsIn } from "#js/store/test-database.ts";
import { storeNewRows } from "#js/store.ts";
import { click, frames, one, seriousAxeFindings, shownToasts, texts } from "#js/ui/testing.ts";
import { clearAllAccts } from "../actions/accounts.ts";
import { applyFilters } from "../actions/filters.ts";
import { _undoStack } from "../actions/history.ts";
import { state, toggleExpand } from "../testing.ts";
import { DetailEdit, normalizeValue } from "./detail-edit.ts";
import { showStored, storedRows } from "./testing.ts";

/**
 * The purpose has a line break because a single-line input drops it. The field then shows
 * "Twolines", which must not count as an edit.
 */
const PARSED = { merchant: "Cafe", purpose: "Two\nlines", method: "Card" };
const ROWS = [
  sampleRow({ raw: "CAFE", balance: 12.5, parsed: PARSED }),
  sampleRow({ raw: "RENT", account: "Savings" }),
];

beforeEach(async () => {
  await showStored(ROWS);
  // The names are kept in a module variable, so a list read by one test would otherwise be reused
  // by the next.
  DetailEdit._resetMerchantCache();
});

/**
 * Looked up anew on each call, since the details can be closed and drawn again during a test.
 */
const fieldOf = (name: string) => one<HTMLInputElement>(`.detail-row [data-field=${name}]`);
const shownIds = () => state.filtered.map(({ id }) => id).sort();
const press = (keys: string) => userEvent.keyboard(keys);
/**
 * The number of records has to match too, so {} stands for a row that must exist but whose fields
 * are not compared.
 */
const stored = (fields: object[]) =>
  expect.poll(() => recordsIn("transactions")).toMatchObject(fields);

/**
 * Leaves the focus in the field. The text is committed only when a later click or key takes the
 * focus away.
 */
async function retype(name: string, text: string): Promise<void> {
  await userEvent.click(fieldOf(name));
  await userEvent.fill(fieldOf(name), text);
}

test("a balance is a plain decimal number, with commas anywhere, or nothing", () => {
  const read = (text: string) => {
    const result = normalizeValue("balance", text);
    return result.ok ? result.value : result.error;
  };
  expect(["1,234.50", "1,2,3", " -12 ", ""].map(read)).toEqual([1234.5, 123, -12, null]);
  // "0x10" is refused by the pattern, although Number would read it as 16. ",," is not blank, but
  // nothing is left of it without its commas. The 400 nines pass the pattern and become Infinity,
  // which the finite check refuses.
  const refused = ["abc", "12$", "0x10", ",,", "9".repeat(400)].map(read);
  expect(new Set(refused)).toEqual(new Set(["Balance must be a number"]));
});

test("fields are stored one after another, and what was not edited stays as it is", async () => {
  await press("j");
  toggleExpand(1);
  expect(await seriousAxeFindings()).toEqual([]);
  await retype("method", " Phone ");
  await retype("referenceId", "REF");
  // This is committed, as "12.50" differs from the shown "12.5", but it reads as the stored 12.5
  // and so changes nothing.
  await retype("balance", "12.50");
  await retype("purpose", "Lunch");
  // Escape puts the default text back before the blur, so "Lunch" is not committed.
  await press("{Escape}");
  await userEvent.click(fieldOf("purpose"));
  await press("{Enter}{Tab}");
  // Enter has blurred the field, yet Tab goes on to the control after it, because keepPlaceForTab
  // holds the key back from the table.
  expect(document.activeElement?.ariaLabel).toBe("Find like this: Channel");
  const parsed = { ...PARSED, method: " Phone ", referenceId: "REF" };
  await stored([{ parsed, balance: 12.5 }, {}]);
  expect(state.ALL_DATA).toMatchObject([{ parsed }, {}]);
  await retype("balance", "1,234.50");
  await press("{Enter}");
  // The input takes the stored form once the commit is done, as it has lost the focus and still
  // has the text that was committed.
  await expect.poll(() => fieldOf("balance").value).toBe("1234.5");
  await retype("balance", "");
  await press("{Enter}");
  await stored([{ parsed, balance: null }, {}]);
  expect([_undoStack, (await recordsIn("overrides")).length]).toEqual([[], 1]);

  await retype("purpose", "Dinner");
  // Closes the details during the edit and opens them again. The new input has to get the text
  // from onInputBlur, which looks it up once the old one is gone from the page.
  for (let press = 0; press < 2; press += 1) toggleExpand(1);
  await expect.poll(() => fieldOf("purpose").value).toBe("Dinner");
});

test("a field that cannot be stored keeps what was typed, and the row is as before", async () => {
  const toasts = shownToasts();
  toggleExpand(1);
  await retype("balance", "abc");
  await press("{Enter}");
  // From here until repair() is called, writes to the transactions fail.
  const repair = failWrites("transactions");
  await retype("type", "INCOME");
  await press("{Enter}");
  await expect.poll(() => toasts).toHaveLength(2);
  expect(toasts).toEqual(["Balance must be a number", "Update failed: The disk is broken"]);
  repair();
  expect(state.ALL_DATA).toEqual(await storedRows());
  // Only a successful commit may overwrite the typed text. The default goes back to the stored
  // value, so the same text still counts as an edit at the next blur.
  expect([fieldOf("balance").value, fieldOf("type").value]).toEqual(["abc", "INCOME"]);
  // The same text can be tried again.
  await userEvent.click(fieldOf("type"));
  await press("{Enter}");
  await stored([{ type: "INCOME", balance: 12.5 }, {}]);
});

test("a row with a new account stays in sight, and its next statement is not added again", async () => {
  // With Visa alone selected, the row in Savings is filtered out, which makes it visible whether
  // the edited row still passes.
  state.ACCOUNTS = state.ACCOUNTS.map((each) => ({ ...each, selected: each.label === "Visa" }));
  applyFilters();
  await frames();
  toggleExpand(1);
  // The markup in the name has to show up as plain text in the details and in the account list.
  await retype("account", "<i>Shared</i>");
  await press("{Enter}");
  await expect.poll(() => texts(".detail-account")).toEqual(["<i>Shared</i>"]);
  expect(texts("#acctList .acct-name")).toContain("<i>Shared</i>");
  applyFilters();
  expect(shownIds()).toEqual([1]);
  // With no account selected, the rows of all accounts are shown.
  clearAllAccts();
  await DetailEdit.commitField(1, "account", "Mine");
  applyFilters();
  expect(shownIds()).toEqual([1, 2]);
  await DetailEdit.commitField(1, "raw", "Another text");
  // The original rows are still recognised as known, although row 1 now has another account and
  // another bank text.
  expect((await storeNewRows(ROWS)).added).toBe(0);
});

test("a merchant is chosen from the list, or added to it", async () => {
  const toasts = shownToasts();
  toggleExpand(2);
  const trigger = one("#de-merchant-trigger-2");
  await userEvent.click(trigger);
  await expect.poll(() => texts("#quibPicker header")).toEqual(["Merchant"]);
  await press("netflix{Tab}{Enter}");
  expect([trigger.textContent, document.activeElement]).toEqual(["Netflix", trigger]);
  await stored([{}, { parsed: { merchant: "Netflix" } }]);
  await expect.poll(() => texts("#tbody .merchant-cell")[1]).toBe("Netflix");

  await click(".detail-picker-add");
  await press(" <b>Deli</b> ");
  // Both calls start before either is done. The first empties the field before it first waits, so
  // the second finds no name, and there is one toast instead of two.
  await Promise.all([2, 2].map(DetailEdit.confirmAddMerchant));
  await expect.poll(() => toasts).toEqual(['Merchant "<b>Deli</b>" added']);
  expect(trigger.textContent).toBe("<b>Deli</b>");
  await stored([{}, { parsed: { merchant: "<b>Deli</b>" } }]);
  const own = (await recordsIn("merchants")).filter(({ isUserAdded }) => isUserAdded);
  expect(own).toMatchObject([{ name: "<b>Deli</b>", pattern: "<B>DELI</B>" }]);

  // Only the list of merchants cannot be written. The row still gets its merchant, and the name is
  // offered on this page.
  const repair = failWrites("merchants");
  await click(".detail-picker-add");
  await press("Bakery{Enter}");
  await expect.poll(() => toasts).toContain("Merchant not added to the list: The disk is broken");
  repair();
  await stored([{}, { parsed: { merchant: "Bakery" } }]);
  expect(await DetailEdit._getMerchants()).toContain("Bakery");
});
