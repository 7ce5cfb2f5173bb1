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

/** A vote is null when its evidence does not decide. */
type Vote = "flipped" | "unchanged" | null;

interface SignCounts {
  positive: number;
  negative: number;
}

/** What the descriptions say, counted over the rows whose amount is not zero. */
interface Tally {
  all: SignCounts;
  /** The rows with a payment word. */
  payments: SignCounts;
  /** The rows without a payment word. */
  others: SignCounts;
  fees: SignCounts;
  /** The number of positive rows with a word of income. */
  incomes: number;
  /** The descriptions of the positive rows that read like purchases. */
  purchases: string[];
  /** A negative row reads like the payment of a card's bill. */
  hasCardPayment: boolean;
}

export function run(ctx: ParserContext): void {
  ctx.phase = "postscan";
  const rows = ctx.parsedRows;
  if (rows.length === 0) return;
  const verdict = judge(ctx);
  ctx.addDiagnostic({ level: "info", code: "sign-convention", ...verdict });
  if (verdict.decision === "flipped") {
    // Subtracting from 0 avoids -0.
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
  const verdict = analyzeSignConvention(parsedRows, isCard);
  return verdict.decision === "uncertain" && spec.signConventionHint === "inverted"
    ? { decision: "flipped", signal: "caller-hint" }
    : verdict;
}

/**
 * Returns the verdict of the first vote that decides, strongest evidence first. `isCard` says that
 * the file has the header of a card statement.
 */
export function analyzeSignConvention(rows: readonly CsvRow[], isCard = false): SignVerdict {
  if (rows.length < 2) return { decision: "uncertain", signal: "insufficient-rows" };
  const byBalance = balanceVote(rows);
  if (byBalance) return { decision: byBalance, signal: "balance" };

  const tally = tallyRows(rows, isCard);
  if (tally.incomes * 2 > tally.others.positive) return { decision: "unchanged", signal: "income" };
  const byKeywords = keywordVote(tally);
  if (byKeywords) return { decision: byKeywords, signal: "keywords" };
  const byFees = feeVote(tally);
  if (byFees) return { decision: byFees, signal: "fees" };
  if (isAllPositive(tally) || hasPurchaseMajority(tally)) {
    return { decision: "flipped", signal: "majority-all-positive" };
  }
  if (isCard && isMostlyPurchases(tally) && tally.payments.positive === 0) {
    return { decision: "flipped", signal: "card-columns" };
  }
  return { decision: "uncertain", signal: "no-signal" };
}

/** Words of rows that bring money in on a card statement. */
export const PAYMENT_DESC_RE =
  /payment|autopay|refund|received|rebate|deposit|thank\s*you|\b(?:credit|ach)\b/i;

/** The payment words that point to a card. A checking account makes "payments" too. */
const CARD_PAYMENT_RE = /thank\s*you|received|autopay/i;

/** Words of rows that bring money into a bank account and do not appear on a card statement. */
const INCOME_DESC_RE =
  /payroll|salary|\bwages\b|\bpension|dividend|interest (paid|earned)|\bdir(ect)? dep|\b(transfer|zelle) from\b/i;

/** Words that rule out a purchase without proving that the money came in. */
const NO_PURCHASE_RE = /transfer|\b(xfer|tfr|income|payouts?)\b|\binterest\b(?!\s+charge)/i;

/** Words of rows that cost money on any account, unless the fee is being given back. */
const FEE_DESC_RE = /\b(fees?|interest charged?|service charge|withdrawal)\b/i;
const FEE_BACK_RE = /revers|waive|reimburs|adjust/i;

function tallyRows(rows: readonly CsvRow[], isCard: boolean): Tally {
  const tally: Tally = {
    all: { positive: 0, negative: 0 },
    payments: { positive: 0, negative: 0 },
    others: { positive: 0, negative: 0 },
    fees: { positive: 0, negative: 0 },
    incomes: 0,
    purchases: [],
    hasCardPayment: false,
  };
  for (const { amount, raw } of rows) {
    if (isZero(amount)) continue;
    // On a bank account, "DirectPay" is a bill going out, so it is a payment word only on a card.
    const text = isCard ? raw.replace(/directpay/i, "autopay") : raw;
    const side = amount > 0 ? "positive" : "negative";
    const isPayment = PAYMENT_DESC_RE.test(text);
    tally.all[side] += 1;
    tally[isPayment ? "payments" : "others"][side] += 1;
    if (!isPayment && FEE_DESC_RE.test(text) && !FEE_BACK_RE.test(text)) tally.fees[side] += 1;
    if (amount < 0) tally.hasCardPayment ||= CARD_PAYMENT_RE.test(text);
    else if (INCOME_DESC_RE.test(text)) tally.incomes += 1;
    else if (!isPayment && !NO_PURCHASE_RE.test(text)) tally.purchases.push(text);
  }
  return tally;
}

/** Decides when the payment rows lean one way and the other rows lean the opposite way. */
function keywordVote({ payments, others, fees, purchases, hasCardPayment }: Tally): Vote {
  if (leaning(payments) > 0 && leaning(others) < 0) return "unchanged";
  // Negative fees and not one purchase are a bank account's, which receives transfers and pays bills.
  if (purchases.length === 0 && leaning(fees) < 0) return null;
  // Several bill payments beside a single receipt are a checking account's, not a card's.
  const couldBeCard = hasCardPayment || others.positive >= payments.negative;
  return leaning(payments) < 0 && leaning(others) > 0 && couldBeCard ? "flipped" : null;
}

/**
 * A fee is money out, so its sign shows the convention. It may also be a fee that was given back
 * in words we do not know, so it never overrules a file whose other rows say the opposite.
 */
function feeVote(tally: Tally): Vote {
  if (leaning(tally.fees) > 0 && isMostlyPurchases(tally)) return "flipped";
  return leaning(tally.fees) < 0 && tally.all.positive < 10 ? "unchanged" : null;
}

function isAllPositive({ all, payments, others }: Tally): boolean {
  return others.positive >= 5 && all.negative === 0 && payments.positive === 0;
}

/**
 * Whether purchases far outnumber all other rows. They must come from several shops, because an
 * account that mostly receives money tends to get it from the same few sources.
 */
function hasPurchaseMajority({ all, purchases }: Tally): boolean {
  const otherPositive = all.positive - purchases.length;
  if (purchases.length < 5 * all.negative || purchases.length < 2 * otherPositive) return false;
  const shops = new Set(purchases.map((text) => text.replace(/[\d\s]/g, "").toLowerCase()));
  return shops.size >= 5;
}

function isMostlyPurchases({ all, purchases }: Tally): boolean {
  return purchases.length * 2 > all.positive + all.negative;
}

function leaning({ positive, negative }: SignCounts): number {
  return positive - negative;
}

/** What the running balance says. The file may run either way, and so may the rows of a day. */
function balanceVote(rows: readonly CsvRow[]): Vote {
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
