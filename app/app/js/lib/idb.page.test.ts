import { afterEach, expect, test, vi } from "vitest";
import { idbComplete, requestResult, sharedDatabase } from "./idb.ts";

const NAME = "idb-test";
const setup = {
  name: NAME,
  version: 1,
  upgrade: (db: IDBDatabase) => void db.createObjectStore("rows"),
};
let shared = sharedDatabase(setup);

afterEach(async () => {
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

test("a transaction over its time limit rejects, and still commits", async () => {
  const tx = await writeRows();
  const rows = tx.objectStore("rows");
  let late = false;
  const keepBusy = () => {
    const request = rows.put("kept", 1);
    if (!late) request.onsuccess = keepBusy;
  };
  keepBusy();
  await expect(idbComplete(tx, "", 5)).rejects.toThrow("IDB transaction timed out after 5ms");
  late = true;
  const reading = (await shared.connect()).transaction("rows").objectStore("rows");
  expect(await requestResult(reading.get(1))).toBe("kept");
});

test("an upgrade waits for a page that does not let go, and says so", async () => {
  const blocked = vi.fn();
  const old = await requestResult(indexedDB.open(NAME, 1));
  shared = sharedDatabase({ ...setup, version: 2, blocked });
  const opening = shared.connect();
  await expect.poll(() => blocked).toHaveBeenCalledOnce();
  old.close();
  expect((await opening).version).toBe(2);
});
