/** Reading the text of a large statement. */

import { parseCSV } from "#js/parser/parser.ts";
import type { Figure } from "./figure.ts";
import { ROWS, splitStatement, statementOf } from "./statement.ts";
import { time } from "./time.ts";

export const figures: Figure[] = [
  {
    work: "parse a statement of 100,000 rows",
    measure: parseStatement,
    yardstick: { name: "PapaParse splitting the same text", measure: splitStatement },
    goal: 8,
  },
  {
    work: "memory for the rows of that statement",
    measure: () => memoryOfRows(ROWS),
    yardstick: { name: "the memory for half of them", measure: () => memoryOfRows(ROWS / 2) },
    goal: 2.2,
    unit: "MB",
  },
];

function parseStatement(): Promise<number> {
  const text = statementOf(ROWS);
  return time(() => parseCSV(text));
}

/** Returns the megabytes that the rows of a statement keep in memory. */
function memoryOfRows(rows: number): number {
  const text = statementOf(rows);
  const before = usedMemory();
  const result = parseCSV(text);
  const used = usedMemory() - before;
  if (result.transactions.length !== rows) throw new Error("Rows of the statement are missing.");
  return used / 2 ** 20;
}

/** Collects garbage, then returns the heap's size. The runner starts Chromium with flags for both. */
function usedMemory(): number {
  const { gc, performance } = globalThis as unknown as {
    gc(): void;
    performance: { memory: { usedJSHeapSize: number } };
  };
  gc();
  return performance.memory.usedJSHeapSize;
}
