/** The whole way of a statement into the store: parsing, sorting, the look for duplicates, writing. */

import { classify, ensureClassifier } from "#js/classify/classify.ts";
import { importText } from "#js/import/import-text.ts";
import { parseCSV } from "#js/parser/parser.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { AN_INSTANT, type Figure, type Yardstick } from "./figure.ts";
import { ROWS, statementOf } from "./statement.ts";
import { storeBare, timeStoring } from "./storing.ts";
import { longestWait } from "./time.ts";

/**
 * The measured import and its yardstick share this account, so both store rows for the same one.
 */
const ACCOUNT = "Chase Sapphire";

export const IMPORTED_BARE: Yardstick = {
  name: "bare IndexedDB calls for the same finished rows and log entries",
  measure: importStatementBare,
};

export const figures: Figure[] = [
  {
    work: "import a statement of 100,000 rows",
    measure: importStatement,
    yardstick: IMPORTED_BARE,
    goal: 1.5,
    rounds: 3,
    store: "scratch",
  },
  {
    work: "import 10,000 rows into 10,000: the longest time without a reaction",
    measure: longestStall,
    yardstick: AN_INSTANT,
    goal: 1,
    rounds: 5,
    store: "scratch",
  },
];

/**
 * The model and the text are ready before `timeStoring` is called, so neither counts.
 * `seedLargeStore` also calls this for the rows it leaves behind and ignores the time.
 */
export async function importStatement(): Promise<number> {
  await loadModel();
  return timeStoring(statementOf(ROWS, await descriptions(ROWS)), importAll);
}

/**
 * Parses and classifies before the clock starts, so that the yardstick covers the storing of
 * finished rows alone.
 */
async function importStatementBare(): Promise<number> {
  await loadModel();
  const { transactions } = parseCSV(statementOf(ROWS, await descriptions(ROWS)), ACCOUNT);
  const finished = transactions.reverse().map((row) => classify(row));
  return timeStoring(finished, storeBare);
}

/** The longest that a timer had to wait while the second of two statements was imported. */
async function longestStall(): Promise<number> {
  const rows = 10_000;
  await loadModel();
  // Leftovers in the scratch store would change how many rows the second import meets.
  await deleteDatabase();
  const texts = await descriptions(2 * rows);
  await importAll(statementOf(rows, texts));
  // Takes its descriptions from the second half of the 20,000, so the two statements do not start
  // from the same texts.
  const second = statementOf(rows, texts.slice(rows));

  return longestWait(async () => {
    const { added } = await importAll(second);
    // An import that dropped many rows as duplicates would have less to do and look smoother than
    // it is. At least 9,900 must be added.
    if (added < 0.99 * rows) throw new Error("Not all rows were stored.");
  });
}

function importAll(text: string) {
  return importText(text, ACCOUNT);
}

/**
 * Call this before starting a clock, or the first import may pay for loading the model.
 */
export async function loadModel(): Promise<void> {
  if (!(await ensureClassifier())) throw new Error("The model did not load.");
}
