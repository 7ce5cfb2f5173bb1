/*
 * Checks the table of merchants as a whole, so that a new row cannot quietly spoil another. Some
 * tests look at the table alone: its patterns must differ, and its icons must agree and be well
 * formed. The others put each pattern into lines like those of a bank and ask the real matcher for
 * it, which fails when a longer pattern or a rule of the matcher takes the line away. Each test
 * gathers the offending entries and compares them with an empty list, so a failure shows which
 * rows to mend.
 */
import { expect, test } from "vitest";
import { matchMerchant } from "./match-merchant.ts";
import { MERCHANTS } from "./merchants.ts";

// The matcher would only ever reach the first of two equal patterns.
test("no two merchants have the same pattern", () => {
  // In capitals, because the matching takes no notice of case: "Gate1Travel" and "GATE1TRAVEL"
  // would be the same.
  const patterns = MERCHANTS.map(({ p }) => p.toUpperCase());
  // Keeps an entry if an equal one stands before it. In A, B, A the last has the index 2 but is
  // first found at 0, so it is reported.
  expect(patterns.filter((pattern, index) => patterns.indexOf(pattern) < index)).toEqual([]);
});

// The map keeps the last icon for each name, and any row of that name with another icon is
// reported. Rows without an icon are left out here, but the test below still compares theirs with
// what the matcher returns.
test("a merchant has one icon, whichever pattern finds it", () => {
  const withIcon = MERCHANTS.filter(({ icon }) => icon !== undefined);
  const icons = new Map(withIcon.map(({ name, icon }) => [name, icon]));
  expect(withIcon.filter(({ name, icon }) => icon !== icons.get(name))).toEqual([]);
});

// NAME is replaced by each pattern in turn. The lines put it first, behind the words that banks
// and wallets set in front, and before places such as "ARENA BLVD", whose words must not cost a
// merchant its match.
test.each([
  "NAME 0412 SAN JOSE CA",
  "AplPay NAME 0412 SAN JOSE CA",
  "ACH NAME 0412",
  "Recurring NAME 0412",
  "POS Withdrawal NAME 0412",
  "CHECKCARD 0105 AplPay NAME 0412",
  "NAME ARENA BLVD SACRAMENTO CA",
  "NAME 3511 ARENA BLVD",
  "NAME STADIUM WAY",
  "NAME #12 W Stadium Way Tacoma WA",
  "NAME 1500 STADIUM",
])("every merchant keeps its name, picture and tags in %j", (line) => {
  // Gathers each row whose line leads to something else. It compares name, icon and tags and not
  // the pattern, so a line may well be matched by another row of the same merchant.
  const lost = MERCHANTS.filter(({ p, name, icon, tags = [] }) => {
    // Trimmed because some patterns end in a blank, like "BP "; the line has its own blank behind
    // NAME.
    const match = matchMerchant(line.replace("NAME", p.trim()));
    // With no match at all the name is undefined, which already differs, so the later parts read a
    // match that exists. Absent tags count as an empty list.
    return match?.name !== name || match.icon !== icon || match.tags.join() !== tags.join();
  });
  // Shows the patterns, which are unique, and not the names, which several rows can share.
  expect(lost.map(({ p }) => p)).toEqual([]);
});

test("patterns hold only what a bank writes, and icons are file names", () => {
  // Asks for at least three characters, of which the first is no blank. "BP " passes only because
  // its blank counts as the third. Small letters are allowed, as in "Alpha Phi".
  const pattern = /^[A-Z0-9&'*+./:-][A-Z0-9&'*+./: -]{2,}$/i;
  expect(MERCHANTS.map(({ p }) => p).filter((p) => !pattern.test(p))).toEqual([]);
  // A row without an icon adds nothing to the list, as an empty list is flattened away.
  const icons = MERCHANTS.flatMap(({ icon }) => icon ?? []);
  // Only small letters and digits, so "1password" passes, while a dot, a blank or a capital is
  // reported.
  expect(icons.filter((icon) => !/^[a-z0-9]+$/.test(icon))).toEqual([]);
});
