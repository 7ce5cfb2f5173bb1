/** Rows that a restored backup can contain, for the tests of everything that reads transactions. */

import { sampleRow } from "./store/sample-rows.ts";
import type { Transaction } from "./store.ts";

/** If a view inserts this as markup, the page gains an element that matches `.injected`. */
export const MARKUP = '<b class="injected">bold</b>';

/** How each row differs from an ordinary payment. A field set to undefined is left out. */
const ODDITIES = {
  "no date": { date: undefined },
  "null date": { date: null },
  "unreadable date": { date: "soon" },
  "impossible month": { date: "2026-13-45" },
  "impossible day": { date: "2026-02-30" },
  "date that is a record": { date: { year: 2026 } },
  "year centuries ago": { date: "0226-03-02" },
  "year centuries ahead": { date: "2926-03-02" },
  "amount as numeric text": { amount: "-12.50" },
  "amount as other text": { amount: "twelve" },
  "NaN amount": { amount: Number.NaN },
  "infinite amount": { amount: Number.NEGATIVE_INFINITY },
  "null amount": { amount: null },
  "no amount": { amount: undefined },
  "balance as other text": { balance: "unknown" },
  "no desc": { desc: undefined },
  "no raw": { raw: undefined },
  "no description at all": { raw: undefined, desc: undefined },
  "descriptions that are numbers": { raw: 7, desc: 8 },
  "descriptions that are no text": { raw: { text: "CAFE" }, desc: ["Cafe"] },
  "descriptions as markup": { raw: MARKUP, desc: MARKUP },
  "null tags": { tags: null },
  "tags that are no list": { tags: "work" },
  "tags that are no text": { tags: ["work", 7, null, {}] },
  "no account or category": { account: undefined, cat: undefined, sub: undefined },
  "names that are null": { account: null, cat: null, sub: null },
  "names that are no text": { account: {}, cat: {}, sub: {} },
  "names of object properties": { account: "constructor", cat: "constructor", sub: "__proto__" },
  "names as markup": { account: MARKUP, cat: MARKUP, sub: MARKUP },
  "null parsed": { parsed: null },
  "parsed that is no record": { parsed: "Cafe" },
  "merchant that is no text": { parsed: { merchant: {} } },
};

export type Oddity = keyof typeof ODDITIES;

const NAMES = Object.keys(ODDITIES) as Oddity[];

/**
 * Returns one odd row, whose id is its position in `oddRows()` counted from 1. Apart from its oddity
 * it is a payment of $4.50 to "Cafe" on 2 March 2026 from the account "Visa", flagged for review.
 */
export function oddRow(oddity: Oddity): Transaction {
  const ordinary = sampleRow({ desc: "Cafe", needsReview: true });
  const fields = { ...ordinary, id: NAMES.indexOf(oddity) + 1, ...ODDITIES[oddity] };
  const present = Object.entries(fields).filter(([, value]) => value !== undefined);
  return Object.fromEntries(present) as unknown as Transaction;
}

/** Returns all odd rows. Store them with `restoreBackup({ transactions: oddRows() })`. */
export function oddRows(): Transaction[] {
  return NAMES.map(oddRow);
}
