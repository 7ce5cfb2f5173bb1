/**
 * Soft matches: charges of a company that came back with the same amount on the same day of the
 * month, and what the user called them.
 */

import type { RawTransaction, SoftMatch } from "./records.ts";

/** A stored transaction, as far as it teaches a soft match. */
export interface LabelledTransaction extends Partial<RawTransaction> {
  amount: number;
  cat?: string;
  sub?: string;
  tags?: readonly string[];
  desc?: string;
  needsReview?: boolean;
}

/** The soft matches of all stored transactions, in the order in which their charges first came. */
export function collectSoftMatches(stored: readonly LabelledTransaction[]): SoftMatch[] {
  const groups = new Map<string, SoftMatch>();
  for (const transaction of stored) {
    const { cat, sub = "", tags = [], desc = "", needsReview } = transaction;
    if (needsReview || !cat || cat === "Shopping") continue;
    const charge = readCharge(transaction);
    if (!charge) continue;
    const key = `${charge.companyId}|${charge.amount}|${charge.dayOfMonth}`;
    const group = groups.get(key) ?? { ...charge, cat, sub, tags, desc, count: 0 };
    group.count += 1;
    groups.set(key, group);
  }
  return [...groups.values()];
}

export function findSoftMatch(
  transaction: RawTransaction,
  softMatches: readonly SoftMatch[],
): SoftMatch | undefined {
  const charge = softMatches.length > 0 ? readCharge(transaction) : undefined;
  return (
    charge &&
    softMatches.find(
      (known) =>
        known.companyId === charge.companyId &&
        known.amount === charge.amount &&
        known.dayOfMonth === charge.dayOfMonth &&
        isRepeated(known),
    )
  );
}

/** Whether any soft match could apply to the row. */
export function canSoftMatch(transaction: RawTransaction): boolean {
  return readCharge(transaction) !== undefined;
}

export function isRepeated({ count }: SoftMatch): boolean {
  return count >= 2;
}

/** Undefined for a row that names no company or has no full date. */
function readCharge({ raw = "", amount, date }: LabelledTransaction) {
  const companyId = extractCompanyId(raw);
  // Stored rows from damaged files can lack it.
  const dayOfMonth = Number.parseInt(date?.split("-")[2] ?? "", 10);
  if (!companyId || Number.isNaN(dayOfMonth)) return undefined;
  return { companyId, amount: Math.abs(amount), dayOfMonth };
}

function extractCompanyId(raw: string): string | undefined {
  return /CO\s+ID:(\S+)/i.exec(raw)?.[1]?.toUpperCase();
}
