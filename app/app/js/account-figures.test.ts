/*
 * Follows transaction rows through the figures of the Accounts view: statistics per account, then
 * the user's records, then the groups and their header texts. `groupsOf` runs that chain from two
 * values per account, one before the 30-day window and one within it. `NOW` fixes the window,
 * except in the time zone test, which passes its own moments.
 */
import { afterEach, expect, test, vi } from "vitest";
import {
  applyAccountMeta,
  bankSlugFor,
  buildGroups,
  computeAccountStats,
  formatBalance,
  formatGroupHeader,
  typeLabelFor,
  utilization,
} from "./account-figures.ts";
import { inferBankSlug } from "./banks.ts";
import type { Account } from "./store.ts";

/**
 * The window runs from February 18 through March 20, so January rows lie before it.
 */
const NOW = new Date("2026-03-20T12:00:00Z");

afterEach(() => void vi.unstubAllEnvs());

function row(account: string, date: string, amount: number, balance = 0) {
  return { account, date, amount, balance };
}

/** Gives each account one value before the window and another within it. */
function groupsOf(values: Record<string, [before: number, now: number]>, records: Account[] = []) {
  // Without balances the amounts add up: [800, 900] gives 800 in January and 100 in March, hence a
  // delta of 100.
  const rows = Object.entries(values).flatMap(([name, [before, now]]) => [
    row(name, "2026-03-10", now - before),
    row(name, "2026-01-10", before),
  ]);
  return buildGroups(applyAccountMeta(computeAccountStats(rows, NOW), records));
}

test("an account keeps what it held before its first row, and a row needs a date to count", () => {
  // A balance of 1000 after an amount of 100 means that 900 was there before. If undated rows
  // counted, Ghost would appear as a third account and fail the match.
  const rows = [
    row("", "2026-03-12", -5),
    row("Checking", "2026-03-10", -50, 950),
    row("Checking", "2026-01-10", 100, 1000),
    row("Checking", "soon", -7),
    row("Ghost", "", -7),
  ];
  expect(computeAccountStats(rows, NOW)).toMatchObject([
    { name: "Checking", balance: 950, delta: -50, lastDate: "2026-03-10" },
    { name: "Unknown", balance: -5, delta: -5 },
  ]);
});

// In each case the UTC date is March 20. The clocks of Los Angeles change within the window.
test.each([
  ["America/Los_Angeles", "2026-03-19T20:00"],
  ["America/Los_Angeles", "2026-03-20T09:00"],
  ["Pacific/Auckland", "2026-03-21T09:00"],
])("the window runs from the cutoff day through today in UTC (%s, %s)", (zone, localTime) => {
  // The zone must be set before `localTime` is parsed, since a time without an offset is read as
  // local.
  vi.stubEnv("TZ", zone);
  const days = ["2026-03-21", "2026-03-20", "2026-02-19", "2026-02-18", "0226-02-17"];
  // Each row adds its own power of ten, so the digits tell which days count: 11,000 holds the rows
  // through February 18, and 11,110 lacks just the 1 of March 21.
  const rows = days.map((day, index) => row("Checking", day, 10 ** index));
  expect(computeAccountStats(rows, new Date(localTime))).toMatchObject([
    {
      balance: 11_111,
      delta: 111,
      sparkline: [11_000, ...Array(29).fill(11_100), 11_110],
      lastDate: "2026-03-21",
    },
  ]);
});

// Percentages are of the earlier total's size: an overdraft that falls by 500 from 200 shows
// -250.0%. The credit group counts debt alone, so a card overpaid by 50 totals 0 and the brokerage
// account adds nothing.
test.each<[string, Parameters<typeof groupsOf>[0], string, string, string]>([
  ["more cash", { Checking: [800, 900] }, "$900.00", "↗ $100 (12.5%)", "pos"],
  ["an overdraft", { Checking: [200, -300] }, "−$300.00", "↘ $500 (-250.0%)", "neg"],
  ["a new account", { Checking: [0, 1500] }, "$1,500.00", "↗ $1,500", "pos"],
  ["a tiny fall", { Checking: [90_000, 89_999] }, "$89,999.00", "↘ $1 (0.0%)", "neg"],
  ["a transfer", { Checking: [0.3, 0.1], Savings: [0, 0.2] }, "$0.30", "", "flat"],
  ["more debt", { Visa: [-400, -460] }, "$460.00", "↗ $60 (15.0%)", "neg"],
  ["an overpaid card", { Visa: [-400, 50] }, "$0.00", "↘ $400 (-100.0%)", "pos"],
  ["shares beside a card", { Visa: [-9, -9], Brokerage: [500, 900] }, "$9.00", "", "flat"],
])("the group's header shows %s", (_, values, total, delta, deltaKind) => {
  expect(groupsOf(values).map(formatGroupHeader)).toEqual([
    { total, delta, deltaKind, deltaLabel: "1 month change" },
  ]);
});

test("only a balance that runs against its group has a sign, and only debt uses a limit", () => {
  // With a limit of 500, a debt of 150 gives 0.3, while 650 would give 1.3 and is capped at 1.2.
  const balances = [150, 0, -150, -650];
  expect(
    balances.map((value) => [
      formatBalance(value, false),
      formatBalance(value, true),
      utilization(value, 500),
    ]),
  ).toEqual([
    ["$150.00", "+$150.00", 0],
    ["$0.00", "$0.00", 0],
    ["−$150.00", "$150.00", 0.3],
    ["−$650.00", "$650.00", 1.2],
  ]);
});

// A stored type or bank beats what the name suggests, `none` suppresses the bank, and values that
// are not text fall back to the name.
test.each<[string, object, string, string, string | undefined]>([
  ["Chase CHKG", {}, "cash", "Checking", "chase"],
  ["Roth IRA", {}, "credit", "Retirement", undefined],
  ["Sapphire", {}, "credit", "Credit Card", undefined],
  ["Costco Citi Visa", {}, "credit", "Credit Card", "citi"],
  ["Chase Checking", { type: "Brokerage", bankSlug: "none" }, "credit", "Brokerage", undefined],
  ["Chase Card", { type: "HSA", bankSlug: "venmo" }, "cash", "HSA", "venmo"],
  ["Chase Savings", { type: {}, bankSlug: null }, "cash", "Savings", "chase"],
])("%s with the record %j", (name, record, id, caption, slug) => {
  const found = groupsOf({ [name]: [1, 1] }, [{ name, ...record }, { name: "Idle" }]).flatMap(
    (group) =>
      group.rows.map((stats) => [
        group.id,
        typeLabelFor(stats, id === "credit"),
        bankSlugFor(stats),
      ]),
  );
  expect(found).toEqual([[id, caption, slug]]);
});

test("Accounts and the transaction list each match banks in their own order", () => {
  // Amex stands before Chase in one catalogue and after it in the other; the order of words in the
  // name plays no part.
  const name = "Amex paid from Chase";
  const accounts = computeAccountStats([row(name, "2026-03-01", -1)], NOW);
  expect([accounts.map(bankSlugFor), inferBankSlug(name)]).toEqual([["americanexpress"], "chase"]);
});
