/** The name and the picture that a transaction is shown with, on every screen alike. */

import { CATEGORY_TREE } from "./classify/categories.ts";
import { attempt } from "./lib/attempt.ts";
import { remember } from "./lib/remember.ts";
import { MERCHANTS, matchMerchant } from "./merchants.ts";
import type { Transaction } from "./store.ts";

/** Beside the entry page. It holds the pictures of categories and banks too. */
export const ICON_BASE = "data/icons/merchants";

const MERCHANT_SLUGS = new Map(MERCHANTS.flatMap(({ name, icon }) => (icon ? [[name, icon]] : [])));

const CATEGORY_SLUGS = new Map(
  CATEGORY_TREE.map(({ label }) => [label, `cat-${label.toLowerCase().replace(/[^a-z]/g, "")}`]),
);

const SUBCATEGORY_SLUGS = new Map([
  ["Fuel", "sub-fuel"],
  ["Coffee", "sub-coffee"],
  ["Pharmacy", "sub-pharmacy"],
  ["Gym", "sub-gym"],
  ["Gym/Fitness", "sub-gym"],
  ["Fitness Classes", "sub-gym"],
  ["Streaming", "sub-streaming"],
  ["Mortgage", "sub-mortgage"],
  ["Rent", "sub-rent"],
  ["Peer-to-Peer", "sub-peertopeer"],
  ["PayPal Person", "sub-peertopeer"],
  ["ATM", "atm"],
  ["HOA", "hoa"],
  ["HOA Fees", "hoa"],
  ["Electric", "sub-electric"],
  ["Parking", "sub-parking"],
  ["Rideshare", "sub-rideshare"],
  ["CC Payment", "sub-ccpayment"],
  ["Internal", "internaltransfer"],
  ["Interest", "interest"],
  ["Payroll", "sub-payroll"],
]);

const merchantIn = remember((description: string) => attempt(() => matchMerchant(description)));

/** The merchant's own picture, else that of the subcategory or category. */
export function resolveMerchantIconSlug(desc?: string, cat?: string, sub?: string) {
  if (!desc) return undefined;
  // As in "PayPal — Etsy".
  const [, payee = ""] = / — (.*)/s.exec(desc) ?? [];
  return (
    MERCHANT_SLUGS.get(desc) ??
    MERCHANT_SLUGS.get(payee) ??
    merchantIn(desc)?.icon ??
    resolveCategoryIconSlug(cat, sub)
  );
}

export function resolveCategoryIconSlug(cat = "", sub = ""): string | undefined {
  return SUBCATEGORY_SLUGS.get(sub) ?? CATEGORY_SLUGS.get(cat);
}

export function resolveMerchantName(
  tx?: Pick<Transaction, "parsed" | "raw" | "desc">,
): string | undefined {
  return tx && (tx.parsed?.merchant || merchantIn(descriptionOf(tx))?.name);
}

/** As the bank wrote it, where that is known. */
export function descriptionOf({ raw, desc }: Pick<Transaction, "raw" | "desc">): string {
  return String(raw || desc || "");
}

export function iconUrl(slug?: string): string | undefined {
  return slug ? `${ICON_BASE}/${slug}.svg` : undefined;
}
