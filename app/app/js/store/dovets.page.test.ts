/*
 * These tests store dovets, find them by filter or code, and import bundles, starting each test
 * from a deleted database so that exact counts and lists hold. Importing gets the most attention:
 * which stored dovet a row updates, what the result reports, and which bundles are refused.
 */
import { beforeEach, expect, test, vi } from "vitest";
import {
  applyDovetMigration,
  countDovets,
  getDovet,
  getDovetByCode,
  listDovets,
  saveDovet,
} from "./dovets.ts";
import { deleteDatabase } from "./test-database.ts";

beforeEach(deleteDatabase);

const bundleOf = (...dovets: unknown[]) => ({ bundleVersion: 1, dovets });

// Three dovets are stored for each case. An empty list of statuses finds none of them, rather than
// all. Names are compared whole, so "An" does not find "Ann".
test.each([
  [{ assignee: "" }, 3],
  [{ status: ["open", "waiting"] }, 2],
  [{ status: [] }, 0],
  [{ status: "open", assignee: "Ann", tag: "tax" }, 1],
  [{ assignee: "An" }, 0],
])("the filters %j find %i", async (filters, count) => {
  await saveDovet({ status: "open", assignee: "Ann", tags: ["tax"] });
  await saveDovet({ status: "waiting" });
  await saveDovet({ status: "archived" });
  expect(await countDovets(filters)).toBe(count);
});

test("is found by its code before another is by its earlier id", async () => {
  await saveDovet({ id: "a", legacyId: "T-1" });
  expect(await getDovetByCode("T-1")).toMatchObject({ id: "a" });
  // From here "T-1" is both the earlier id of "a" and the code of "b", and the code must win.
  await saveDovet({ id: "b", code: "T-1" });
  expect(await getDovetByCode("T-1")).toMatchObject({ id: "b" });
  expect(await getDovetByCode("T-2")).toBeNull();
});

test("a bundle that is imported again updates what it brought, and passes over bad rows", async () => {
  const onProgress = vi.fn();
  // The row `null` is read as an empty record, so it fails with the same message as the row that
  // has only a title.
  const first = bundleOf({ title: "No id" }, { legacyId: "T-1", title: "Old" }, null);
  const failed = { legacyId: undefined, message: "The row has no legacyId" };
  expect(await applyDovetMigration(first, { onProgress })).toEqual({
    total: 3,
    inserted: 1,
    updated: 0,
    errors: [failed, failed],
  });
  expect(onProgress.mock.calls).toEqual([
    [1, 3, undefined],
    [2, 3, "T-1"],
    [3, 3, undefined],
  ]);
  const [{ id, code, createdAt } = { id: "" }] = await listDovets();
  // The row brings its own id and code, but the stored ones must survive. Otherwise the import
  // would add a second dovet or change the code by which the first is found.
  const second = bundleOf({ legacyId: "T-1", title: "New", id: "x", code: "dv-other" });
  expect(await applyDovetMigration(second)).toMatchObject({ inserted: 0, updated: 1 });
  expect(await listDovets()).toMatchObject([{ id, code, createdAt, title: "New" }]);
});

// Matching by code as well, as `getDovetByCode` does, would overwrite the user's own dovet here.
test("a bundle leaves alone a dovet whose code reads like one of its ids", async () => {
  const own = await saveDovet({ code: "dv-12345", title: "Mine" });
  const result = await applyDovetMigration(bundleOf({ legacyId: "dv-12345", title: "Theirs" }));
  expect(result).toMatchObject({ inserted: 1 });
  expect(await getDovet(own.id)).toEqual(own);
});

// The version is compared strictly, so the string "1" is refused although the message prints it
// like the number.
test.each([
  [undefined, "bundle is required"],
  [{ bundleVersion: "1", dovets: [] }, "unsupported bundleVersion 1"],
  [{ bundleVersion: 1 }, "bundle.dovets must be an array"],
])("refuses the bundle %j", async (bundle, reason) => {
  await expect(applyDovetMigration(bundle)).rejects.toThrow(`applyDovetMigration: ${reason}`);
});
