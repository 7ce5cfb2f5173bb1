/*
 * Checks codes, stamps, deletion and the change log of workbench records. One suite runs for both
 * documents and dovets through the functions of the store module, so the two kinds are held to the
 * same behaviour. Codes and clock stamps contain or depend on the device id, which is why the
 * setup starts from an empty database and a fixed id.
 */
import { beforeEach, describe, expect, onTestFinished, test } from "vitest";
import * as store from "../store.ts";
import { resetDeviceIdForTests } from "./device-id.ts";
import { EPOCH, ZERO_DEVICE } from "./sync-stamps.ts";
import { deleteDatabase, failWrites, recordsIn } from "./test-database.ts";
import { mintWorkbenchCode, type WorkbenchRecord } from "./workbench.ts";

beforeEach(async () => {
  await deleteDatabase();
  resetDeviceIdForTests();
  localStorage.setItem("quib.deviceId.v1", ZERO_DEVICE);
});

test("a code follows from the title's beginning, the time and the device", async () => {
  const mint = (title: string, entityType: "Document" | "Dovet" = "Document") =>
    mintWorkbenchCode({ entityType, record: { title, createdAt: EPOCH } });
  // The kind is not part of the hashed text, so both codes share their five digits and differ only
  // in the prefix.
  expect([await mint("abc"), await mint("abc", "Dovet")]).toEqual(["dc-1vjpb", "dv-1vjpb"]);
  // Only the first 80 characters of a title count: a difference in the 81st is ignored, while one
  // in the 80th, below, changes the code.
  expect(await mint(`${"x".repeat(80)}a`)).toBe(await mint(`${"x".repeat(80)}b`));
  expect(await mint(`${"x".repeat(79)}a`)).not.toBe(await mint(`${"x".repeat(79)}b`));
  await expect(mint("abc", "Note" as never)).rejects.toThrow("unknown entityType 'Note'");
});

describe.each([
  {
    recordType: "document",
    prefix: "dc-",
    save: store.saveDocument,
    get: store.getDocument,
    count: store.countDocuments,
    softDelete: store.softDeleteDocument,
    restore: store.restoreDocument,
  },
  {
    recordType: "dovet",
    prefix: "dv-",
    save: store.saveDovet,
    get: store.getDovet,
    count: store.countDovets,
    softDelete: store.softDeleteDovet,
    restore: store.restoreDovet,
  },
])("a $recordType", ({ recordType, prefix, save, get, count, softDelete, restore }) => {
  const ops = async () => (await recordsIn("change_log")).map(({ op }) => op);

  test("gets its id, code and stamps when it is first saved", async () => {
    const given = { title: "Taxes" };
    const saved = await save(given);
    // The save stamps a copy, so the caller's object gains no fields.
    expect(given).toEqual({ title: "Taxes" });
    expect(saved).toMatchObject({
      code: expect.stringMatching(`^${prefix}[0-9a-z]{5}$`),
      createdAt: saved.updatedAt,
      createdHlc: `${saved.updatedAt}-0-${ZERO_DEVICE}`,
      updatedHlc: saved.createdHlc,
      lastModifiedBy: ZERO_DEVICE,
      schemaVersion: "1.1.0",
      history: [],
    });
    expect(await get(saved.id)).toEqual(saved);
    expect(await recordsIn("change_log")).toMatchObject([{ recordType, recordId: saved.id }]);
  });

  test("is replaced whole by a save, but for where it comes from", async () => {
    // No row has this id yet, so the save inserts it and keeps the given creation time and
    // history.
    const origin: Partial<WorkbenchRecord> = { id: "own", createdAt: EPOCH, history: ["made"] };
    const { createdHlc } = await save({ ...origin, title: "abc" });
    // The stored row's creation time wins over the one given here. The code stays too, although
    // the title it was derived from is gone.
    const saved = await save({ id: "own", createdAt: "2030-01-01T00:00:00.000Z" });
    expect(saved).toMatchObject({ ...origin, createdHlc, code: `${prefix}1vjpb` });
    expect(await get("own")).not.toHaveProperty("title");
    // A code given by the caller, in contrast, replaces the stored one.
    expect(await save({ id: "own", code: "Mine" })).toMatchObject({ code: "Mine" });
    expect(await ops()).toEqual(["insert", "update", "update"]);
  });

  test("is deleted and restored once, however often that is asked", async () => {
    const { id } = await save({ title: "Taxes" });
    // The lock runs the two in turn. The second finds `deletedAt` set and returns the row without
    // saving, so the stamps stay equal.
    const [deleted, again] = await Promise.all([softDelete(id), softDelete(id)]);
    expect(again).toEqual(deleted);
    expect([await count(), await count({ includeDeleted: true })]).toEqual([0, 1]);
    await Promise.all([restore(id), restore(id)]);
    expect(await get(id)).not.toHaveProperty("deletedAt");
    // The deletion logs one update. The restore logs two entries, an update from its save and then
    // its own.
    expect(await ops()).toEqual(["insert", "update", "update", "restore"]);
    expect([await get("x"), await softDelete("x"), await restore("x")]).toEqual([null, null, null]);
  });

  test("is saved although the change log fails", async () => {
    // `failWrites` returns the function that ends the failure, which runs here once the test is
    // over.
    onTestFinished(failWrites("change_log"));
    await save({ title: "Taxes" });
    expect(await count()).toBe(1);
  });
});
