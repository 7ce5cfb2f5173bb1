/** The whole way of a statement into the store: parsing, sorting, the look for duplicates, writing. */

import { classify, ensureClassifier } from "#js/classify/classify.ts";
import { parseCSV } from "#js/parser/parser.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { importText } from "../../app/app/next/js/data/import-helper.ts";
import { statementOf } from "./statement.ts";
import { ROWS, storeBare, timeStoring } from "./storing.ts";

/** Given by the bench's own process: lines as banks write them, one in ten of them new. */
declare function descriptions(count: number): Promise<string[]>;

const ACCOUNT = "Chase Sapphire";

export async function importStatement(): Promise<number> {
  await loadModel();
  return timeStoring(statementOf(ROWS, await descriptions(ROWS)), importAll);
}

export async function importStatementBare(): Promise<number> {
  await loadModel();
  const { transactions } = parseCSV(statementOf(ROWS, await descriptions(ROWS)), ACCOUNT);
  const finished = transactions.reverse().map((row) => classify(row));
  return timeStoring(finished, storeBare);
}

/** The longest that a timer had to wait while the second of two statements was imported. */
export async function longestStall(): Promise<number> {
  const rows = 10_000;
  await loadModel();
  await deleteDatabase();
  const texts = await descriptions(2 * rows);
  await importAll(statementOf(rows, texts));
  const second = statementOf(rows, texts.slice(rows));

  let [last, longest] = [performance.now(), 0];
  const look = () => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  };
  const watching = setInterval(look);
  const { added } = await importAll(second);
  look();
  clearInterval(watching);
  if (added < 0.99 * rows) throw new Error("Not all rows were stored.");
  return longest;
}

function importAll(text: string) {
  return importText(text, ACCOUNT);
}

async function loadModel(): Promise<void> {
  if (!(await ensureClassifier())) throw new Error("The model did not load.");
}
