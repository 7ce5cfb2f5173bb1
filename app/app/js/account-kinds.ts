/** Tells what kind of account a name suggests. */

export type CashType = "Checking" | "Savings" | "Money Market";

export type AccountKind = "cash" | "investments" | "credit";

/** The first of these that occurs anywhere in a name decides its type. */
const CASH_WORDS: readonly [word: string, type: CashType][] = [
  ["checking", "Checking"],
  ["chkg", "Checking"],
  ["saving", "Savings"],
  ["money market", "Money Market"],
];

const INVESTMENT_WORD =
  /\b(529|ira|401k|403b|roth|brokerage|vanguard|fidelity|schwab|robinhood|investment|home|house|property|real estate)\b/;

/** Returns the type of cash account that the name suggests, or undefined if it suggests none. */
export function cashTypeOf(name: string): CashType | undefined {
  const lowered = name.toLowerCase();
  return CASH_WORDS.find(([word]) => lowered.includes(word))?.[1];
}

/** Whatever is not named like cash or like an investment counts as credit. */
export function accountKindOf(name: string): AccountKind {
  if (cashTypeOf(name)) return "cash";
  return INVESTMENT_WORD.test(name.toLowerCase()) ? "investments" : "credit";
}
