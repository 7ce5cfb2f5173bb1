/*
 * Exercises the shared connection and the transaction helpers on a small database. The tests
 * connect through `shared`, and the hook after each test closes that connection and deletes the
 * database, so no record carries over. Some tests hold a store with an unfinished transaction, so
 * that a later one gets stuck behind it. They then read the store back to see what was committed:
 * `idbComplete` only reports a timeout, whereas `inTransaction` also undoes the work.
 */
import { afterEach, expect, test, vi } from "vitest";
import {
  idbComplete,
  idbEach,
  idbGetAll,
  inTransaction,
  requestResult,
  sharedDatabase,
} from "./idb.ts";

const NAME = "idb-test";
const setup = {
  name: NAME,
  version: 1,
  upgrade(db: IDBDatabase) {
    for (const name of ["rows", "notes", "tasks"]) {
      // The last test runs this upgrade again on a database that already has the stores, and
      // creating an existing one would throw.
      if (!db.objectStoreNames.contains(name)) db.createObjectStore(name);
    }
  },
};
let shared = sharedDatabase(setup);

afterEach(async () => {
  vi.useRealTimers();
  await shared.reset();
  await requestResult(indexedDB.deleteDatabase(NAME));
});

async function writeRows(): Promise<IDBTransaction> {
  const db = await shared.connect();
  return db.transaction("rows", "readwrite");
}

test("everyone shares one connection until it is reset", async () => {
  const first = shared.connect();
  expect(shared.connect()).toBe(first);
  await shared.reset();
  expect(await shared.connect()).not.toBe(await first);
});

test.each([
  ["meta", "IDB transaction aborted [meta]"],
  ["", "IDB transaction aborted"],
])("an aborted transaction with the label '%s' rejects", async (label, message) => {
  const tx = await writeRows();
  const done = idbComplete(tx, label);
  tx.abort();
  await expect(done).rejects.toThrow(new Error(message));
});

test("a transaction that fails rejects with the reason", async () => {
  const tx = await writeRows();
  tx.objectStore("rows").add("a", 1);
  tx.objectStore("rows").add("b", 1);
  await expect(idbComplete(tx)).rejects.toMatchObject({ name: "ConstraintError" });
});

/** Keeps the transaction's store answering requests until the returned function is called. */
function keepBusy(tx: IDBTransaction): () => void {
  let busy = true;
  const ask = () => {
    // Each success issues the next request, so the transaction cannot commit and keeps its lock on
    // "rows".
    if (busy) tx.objectStore("rows").count().onsuccess = ask;
  };
  ask();
  return () => {
    busy = false;
  };
}

async function stored(): Promise<unknown[]> {
  return idbGetAll((await shared.connect()).transaction("rows").objectStore("rows"));
}

test("a transaction that is stuck rejects after its time limit, and still commits", async () => {
  // This transaction bypasses `idbComplete`, so it behaves like one of another page.
  const letGo = keepBusy(await writeRows());
  const tx = await writeRows();
  tx.objectStore("rows").put("kept", 1);
  // No success was recorded on this connection, so the first check after 5 ms rejects. The queued
  // write stays alive and commits once the lock is released.
  await expect(idbComplete(tx, "meta", 5)).rejects.toThrow(
    new Error("IDB transaction timed out after 5ms [meta]"),
  );
  letGo();
  expect(await stored()).toEqual(["kept"]);
});

test("the time limit counts from the last progress, also for whoever waits behind it", async () => {
  vi.useFakeTimers();
  const long = await writeRows();
  const waiting = await writeRows();
  waiting.objectStore("rows").put("edit", 1);
  const both = Promise.all([idbComplete(long), idbComplete(waiting)]);
  // The steps add up to 100 seconds, well past the limit of 30, but a request succeeds every 20.
  // Progress is kept per connection, so it also extends the wait of the queued transaction.
  for (let step = 0; step < 5; step += 1) {
    await requestResult(long.objectStore("rows").count());
    vi.advanceTimersByTime(20_000);
  }
  await both;
});

test("work that times out is given up, so that a failure never turns into a write", async () => {
  const db = await shared.connect();
  const letGo = keepBusy(await writeRows());
  vi.useFakeTimers();
  const writing = inTransaction(db, ["rows"], { mode: "readwrite" }, (tx) =>
    idbEach([1], (key) => tx.objectStore("rows").put("late", key)),
  );
  // The limit passes while the put is still queued, so `inTransaction` can abort it before the
  // lock is released.
  vi.advanceTimersByTime(30_000);
  await expect(writing).rejects.toThrow("IDB transaction timed out after 30000ms");
  letGo();
  expect(await stored()).toEqual([]);
});

test("work whose commit outlasts the time limit is no failure", async () => {
  const db = await shared.connect();
  vi.useFakeTimers();
  const writing = inTransaction(db, ["rows"], { mode: "readwrite" }, (tx) => {
    tx.objectStore("rows").put("slow", 1);
    // After an explicit commit, the abort that follows the timeout throws. `inTransaction` then
    // waits for the outcome and returns the result.
    tx.commit();
    return "done";
  });
  vi.advanceTimersByTime(30_000);
  expect(await writing).toBe("done");
  expect(await stored()).toEqual(["slow"]);
});

test.each([
  ["cannot be stored", (): [unknown, number] => [() => {}, 0], "DataCloneError"],
  ["has a key that is taken", (): [unknown, number] => ["again", 3], "ConstraintError"],
])("one of many records that %s leaves none of them", async (_, bad, name) => {
  const records = Array.from({ length: 1700 }, (_, key): [unknown, number] => ["row", key]);
  // Batches hold 500 requests, so index 1100 falls in the third. The function throws as soon as it
  // is added, while the taken key fails later, in its request.
  records[1100] = bad();
  const writing = inTransaction(await shared.connect(), ["rows"], { mode: "readwrite" }, (tx) =>
    idbEach(records, (record) => tx.objectStore("rows").add(...record)),
  );
  await expect(writing).rejects.toMatchObject({ name });
  expect(await stored()).toEqual([]);
});

test("writes to different stores never run at once, which a crash would not forgive", async () => {
  const db = await shared.connect();
  const steps: string[] = [];
  const writeTo = (store: string) =>
    inTransaction(db, [store], { mode: "readwrite" }, async (tx) => {
      for (let key = 0; key < 3; key += 1) {
        await requestResult(tx.objectStore(store).put("record", key));
        steps.push(store);
      }
    });
  // The two stores do not overlap, so the browser could interleave these transactions. Store names
  // are listed in sorted order, so both also lock "notes", and the second waits for the first.
  await Promise.all([writeTo("rows"), writeTo("tasks")]);
  expect(steps).toEqual(["rows", "rows", "rows", "tasks", "tasks", "tasks"]);
});

test("an upgrade waits for a page that does not let go, and says so", async () => {
  const blocked = vi.fn();
  // This connection has no `onversionchange` handler, so it stays open and blocks the upgrade
  // until it is closed below.
  const old = await requestResult(indexedDB.open(NAME, 1));
  shared = sharedDatabase({ ...setup, version: 2, blocked });
  const opening = shared.connect();
  await expect.poll(() => blocked).toHaveBeenCalledOnce();
  old.close();
  expect((await opening).version).toBe(2);
});
