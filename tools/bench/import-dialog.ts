/** The workspace's import dialog: one large statement, and many small ones. */

import { slices } from "#js/lib/lists.ts";
import { sampleRows } from "#js/store/sample-rows.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { deleteTransactionsByIds, getTransactionCount, importTransactions } from "#js/store.ts";
import { _importOneFile, loadBatchProfile } from "../../app/app/workspace/js/data-ops/pipeline.ts";
import type { Figure } from "./figure.ts";
import { IMPORTED_BARE, loadModel } from "./importing.ts";
import { ROWS, statementOf } from "./statement.ts";
import { timeStoring } from "./storing.ts";
import { time } from "./time.ts";

/**
 * Cut into slices of 500 lines, these make the twenty files of the figure. The yardstick passes
 * the whole number as the slice size and so gets a single file.
 */
const NEW_ROWS = 10_000;

export const figures: Figure[] = [
  {
    work: "import dialog: a statement of 100,000 rows",
    async measure() {
      await loadModel();
      const text = statementOf(ROWS, await descriptions(ROWS));
      return timeStoring([text], importAll);
    },
    yardstick: IMPORTED_BARE,
    goal: 1.5,
    rounds: 3,
    store: "scratch",
  },
  {
    work: "import dialog: twenty files of 500 rows, into 100,000",
    measure: () => importNewRows(500),
    yardstick: { name: "one file with the same rows", measure: () => importNewRows(NEW_ROWS) },
    goal: 1.5,
    rounds: 5,
    store: "scratch",
  },
];

/** Returns the ids of the new rows. */
async function importAll(texts: readonly string[]): Promise<number[]> {
  // Loaded once for all files, but within the measured time.
  const { profile } = await loadBatchProfile();
  const addedIds: number[] = [];
  for (const [index, text] of texts.entries()) {
    const file = { name: `${index}.csv` };
    const { result } = await _importOneFile({ file, text, profile, rules: [], mode: "multi" });
    // Pushes one id at a time, because spreading 100,000 of them into one `push` call could exceed
    // the engine's limit on arguments.
    for (const id of result.addedIds) addedIds.push(id);
  }
  return addedIds;
}

async function importNewRows(rowsAFile: number): Promise<number> {
  await loadModel();
  // The scratch store may hold another figure's rows, so it is seeded anew unless the count is
  // exactly 100,000. A round that succeeds deletes what it added, which lets the next one skip the
  // seeding.
  if ((await getTransactionCount()) !== ROWS) {
    await deleteDatabase();
    await importTransactions(sampleRows(ROWS));
  }
  // Without `trimEnd`, a line break at the end would yield an empty last line that counts as a
  // row. The header is split off because every file needs its own copy.
  const [header = "", ...lines] = statementOf(NEW_ROWS, await newDescriptions(NEW_ROWS))
    .trimEnd()
    .split("\r\n");
  const texts = slices(lines, rowsAFile).map((rows) => [header, ...rows].join("\r\n"));
  let addedIds: number[] = [];
  const taken = await time(async () => {
    addedIds = await importAll(texts);
  });
  // Up to one percent may be missing, so 9,900 of the 10,000 rows are enough.
  if (addedIds.length < 0.99 * NEW_ROWS) throw new Error("Not all rows were stored.");
  await deleteTransactionsByIds(addedIds);
  return taken;
}
