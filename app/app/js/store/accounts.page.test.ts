/*
 * Runs the account operations on a database that is rebuilt for each test with three rows and two
 * account records. Most checks compare whole stores, so a change to an unrelated row or record
 * fails as well.
 */
import { beforeEach, expect, onTestFinished, test } from "vitest";
import * as store from "../store.ts";
import { sampleRow } from "./sample-rows.ts";
import { deleteDatabase, failWrites, recordsIn } from "./test-database.ts";

const VISA = { name: "Visa", type: "credit", creditLimit: 5000 };
const AMEX = { name: "Amex", bankSlug: "amex" };

let before: Record<string, unknown>[];

beforeEach(async () => {
  await deleteDatabase();
  // Account names are case-sensitive: "visa" is another account, so moving "Visa" moves two of the
  // three rows.
  await store.importTransactions(["Visa", "visa", "Visa"].map((account) => sampleRow({ account })));
  await store.addAccount(VISA);
  await store.addAccount(AMEX);
  before = await recordsIn("transactions");
});

// The last column lists the records left, by name. Renaming to an unused name makes a bare record
// without the old type and limit, while merging makes none.
test.each([
  ["renaming", "Card", [AMEX, { name: "Card" }]],
  ["renaming", "Amex", [AMEX]],
  ["merging", "Card", [AMEX]],
  ["merging", "Amex", [AMEX]],
] as const)("%s to %s moves the rows, and changes nothing else of them", async (how, to, left) => {
  const move = how === "renaming" ? store.renameAccount : store.mergeAccounts;
  expect(await move("Visa", to)).toBe(2);
  expect(await recordsIn("transactions")).toEqual(
    before.map((row) => (row.account === "Visa" ? { ...row, account: to } : row)),
  );
  expect(await store.getAccounts()).toEqual(left);
  expect(await recordsIn("overrides")).toEqual([]);
  expect(await recordsIn("change_log")).toHaveLength(3);
});

test.each(["Visa", ""])("renaming to '%s' does nothing", async (name) => {
  expect(await store.renameAccount("Visa", name)).toBe(0);
  expect(await recordsIn("transactions")).toEqual(before);
  expect(await store.getAccounts()).toEqual([AMEX, VISA]);
});

test("a rename that fails at its last step is undone whole", async () => {
  // The rows are moved before the accounts store is written, so this failure shows whether those
  // moves are rolled back.
  onTestFinished(failWrites("accounts"));
  await expect(store.renameAccount("Visa", "Card")).rejects.toThrow("The disk is broken");
  expect(await recordsIn("transactions")).toEqual(before);
  expect(await store.getAccounts()).toEqual([AMEX, VISA]);
});

test("a patch is laid over the record, or makes one, and never renames", async () => {
  // The limit of 0 must replace 5000 rather than count as absent.
  const patch = { name: "Other", creditLimit: 0 };
  expect(await store.updateAccountMeta("Visa", patch)).toEqual({ ...VISA, creditLimit: 0 });
  await store.updateAccountMeta("Cash", patch);
  expect(await store.updateAccountMeta("", patch)).toBeUndefined();
  expect(await store.getAccounts()).toEqual([
    AMEX,
    { name: "Cash", creditLimit: 0 },
    { ...VISA, creditLimit: 0 },
  ]);
});
