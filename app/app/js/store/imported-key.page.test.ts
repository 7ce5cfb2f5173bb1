/*
 * These tests edit stored payments and then offer their statement again, to check that duplicates
 * are still recognised by the values first imported. Each starts with the same two equal rows,
 * stored under ids 1 and 2. The last two tests look at the raw records, to see what an edit writes
 * besides the row itself.
 */
import { beforeEach, expect, onTestFinished, test } from "vitest";
import * as store from "../store.ts";
import { sampleRow } from "./sample-rows.ts";
import { deleteDatabase, failWrites, recordsIn } from "./test-database.ts";

const STATEMENT = [sampleRow(), sampleRow()];

beforeEach(async () => {
  await deleteDatabase();
  await store.storeNewRows(STATEMENT);
});

// The cases move row 1 to another day, take it out of the index, or bring it back. A row whose
// date was removed and entered again is both listed by id and indexed, yet must count once. The
// stale copy lacks `imported`, which must not erase the values kept by the first edit.
test.each<[string, Partial<store.Transaction>[]]>([
  ["text", [{ raw: "Corner café" }]],
  ["amount", [{ amount: -5 }]],
  ["date", [{ date: "2025-01-01" }]],
  ["date, twice, and then amount", [{ date: "2025-01-01" }, { date: "2027-05-05" }, { amount: 1 }]],
  ["date, there and back", [{ date: "2025-01-01" }, { date: "2026-03-02" }]],
  ["date, removed", [{ date: undefined }]],
  ["text, removed", [{ raw: undefined }]],
  ["date, removed and entered again", [{ date: undefined }, { date: "2026-03-02" }]],
  ["text, and then an edit from a stale copy", [{ raw: "Café" }, { imported: undefined }]],
])("an edited row counts once as its statement's line: %s", async (_, edits) => {
  for (const changes of edits) await store.updateTransaction(1, changes);
  // Three equal lines meet two stored rows, so one is new. Both duplicates name id 1, the lowest
  // that matches.
  const longer = [...STATEMENT, sampleRow()];
  const expected = { toImport: [sampleRow()], duplicates: [{ existingId: 1 }, { existingId: 1 }] };
  expect(await store.findDuplicates(longer)).toMatchObject(expected);

  // A restored backup must give the same answer, so it has to carry the imported values and the
  // record of moved rows must be rebuilt from them.
  const backup = JSON.stringify(await store.exportJSON());
  await deleteDatabase();
  await store.importJSON(JSON.parse(backup));
  expect(await store.storeNewRows(longer)).toMatchObject({ added: 1 });
});

// Row 1 still counts under its old values, so an incoming row with the new ones finds no match.
test("an edited row does not hide another payment that has its new values", async () => {
  const changes = { date: "2026-04-01", amount: -9 };
  await store.updateTransaction(1, changes);
  expect(await store.storeNewRows([sampleRow(changes)])).toMatchObject({ added: 1 });
});

test("other edits add nothing to the row or to the schema's records", async () => {
  const meta = await recordsIn("schema_meta");
  await store.updateTransaction(1, { ...sampleRow(), notes: "With Ann" });
  await store.batchUpdateCategory([1, 2], "Groceries", "");
  for (const row of await recordsIn("transactions")) expect(row).not.toHaveProperty("imported");
  expect(await recordsIn("schema_meta")).toEqual(meta);
});

test("a new date is not stored unless its day is recorded too", async () => {
  const before = await recordsIn("transactions");
  // `failWrites` returns the function that restores writing, which thus runs even if an
  // expectation fails.
  onTestFinished(failWrites("schema_meta"));
  await expect(store.updateTransaction(1, { date: "2025-01-01" })).rejects.toThrow();
  expect(await recordsIn("transactions")).toEqual(before);
});
