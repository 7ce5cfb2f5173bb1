/**
 * The last stage: looks at the rows as a whole and decides whether the file writes purchases as
 * positive amounts, as many card issuers do. Then every sign is turned round.
 */

import { type CsvRow, fingerprintRow } from "./csv-core.ts";
import type { ParserContext } from "./parser-context.ts";
import { countSteps, exactSteps, isZero } from "./running-balance.ts";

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

function judge({ parsedRows, areSignsSettled, isCard, spec }: ParserContext): SignVerdict {
  if (areSignsSettled) {
    return parsedRows.length < 2
      ? { decision: "uncertain", signal: "insufficient-rows" }
      : { decision: "unchanged", signal: "columns" };
  }
  const verdict = analyzeSignConvention(parsedRows);
  if (verdict.decision !== "uncertain") return verdict;
  if (spec.signConventionHint === "inverted") return { decision: "flipped", signal: "caller-hint" };
  const arePurchases = parsedRows.length >= 2 && parsedRows.every(looksLikePurchase);
  return isCard && arePurchases ? { decision: "flipped", signal: "card-columns" } : verdict;
}

function looksLikePurchase({ amount, raw }: CsvRow): boolean {
  return amount >= 0 && !PAYMENT_DESC_RE.test(raw) && !INCOME_DESC_RE.test(raw);
}

/** Words of rows that bring money in on a card's statement. */
export const PAYMENT_DESC_RE =
  /payment|autopay|refund|received|rebate|deposit|thank\s*you|\b(?:credit|ach)\b/i;

/** What only a card's issuer writes; an account pays its bills with "payments", too. */
const CARD_PAYMENT_RE = /thank\s*you|received|autopay/i;

/** Words of rows that bring money in on an account, and stand on no card's statement. */
const INCOME_DESC_RE =
  /payroll|salary|\bwages\b|pension|dividend|interest (paid|earned)|\bdir(ect)? dep|\b(transfer|zelle) from\b/i;

/** Words of rows that cost money everywhere. */
const FEE_DESC_RE = /\b(fees?|interest charged?|service charge|withdrawal)\b/i;
const FEE_BACK_RE = /revers|waive/i;

export function analyzeSignConvention(rows: readonly CsvRow[]): SignVerdict {
  if (rows.length < 2) return { decision: "uncertain", signal: "insufficient-rows" };
  const byBalance = balanceVote(rows);
  if (byBalance) return { decision: byBalance, signal: "balance" };

  const payments = { positive: 0, negative: 0 };
  const others = { positive: 0, negative: 0 };
  let incomes = 0;
  let fees = 0;
  let hasCardPayment = false;
  for (const { amount, raw } of rows) {
    if (isZero(amount)) continue;
    const isPayment = PAYMENT_DESC_RE.test(raw);
    (isPayment ? payments : others)[amount > 0 ? "positive" : "negative"] += 1;
    if (amount > 0 && INCOME_DESC_RE.test(raw)) incomes += 1;
    if (amount < 0 && CARD_PAYMENT_RE.test(raw)) hasCardPayment = true;
    if (!isPayment && FEE_DESC_RE.test(raw) && !FEE_BACK_RE.test(raw)) fees += Math.sign(amount);
  }
  if (incomes * 2 > others.positive) return { decision: "unchanged", signal: "income" };
  if (fees !== 0) return { decision: fees > 0 ? "flipped" : "unchanged", signal: "fees" };

  const paymentSide = Math.sign(payments.positive - payments.negative);
  const otherSide = Math.sign(others.positive - others.negative);
  if (paymentSide > 0 && otherSide < 0) return { decision: "unchanged", signal: "keywords" };
  const arePaid = hasCardPayment || others.positive >= payments.negative;
  if (paymentSide < 0 && otherSide > 0 && arePaid) {
    return { decision: "flipped", signal: "keywords" };
  }
  // Money comes in seldom, whatever words tell of it; a shop's name may hold such a word, too.
  const negative = payments.negative + others.negative;
  const arePurchases =
    others.positive >= 5 * Math.max(1, negative) && others.positive >= 2 * payments.positive;
  if (arePurchases) return { decision: "flipped", signal: "majority-all-positive" };
  return { decision: "uncertain", signal: "no-signal" };
}

/** What the running balance says. The file may run either way, and so may the rows of a day. */
function balanceVote(rows: readonly CsvRow[]): "flipped" | "unchanged" | null {
  if (rows.every((row) => isZero(row.balance))) return null;
  const bothWays = [rows, rows.toReversed()];
  const byDay = bothWays.map((way) => way.toSorted((a, b) => compare(a.date, b.date)));
  const readings = [
    byDay.map((way) => countSteps(way)),
    byDay.map((way) => countSteps(way, "before")),
    bothWays.map((way) => countSteps(way)),
  ];
  const most = Math.max(...readings.flat().map(exactSteps));
  if (most < 3) return null;
  // Payments of one size fit either way, and then say nothing unless both ways agree.
  const best = readings
    .map((ways) => ways.filter((steps) => exactSteps(steps) === most))
    .find((ways) => ways.length > 0);
  if (best?.every(({ agreed, opposed }) => opposed > 2 * agreed)) return "flipped";
  return best?.every(({ agreed, opposed }) => agreed > 2 * opposed) ? "unchanged" : null;
}

function compare(a: string, b: string): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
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
