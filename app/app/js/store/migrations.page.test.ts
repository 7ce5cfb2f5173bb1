import { beforeEach, expect, test, vi } from "vitest";
import { requestResult } from "../lib/idb.ts";
import { _resetDB, getDB } from "./connection.ts";
import { consumePendingMigrationFailure } from "./migrations.ts";
import { addRecords, deleteDatabase, openVersion } from "./test-database.ts";

const EPOCH = "1970-01-01T00:00:00.000Z";
const NO_DEVICE = "00000000-0000-4000-8000-000000000000";

beforeEach(async () => {
  localStorage.clear();
  await deleteDatabase();
});

async function readAll(db: IDBDatabase, store: string): Promise<unknown[]> {
  return requestResult(db.transaction(store).objectStore(store).getAll());
}

test("a new database runs every step and keeps the history", async () => {
  const history = await readAll(await getDB(), "schema_meta");
  expect(history).toHaveLength(14);
  expect(history).toContainEqual({
    key: "step_11_to_12",
    fromVersion: 11,
    toVersion: 12,
    migratedAt: expect.any(String),
    status: "ok",
  });
  expect(history).toContainEqual({
    key: "current",
    version: 12,
    previousVersion: 0,
    lastMigratedAt: expect.any(String),
    stepCount: 12,
  });
});

test("an upgrade from version 10 stamps the transactions that lack stamps", async () => {
  const old = await openVersion(10);
  const earlierSteps = (await readAll(old, "schema_meta")).slice(1);
  const stamped = {
    createdAt: "2024-05-01T10:00:00.000Z",
    updatedAt: "2024-05-02T10:00:00.000Z",
    lastModifiedBy: "a-device",
    schemaVersion: "1.0.0",
  };
  await addRecords(old, {
    transactions: [{ raw: "none" }, { createdAt: 17 }, { createdAt: stamped.createdAt }, stamped],
  });
  old.close();

  const db = await getDB();
  const added = { lastModifiedBy: NO_DEVICE, schemaVersion: "1.1.0" };
  expect(await readAll(db, "transactions")).toEqual([
    { id: 1, raw: "none", createdAt: EPOCH, updatedAt: EPOCH, ...added },
    { id: 2, createdAt: EPOCH, updatedAt: EPOCH, ...added },
    { id: 3, createdAt: stamped.createdAt, updatedAt: stamped.createdAt, ...added },
    { id: 4, ...stamped },
  ]);
  const history = await readAll(db, "schema_meta");
  expect(history).toEqual(expect.arrayContaining(earlierSteps));
  expect(history).toContainEqual(
    expect.objectContaining({ key: "current", previousVersion: 10, stepCount: 2 }),
  );
});

test("a failing step undoes the whole upgrade and leaves a record of the failure", async () => {
  const old = await openVersion(8);
  const before = await readAll(old, "schema_meta");
  old.close();
  const create = IDBDatabase.prototype.createObjectStore;
  const failing = vi.spyOn(IDBDatabase.prototype, "createObjectStore").mockImplementation(function (
    this: IDBDatabase,
    name,
    options,
  ) {
    if (name === "user_aliases") throw new Error("no room");
    return create.call(this, name, options);
  });

  await expect(getDB()).rejects.toMatchObject({ name: "AbortError" });
  failing.mockRestore();

  const rolledBack = await openVersion(8);
  expect(await readAll(rolledBack, "schema_meta")).toEqual(before);
  expect([...rolledBack.objectStoreNames]).not.toContain("privacy_windows");
  rolledBack.close();
  expect(consumePendingMigrationFailure()).toEqual({
    fromVersion: 9,
    toVersion: 10,
    error: "no room",
    failedAt: expect.any(String),
  });
  expect(consumePendingMigrationFailure()).toBeNull();

  await _resetDB();
  expect((await getDB()).version).toBe(12);
});

test("a failure record that cannot be read is dropped", () => {
  localStorage.setItem("_quib_migration_failure", "{torn");
  expect(consumePendingMigrationFailure()).toBeNull();
  expect(localStorage).toHaveLength(0);
});
