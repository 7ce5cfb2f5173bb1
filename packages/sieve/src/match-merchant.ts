/** Tells whom of the known merchants a description means, which is more than to find a name in it. */

import { isBankFee, isFee, withoutHolder } from "./line-patterns.ts";
import { MERCHANTS } from "./merchants.ts";
import { beginsName, ORDINARY_WORDS, withoutMisleadingNames } from "./misleading-names.ts";
import { firstContained, longestFirst, type PatternList } from "./pattern-list.ts";
import { rememberByText } from "./remember.ts";

export interface MerchantMatch {
  name: string;
  cat: string;
  sub: string;
  tags: readonly string[];
  icon?: string;
}

/** A row of a list of merchants, as far as it is read here. */
type Merchant = Omit<MerchantMatch, "tags"> & Partial<Pick<MerchantMatch, "tags">>;

const builtIn = longestFirst(MERCHANTS, ({ p }) => p);
const matchBuiltIn = rememberByText((description) => findMerchant(builtIn, description));

export function matchMerchant(description: string | undefined): MerchantMatch | undefined {
  return description ? matchBuiltIn(description) : undefined;
}

/** Ids run words together, so here a pattern counts anywhere. */
export function matchMerchantId(id: string): MerchantMatch | undefined {
  const text = id.toUpperCase();
  return toMatch(builtIn.patterns.find((pattern) => text.includes(pattern.text))?.row);
}

export function findMerchant(
  merchants: PatternList<Merchant>,
  description: string,
): MerchantMatch | undefined {
  if (isBankFee(description)) return undefined;
  const text = withoutMisleadingNames(withoutHolder(description));
  const isToPerson = PAID_PERSON.test(text);
  const isForFee = isFee(text);
  let carrier: Merchant | undefined;
  const merchant = firstContained(merchants, text, (row, before) => {
    if (CARRIERS.has(row.name)) {
      carrier = row;
      return false;
    }
    // Cash machines are named in the lines of their fees too.
    if (isToPerson || (row.sub === "ATM" && isForFee)) return false;
    return !ORDINARY_WORDS.has(row.name) || beginsName(before);
  });
  return toMatch(merchant ? { ...merchant, ...departmentOf(merchant, text) } : carrier);
}

/** They only carry the money to whom else the line names, if anybody. */
const CARRIERS: ReadonlySet<string> = new Set(["PayPal", "Venmo", "Zelle"]);

/** "ZELLE TO DILLARD ANN" */
const PAID_PERSON = /^(?:CASH APP|ZELLE)\b/i;

/** Large stores have parts that sell something else. */
function departmentOf({ cat }: Merchant, text: string) {
  if (cat !== "Groceries" && cat !== "Shopping") return undefined;
  return DEPARTMENTS.find(({ words }) => words.test(text))?.labels;
}

const DEPARTMENTS = [
  { words: /\b(?:FUEL|GAS)\b/i, labels: { cat: "Transportation", sub: "Fuel" } },
  { words: /\b(?:PHARMACY|RX)\b/i, labels: { cat: "Healthcare", sub: "Pharmacy" } },
  { words: /\b(?:OPTICAL|VISION)\b/i, labels: { cat: "Healthcare", sub: "Vision" } },
];

function toMatch(merchant: Merchant | undefined): MerchantMatch | undefined {
  if (!merchant) return undefined;
  const { name, cat, sub, tags = [], icon } = merchant;
  return { name, cat, sub, tags, ...(icon && { icon }) };
}
