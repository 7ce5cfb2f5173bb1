/**
 * The last stage: looks at the rows as a whole and decides whether the file writes purchases as
 * positive amounts, as many card issuers do. Then every sign is turned round.
 */

import { type CsvRow, fingerprintRow } from "./csv-core.ts";
import type { ParserContext } from "./parser-context.ts";
import {
  type BalanceSteps,
  countSteps,
  exactSteps,
  isZero,
  NEWEST_FIRST,
  OLDEST_FIRST,
} from "./running-balance.ts";

export interface SignVerdict {
  decision: "flipped" | "unchanged" | "uncertain";
  /** The evidence that decided. */
  signal: string;
}

export function run(ctx: ParserContext): void {
  ctx.phase = "postscan";
  const rows = ctx.parsedRows;
  if (rows.length === 0) return;
  const verdict = judge(ctx);
  ctx.addDiagnostic({ level: "info", code: "sign-convention", ...verdict });
  if (verdict.decision === "flipped") {
    // Taken from 0, so that nothing becomes -0.
    for (const row of rows) row.amount = 0 - row.amount;
  }
  ctx._dupes = detectSuspiciousDuplicates(rows);
}

function judge({ parsedRows, areSignsSettled, header, spec }: ParserContext): SignVerdict {
  if (areSignsSettled) {
    return parsedRows.length < 2
      ? { decision: "uncertain", signal: "insufficient-rows" }
      : { decision: "unchanged", signal: "columns" };
  }
  const verdict = analyzeSignConvention(parsedRows);
  if (verdict.decision !== "uncertain") return verdict;
  if (spec.signConventionHint === "inverted") return { decision: "flipped", signal: "caller-hint" };
  const isCard =
    parsedRows.length >= 2 &&
    isCardHeader(header?.fields ?? []) &&
    parsedRows.every(looksLikePurchase);
  return isCard ? { decision: "flipped", signal: "card-columns" } : verdict;
}

/** Only cards have a day of the purchase and one of the posting, and say whose card it was. */
function isCardHeader(fields: readonly string[]): boolean {
  const has = (pattern: RegExp) => fields.some((field) => pattern.test(field));
  return has(/\bcard|purchased by/i) || (has(/^\s*trans.*date/i) && has(/^\s*post.*date/i));
}

function looksLikePurchase({ amount, raw }: CsvRow): boolean {
  return amount >= 0 && !PAYMENT_DESC_RE.test(raw) && !INCOME_DESC_RE.test(raw);
}

/** Words of rows that bring money in on a card's statement. */
export const PAYMENT_DESC_RE =
  /payment|autopay|refund|received|rebate|deposit|thank\s*you|\b(?:credit|ach)\b/i;

/** Words of rows that bring money in on an account, and stand on no card's statement. */
const INCOME_DESC_RE =
  /payroll|salary|\bwages\b|pension|dividend|interest (paid|earned)|\bdir(ect)? dep|\b(transfer|zelle) from\b/i;

export function analyzeSignConvention(rows: readonly CsvRow[]): SignVerdict {
  if (rows.length < 2) return { decision: "uncertain", signal: "insufficient-rows" };
  const byBalance = balanceVote(rows);
  if (byBalance) return { decision: byBalance, signal: "balance" };

  const payments = { positive: 0, negative: 0 };
  const others = { positive: 0, negative: 0 };
  let incomes = 0;
  for (const { amount, raw } of rows) {
    if (isZero(amount)) continue;
    const side = PAYMENT_DESC_RE.test(raw) ? payments : others;
    side[amount > 0 ? "positive" : "negative"] += 1;
    if (amount > 0 && INCOME_DESC_RE.test(raw)) incomes += 1;
  }
  if (incomes * 2 > others.positive) return { decision: "unchanged", signal: "income" };
  const paymentSide = Math.sign(payments.positive - payments.negative);
  const otherSide = Math.sign(others.positive - others.negative);
  if (paymentSide * otherSide < 0) {
    return { decision: paymentSide < 0 ? "flipped" : "unchanged", signal: "keywords" };
  }
  // Money comes in seldom, whatever words tell of it; a shop's name may hold such a word, too.
  const negative = payments.negative + others.negative;
  const arePurchases =
    others.positive >= 5 * Math.max(1, negative) && others.positive >= 2 * payments.positive;
  if (arePurchases) return { decision: "flipped", signal: "majority-all-positive" };
  return { decision: "uncertain", signal: "no-signal" };
}

/** What the running balance says, where every row has one. */
function balanceVote(rows: readonly CsvRow[]): "flipped" | "unchanged" | null {
  if (rows.some((row) => isZero(row.balance))) return null;
  if (rows.every((row) => row.balance === rows[0]?.balance)) return null;
  // Where the day changes, it is certain which row came first. The others may run either way.
  return (
    verdictOf(countSteps(rows, byDay), countSteps(rows, byDay, "before")) ??
    verdictOf(countSteps(rows, OLDEST_FIRST), countSteps(rows, NEWEST_FIRST))
  );
}

function byDay(first: CsvRow, second: CsvRow): number {
  if (first.date === second.date) return 0;
  return first.date < second.date ? 1 : -1;
}

/** Of two ways to read the balances, the one that fits more often counts. */
function verdictOf(one: BalanceSteps, other: BalanceSteps): "flipped" | "unchanged" | null {
  const lead = exactSteps(one) - exactSteps(other);
  if (lead === 0 && one.agreed !== other.agreed) return null;
  const { agreed, opposed } = lead < 0 ? other : one;
  if (agreed + opposed < 3) return null;
  if (opposed > 2 * agreed) return "flipped";
  return agreed > 2 * opposed ? "unchanged" : null;
}

export function detectSuspiciousDuplicates(rows: readonly CsvRow[]): CsvRow[] {
  const seen = new Set<string>();
  return rows.filter((row) => {
    const fingerprint = fingerprintRow(row);
    if (seen.has(fingerprint)) return true;
    seen.add(fingerprint);
    return false;
  });
}
