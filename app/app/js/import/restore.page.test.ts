/*
 * Checks that a restore replaces the stored rows and empties both undo stacks, and that a restore
 * which fails early touches neither. Each test starts from one stored transaction and one entry on
 * each stack, so an untouched database holds three records.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { sampleRow } from "../store/sample-rows.ts";
import { deleteDatabase, recordsIn } from "../store/test-database.ts";
import { importTransactions, pushStack } from "../store.ts";
import { loadDemoDataset, restoreBackup } from "./restore.ts";

/**
 * The row has an id of its own and keeps it when restored, so an older undo entry could name the
 * same number.
 */
const BACKUP = { transactions: [{ ...sampleRow({ raw: "RENT" }), id: 1 }] };

const stackEntries = async () => [
  ...(await recordsIn("undo_stack")),
  ...(await recordsIn("redo_stack")),
];

beforeEach(async () => {
  await deleteDatabase();
  const { addedIds } = await importTransactions([sampleRow()]);
  const entry = { type: "IMPORT_CSV", description: "", timestamp: "", snapshot: { addedIds } };
  await pushStack("undo_stack", entry);
  await pushStack("redo_stack", entry);
});

test.each([
  ["a backup", () => restoreBackup(BACKUP)],
  ["the sample household", loadDemoDataset],
])("restoring %s leaves no undo entry that names the new rows' ids", async (_, restore) => {
  // Only the sample household fetches. The backup case gets the same mock and ignores it.
  onTestFinished(
    vi.spyOn(globalThis, "fetch").mockResolvedValue(Response.json(BACKUP)).mockRestore,
  );
  // `BACKUP` lists no accounts, which counts as 0.
  expect(await restore()).toEqual({ transactions: 1, accounts: 0 });
  expect(await recordsIn("transactions")).toEqual(BACKUP.transactions);
  expect(await stackEntries()).toEqual([]);
});

test("a file that is no backup leaves the undo history alone", async () => {
  // `readBackup` throws before `restoreBackup` clears the first stack, so both entries remain.
  await expect(restoreBackup({ name: "a package" })).rejects.toThrow("not a Quibra backup");
  expect(await stackEntries()).toHaveLength(2);
});

test("a sample household that cannot be fetched leaves everything alone", async () => {
  // A 404 still resolves the fetch, so it is the check of `response.ok` that stops the load before
  // anything is cleared.
  const response = new Response("", { status: 404 });
  onTestFinished(vi.spyOn(globalThis, "fetch").mockResolvedValue(response).mockRestore);
  await expect(loadDemoDataset()).rejects.toThrow("Failed to fetch demo data (HTTP 404)");
  expect([...(await recordsIn("transactions")), ...(await stackEntries())]).toHaveLength(3);
});
