/** Passes over decided rows that know better than the stage that decided. */

import { firstWord } from "./line-patterns.ts";
import type { ClassifiedTransaction, PaypalContact, UserContext } from "./records.ts";

/**
 * The brand becomes both the merchant name and the end of the description, while cat and sub
 * replace those of the row.
 */
interface PaypalBrand {
  brand: string;
  cat: string;
  sub: string;
}

/** By PayPal's id of the merchant. */
const PAYPAL_ID_MAP: ReadonlyMap<string, PaypalBrand> = new Map([
  ["SPOTIFYUSAI", { brand: "Spotify", cat: "Entertainment", sub: "Music" }],
  ["PEACOCKTVLL", { brand: "Peacock TV", cat: "Entertainment", sub: "Streaming" }],
  ["PARAMNTPLUS", { brand: "Paramount+", cat: "Entertainment", sub: "Streaming" }],
  ["EXPRESSVPN", { brand: "ExpressVPN", cat: "Software", sub: "Subscription" }],
  ["KAY", { brand: "Kay Jewelers", cat: "Shopping", sub: "Jewelry" }],
  ["HOME", { brand: "Home Depot", cat: "Shopping", sub: "Home Improvement" }],
  ["GOOGLE", { brand: "Google", cat: "Software", sub: "Subscription" }],
]);

export function lookupPaypalBrand(referenceId = ""): PaypalBrand | undefined {
  // Only the first word is the key, in exact case. A Map has no inherited keys, so an id such as
  // "constructor" gives undefined.
  return PAYPAL_ID_MAP.get(firstWord(referenceId));
}

/** Names a PayPal payment after the brand behind it, unless the user has named it. Changes the row. */
export function applyPaypalBrand(
  tx: ClassifiedTransaction,
  paypalContacts: Readonly<Record<string, PaypalContact>> = {},
): boolean {
  if (tx.parsed?.merchant !== "Paypal") return false;
  const { referenceId = "" } = tx.parsed;
  const known = lookupPaypalBrand(referenceId);
  // Contacts are looked up by the same first word as brands. Checking own properties keeps names
  // inherited by every object from passing for contacts.
  if (!known || Object.hasOwn(paypalContacts, firstWord(referenceId))) return false;
  const { brand, cat, sub } = known;
  // The new values are built in full before any is assigned, so reclassifiedFrom still reads the
  // old category from tx.
  Object.assign(tx, {
    cat,
    sub,
    desc: `PayPal — ${brand}`,
    type: "PAYPAL_MERCHANT",
    confidence: 0.9,
    needsReview: false,
    extractedFields: { ...tx.extractedFields, merchantName: brand },
    audit: {
      ...tx.audit,
      reclassifiedBy: "paypal-id-map",
      reclassifiedFrom: { category: tx.cat, subcategory: tx.sub },
    },
  } satisfies Partial<ClassifiedTransaction>);
  return true;
}

/**
 * A proposal only: the row is not changed, so the caller has to apply the result.
 */
export interface Reclassification {
  reclassifiedBy: string;
  result: { cat: string; sub: string };
}

/** What the user wants payments to a known person to be. */
export function postModelReclassification(
  { extractedFields }: Pick<ClassifiedTransaction, "extractedFields">,
  { knownContacts = [] }: UserContext,
): Reclassification | undefined {
  const name = extractedFields.personName?.toLowerCase();
  // Whole names are compared without regard to case, and a missing name equals none of them. The
  // first match wins, so a later duplicate is not consulted even if the first has no reclassifyTo.
  const contact = knownContacts.find((known) => known.name.toLowerCase() === name);
  if (!contact?.reclassifyTo) return undefined;
  const { category, subcategory } = contact.reclassifyTo;
  return { reclassifiedBy: "p2p_reclassification", result: { cat: category, sub: subcategory } };
}
