/*
 * Tests the account list under its toolbar button and in the sidebar, against a real test
 * database. Before each test, three accounts with one payment each are imported and loaded, and
 * the dropdown is opened. The tests then tick, rename, search and merge as a user would, and
 * compare both lists with `state`, the store and the notices.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { deleteDatabase, failWrites } from "#js/store/test-database.ts";
import { addAccount, getAccounts, importTransactions } from "#js/store.ts";
import { all, click, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { loadData } from "../../actions/load.ts";
import { closeAllDropdowns } from "../../kit/dropdown.ts";
import { clearAllNotifications, NOTIFICATIONS } from "../../state/notices.ts";
import { row, showRows, state } from "../../testing.ts";

/**
 * Two names differ only in case, and the third would break out of an attribute if it were not
 * escaped.
 */
const NAMES = ["Card A", "card a", '"><b>'];

// In a narrower window, buttons of the toolbar move into its overflow menu.
await page.viewport(1280, 800);

beforeEach(async () => {
  // The last step presses the button, which would close a dropdown that an earlier test had left
  // open.
  closeAllDropdowns();
  await deleteDatabase();
  await showRows([]);
  await importTransactions(NAMES.map((account, id) => row(id, { account })));
  await loadData();
  clearAllNotifications();
  await click("#acctBtn");
});

const ticks = (list: string) =>
  all<HTMLInputElement>(`${list} [type=checkbox]`).map(({ checked }) => checked);
/**
 * JSON quoting also escapes the quote inside the third name, which would otherwise end the
 * selector's string early.
 */
const accountOf = (label: string) => `#acctList [data-acct-label=${JSON.stringify(label)}]`;

test("each account has its own tick, the same in both lists", async () => {
  expect(texts("#acctList .acct-name")).toEqual(NAMES);
  expect(await seriousAxeFindings()).toEqual([]);
  await click(`${accountOf("card a")} [type=checkbox]`);
  expect([ticks("#acctList"), ticks("#acctSideList")]).toEqual(Array(2).fill([true, false, true]));
  expect(state.filtered.map(({ account }) => account)).toEqual(["Card A", '"><b>']);
  expect(one("#acctPartial").checkVisibility()).toBe(true);
  await click("#acctPanel button", "Select all");
  expect([state.filtered.length, one("#acctPartial").hidden]).toEqual([3, true]);
});

test("a rename in place ends with Escape, and keeps the account's settings with Enter", async () => {
  await addAccount({ name: "Card A", type: "credit", creditLimit: 900 });
  const rename = async (keys: string) => {
    await click(`${accountOf("Card A")} .quib-icon-btn`);
    await userEvent.keyboard(keys);
  };
  // The field opens with its name selected, so typing replaces it. Escape hands back the old name,
  // and the panel around the field stays open.
  await rename("Other{Escape}");
  expect(texts("#acctList .acct-name")).toEqual(NAMES);
  expect(one("#acctPanel").checkVisibility()).toBe(true);

  await rename(" Visa {Enter}");
  await expect.poll(() => texts("#acctList .acct-name")).toEqual(["Visa", ...NAMES.slice(1)]);
  // The blanks are trimmed, and the type and credit limit move along to the new name.
  expect(await getAccounts()).toEqual([{ name: "Visa", type: "credit", creditLimit: 900 }]);
  expect(NOTIFICATIONS).toEqual([]);
});

test("a half-typed name outlasts a reload, and is never stored by it", async () => {
  await importTransactions([row(9, { account: "Visa " })]);
  await loadData();
  await click(`${accountOf("Visa ")} .quib-icon-btn`);
  await userEvent.keyboard("Card A");
  // Redrawing the list would remove the focused field, whose blur would then commit "Card A". The
  // drawing is skipped while the field has the focus.
  await loadData();
  expect(document.activeElement).toHaveProperty("value", "Card A");
  await userEvent.keyboard("{Escape}");
  await loadData();
  // The trailing blank survives, because a name equal to the old one counts as unchanged before it
  // is trimmed.
  expect(texts("#acctList .acct-name")).toEqual([...NAMES, "Visa "]);
});

test("a search for an account ends with the dropdown", async () => {
  await userEvent.keyboard("card");
  // Opening the dropdown has put the focus in the search field. The list follows after a short
  // pause, hence the polling.
  await expect.poll(() => texts("#acctSideList .acct-name")).toEqual(NAMES.slice(0, 2));
  await userEvent.keyboard("{Escape}");
  expect(texts("#acctSideList .acct-name")).toEqual(NAMES);
});

test("the menu merges accounts, and says why it did not", async () => {
  const merge = async (answer: string) => {
    vi.spyOn(window, "prompt").mockReturnValue(answer);
    // A press on the button while the panel is open would close it.
    if (!one("#acctPanel").checkVisibility()) await click("#acctBtn");
    await userEvent.click(one(accountOf("Card A")), { button: "right" });
    await click("[role=menuitem]", "Merge into…");
  };
  const notices = () => NOTIFICATIONS.map(({ title, body }) => `${title}: ${body}`);
  await merge("  ");
  expect(notices()).toEqual(['Merge failed: Account "" not found.']);

  // While writes fail, the merge must report the error and leave all three accounts. The same
  // merge succeeds after `restore`.
  const restore = failWrites("transactions");
  await merge("card a");
  await expect.poll(notices).toHaveLength(2);
  restore();
  expect(notices()[1]).toBe("Merge failed: The disk is broken");
  expect(state.ACCOUNTS).toHaveLength(3);

  await merge(" card a ");
  await expect.poll(notices).toHaveLength(3);
  // Only the one payment of "Card A" moves, so the count is 1.
  expect(notices()[2]).toBe('Accounts merged: "Card A" merged into "card a" (1 transactions)');
  expect(texts("#acctList .acct-name")).toEqual(NAMES.slice(1));
});
