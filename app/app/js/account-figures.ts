/** The figures of the Accounts view: each account's balance and last month, and the two groups. */

import { cashTypeOf } from "./account-kinds.ts";
import { type BalanceStep, walkBalances } from "./balances.ts";
import { ACCOUNTS_BANK_CATALOG, inferBank } from "./banks.ts";
import { addDays, daysBetween, dayText, lastDayEnds } from "./lib/days.ts";
import { formatMoney, numberOf, sumMoney, toCents } from "./lib/money.ts";
import { textOf } from "./lib/records.ts";
import type { Account } from "./store.ts";

export interface AccountStats extends Required<Account> {
  /** Negative for debt, in both groups. */
  balance: number;
  /** The balance at the end of each day, from 30 days ago through today. */
  sparkline: number[];
  /** The balance minus the first value of the sparkline. */
  delta: number;
  lastDate: string;
}

export interface AccountGroup {
  id: "cash" | "credit";
  label: string;
  rows: AccountStats[];
  /** What the cash accounts hold, or what the credit accounts owe. */
  total: number;
  /** The change in the total since the start of the sparklines. */
  delta: number;
}

export interface GroupHeader {
  delta: string;
  deltaLabel: string;
  deltaKind: "pos" | "neg" | "flat";
  total: string;
}

/** The change in a group's total, in the parts that its header shows. */
export interface GroupChange {
  arrow: "↗" | "↘" | "";
  kind: GroupHeader["deltaKind"];
  /** Of the earlier total, with one decimal. Empty if there is none to compare with. */
  percent: string;
}

/** Names the period of the change. */
export const CHANGE_LABEL = "1 month change";

export const CASH_TYPES: readonly string[] = ["Checking", "Savings", "Money Market", "HSA"];

export const TYPE_OPTIONS = [...CASH_TYPES, "Credit Card", "Brokerage", "Retirement", "Other"];

/** The `bankSlug` of an account that shows its initial, whatever bank its name mentions. */
export const NO_BANK = "none";

const WINDOW_DAYS = 30;
const MOST_UTILIZATION = 1.2;

const OTHER_TYPE_WORDS = [
  [/credit|card/, "Credit Card"],
  [/brokerage/, "Brokerage"],
  [/401|ira/, "Retirement"],
] as const;

/**
 * Returns the accounts that have a dated row, those with the most money or debt first. Pass the
 * rows in the store's order. Rows dated after today count in the balance but not in the sparkline.
 */
export function computeAccountStats(
  rows: Parameters<typeof walkBalances>[0],
  now: Date,
): AccountStats[] {
  return accountStatsIn(windowDayEnds(now), walkBalances(rows));
}

/** Does the same for a window of other days, given by their ends. */
export function accountStatsIn(
  dayEnds: readonly Date[],
  steps: readonly BalanceStep[],
): AccountStats[] {
  const histories = new Map<string, { last: BalanceStep; sparkline: number[] }>();
  let day = 0;
  for (const step of steps) {
    for (let end = dayEnds[day]; end && step.date.getTime() > end.getTime(); end = dayEnds[day]) {
      day += 1;
    }
    const history = histories.get(step.account) ?? { last: step, sparkline: dayEnds.map(() => 0) };
    history.last = step;
    history.sparkline.fill(step.value, day);
    histories.set(step.account, history);
  }
  return [...histories.values()]
    .map(({ last, sparkline }) => ({
      name: last.account,
      balance: last.value,
      sparkline,
      delta: toCents(last.value - (sparkline[0] ?? 0)),
      lastDate: dayText(last.date),
      creditLimit: 0,
      type: "",
      bankSlug: "",
    }))
    .sort((a, b) => Math.abs(b.balance) - Math.abs(a.balance));
}

/** Adds the user's settings. A record from a restored backup can hold anything in its fields. */
export function applyAccountMeta(
  accounts: readonly AccountStats[],
  records: readonly Account[],
): AccountStats[] {
  return accounts.map((stats) => {
    const record = records.find(({ name }) => name === stats.name);
    return {
      ...stats,
      creditLimit: Math.max(numberOf(record?.creditLimit), 0),
      type: textOf(record?.type),
      bankSlug: textOf(record?.bankSlug),
    };
  });
}

export function classifyAsCash({ name, type }: AccountStats): boolean {
  return type ? CASH_TYPES.includes(type) : cashTypeOf(name) !== undefined;
}

/** Returns the stored type, or else the one that the name suggests. */
export function typeLabelFor({ name, type }: AccountStats, isCredit: boolean): string {
  return type || inferTypeLabel(name, isCredit);
}

/** Returns the bank whose picture the account shows, if any. */
export function bankSlugFor({ name, bankSlug }: AccountStats): string | undefined {
  if (bankSlug === NO_BANK) return undefined;
  return bankSlug || inferBank(name, ACCOUNTS_BANK_CATALOG)?.slug;
}

/** Returns Cash and Credit Cards, leaving out a group without accounts. */
export function buildGroups(accounts: readonly AccountStats[]): AccountGroup[] {
  const cash = accounts.filter(classifyAsCash);
  const credit = accounts.filter((stats) => !classifyAsCash(stats));
  const groups: AccountGroup[] = [
    { id: "cash", label: "Cash", ...addUp(cash, (value) => value) },
    { id: "credit", label: "Credit Cards", ...addUp(credit, owed) },
  ];
  return groups.filter(({ rows }) => rows.length > 0);
}

export function formatGroupHeader(group: AccountGroup): GroupHeader {
  const { arrow, kind, percent } = changeOf(group);
  const size = formatMoney(group.delta, { sign: "none", form: "whole" });
  return {
    delta: arrow && `${arrow} ${size}${percent && ` (${percent}%)`}`,
    deltaLabel: CHANGE_LABEL,
    deltaKind: kind,
    total: formatMoney(group.total),
  };
}

/** More cash is good news and more debt is bad news, although both show a rising arrow. */
export function changeOf({ id, total, delta }: AccountGroup): GroupChange {
  if (delta === 0) return { arrow: "", kind: "flat", percent: "" };
  const rises = delta > 0;
  const base = Math.abs(toCents(total - delta));
  return {
    arrow: rises ? "↗" : "↘",
    kind: rises === (id === "cash") ? "pos" : "neg",
    percent: base === 0 ? "" : percentText(delta / base),
  };
}

/** A balance shows its sign only if it runs against its group: an overdraft, or a card in credit. */
export function formatBalance(balance: number, isCredit: boolean, language?: string): string {
  const sign = isCredit ? (balance > 0 ? "both" : "none") : "minus";
  return formatMoney(balance, { sign, language });
}

/** Returns the share of the limit that is owed, at most 1.2, or undefined without a limit. */
export function utilization(balance: number, creditLimit: number): number | undefined {
  return creditLimit > 0 ? Math.min(owed(balance) / creditLimit, MOST_UTILIZATION) : undefined;
}

/** The window's first and last day are UTC dates, but the rows are dated in local time. */
function windowDayEnds(now: Date): Date[] {
  const utcDay = (moment: Date) => new Date(`${moment.toISOString().slice(0, 10)}T12:00:00`);
  const [cutoff, today] = [utcDay(addDays(now, -WINDOW_DAYS)), utcDay(now)];
  return lastDayEnds(daysBetween(cutoff, today) + 1, today);
}

function inferTypeLabel(name: string, isCredit: boolean): string {
  const lowered = name.toLowerCase();
  const suggested = cashTypeOf(name) ?? OTHER_TYPE_WORDS.find(([word]) => word.test(lowered))?.[1];
  return suggested ?? (isCredit ? "Credit Card" : "Account");
}

function addUp(rows: AccountStats[], counted: (value: number) => number) {
  const total = sumMoney(rows, ({ balance }) => counted(balance));
  const before = sumMoney(rows, ({ balance, delta }) => counted(balance - delta));
  return { rows, total, delta: toCents(total - before) };
}

/** An account that is worth something, such as a brokerage account, owes nothing. */
function owed(value: number): number {
  return Math.max(-value, 0);
}

function percentText(share: number): string {
  const text = (share * 100).toFixed(1);
  return text === "-0.0" ? "0.0" : text;
}
