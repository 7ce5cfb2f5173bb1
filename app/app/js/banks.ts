/** The banks that have a picture, and how they are known in the name of an account. */

export interface Bank {
  /** Names its picture. */
  slug: string;
  label: string;
  /** Pieces of an account's name, in lower case. */
  patterns: readonly string[];
}

/** Of two banks in one name the earlier counts: a "Costco Citi Card" is Citi's. */
export const BANK_CATALOG: readonly Bank[] = [
  { slug: "applecard", label: "Apple Card", patterns: ["apple card", "applecard"] },
  { slug: "bankofamerica", label: "Bank of America", patterns: ["bofa", "bank of america"] },
  { slug: "chase", label: "Chase", patterns: ["chase"] },
  { slug: "citi", label: "Citi", patterns: ["citi"] },
  { slug: "americanexpress", label: "American Express", patterns: ["amex", "american express"] },
  { slug: "wellsfargo", label: "Wells Fargo", patterns: ["wells fargo", "wellsfargo"] },
  { slug: "discover", label: "Discover", patterns: ["discover"] },
  { slug: "capitalone", label: "Capital One", patterns: ["capital one"] },
  { slug: "costco", label: "Costco", patterns: ["costco"] },
  { slug: "paypal", label: "PayPal", patterns: ["paypal"] },
  { slug: "venmo", label: "Venmo", patterns: ["venmo"] },
  { slug: "cashapp", label: "Cash App", patterns: ["cash app", "cashapp"] },
  { slug: "coinbase", label: "Coinbase", patterns: ["coinbase"] },
  { slug: "robinhood", label: "Robinhood", patterns: ["robinhood"] },
];

export function inferBankSlug(accountName: string): string | undefined {
  const name = accountName.toLowerCase();
  return BANK_CATALOG.find(({ patterns }) => patterns.some((piece) => name.includes(piece)))?.slug;
}
