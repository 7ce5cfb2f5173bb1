/** The page's side of `npm run bench`: work to measure, and what to measure it against. */

import { ClassificationEngine, loadClassifier, type RawTransaction } from "@quibra/sieve";
import Papa from "papaparse";
import { parseCSV } from "#js/parser/parser.ts";
import { DB_NAME, getDB } from "#js/store/connection.ts";
import type { ClassificationBench } from "./classification.ts";
import { statementOf } from "./statement.ts";
import { time } from "./time.ts";

const ROWS = 100_000;

/** What the rows of a statement keep in memory, in megabytes. */
function memoryOfRows(rows: number): number {
  const text = statementOf(rows);
  const before = usedMemory();
  const result = parseCSV(text);
  const used = usedMemory() - before;
  if (result.transactions.length !== rows) throw new Error("Rows of the statement are missing.");
  return used / 2 ** 20;
}

/** Chromium tells it, and collects what is left over first, when it is started for the purpose. */
function usedMemory(): number {
  const { gc, performance } = globalThis as unknown as {
    gc(): void;
    performance: { memory: { usedJSHeapSize: number } };
  };
  gc();
  return performance.memory.usedJSHeapSize;
}

Object.assign(globalThis, {
  parseStatement() {
    const text = statementOf(ROWS);
    return time(() => parseCSV(text));
  },
  splitStatement() {
    const text = statementOf(ROWS);
    return time(() => Papa.parse(text));
  },
  memoryOfStatement: () => memoryOfRows(ROWS),
  memoryOfHalfStatement: () => memoryOfRows(ROWS / 2),
  async classify(rows: RawTransaction[], newRows: RawTransaction[]) {
    const classifier = await loadClassifier("/app/app/models/");
    const engine = new ClassificationEngine({ classifier });
    const taken = await time(() => engine.classify(rows));
    const takenByNew = await time(() => engine.classify(newRows));
    return { speed: (1000 * rows.length) / taken, newRow: takenByNew / newRows.length };
  },
  // Loaded late: for some milliseconds after so many modules, the browser opens a database slowly.
  storeRows: async () => (await import("./storing.ts")).storeRows(),
  storeRowsBare: async () => (await import("./storing.ts")).storeRowsBare(),
  importStatement: async () => (await import("./importing.ts")).importStatement(),
  importStatementBare: async () => (await import("./importing.ts")).importStatementBare(),
  longestStall: async () => (await import("./importing.ts")).longestStall(),
  openList: async () => (await import("./browsing.ts")).openList(),
  readAllBare: async () => (await import("./browsing.ts")).readAllBare(),
  searchList: async () => (await import("./browsing.ts")).searchList(),
  filterList: async () => (await import("./listing.ts")).filterList(),
  sortList: async () => (await import("./listing.ts")).sortList(),
  openBreakdown: async () => (await import("./listing.ts")).openBreakdown(),
  /** The longest wait that still feels like none. */
  anInstant: () => 100,
  openDatabase: () => time(getDB),
  /** The browser's own opening of the same database. */
  openDatabaseBare: () =>
    time(
      () =>
        new Promise((resolve, reject) => {
          const request = indexedDB.open(DB_NAME);
          request.onsuccess = resolve;
          request.onerror = reject;
        }),
    ),
} satisfies ClassificationBench & Record<string, unknown>);
