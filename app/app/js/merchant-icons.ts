/** Resolves a transaction's merchant name and icon, so that every screen shows the same ones. */

import { CATEGORY_TREE } from "./classify/categories.ts";
import { attempt } from "./lib/attempt.ts";
import { remember } from "./lib/remember.ts";
import { MERCHANTS, matchMerchant } from "./merchants.ts";
import { descriptionOf, parsedMerchantOf } from "./row-fields.ts";
import type { Transaction } from "./store.ts";

/** The folder of the merchant, category and bank icons, relative to the entry page. */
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

/** Returns the known merchant that the description matches. */
export const merchantIn = remember((description: string) =>
  attempt(() => matchMerchant(description)),
);

/** Returns the merchant's icon, falling back to the subcategory's and then the category's. */
export function resolveMerchantIconSlug(desc?: string, cat?: string, sub?: string) {
  if (!desc) return undefined;
  return namedMerchantIconSlug(desc) ?? merchantIn(desc)?.icon ?? resolveCategoryIconSlug(cat, sub);
}

/** Returns the icon of the merchant whose exact name the description is. */
export function namedMerchantIconSlug(desc: string): string | undefined {
  // A payment through a service names the payee after a dash, as in "PayPal — Etsy".
  const [, payee = ""] = / — (.*)/s.exec(desc) ?? [];
  return MERCHANT_SLUGS.get(desc) ?? MERCHANT_SLUGS.get(payee);
}

export function resolveCategoryIconSlug(cat = "", sub = ""): string | undefined {
  return SUBCATEGORY_SLUGS.get(sub) ?? CATEGORY_SLUGS.get(cat);
}

/** Returns the merchant stored with the row, or else the known one that its description matches. */
export function resolveMerchantName(
  tx?: Pick<Transaction, "parsed" | "raw" | "desc">,
): string | undefined {
  return tx && (parsedMerchantOf(tx) || merchantIn(descriptionOf(tx))?.name);
}

export function iconUrl(slug?: string): string | undefined {
  return slug ? `${ICON_BASE}/${slug}.svg` : undefined;
}
