/** Names the bank that a CSV file seems to come from. The name is for display; parsing never asks it. */

import { firstLines, stripBOM } from "../lib/text.ts";

/**
 * Derived from the table, so a bank added there joins the type by itself. A bank with several
 * tests appears in it once.
 */
export type BankKey = (typeof TESTS)[number][0];

interface HeaderTest {
  /**
   * All of these must occur. They are sought as parts of the text, so "debit" is also found in
   * "debits".
   */
  has: string[];
  /** One of these is enough. */
  any?: string[];
  /**
   * None of these may occur. That is how "barclays" leaves a header with a category column to
   * "chase", the next test.
   */
  lacks?: string[];
}

/** Tried in this order, over the first lines in lower case. */
const TESTS = [
  ["apple", { has: ["transaction date", "clearing date"] }],
  ["capitalone360", { has: ["account number", "transaction amount"] }],
  ["capitalone", { has: ["transaction date", "posted date", "card no"] }],
  ["discover", { has: ["trans. date"] }],
  ["barclays", { has: ["transaction date", "post date"], lacks: ["category", "clearing date"] }],
  ["chase", { has: ["transaction date", "post date"] }],
  ["chase", { has: ["details", "posting date", "balance"] }],
  ["huntington", { has: ["origination date"] }],
  ["citi", { has: ["status", "debit", "credit"] }],
  ["amex", { has: ["card member", "account #"] }],
  ["pnc", { has: ["withdrawals", "deposits"] }],
  ["schwab", { has: ["withdrawal", "deposit", "balance"] }],
  ["bofa", { has: [], any: ["running bal", "summary amt"] }],
  ["regions", { has: ["transaction type", "balance", "description"], lacks: ["account number"] }],
  ["navyfederal", { has: ["debit amount", "credit amount"] }],
  ["keybank", { has: ["check number", "debit", "credit"] }],
  ["fifththird", { has: ["check number"], lacks: ["debit", "credit"] }],
  ["truist", { has: [], any: ["check #", "check no"] }],
  ["citibankdda", { has: ["credits", "debits", "balance"] }],
  ["tdbank", { has: ["credit", "debit", "balance"], lacks: ["withdrawal"] }],
  ["usaa", { has: ["original description", "status"] }],
  ["ally", { has: ["time"], lacks: ["clearing date", "transaction date"] }],
  ["usbank", { has: ["memo", "name"], lacks: ["description"] }],
  ["bofa", { has: ["date", "description", "amount"] }],
] as const satisfies [string, HeaderTest][];

const HEADER_LINES = 10;

/**
 * Returns null for empty input, for a file that seems to use another separator than the comma, and
 * if no test fits.
 */
export function detectFormat(text: unknown): BankKey | null {
  const lines = firstLines(stripBOM(text), HEADER_LINES);
  const [first] = lines;
  if (!first) return null;
  const count = (character: string) => first.split(character).length - 1;
  // Only the first line decides, and a tie goes on: "Date;Amount" has one semicolon and no comma,
  // so it ends here.
  if (count(";") > count(",") || count("\t") > count(",")) return null;

  // Joining the lines lets a header below some introductory lines be found. Words from different
  // lines, data included, can therefore satisfy one test together.
  const header = lines.join("\n").toLowerCase();
  const isIn = (part: string) => header.includes(part);
  // The first fit wins, so narrow tests must stay above wide ones: "credits", "debits" and
  // "balance" would also pass the "tdbank" test further down. An empty `has` passes, which leaves
  // the choice to `any`.
  const found = TESTS.find(
    ([, { has, any = [], lacks = [] }]: [string, HeaderTest]) =>
      has.every(isIn) && (any.length === 0 || any.some(isIn)) && !lacks.some(isIn),
  );
  return found?.[0] ?? null;
}
