/*
 * Drives the payment store through its public functions, then compares both their results and the
 * raw records that `recordsIn` reads back. Each test starts without a database, and the first
 * store call creates one. Faults are injected by patching the IndexedDB write methods, to show
 * which writes are undone together and which failures are only logged. Cases that depend on older
 * data or on exact timestamps put their records in with `addRecords`, which bypasses stamping,
 * duplicate checks and the change log.
 */
import { getLogBuffer } from "@quibra/logger";
import { beforeEach, describe, expect, onTestFinished, test } from "vitest";
import * as store from "../store.ts";
import { getDeviceId } from "./device-id.ts";
import { sampleRow, sampleRows } from "./sample-rows.ts";
import { SCHEMA } from "./schema.ts";
import {
  addRecords,
  deleteDatabase,
  failWrites,
  meddleWithWrites,
  openVersion,
  recordsIn,
} from "./test-database.ts";

const LONG_AGO = "2020-01-01T00:00:00.000Z";

// A new database also restarts the id counters, so the tests can expect exact ids such as 1 and 2.
beforeEach(deleteDatabase);

describe("importing", () => {
  test("stores stamped copies under new ids, and logs each", async () => {
    // The given id of 77 must not survive: `addRows` drops it, and the store assigns 1.
    const rows = [{ id: 77, ...sampleRow() }, sampleRow({ raw: "BAKERY" })];
    const given = structuredClone(rows);
    expect(await store.importTransactions(rows)).toEqual({
      added: 2,
      skipped: 0,
      addedIds: [1, 2],
    });
    // Stamping writes into the record it is given, so this holds only because `addRows` copies
    // each row first.
    expect(rows).toStrictEqual(given);
    const [first = {}] = await recordsIn("transactions");
    const stamps = ["createdAt", "updatedAt", "lastModifiedBy", "schemaVersion"];
    // The stamps follow the row's own fields, and `id` comes last because IndexedDB adds it to the
    // stored copy.
    expect(Object.keys(first)).toEqual([...Object.keys(sampleRow()), ...stamps, "id"]);
    expect(first).toMatchObject({ id: 1, lastModifiedBy: getDeviceId(), schemaVersion: "1.1.0" });
    expect(await recordsIn("change_log")).toMatchObject([
      { recordType: "transaction", recordId: "1", op: "insert" },
      { recordType: "transaction", recordId: "2", op: "insert" },
    ]);
  });

  test("gives the ids of a long file in its order", async () => {
    const rows = sampleRows(1501);
    const { addedIds } = await store.importTransactions(rows);
    const stored = await recordsIn("transactions");
    // `recordsIn` reads in key order, so this also proves that ids rise in the order of the file.
    expect(stored.map(({ id, raw }) => [id, raw])).toEqual(
      rows.map(({ raw }, index) => [addedIds[index], raw]),
    );
    expect(await recordsIn("change_log")).toHaveLength(1501);
  });

  test("one row that cannot be stored leaves nothing of the file", async () => {
    // A function cannot be cloned into IndexedDB, so the last row fails and the shared transaction
    // takes the other 1200 with it.
    const rows = [...sampleRows(1200), { ...sampleRow(), onClick: () => {} }];
    await expect(store.importTransactions(rows)).rejects.toMatchObject({ name: "DataCloneError" });
    expect(await store.getTransactionCount()).toBe(0);
    expect(await recordsIn("change_log")).toEqual([]);
  });

  test("a transaction that is aborted at the last moment leaves no rows and no log", async () => {
    onTestFinished(
      meddleWithWrites("transactions", ({ raw }, rows) => {
        // Generated rows start with "SQ *", so only the last row matches. The count is requested
        // just before that row's `add`, so the abort comes when every row has already been handed
        // to the store.
        if (raw === "CAFE") rows.count().onsuccess = () => rows.transaction.abort();
      }),
    );
    await expect(store.storeNewRows([...sampleRows(600), sampleRow()])).rejects.toThrow();
    expect(await store.getTransactionCount()).toBe(0);
    expect(await recordsIn("change_log")).toEqual([]);
  });

  test("a change log that fails costs a warning, not the rows", async () => {
    // The log is written after the rows are committed, so its failure cannot undo them and
    // `logChanges` turns it into a warning.
    onTestFinished(failWrites("change_log"));
    expect(await store.storeNewRows(sampleRows(3))).toMatchObject({ added: 3 });
    expect(await store.getTransactionCount()).toBe(3);
    expect(getLogBuffer("warn").at(-1)).toMatchObject({
      msg: "change-log.append.failed",
      data: { recordId: 1, count: 3, error: "The disk is broken" },
    });
  });

  test("files that overlap and arrive at once store each row once", async () => {
    const rows = sampleRows(900);
    // The files hold rows 0 to 599, one bad row, rows 300 to 899, and all 900. NaN is not a valid
    // IndexedDB key, so the second file is rejected, and the files after it must still get their
    // turn.
    const files = [rows.slice(0, 600), [sampleRow({ amount: Number.NaN })], rows.slice(300), rows];
    const results = await Promise.allSettled(files.map((file) => store.storeNewRows(file)));
    const outcomes = results.map((result) =>
      result.status === "fulfilled" ? [result.value.added, result.value.duplicates.length] : null,
    );
    // The third file finds rows 300 to 599 stored and adds the other 300. By then the fourth has
    // nothing new.
    expect(outcomes).toEqual([[600, 0], null, [300, 300], [0, 900]]);
    expect(await store.getTransactionCount()).toBe(900);
  });

  test("goes on in a database from the first version", async () => {
    const old = await openVersion(1);
    await addRecords(old, { transactions: [sampleRow()] });
    // A connection left open at version 1 would block the upgrade that the next store call needs.
    old.close();
    const result = await store.storeNewRows([sampleRow(), sampleRow({ raw: "BAKERY" })]);
    expect(result).toMatchObject({ addedIds: [2], duplicates: [{ existingId: 1 }] });
  });
});

describe("duplicates", () => {
  const a = sampleRow();
  const b = sampleRow({ amount: 0, raw: "", date: "2019-12-31" });
  // Without `raw` the row has no complete key for the `dedup` index, so it can never count as a
  // duplicate.
  const rawless = sampleRow({ raw: undefined });

  // Each case gives the stored rows, the incoming rows, those to import, and the ids that the
  // duplicates match. Copies are counted: one stored `a` absorbs only one of two incoming. With
  // `b, a, a` stored, `b` has id 1, so an incoming `a` matches id 2.
  test.each([
    ["equal rows in one file", [], [a, a], [a, a], []],
    ["more than are stored", [a], [a, a], [a], [1]],
    ["fewer than are stored", [b, a, a], [a], [], [2]],
    ["an amount of 0 and an empty description", [a, b], [b], [], [2]],
    ["another account", [a], [{ ...a, account: "Amex" }], [], [1]],
    [
      "another case, blank, amount or day",
      [a],
      [
        { ...a, raw: "Cafe" },
        { ...a, raw: "CAFE " },
        { ...a, amount: 4.5 },
        { ...a, date: "2026-03-03" },
      ],
      "all",
      [],
    ],
    [
      "rows without a key first, then likes side by side",
      [rawless],
      [a, b, rawless, a],
      [rawless, a, a, b],
      [],
    ],
    ["an empty file", [a], [], [], []],
  ] as const)("%s", async (_, stored, incoming, toImport, existingIds) => {
    await store.importTransactions(stored);
    const result = await store.findDuplicates(incoming);
    expect(result.toImport).toEqual(toImport === "all" ? incoming : toImport);
    expect(result.duplicates.map(({ existingId }) => existingId)).toEqual(existingIds);
  });

  test("of equal rows the first are the new ones", async () => {
    await store.importTransactions([a]);
    // The balance is not part of the key, so it tells the two rows apart without making them
    // different payments.
    const [first, second] = [sampleRow({ balance: 10 }), sampleRow({ balance: 5.5 })];
    expect(await store.findDuplicates([first, second])).toEqual({
      toImport: [first],
      duplicates: [{ transaction: second, existingId: 1, reason: "already-stored" }],
    });
  });

  // These rows share date, amount and text and differ only in `plaid_id`.
  const linked = (...ids: string[]) => ids.map((plaid_id) => ({ ...a, plaid_id }));

  // In the last case, "1" is recognized by its id and the statement's plain `a` accounts for one
  // of the other two, so only "3" is added.
  test.each([
    ["another payment of the day", linked("1"), linked("2", "3"), ["2", "3"]],
    ["one that is fetched again", linked("1", "2"), linked("2", "3"), ["3"]],
    ["one that a statement has too", [a, ...linked("1")], linked("2", "1", "3"), ["3"]],
  ])("of a linked bank's new rows: %s", async (_, stored, incoming, added) => {
    await store.importTransactions(stored);
    await store.storeNewRows(incoming, () => true);
    const ids = (await recordsIn("transactions")).map(({ plaid_id }) => plaid_id);
    expect(ids.slice(stored.length)).toEqual(added);
    // A bank that is linked again gives all of its payments new ids.
    expect(await store.storeNewRows(linked("8", "9"))).toMatchObject({ added: 0 });
  });
});

// Rows 1 and 5 share a day and keep their stored order. Row 2 has no date, so it comes last, and
// `dateTo` alone leaves it out too.
test.each([
  [{}, [4, 1, 5, 3, 2]],
  [{ account: "", dateFrom: "" }, [4, 1, 5, 3, 2]],
  [{ account: "Amex" }, [5]],
  [{ dateFrom: "2026-03-01", dateTo: "2026-03-31" }, [1, 5, 3]],
  [{ dateTo: "2026-03-01" }, [3]],
])("reads newest first, with the filters %o", async (filters, ids) => {
  await store.importTransactions([
    sampleRow({ date: "2026-03-31" }),
    sampleRow({ date: undefined }),
    sampleRow({ date: "2026-03-01" }),
    sampleRow({ date: "2026-04-01" }),
    sampleRow({ date: "2026-03-31", account: "Amex" }),
  ]);
  expect((await store.getTransactions(filters)).map(({ id }) => id)).toEqual(ids);
});

describe("editing", () => {
  beforeEach(async () => {
    // An import would replace `updatedAt` with the current time, so the old stamps are written
    // directly.
    const row = { ...sampleRow({ notes: "old" }), createdAt: LONG_AGO, updatedAt: LONG_AGO };
    await addRecords(await store.getDB(), { transactions: [row] });
  });

  test("two edits at once both count, and the later is the override", async () => {
    // The calls take turns in the order they are made, so the read already sees both edits. The
    // `id: 9` must be ignored, or the edit would create a second row.
    const [, , [row]] = await Promise.all([
      store.updateTransaction(1, { cat: "Pets", id: 9 }),
      store.updateTransaction(1, { desc: "Vet", notes: undefined }),
      store.getTransactions(),
    ]);
    expect(row).toMatchObject({ id: 1, cat: "Pets", desc: "Vet", createdAt: LONG_AGO });
    expect(row?.updatedAt).not.toBe(LONG_AGO);
    expect(row).not.toHaveProperty("notes");
    expect(await store.getTransactionCount()).toBe(1);
    // The strict comparison matters here: the override keeps `notes` as an explicit undefined,
    // which records the removal.
    expect(await recordsIn("overrides")).toStrictEqual([
      { txId: 1, changes: { desc: "Vet", notes: undefined }, updatedAt: expect.any(String) },
    ]);
    expect(await recordsIn("change_log")).toMatchObject([{ op: "update" }, { op: "update" }]);
  });

  test("a row that is not there fails the edit", async () => {
    await expect(store.updateTransaction(2, { cat: "Pets" })).rejects.toThrow(
      new Error("Transaction 2 not found"),
    );
    // The edit throws before anything is logged, and a skipped request writes no override.
    expect([...(await recordsIn("overrides")), ...(await recordsIn("change_log"))]).toEqual([]);
  });

  test("a removed row leaves its override, and its id is not given again", async () => {
    await store.updateTransaction(1, { cat: "Pets" });
    await store.importTransactions(sampleRows(2));
    // Deleting the unknown id 99 is not an error.
    await store.deleteTransactionsByIds([1, 99]);
    expect(await recordsIn("transactions")).toMatchObject([{ id: 2 }, { id: 3 }]);
    await store.clearTransactions();
    // Clearing a store does not reset its key generator, so after ids 1 to 3 the next is 4.
    expect(await store.importTransactions([sampleRow()])).toMatchObject({ addedIds: [4] });
    expect(await store.getTransactionCount()).toBe(1);
    expect(await recordsIn("overrides")).toHaveLength(1);
  });
});

test("removing all data empties the user's money records and nothing else", async () => {
  // Stores that generate their keys also accept an explicit one, so the same minimal record fits
  // every store.
  const one = SCHEMA.map(({ name, keyPath }) => [name, [{ [keyPath]: "one" }]]);
  await addRecords(await store.getDB(), Object.fromEntries(one));
  await store.clearAllData();
  const emptied: string[] = [];
  for (const { name } of SCHEMA) if ((await recordsIn(name)).length === 0) emptied.push(name);
  expect(emptied.join(" ")).toBe(
    "transactions accounts overrides undo_stack redo_stack rules import_history",
  );
});

test("a store longer than one range is read whole, and its latest rows are the first of those", async () => {
  await store.importTransactions([sampleRow({ date: undefined }), ...sampleRows(4_100)]);
  const all = await store.getTransactions();
  // Distinct ids are counted to show that no row is lost where one range ends and the next begins.
  expect(new Set(all.map(({ id }) => id)).size).toBe(4_101);
  // Each day has fifty rows. The counts end inside a day, at its end, and past the dated rows.
  for (const count of [1, 75, 200, 4_100, 5_000]) {
    // For 75, the cursor stops at the 76th newest row, so two whole days, 100 rows, are read and
    // then cut to 75. For 4,100 it finds no further row, and the whole store is read.
    expect(await store.getLatestTransactions(count)).toEqual(all.slice(0, count));
  }
});
