/*
 * Drives the accounts view in a browser page over an IndexedDB store, and checks both what is
 * shown and what ends up stored. Each test starts with `openAccounts`, which empties the store,
 * restores rows and account records into it, sets the date and mounts the view. The test then
 * clicks and types as a user would, and reads the result from the page or through `getAccounts`.
 * Failures are staged by replacing methods on the IndexedDB prototypes, so the view's own code
 * runs right up to the database. Since saving and reloading take time, results that depend on them
 * are polled for.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { restoreBackup } from "#js/import/restore.ts";
import { MARKUP, oddRows } from "#js/odd-rows.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { type Account, getAccounts, type TransactionFields } from "#js/store.ts";
import {
  all,
  box,
  click,
  expectGone,
  fail,
  loggedErrors,
  one,
  seriousAxeFindings,
  texts,
} from "#js/ui/testing.ts";
import * as accounts from "./accounts.ts";
import { mountOnStage } from "./testing.ts";

/**
 * The Chase rows state their balance, which ends at 900. The Visa rows state none, so its balance
 * is the sum of the amounts, -400 - 60 = -460.
 */
const ROWS = [
  { account: "Chase Checking", date: "2026-01-10", amount: 100, balance: 800 },
  { account: "Chase Checking", date: "2026-03-14", amount: 100, balance: 900 },
  { account: "Visa", date: "2026-01-10", amount: -400 },
  { account: "Visa", date: "2026-03-05", amount: -60 },
].map(sampleRow);

async function openAccounts(records: Account[] = [], transactions: TransactionFields[] = ROWS) {
  await deleteDatabase();
  await restoreBackup({ transactions, accounts: records });
  // The view reads the clock while it loads, so the date has to be set before it is mounted.
  vi.setSystemTime("2026-03-20T12:00:00");
  const mounted = mountOnStage(accounts);
  await expectGone(".view-loading");
  return mounted;
}

const names = () => texts(".cl-row__info-primary");
const edit = (name: string) => click(".cl-row__info-primary", name);
/**
 * Names a row only if it is marked and the editor comes directly after it, so this checks the mark
 * and the editor's place together.
 */
const editedRows = () => all(".is-editing:has(+ .account-editor)").map((el) => el.dataset.rowId);
const field = (name: string) => one<HTMLInputElement>(`.account-editor [name=${name}]`);
const status = () => one(".account-editor__status").textContent;

async function save(): Promise<void> {
  await click("button", "Save");
  // The form closes only after its writes succeed, so a failed save stops the test here.
  await expectGone(".account-editor");
}

/** Makes every write fail that would store an account's settings. A rename still succeeds. */
function breakSettings() {
  // The real method is kept before the spy replaces it, because the mock passes the other writes
  // on to it.
  const { put } = IDBObjectStore.prototype;
  return vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(function (
    this: IDBObjectStore,
    record,
  ) {
    // `put` needs its object store as `this`, hence the plain function above and the `call` here.
    return "bankSlug" in record ? fail() : put.call(this, record);
  });
}

test("shows money and debt, each with its trend", async () => {
  await openAccounts([{ name: "Visa", creditLimit: 1000 }]);
  // Money went from 800 to 900, and 100 / 800 is 12.5%. Debt went from 400 to 460, and 60 / 400 is
  // 15%.
  expect(texts(".cl-group-delta, .cl-group-total")).toEqual([
    "↗ $100 (12.5%)",
    "$900.00",
    "↗ $60 (15.0%)",
    "$460.00",
  ]);
  expect(texts(".cl-row__trailing > *")).toEqual(["$900.00", "6 days ago", "$460.00", "Mar 5"]);
  const lines = all("polyline").map((line) => [line.dataset.tone, line.getAttribute("points")]);
  // In SVG, y grows downwards, so a line from y 33 to y 3 rises. Both lines rise, but only the
  // growing debt is toned as bad.
  const rising = expect.stringMatching(/^3\.0,33\.0 .* 137\.0,3\.0$/);
  expect(lines).toEqual([
    ["good", rising],
    ["bad", rising],
  ]);
  // The debt of 460 is 46% of the limit of 1000.
  expect(one(".account-utilization").dataset.tip).toBe("46% of $1,000.00 limit");
  expect(one("[data-band=medium]").style.width).toBe("46%");
});

test("in a narrow window, a balance is neither cut off nor covered by its trend", async () => {
  // Tests share the window, so its size is put back even if this one fails.
  onTestFinished(() => page.viewport(1000, 700));
  await page.viewport(390, 700);
  const rows = [sampleRow({ account: "Robinhood", date: "2026-03-10", amount: 37_500 })];
  const { host } = await openAccounts([], rows);
  host.style.width = "390px";
  const [trend, balance, card] = [".quib-sparkline", ".cl-row__trailing", ".cl-group"].map(
    (selector) => box(one(selector)),
  );
  // Were an edge on the right-hand side missing, its fallback of 0 would fail the check rather
  // than let it pass.
  expect(trend?.right).toBeLessThanOrEqual(balance?.left ?? 0);
  expect(balance?.right).toBeLessThan(card?.right ?? 0);
});

test("in Credit Cards, a line's colour says whether the account gained or lost", async () => {
  // Each pair is the balance before and now. The second row holds the difference, so Overpaid gets
  // -400 and then +800 to end at 400. All three accounts gain, including Repaid, which still owes
  // 200.
  const values = { Brokerage: [500, 900], Overpaid: [-400, 400], Repaid: [-300, -200] };
  const rows = Object.entries(values).flatMap(([account, [before = 0, now = 0]]) => [
    { account, date: "2026-01-10", amount: before },
    { account, date: "2026-03-10", amount: now - before },
  ]);
  await openAccounts([], rows.map(sampleRow));
  const tones = all("[data-group-id=credit] polyline").map(({ dataset }) => dataset.tone);
  expect(tones).toEqual(["good", "good", "good"]);
});

test("an empty store leads to Import, and a failed read says why", async () => {
  // The record of "Idle" has no transactions, and a record alone does not put an account in the
  // list.
  const { navigate } = await openAccounts([{ name: "Idle" }], []);
  expect(texts(".cl-empty > p")).toEqual(["Import transactions to see your accounts here."]);
  await click("button", "Import transactions");
  expect(navigate).toHaveBeenCalledWith("import");

  loggedErrors();
  // Both reads now fail. `readAccounts` does without the account records, so the message shown
  // comes from reading the transactions.
  vi.spyOn(IDBDatabase.prototype, "transaction").mockImplementation(fail);
  mountOnStage(accounts);
  await expect.poll(() => texts(".view-error")).toEqual(["Failed on purpose"]);
});

test("odd rows and records garble nothing", async () => {
  // The cast lets in field types that `Account` forbids.
  const record = { name: "Visa", type: 7, bankSlug: {}, creditLimit: "lots" } as unknown as Account;
  const { host } = await openAccounts([record], oddRows());
  // A name like "constructor" would find an inherited property if it were looked up in a plain
  // object.
  expect(names().sort()).toEqual([MARKUP, "Unknown", "Visa", "constructor"]);
  await edit(MARKUP);
  // These are the traces that a bad number, a missing value, a stringified object or a negative
  // zero would leave in the markup.
  expect(host.innerHTML).not.toMatch(/NaN|Infinity|undefined|\[object|−\$0\.00/);
  expect([editedRows(), all(".injected")]).toEqual([[MARKUP], []]);
});

test("one editor opens, moves and closes, and the view is busy meanwhile", async () => {
  const { isBusy, unmount } = await openAccounts();
  await edit("Chase Checking");
  // Chase Checking counts as cash, so its form has no limit field.
  expect([editedRows(), all(".account-limit"), isBusy?.()]).toEqual([["Chase Checking"], [], true]);
  // This button belongs to the Visa row, so the editor moves there and starts in the limit field
  // instead of the name.
  await click("button", "Set credit limit");
  expect([editedRows(), document.activeElement]).toEqual([["Visa"], field("creditLimit")]);
  await edit("Visa");
  expect([editedRows(), isBusy?.()]).toEqual([[], false]);

  await userEvent.dblClick(one(".cl-row"));
  await click("[role=combobox]");
  // Closing the editor aborts its signal, which also destroys the popover of the open picker.
  unmount?.();
  expect(all(".account-editor, [role=listbox]")).toEqual([]);
});

test("the keyboard does it all, and one Escape closes a list together with the editor", async () => {
  await openAccounts();
  const name = one(".cl-row__info-primary", "Visa");
  name.focus();
  await userEvent.keyboard("{Enter}{Tab}{Tab}{ArrowDown}");
  // Contrast is judged by the colours as painted, so the list must be fully opaque before the
  // accessibility check.
  await expect.poll(() => getComputedStyle(one("[role=listbox]")).opacity).toBe("1");
  const [trigger, list] = [box(one("[aria-expanded=true].quib-field")), box(one("[role=listbox]"))];
  expect(list.width).toBeCloseTo(trigger.width, 0);
  expect(await seriousAxeFindings()).toEqual([]);
  await userEvent.keyboard("{Escape}");
  // The editor listens for Escape on the window in the capture phase, ahead of the list, and then
  // returns the focus to the row's name.
  expect([all(".account-editor, [role=listbox]"), document.activeElement]).toEqual([[], name]);

  // End and ArrowUp reach the last type but one. The bank list is opened and left with Tab, which
  // closes it without a pick, so the bank stays empty.
  await userEvent.keyboard(
    "{Enter}{Tab}{Enter}{End}{ArrowUp}{Enter}{Tab}{Enter}{Tab}{Tab}1,500.50",
  );
  // The field drops the comma as it is typed.
  expect(field("creditLimit").value).toBe("1500.50");
  await userEvent.keyboard("{Enter}");
  await expect.poll(() => texts(".cl-row__info-caption")).toEqual(["Checking", "Retirement"]);
  expect(await getAccounts()).toEqual([
    { name: "Visa", type: "Retirement", bankSlug: "", creditLimit: 1500.5 },
  ]);
  expect(document.activeElement?.textContent).toBe("Visa");
});

test("a picker at the bottom of the window makes room for its list", async () => {
  // Numbering from 10 gives every name two digits, so none is the beginning of another.
  const cards = Array.from({ length: 30 }, (_, n) => sampleRow({ account: `Card ${n + 10}` }));
  await openAccounts([], cards);
  await edit("Card 30");
  const trigger = one("[role=combobox]");
  // Scrolls by the distance between the two bottom edges, which puts the picker at the very bottom
  // with no room below it.
  one(".view-cards").scrollTop += box(trigger).bottom - box(one(".view-cards")).bottom;
  trigger.click();
  expect(box(trigger).bottom).toBeLessThan(box(one(".view-cards")).bottom - 150);
});

test("a rename keeps type, bank and limit, even where the limit has no field", async () => {
  // Savings is a cash type, so the form shows no limit, yet the 500 must survive the rename. The
  // bank "gone" is not in the catalog and must be kept too.
  await openAccounts([{ name: "Visa", type: "Savings", bankSlug: "gone", creditLimit: 500 }]);
  await edit("Visa");
  expect(texts("[role=combobox] > .quib-cut")).toEqual(["Savings", "Auto · (no match)"]);
  // The name is selected when the editor opens, so the space replaces it, and trimming leaves
  // nothing.
  await userEvent.keyboard(" {Enter}");
  expect(status()).toBe("Name is required");
  await userEvent.keyboard("Travel ");
  await click("[role=combobox]");
  await click("[role=option]", "Credit Card");
  await save();
  await expect
    .poll(() => texts("[data-group-id=credit] .cl-row__info-primary"))
    .toEqual(["Travel"]);
  expect(await getAccounts()).toEqual([
    { name: "Travel", type: "Credit Card", bankSlug: "gone", creditLimit: 500 },
  ]);
});

// Chase Checking merges into Visa. It has no limit of its own, so none is written and Visa keeps
// 500. The rows of "Unknown" carry no name and cannot move, so its settings, with the limit of 70,
// stay under "Unknown".
test.each([
  ["Chase Checking", ["Visa", "Unknown"]],
  ["Unknown", ["Chase Checking", "Visa", "Unknown"]],
])("renaming %s to the name of a card costs neither its limit", async (name, left) => {
  const records = [
    { name: "Unknown", creditLimit: 70 },
    { name: "Visa", creditLimit: 500 },
  ];
  await openAccounts(records, [...ROWS, sampleRow({ account: "" })]);
  await edit(name);
  await userEvent.keyboard("Visa");
  await save();
  await expect.poll(names).toEqual(left);
  expect(await getAccounts()).toMatchObject(records);
});

test("a save that fails after its rename can be repeated under another name", async () => {
  await openAccounts([{ name: "Visa", creditLimit: 500 }]);
  const [errors, broken] = [loggedErrors(), breakSettings()];
  await edit("Visa");
  await userEvent.keyboard("Travel{Enter}");
  // By now the rename is stored and only the settings are not, so the form goes on from "Travel".
  await expect.poll(status).toBe("Save failed: Failed on purpose");
  expect(errors).toContain("[accounts] save failed");
  broken.mockRestore();
  await userEvent.fill(field("name"), "Trips");
  await save();
  await expect.poll(names).toEqual(["Chase Checking", "Trips"]);
  // The rename dropped the old record, so the limit of 500 comes from the form's own field.
  expect(await getAccounts()).toMatchObject([{ name: "Trips", creditLimit: 500 }]);
});

test("after such a failure, closing the editor shows the new name and spares the next editor", async () => {
  await openAccounts();
  loggedErrors();
  breakSettings();
  await edit("Visa");
  await userEvent.keyboard("Travel{Enter}");
  await expect.poll(status).toMatch("Save failed");
  // Closing the first editor reports its stored rename, which reloads the list while the second
  // editor is open.
  await edit("Chase Checking");
  await expect.poll(names).toEqual(["Chase Checking", "Travel"]);
  // The reload has to put the second editor back below its row and return the focus to its name
  // field.
  expect([editedRows(), document.activeElement]).toEqual([["Chase Checking"], field("name")]);
});

test("a save that outlives the view refreshes the view that followed", async () => {
  const { unmount, refresh } = await openAccounts();
  await edit("Visa");
  // A direct click returns before the save has ended, so the next line still sees the saving
  // state, with Cancel and Save disabled.
  one("[type=submit]").click();
  expect([status(), all(".account-editor :disabled").length]).toEqual(["Saving…", 2]);
  unmount?.();
  // The write goes on after the unmount. Once it ends, the view can no longer reload itself and
  // asks its context to refresh instead.
  await expect.poll(() => refresh).toHaveBeenCalledOnce();
});
