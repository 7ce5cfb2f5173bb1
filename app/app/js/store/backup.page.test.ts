/*
 * Exercises backup restores against IndexedDB: refused input, failures that roll back, interrupted
 * restores and the recovery at the next start. The setup hook gives every test the same ledger of
 * 70 rows, snapshotted in `before`, while `safetyCopy` plays the host's file and `globalThis.quib`
 * decides which host the store sees. A typical case disturbs a restore, calls `start` where
 * recovery matters, and ends in `expectSettled`. Because the tests share this state, they must run
 * one after another.
 */
import { clearLogBuffer, getLogBuffer } from "@quibra/logger";
import { afterEach, beforeEach, describe, expect, onTestFinished, test } from "vitest";
import * as store from "../store.ts";
import { exportFile } from "./backup-file.ts";
import { readRestoreMark } from "./ledger.ts";
import { checkAndRecoverBackup, type RecoveryNotice } from "./recovery.ts";
import { sampleRow, sampleRows } from "./sample-rows.ts";
import { deleteDatabase, failWrites, meddleWithWrites } from "./test-database.ts";

/** Stands in for the file in which the host keeps the safety copy. */
let safetyCopy: string | undefined;

const HOSTS = {
  "a host": {
    backupExists: async () => safetyCopy !== undefined,
    backupRead: async () => (safetyCopy ? JSON.parse(safetyCopy) : null),
    async backupWrite(backup: unknown) {
      safetyCopy = JSON.stringify(backup);
    },
    async backupDelete() {
      safetyCopy = undefined;
    },
  },
  // A getter can refer to its sibling through `this`, which a plain property of the literal could
  // not. Reading and deleting still work on the shared `safetyCopy`; only saving rejects, which
  // sends the copy into the restore mark.
  get "a host that cannot write"() {
    return { ...this["a host"], backupWrite: () => Promise.reject(new Error("No space left")) };
  },
  "no host": undefined,
};

/**
 * The ids run from 501 to 620, clear of the stored rows' 1 to 70. In batches of 50 that makes
 * 501–550, 551–600 and 601–620, so a failure at id 610 strikes after two batches have been
 * committed.
 */
const BACKUP = {
  schemaVersion: 12,
  transactions: sampleRows(120, 2).map((row, index) => ({ ...row, id: 501 + index })),
  accounts: [{ name: "Savings" }],
  overrides: [],
};

let before: Awaited<ReturnType<typeof ledger>>;

beforeEach(async () => {
  // Clearing the stores would not reset the key generator. Deleting the database does, so the rows
  // get ids 1 to 70 each time.
  await deleteDatabase();
  safetyCopy = undefined;
  globalThis.quib = HOSTS["a host"];
  await store.importTransactions(sampleRows(70));
  await store.updateTransaction(3, { notes: "Birthday" });
  await store.addAccount({ name: "Visa", creditLimit: 5000 });
  before = await ledger();
  // Drops the messages of the setup, so that a log slice begins with those of the restore.
  clearLogBuffer();
});

afterEach(() => {
  globalThis.quib = undefined;
});

/**
 * Leaves out `exportedAt`, which differs between exports. The export throws while a restore is
 * unfinished, so a result also shows that the ledger is usable.
 */
async function ledger() {
  const { exportedAt, ...content } = await store.exportJSON();
  return content;
}

async function expectSettled(expected: unknown): Promise<void> {
  expect(await ledger()).toEqual(expected);
  expect(await readRestoreMark()).toBeUndefined();
  expect(safetyCopy).toBeUndefined();
}

/** Leaves the store as a crash would: only some of the backup's rows, and no rollback. */
async function cutOffRestore(): Promise<void> {
  const { clear } = IDBObjectStore.prototype;
  // The write of row 610 fails first. The patched `clear` then makes the rollback inside
  // `importJSON` fail too, so the mark stays. If a mark was already stored, `importJSON` attempts
  // no rollback and the first failure is enough.
  const mend = failWrites("transactions", ({ id }) => {
    if (id !== 610) return false;
    IDBObjectStore.prototype.clear = () => {
      throw new Error("Putting back fails too");
    };
    return true;
  });
  await expect(store.importJSON(BACKUP)).rejects.toThrow("The disk is broken");
  // Recovery has to clear the ledger as well, so the real `clear` must be back before `start`
  // runs.
  IDBObjectStore.prototype.clear = clear;
  mend();
  // Two batches of 50 were committed. The third was aborted as a whole, including its rows before
  // 610.
  expect(await store.getTransactionCount()).toBe(100);
}

async function start(): Promise<RecoveryNotice | undefined> {
  let last: RecoveryNotice | undefined;
  await checkAndRecoverBackup((notice) => {
    last = notice;
  });
  return last;
}

describe("restoring", () => {
  test("a backup's file gives back exactly what was stored, and leaves the rules", async () => {
    const file = JSON.stringify(await store.exportJSON());
    expect(file).toMatch(/^{"schemaVersion":12,"exportedAt":"[^"]+Z","transactions":\[/);
    // The rule is added after the file was made, so finding it after both restores shows that a
    // restore leaves rules alone.
    await store.addRule({ pattern: "VET", cat: "Pets", sub: "" });
    await store.importJSON(BACKUP);
    await expectSettled(BACKUP);
    expect(getLogBuffer().slice(0, 4)).toMatchObject([
      { msg: "db.importJSON.backupSaved", data: { txCount: 70 } },
      { msg: "db.importJSON.start", data: { txCount: 120, accounts: 1, batches: 3 } },
      { msg: "db.importJSON.cleared", data: { afterClearCount: 0 } },
      { msg: "db.importJSON.done", data: { expected: 120, stored: 120, match: true } },
    ]);
    await store.importJSON(JSON.parse(file));
    await expectSettled(before);
    expect(await store.getRules()).toHaveLength(1);
  });

  // A row without an id gets 71, because clearing a store does not restart its numbering after 70.
  // In the second case `schemaVersion` takes precedence, so the unsupported `version` 99 is never
  // looked at. Lists that are absent count as empty, which removes the Visa account.
  test.each([
    [
      "an old one without ids",
      { version: 2, transactions: [sampleRow()] },
      [{ ...sampleRow(), id: 71 }],
    ],
    ["an empty one", { schemaVersion: 12, version: 99, transactions: [] }, []],
  ])("takes %s", async (_, backup, transactions) => {
    await store.importJSON(backup);
    await expectSettled({ schemaVersion: 12, transactions, accounts: [], overrides: [] });
  });

  // The version "1.0.0" becomes NaN, which is not greater than 12, so that case is refused for its
  // lack of transactions. Version 13 is checked before the transactions are, hence its own
  // message. Rows without an id never count as duplicates.
  test.each([
    [null, "this file is not a Quibra backup."],
    [[sampleRow()], "this file is not a Quibra backup."],
    [{ name: "a package", version: "1.0.0" }, "this file is not a Quibra backup."],
    [{ transactions: { 1: sampleRow() } }, "this file is not a Quibra backup."],
    [{ transactions: [12.5] }, "the transactions of this backup are damaged."],
    [{ transactions: [], accounts: "Visa" }, "the accounts of this backup are damaged."],
    [{ transactions: [{ id: 4 }, {}, {}, { id: 4 }] }, "this backup holds transaction 4 twice."],
    [{ transactions: [{ id: 2 ** 53 }] }, "the id 9007199254740992 is too large."],
    [
      { schemaVersion: 13 },
      "backup is from schema v13, but this app only supports up to v12. Please update the app.",
    ],
  ])("refuses %j before it touches anything", async (data, reason) => {
    safetyCopy = "earlier";
    // Passing an Error compares the whole message, where a string would accept a part of it.
    await expect(store.importJSON(data)).rejects.toThrow(new Error(`Cannot import: ${reason}`));
    expect(await ledger()).toEqual(before);
    expect(safetyCopy).toBe("earlier");
  });

  // `importJSON` is called first and so gets its turn first. The 120 rows stored next are already
  // in the backup, which leaves one new row; it gets id 621, following 620, and the export then
  // sees 121 rows.
  test("what is asked meanwhile waits, and meets the whole backup", async () => {
    const [, imported, exported] = await Promise.all([
      store.importJSON(BACKUP),
      store.storeNewRows([...sampleRows(120, 2), sampleRow()]),
      store.exportJSON(),
    ]);
    expect(imported.addedIds).toEqual([621]);
    expect(exported.transactions).toHaveLength(121);
  });

  test("a count that does not match is a failure", async () => {
    // Row 501 was committed with the first batch and vanishes while the third is written. No write
    // fails, so only the final count can notice. The rollback writes ids 1 to 70 and does not
    // trigger this again.
    onTestFinished(
      meddleWithWrites("transactions", ({ id }, rows) => id === 610 && rows.delete(501)),
    );
    await expect(store.importJSON(BACKUP)).rejects.toThrow("120 transactions, but 119 were stored");
    await expectSettled(before);
  });

  test("where the mark cannot be written, nothing is cleared", async () => {
    // The mark is put in the same transaction that clears the ledger, so its failure undoes the
    // clearing. The rollback then finds no mark and does nothing.
    onTestFinished(failWrites("schema_meta"));
    await expect(store.importJSON(BACKUP)).rejects.toThrow("The disk is broken");
    expect(await ledger()).toEqual(before);
    // The host had already saved its copy before the failure, and this start removes it without a
    // notice.
    expect(await start()).toBeUndefined();
    await expectSettled(before);
  });
});

// With no mark stored, the copy must not be put back, or rows the user deleted would return.
test("a stale copy goes silently, also beside a store that the user has emptied", async () => {
  safetyCopy = JSON.stringify(await store.exportJSON());
  await store.clearTransactions();
  expect(await start()).toBeUndefined();
  await expectSettled({ ...before, transactions: [] });
});

describe.each(Object.keys(HOSTS) as (keyof typeof HOSTS)[])("with %s", (host) => {
  // Runs after the outer hook, so the ledger is already filled and only the host is exchanged.
  beforeEach(() => {
    globalThis.quib = HOSTS[host];
  });

  test("a restore that fails half-way puts back what was there, and tells why", async () => {
    // The object passes `checkIds`, which looks only for duplicates and large numbers, but
    // IndexedDB rejects it as a key. As row 121 it fails in the third batch.
    const transactions = [...BACKUP.transactions, { id: { not: "a key" } }];
    const restoring = store.importJSON({ ...BACKUP, transactions });
    await expect(restoring).rejects.toMatchObject({ name: "DataError" });
    await expectSettled(before);
  });

  test("a restore that was cut off is undone at the next start, before anything is read", async () => {
    await cutOffRestore();
    // Both calls start together. A count of 70 instead of 100 shows that the read waited for the
    // recovery.
    const [notice, count] = await Promise.all([start(), store.getTransactionCount()]);
    expect(notice?.message).toBe(
      "A previous import didn't complete. Your data has been automatically restored (70 transactions).",
    );
    expect(count).toBe(70);
    await expectSettled(before);
  });
});

describe("after a restore that was cut off", () => {
  test("a store that was empty is emptied again", async () => {
    // An empty ledger gives a mark without a copy, and the host is not asked to save one.
    await store.clearAllData();
    await cutOffRestore();
    await start();
    await expectSettled({ schemaVersion: 12, transactions: [], accounts: [], overrides: [] });
  });

  test("a store that had no rows gets none from an older copy, and keeps its accounts", async () => {
    // The host is asked to save only if there are rows, so this older copy with 70 rows stays in
    // place. Recovery must take the accounts from the copy inside the mark instead.
    safetyCopy = JSON.stringify(before);
    await store.clearTransactions();
    await cutOffRestore();
    await start();
    await expectSettled({ ...before, transactions: [] });
  });

  test("nothing is written that the recovery would take away, nor are its remains exported", async () => {
    await cutOffRestore();
    const refusal = "A restore did not complete";
    await expect(store.storeNewRows([sampleRow()])).rejects.toThrow(refusal);
    await expect(store.renameAccount("Visa", "Card")).rejects.toThrow(refusal);
    await expect(store.exportJSON()).rejects.toThrow(refusal);
    await expect(exportFile()).rejects.toThrow(refusal);
  });

  test("a recovery that fails, and another restore that does, leave the copy for the next", async () => {
    await cutOffRestore();
    const mend = failWrites("transactions");
    expect(await start()).toMatchObject({ state: "failed" });
    mend();
    // The mark is still stored, so this restore saves no new copy. Otherwise the partial ledger
    // would replace the only good one.
    await cutOffRestore();
    await start();
    await expectSettled(before);
  });

  test("a copy that cannot be read is kept, until the user restores a backup", async () => {
    await cutOffRestore();
    safetyCopy = "";
    expect((await start())?.message).toContain("cannot be read");
    // The second start gives the same notice because the first gave up neither the mark nor the
    // copy.
    expect((await start())?.message).toContain("cannot be read");
    await store.importJSON(BACKUP);
    await expectSettled(BACKUP);
  });

  test("a copy that is gone is told once, and the user may go on", async () => {
    await cutOffRestore();
    safetyCopy = undefined;
    expect((await start())?.message).toContain("is gone");
    expect(await start()).toBeUndefined();
    expect(await store.storeNewRows([sampleRow()])).toMatchObject({ added: 1 });
  });

  test("the copy outlives a database that the browser has thrown away", async () => {
    await cutOffRestore();
    await deleteDatabase();
    // This host reports that a copy exists but reads nothing. The failed start must not use up the
    // copy, which the next start still needs.
    globalThis.quib = { ...HOSTS["a host"], backupRead: async () => null };
    expect(await start()).toMatchObject({ state: "failed" });
    globalThis.quib = HOSTS["a host"];
    expect(await start()).toMatchObject({ state: "restored" });
    await expectSettled(before);
  });

  test("data that the user removes does not come back", async () => {
    await cutOffRestore();
    await store.clearAllData();
    // Removing all data must take the copy along, or the next start could bring the data back.
    expect(safetyCopy).toBeUndefined();
    expect(await start()).toBeUndefined();
    await expectSettled({ schemaVersion: 12, transactions: [], accounts: [], overrides: [] });
  });
});

test.each([0, 1, 500, 501])("the file of %i rows is the export as indented JSON", async (count) => {
  // Quotes, brackets, a line break and non-ASCII text would expose an export that handles the JSON
  // as plain text carelessly.
  const transactions = sampleRows(count).map((row) => ({ ...row, notes: 'Café "[]" ☕\n' }));
  await store.clearAllData();
  await store.importTransactions(transactions);
  await store.addAccount({ name: "Visa []" });
  const text = await (await exportFile()).text();
  const { exportedAt } = JSON.parse(text);
  // Overwriting `exportedAt` after the spread keeps its place among the keys, which matters
  // because the texts are compared exactly.
  const backup = { ...(await store.exportJSON()), exportedAt };
  expect(backup.transactions).toHaveLength(count);
  expect(text).toBe(JSON.stringify(backup, null, 2));
});
