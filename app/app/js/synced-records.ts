/**
 * The database layer of the chat and of family messaging. Their records carry sync stamps and are
 * never removed: deleting one marks it as a tombstone, which reads leave out unless asked.
 */

import {
  idbEach,
  idbGet,
  idbGetAll,
  idbGetAllByKey,
  inTransaction,
  requestResult,
  sharedDatabase,
} from "./lib/idb.ts";

export interface SyncedRecord {
  id: string;
  updatedAt?: string;
  /** Only a tombstone has this. */
  deletedAt?: string;
}

export interface ReadOptions {
  includeDeleted?: boolean;
}

/** Selects the records that have `key` in the named index. */
export interface IndexMatch {
  index: string;
  key: IDBValidKey;
}

/**
 * Each call runs in one transaction without a time limit. A write resolves after its commit, and
 * writes are applied in the order of the calls.
 */
export interface RecordStore<T extends SyncedRecord> {
  get(id: string, options?: ReadOptions): Promise<T | null>;
  /** Returns the records in id order: all of them, or those that `where` selects. */
  list(options?: ReadOptions & { where?: IndexMatch }): Promise<T[]>;
  /**
   * Returns the last `count` live records of an index's range that `accepts` keeps, in the index's
   * order. It reads no further back than it must.
   */
  listLast(
    index: string,
    range: IDBKeyRange,
    count: number,
    accepts: (record: T) => boolean,
  ): Promise<T[]>;
  /** Inserts the record or replaces the one with its id. */
  put(record: T): Promise<void>;
  /**
   * Reads, changes and writes a record without another write in between. `change` also receives a
   * tombstone, and null for an unknown id. If it returns null, nothing is written.
   * Returns what was written.
   */
  update(id: string, change: (stored: T | null) => T | null): Promise<T | null>;
  /** Like `update`, for several distinct ids in one transaction. */
  updateEach(
    ids: readonly string[],
    change: (stored: T | null, id: string) => T | null,
  ): Promise<T[]>;
  /** Like `update`, for every live record or for those that `where` selects. */
  updateLive(change: (stored: T) => T | null, where?: IndexMatch): Promise<T[]>;
  /** Tombstones the record if it exists. A tombstone is stamped again. */
  softDelete(id: string, stamp?: string): Promise<void>;
  /** Tombstones every live record, or those that `where` selects. */
  softDeleteLive(stamp: string, where?: IndexMatch): Promise<void>;
}

/** The indexes of one store by name. None of them is unique. */
export type Indexes = Record<string, { keyPath: string | string[]; multiEntry?: boolean }>;

export interface RecordDatabase<Name extends string> {
  store<T extends SyncedRecord>(name: Name): RecordStore<T>;
  /** Closes the connection and deletes the database. */
  deleteForTests(): Promise<void>;
}

/** The first operation opens the database. If that fails, every later one fails with its error. */
export function recordDatabase<Name extends string>(
  name: string,
  stores: Record<Name, Indexes>,
): RecordDatabase<Name> {
  const database = sharedDatabase({ name, version: 1, upgrade: (db) => createStores(db, stores) });

  async function connect(): Promise<IDBDatabase> {
    if (!globalThis.indexedDB) throw new Error("IndexedDB is unavailable");
    return database.connect();
  }

  return {
    store: (storeName) => recordStore(connect, storeName),
    async deleteForTests() {
      await database.reset();
      await requestResult(indexedDB.deleteDatabase(name));
    },
  };
}

let lastStampMs = 0;

/**
 * Returns the current time as an ISO stamp, but always a later one than the call before, so that
 * records made within one millisecond keep their order.
 */
export function nextStamp(): string {
  lastStampMs = Math.max(Date.now(), lastStampMs + 1);
  return new Date(lastStampMs).toISOString();
}

/** Orders stamps as text, oldest first. A missing stamp is the oldest. */
export function compareStamps(a: string | null | undefined, b: string | null | undefined): number {
  const [left, right] = [a ?? "", b ?? ""];
  return left < right ? -1 : left > right ? 1 : 0;
}

function createStores(db: IDBDatabase, stores: Record<string, Indexes>): void {
  for (const [name, indexes] of Object.entries(stores)) {
    if (db.objectStoreNames.contains(name)) continue;
    const store = db.createObjectStore(name, { keyPath: "id" });
    for (const [index, { keyPath, multiEntry = false }] of Object.entries(indexes)) {
      store.createIndex(index, keyPath, { multiEntry });
    }
  }
}

function recordStore<T extends SyncedRecord>(
  connect: () => Promise<IDBDatabase>,
  name: string,
): RecordStore<T> {
  async function run<Result>(
    mode: IDBTransactionMode,
    work: (store: IDBObjectStore) => Promise<Result>,
  ): Promise<Result> {
    const options = { mode, label: name, timeoutMs: Number.POSITIVE_INFINITY };
    return inTransaction(await connect(), [name], options, (tx) => work(tx.objectStore(name)));
  }

  const select = (store: IDBObjectStore, where?: IndexMatch) =>
    where ? idbGetAllByKey<T>(store.index(where.index), where.key) : idbGetAll<T>(store);

  const records: RecordStore<T> = {
    async get(id, { includeDeleted } = {}) {
      const record = await run("readonly", (store) => idbGet<T>(store, id));
      return record && (includeDeleted || isLive(record)) ? record : null;
    },
    async list({ includeDeleted, where } = {}) {
      const found = await run("readonly", (store) => select(store, where));
      return includeDeleted ? found : found.filter(isLive);
    },
    listLast: (index, range, count, accepts) =>
      run("readonly", async (store) => {
        const found: T[] = [];
        const request = store.index(index).openCursor(range, "prev");
        while (found.length < count) {
          const cursor = await requestResult(request);
          if (!cursor) break;
          const record: T = cursor.value;
          if (isLive(record) && accepts(record)) found.push(record);
          if (found.length < count) cursor.continue();
        }
        return found.reverse();
      }),
    put: (record) => run("readwrite", async (store) => void store.put(record)),
    update: (id, change) =>
      run("readwrite", async (store) => {
        const changed = change((await idbGet<T>(store, id)) ?? null);
        if (changed) store.put(changed);
        return changed;
      }),
    updateEach: (ids, change) =>
      run("readwrite", async (store) => {
        const stored = await idbEach<string, T | undefined>(ids, (id) => store.get(id));
        const changed = ids.flatMap((id, index) => change(stored[index] ?? null, id) ?? []);
        await idbEach(changed, (record) => store.put(record));
        return changed;
      }),
    updateLive: (change, where) =>
      run("readwrite", async (store) => {
        const live = (await select(store, where)).filter(isLive);
        const changed = live.flatMap((record) => change(record) ?? []);
        await idbEach(changed, (record) => store.put(record));
        return changed;
      }),
    async softDelete(id, stamp = nextStamp()) {
      await records.update(id, (record) => record && tombstone(record, stamp));
    },
    async softDeleteLive(stamp, where) {
      await records.updateLive((record) => tombstone(record, stamp), where);
    },
  };
  return records;
}

function isLive(record: SyncedRecord): boolean {
  return !record.deletedAt;
}

function tombstone<T extends SyncedRecord>(record: T, stamp: string): T {
  return { ...record, deletedAt: stamp, updatedAt: stamp };
}
