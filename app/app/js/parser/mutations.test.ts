/**
 * Damages good statements at random and expects rows or a message the user can read, never anything
 * else. `MUTATIONS=10000 npm test -- app/app/js/parser/mutations.test.ts` tries more of them.
 */

import { expect, test } from "vitest";
import { below, type Random, seeded } from "../lib/random.ts";
import { parseCSV, StatementError } from "./parser.ts";
import { SAMPLE_STATEMENTS } from "./sample-statements.ts";

const COUNT = Number(process.env.MUTATIONS ?? 1000);
const LONGEST_MS = 2000;

test("damaged statements give rows or a message", () => {
  // The fixed seed makes each run draw the same damage, so a reported round can be repeated with
  // the same samples.
  const random = seeded(20261226);
  const texts = SAMPLE_STATEMENTS.map((statement) => statement.text);
  for (let round = 0; round < COUNT; round += 1) {
    let text = pick(random, texts);
    // Counting down to 0 inclusive applies at least one mutation, and up to four when 3 is drawn.
    // Later ones work on text that is already damaged.
    for (let step = below(random, 4); step >= 0; step -= 1) text = mutate(random, text, texts);
    const start = performance.now();
    const fault = faultOf(text);
    // The time is compared after the parse has returned, so this reports a slow parse but does not
    // interrupt one.
    if (fault || performance.now() - start > LONGEST_MS) {
      expect.fail(`mutation ${round}: ${fault ?? "took too long"}\n${text.slice(0, 2000)}`);
    }
  }
});

const ODD_LINES = ["Page 2 of 3", "99/99/2024,BAD,1.00", "Pending;;;", '5" pipe', "Total due,,,"];

test("an odd line changes no other row", () => {
  for (const { layout, text, region } of SAMPLE_STATEMENTS) {
    // Without a header line, an odd one among the first leaves the columns open.
    if (text.includes("<OFX>") || layout.includes("no header line")) continue;
    const rowsOf = (source: string) => parseCSV(source, "", region).transactions;
    const lines = text.split("\n");
    // The odd line goes at the end, so the original lines keep their positions and the rows can be
    // compared as a whole.
    for (const odd of ODD_LINES) {
      const changed = [...lines, odd].join("\n");
      expect(rowsOf(changed), `${layout}: ${odd}`).toEqual(rowsOf(text));
    }
  }
});

/**
 * Returns undefined if the parser kept its contract, which includes refusing the text with a
 * `StatementError`. Another exception is returned as its stack.
 */
function faultOf(text: string): string | undefined {
  try {
    const { transactions, droppedRows } = parseCSV(text, "Account", "en-GB");
    const broken = transactions.find(
      ({ date, amount, balance }) =>
        !isDay(date) ||
        !Number.isFinite(amount) ||
        Object.is(amount, -0) ||
        !Number.isFinite(balance),
    );
    if (broken) return `row ${JSON.stringify(broken)}`;
    return droppedRows.some((row) => row.lineNum < 1) ? "a line without a number" : undefined;
  } catch (failure) {
    return failure instanceof StatementError ? undefined : (failure as Error).stack;
  }
}

function isDay(date: string): boolean {
  const time = Date.parse(`${date}T00:00:00Z`);
  // The round trip catches a day that a lenient parser rolls over: 2026-02-30 read as 2 March
  // comes back as different text. The NaN test must come first, because `toISOString` throws on an
  // invalid time.
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(date);
}

function pick<Item>(random: Random, items: readonly Item[]): Item {
  return items[below(random, items.length)] as Item;
}

const ODD_TEXTS = [
  '"',
  "'",
  ",",
  ";",
  "\t",
  "|",
  "\r",
  "\n",
  "\r\n",
  "\0",
  "\uFEFF",
  "\uFFFD",
  "\u0085",
  "\u00A0",
  "(",
  ")",
  "-",
  "--",
  "$",
  "£",
  "CR",
  "DR",
  "<",
  "</",
  "<STMTTRN>",
  "</STMTTRN>",
  "<![CDATA[",
  "]]>",
  "&amp;",
  "99/99/9999",
  "29/02/2023",
  "0000-00-00",
  "1e999",
  "NaN",
  "Infinity",
  "-0",
  "1.2.3,4,5",
  "constructor",
  "__proto__",
  "Total",
  "Beginning balance",
  "😀",
  "\uD800",
];

/**
 * Makes one random change at `start`. The part it may remove or double is cut short at the end of
 * the text.
 */
function mutate(random: Random, text: string, others: readonly string[]): string {
  const start = below(random, text.length);
  const end = Math.min(text.length, start + below(random, 200));
  const part = text.slice(start, end);
  const [before, after] = [text.slice(0, start), text.slice(end)];
  switch (below(random, 7)) {
    case 0:
      return before + after;
    case 1:
      return before + part + part + after;
    case 2: {
      const other = pick(random, others);
      // The rest of this statement is dropped, and a tail of a sample follows instead, possibly in
      // another layout.
      return before + other.slice(below(random, other.length));
    }
    case 3:
      return text.slice(0, start);
    case 4:
      // This inserts without removing: the text goes on from `start`, not from `end`.
      return before + pick(random, ODD_TEXTS).repeat(1 + below(random, 3)) + text.slice(start);
    case 5:
      // A very long run of one text shows parsing time that grows too fast with the length, which
      // the time limit then reports.
      return before + pick(random, [...ODD_TEXTS, " ", "a", "7"]).repeat(20_000) + after;
    default:
      return before + String.fromCharCode(below(random, 0x2100)) + text.slice(start + 1);
  }
}
