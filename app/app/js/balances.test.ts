/*
 * Pins down how an account's value follows from its rows, above all when a statement's balances
 * are read as debt. The cases run through `summarizeAccounts`, which walks the rows, settles a
 * sign for each account and compares the value at `AS_OF` with the one 30 days earlier.
 */
import { expect, test } from "vitest";
import { summarizeAccounts } from "./balances.ts";

type Entry = [date: string, amount: number, balance?: number, account?: string];

/**
 * Months count from 0, so this is March 31. The comparison is with March 1, whose own rows belong
 * to the earlier value: the first case has 80 by then and 75 at the end, hence -5.
 */
const AS_OF = new Date(2026, 2, 31);

/**
 * A balance left out becomes 0, which the walk takes as none given, so the amount is added
 * instead.
 */
const rowsOf = (entries: Entry[]) =>
  entries.map(([date, amount, balance = 0, account = "Visa"]) => ({
    date,
    amount,
    balance,
    account,
  }));

// biome-ignore format: reads as a table
test.each<[string, Entry[], number, number]>([
  ["no balance is the sum", [["2026-03-02", -5], ["2026-03-01", -20], ["2026-01-01", 100]], 75, -5],
  ["the latest balance counts", [["2026-03-10", -5, 900], ["2026-02-01", -5, 400]], 900, 500],
  ["of one day, the later row", [["2026-03-10", -5, 95], ["2026-03-10", -5, 90]], 90, 90],
  ["rows without one go on from it", [["2026-03-11", -10], ["2026-02-10", -5, 95]], 85, -10],
  ["a true zero is zero", [["2026-02-01", 1, 0.3], ["2026-03-09", -0.1], ["2026-03-10", -0.2]], 0, -0.3],
  ["a card that counts its debt is paid off", [["2026-02-01", -200, 200], ["2026-02-02", -300, 500], ["2026-03-09", 500]], 0, 500],
  ["such a card owes from its first purchase", [["2026-03-02", -200, 200]], -200, -200],
  ["or from the middle of its life", [["2026-02-01", -20, 400], ["2026-03-02", -60, 460]], -460, -60],
  ["with a balance only at each day's end", [["2026-02-01", -20, 400], ["2026-03-02", -50], ["2026-03-02", -10, 460]], -460, -60],
  ["and is in credit when it is overpaid", [["2026-02-01", -20, 20], ["2026-03-02", 50, -30]], 30, 50],
  ["a loan in equal instalments is debt too", [["2026-02-01", 300, 9700], ["2026-03-02", 300, 9400]], -9400, 300],
  ["a first step that is opposed by chance is outvoted", [["2026-02-01", -50, 50], ["2026-03-02", -10, 40]], 40, -10],
  ["equal fares in the wrong order are no debt", [["2026-02-01", -3, 894], ["2026-02-01", -3, 897]], 897, 0],
  ["nor is a refund with the balance before it", [["2026-02-01", -40, 900], ["2026-02-02", 40, 860]], 860, 0],
  ["a second equal deposit is no such payment", [["2026-02-01", 500, 500], ["2026-03-09", 500]], 1000, 500],
  ["the day itself counts, the next not", [["2026-04-01", -9, 7], ["2026-03-31", -5]], -5, -5],
  ["a row without a date counts nowhere", [["soon", -9, 7], ["2026-01-01", -5]], -5, 0],
])("%s", (_, entries, balance, delta30d) => {
  // Debt needs more steps against the amounts than with them. For the overpaid card, -20 raises
  // the balance by 20 and 50 lowers it by 50, two votes to none, so -30 becomes 30. A tie, as in
  // the outvoted case, keeps the statement's sign.
  expect(summarizeAccounts(rowsOf(entries), [], AS_OF)).toMatchObject([{ balance, delta30d }]);
});

test("lists the accounts of rows and of records, the largest first whatever its sign", () => {
  const rows = rowsOf([
    ["2026-01-01", 10, 0, ""],
    ["2026-01-02", -50],
    ["2026-01-03", 0, 0, "Level"],
  ]);
  const records = [
    { name: "Idle", creditLimit: 0 },
    { name: "Visa", type: "Credit Card", creditLimit: 900 },
  ];
  // What an account shows without a record. Idle matches it despite having one, since a limit of 0
  // becomes null.
  const bare = { type: null, bankSlug: null, creditLimit: null, delta30d: 0 };
  expect(summarizeAccounts(rows, records, AS_OF)).toEqual([
    { ...bare, name: "Visa", balance: -50, type: "Credit Card", creditLimit: 900 },
    { ...bare, name: "Unknown", balance: 10 },
    { ...bare, name: "Level", balance: 0 },
    { ...bare, name: "Idle", balance: 0 },
  ]);
});

test("each account has a sign of its own", () => {
  // A purchase of 60 raises Visa's balance and lowers Checking's. Votes pooled over both accounts
  // would tie and leave Visa at 460.
  const rows = rowsOf([
    ["2026-01-01", -20, 400],
    ["2026-01-01", -20, 900, "Checking"],
    ["2026-01-02", -60, 460],
    ["2026-01-02", -60, 840, "Checking"],
  ]);
  expect(summarizeAccounts(rows, [], AS_OF).map(({ balance }) => balance)).toEqual([840, -460]);
});
