/*
 * Checks how the shared connection is opened, seeded, refused and replaced. Each test starts
 * without a database, so its first `getDB` runs the migration and the seeding.
 */
import { clearLogBuffer, getLogBuffer } from "@quibra/logger";
import { beforeEach, expect, test, vi } from "vitest";
import { requestResult } from "../lib/idb.ts";
import { DB_NAME, getDB, idbCount, idbGet } from "./connection.ts";
import { seedMerchantsIfEmpty } from "./merchant-store.ts";
import { deleteDatabase } from "./test-database.ts";

// Spying keeps the real functions, so seeding works as usual except where a test overrides one
// call.
vi.mock("./merchant-store.ts", { spy: true });

beforeEach(async () => {
  await deleteDatabase();
  clearLogBuffer();
});

test("the first open migrates and seeds before anyone gets the connection", async () => {
  let seeded = false;
  vi.mocked(seedMerchantsIfEmpty).mockImplementationOnce(async (db) => {
    // Waiting for a real request makes the seed finish late, so `seeded` is true only if `getDB`
    // waited for it.
    await idbCount(db.transaction("merchants").objectStore("merchants"));
    seeded = true;
  });
  await getDB();
  expect(seeded).toBe(true);
  expect(getLogBuffer().slice(0, 2)).toMatchObject([
    { msg: "db.migrate", data: { fromVersion: 0, toVersion: 12 } },
    { msg: "db.open", data: { version: 12 } },
  ]);
});

test("a failing seed is logged once and leaves a working connection", async () => {
  vi.mocked(seedMerchantsIfEmpty).mockRejectedValueOnce(new Error("no table"));
  const db = await getDB();
  const history = db.transaction("schema_meta").objectStore("schema_meta");
  expect(await idbGet(history, "current")).toMatchObject({ version: 12 });
  const failures = getLogBuffer().filter(({ msg }) => msg === "merchant-db.seed.failed");
  expect(failures).toMatchObject([{ data: { error: "no table" } }]);
});

test("a database of a newer version stays refused", async () => {
  // Leaves a database of version 13 behind, which IndexedDB refuses to open as version 12.
  (await requestResult(indexedDB.open(DB_NAME, 13))).close();
  const open = vi.spyOn(indexedDB, "open");
  const failure = await getDB().catch((error: unknown) => error);
  expect(failure).toMatchObject({ name: "VersionError" });
  // The second call must reject with the very same error object and without another attempt to
  // open.
  await expect(getDB()).rejects.toBe(failure);
  expect(open).toHaveBeenCalledOnce();
  open.mockRestore();
});

test("the connection gives way to another page and is opened anew when needed", async () => {
  const first = await getDB();
  // This would hang if the connection stayed open.
  await requestResult(indexedDB.deleteDatabase(DB_NAME));
  const second = await getDB();
  expect(second).not.toBe(first);
  // The database was deleted in between, so the new connection had to create all 17 stores again.
  expect(second.objectStoreNames).toHaveLength(17);
});
