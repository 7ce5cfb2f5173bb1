/** The sign of a row's amount, from its own sign, its column or its type. */

import { type FieldResult, unreadable } from "./field-result.ts";

/** The amount carries its sign, its column tells it (debit or credit), or a type cell does. */
export type SignMode = "single" | "split" | "type";

export interface SignInput {
  amount?: number | null;
  debit?: number | null;
  credit?: number | null;
  type?: string | null;
}

const DEBIT_TYPE = /^(debit|sale|purchase|payment|withdrawal|charge)|^(d|dr|db|dbit)$/;
const CREDIT_TYPE = /^(credit|refund|deposit|return|rebate)|^(c|cr|crdt)$/;

export function resolveSignHandler(
  { amount = null, debit = null, credit = null, type = null }: SignInput,
  { mode = "single", signFlip = false }: { mode?: SignMode; signFlip?: boolean } = {},
): FieldResult<number> {
  const asGiven = signFlip && amount !== null ? 0 - amount : amount;
  if (mode === "split") {
    if (debit) return { ok: 0 - Math.abs(debit) };
    if (credit) return { ok: Math.abs(credit) };
    return asGiven === null ? unreadable("no_amount", "split:null") : { ok: asGiven };
  }
  if (mode === "type" && type !== null) {
    if (amount === null || asGiven === null) return unreadable("no_amount", type);
    const side = sideOfType(type);
    return { ok: side === 0 ? asGiven : side * Math.abs(amount) + 0 };
  }
  if (asGiven === null) {
    return unreadable("no_amount", JSON.stringify({ amount, debit, credit, type }));
  }
  return { ok: asGiven };
}

/** -1 for a type that takes money out, 1 for one that brings it in, 0 for any other. */
export function sideOfType(type: string): -1 | 0 | 1 {
  const word = type.trim().toLowerCase();
  if (DEBIT_TYPE.test(word)) return -1;
  return CREDIT_TYPE.test(word) ? 1 : 0;
}

/** Whether the text says nothing but "debit" or "credit". */
export function isSideWord(text: string): boolean {
  return /^(debit|credit|d|c|[dc]r|db|dbit|crdt)$/i.test(text.trim());
}
