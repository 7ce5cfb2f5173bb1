/** Sorting the rows of a large statement into categories. */

import { ClassificationEngine, loadClassifier, type RawTransaction } from "@quibra/sieve";
import type { Figure } from "./figure.ts";
import { ROWS, splitStatement } from "./statement.ts";
import { time } from "./time.ts";

/**
 * Enough rows for a steady time, which classifyNewRow divides by this count again.
 */
const NEW_ROWS = 5_000;

/**
 * The first figure compares whole statements in milliseconds, the second single rows in
 * microseconds. The second has no goal, so it is printed but cannot fail the run by being slow.
 */
export const figures: Figure[] = [
  {
    work: "classify 100,000 rows",
    measure: classifyStatement,
    yardstick: { name: "PapaParse splitting a statement of as many rows", measure: splitStatement },
    goal: 25,
  },
  {
    work: "classify one more row whose description is new",
    measure: classifyNewRow,
    yardstick: {
      name: "PapaParse splitting one row",
      // Milliseconds for all rows become microseconds for one: 200 ms over 100,000 rows gives 2
      // µs.
      measure: async () => (1000 * (await splitStatement())) / ROWS,
    },
    unit: "µs",
    rounds: 3,
  },
];

/**
 * The descriptions come from the Node process and the model has to load, so both are awaited
 * before the clock starts.
 */
async function classifyStatement(): Promise<number> {
  const rows = (await descriptions(ROWS)).map(rowOf);
  const engine = await createEngine();
  return time(() => engine.classify(rows));
}

async function classifyNewRow(): Promise<number> {
  const newRows = (await newDescriptions(NEW_ROWS)).map(rowOf);
  const engine = await createEngine();
  // The engine first classifies the whole statement off the clock, so the new rows are timed on an
  // engine that has already worked through 100,000 others.
  await engine.classify((await descriptions(ROWS)).map(rowOf));
  return (1000 * (await time(() => engine.classify(newRows)))) / NEW_ROWS;
}

/**
 * Every measurement gets its own engine, so no round starts with what an earlier one has
 * classified.
 */
async function createEngine(): Promise<ClassificationEngine> {
  return new ClassificationEngine({ classifier: await loadClassifier("/app/app/models/") });
}

function rowOf(raw: string): RawTransaction {
  return { raw, amount: -12.5, date: "2026-01-02", account: "Chase Checking" };
}
