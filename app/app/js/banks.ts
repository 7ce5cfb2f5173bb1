/** The banks that have a picture, and how they are recognised in the name of an account. */

export interface Bank {
  /** The name of its picture. */
  slug: string;
  label: string;
  /** Pieces of an account's name, in lower case. */
  patterns: readonly string[];
}

const BANKS = {
  americanexpress: { label: "American Express", patterns: ["amex", "american express"] },
  applecard: { label: "Apple Card", patterns: ["apple card", "applecard"] },
  bankofamerica: { label: "Bank of America", patterns: ["bofa", "bank of america"] },
  capitalone: { label: "Capital One", patterns: ["capital one"] },
  cashapp: { label: "Cash App", patterns: ["cash app", "cashapp"] },
  chase: { label: "Chase", patterns: ["chase"] },
  citi: { label: "Citi", patterns: ["citi"] },
  coinbase: { label: "Coinbase", patterns: ["coinbase"] },
  costco: { label: "Costco", patterns: ["costco"] },
  discover: { label: "Discover", patterns: ["discover"] },
  paypal: { label: "PayPal", patterns: ["paypal"] },
  robinhood: { label: "Robinhood", patterns: ["robinhood"] },
  venmo: { label: "Venmo", patterns: ["venmo"] },
  wellsfargo: { label: "Wells Fargo", patterns: ["wells fargo", "wellsfargo"] },
};

/** The banks in the order in which the transaction list matches them. */
// biome-ignore format: one name per line would hide how the two orders differ
export const BANK_CATALOG = inOrder(
  "applecard", "bankofamerica", "chase", "citi", "americanexpress", "wellsfargo", "discover",
  "capitalone", "costco", "paypal", "venmo", "cashapp", "coinbase", "robinhood",
);

/** The banks in the order in which the Accounts view matches and lists them. */
// biome-ignore format: as above
export const ACCOUNTS_BANK_CATALOG = inOrder(
  "applecard", "americanexpress", "bankofamerica", "cashapp", "chase", "citi", "coinbase",
  "costco", "discover", "paypal", "robinhood", "venmo", "wellsfargo", "capitalone",
);

/** The banks that the workspace's dashboard knows, in the order in which it matches them. */
// biome-ignore format: as above
export const HOME_BANK_CATALOG = inOrder(
  "bankofamerica", "chase", "citi", "americanexpress", "wellsfargo", "discover", "costco",
  "capitalone",
);

/** If a name mentions two banks, the earlier in the catalogue wins: "Costco Citi" is Citi's. */
export function inferBank(accountName: string, catalog: readonly Bank[]): Bank | undefined {
  const name = accountName.toLowerCase();
  return catalog.find(({ patterns }) => patterns.some((piece) => name.includes(piece)));
}

/** Returns the bank that the transaction list shows for an account. */
export function inferBankSlug(accountName: string): string | undefined {
  return inferBank(accountName, BANK_CATALOG)?.slug;
}

function inOrder(...slugs: (keyof typeof BANKS)[]): readonly Bank[] {
  return slugs.map((slug) => ({ slug, ...BANKS[slug] }));
}
