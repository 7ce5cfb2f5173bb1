/** The forms in which banks write payments, as far as several stages of the classification read them. */

import { rememberByText } from "./remember.ts";

/** With one blank for each run of them, so that no pattern need look for runs, which can take long. */
export const singleSpaced = rememberByText((text) => text.trim().replace(/\s+/g, " "));

export function firstWord(text: string): string {
  return text.trim().split(/\s/, 1)[0] ?? "";
}

/** The line without the name of the account's holder, which may be a merchant's or a bank's too. */
export function withoutHolder(raw: string): string {
  return raw.replace(/\bINDN:.*?(?=\bCO ID:|$)/i, "");
}

/** Of whatever kind, or its refund. */
export function isFee(raw: string): boolean {
  return /\b(?:CHARGE|FEES?|INTEREST|SURCHARGE|REBATE)\b/i.test(raw);
}

/** A fee that the bank took for a payment to somebody else, whom the line names. */
export function isBankFee(raw: string): boolean {
  return BANK_FEE_PATTERN.test(raw);
}

const BANK_FEE_PATTERN =
  /\b(?:CARD ANNUAL|CASH ADVANCE|FOREIGN TRANSACTION|INSUFFICIENT FUNDS|LATE|OVERDRAFT|RETURNED ITEM) FEE\b/i;

const CHECK_PATTERN = /^Check\s*(?:#\s*)?(\d+)/i;

export function readCheckNumber(raw: string): string | undefined {
  return CHECK_PATTERN.exec(raw)?.[1];
}

const PAYPAL_PATTERN = /PAYPAL DES:INST XFER ID:([^\s,"]+)/;

/** PayPal's id of the one who was paid, as written. */
export function readPaypalId(raw: string): string | undefined {
  return PAYPAL_PATTERN.exec(raw)?.[1];
}

export interface ZellePayment {
  isReceived: boolean;
  name: string;
  memo?: string;
  /** The name with a memo that stands behind it without quotes, which may belong to the name. */
  fullName: string;
}

const ZELLE_PATTERN = /^Zelle payment (to|from) (.+)$/i;
/** "; Conf# abc123", or the bare number of the payment. */
const ZELLE_CONFIRMATION = / ?;? ?Conf# ?[^\s#]+$| (?=[A-Z]*\d)[A-Z\d]{9,}$/i;
const ZELLE_MEMO = /^("?)([^";]*)"?$/;

export function readZelle(raw: string): ZellePayment | undefined {
  const [, direction, rest] = ZELLE_PATTERN.exec(singleSpaced(raw)) ?? [];
  if (!direction || !rest) return undefined;
  const text = rest.replace(ZELLE_CONFIRMATION, "");
  const [start, afterName = ""] = splitAt(text, / for /i);
  const [isMemo, quote, memo = ""] = ZELLE_MEMO.exec(afterName) ?? [];
  const name = isMemo === undefined ? text : start;
  return {
    isReceived: direction.toLowerCase() === "from",
    name: name.replace(/"$/, ""),
    ...(memo.trim() && { memo: memo.trim() }),
    fullName: quote ? name : text,
  };
}

/** The text on either side of the first separator. */
export function splitAt(
  text: string,
  separator: RegExp,
): [before: string, after: string | undefined] {
  const match = separator.exec(text);
  if (!match) return [text, undefined];
  return [text.slice(0, match.index), text.slice(match.index + match[0].length)];
}

export interface VenmoPayment {
  /** The first word after "VENMO *". */
  label: string;
  /** All that follows "VENMO *", up to where the payment's date begins. */
  name: string;
  /** The day of a purchase, as "MM/DD". */
  purchaseDay?: string;
}

const VENMO_PATTERN = /^VENMO ?\* ?(.+)$/i;
const VENMO_DATE = /^(.+?) (\d\d\/\d\d) (?:(PURCHASE)|PMNT (?:SENT|RECEIVED))/i;

export function readVenmo(raw: string): VenmoPayment | undefined {
  const [, text] = VENMO_PATTERN.exec(singleSpaced(raw)) ?? [];
  if (!text) return undefined;
  const [, name = text, day, purchase] = VENMO_DATE.exec(text) ?? [];
  const label = firstWord(text).replace(/"$/, "");
  return { label, name, ...(purchase && { purchaseDay: day }) };
}
