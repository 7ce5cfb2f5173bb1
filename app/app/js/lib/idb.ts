/** Promises over IndexedDB, and the one shared connection that each database of the page has. */

import { slices } from "./lists.ts";

export interface DatabaseSetup {
  name: string;
  version: number;
  /**
   * Brings the schema up to `version`. It may wait for nothing but requests of its own
   * transaction; what it throws undoes the whole upgrade and fails the open.
   */
  upgrade(db: IDBDatabase, tx: IDBTransaction, oldVersion: number): void;
  /** Another page holds the database at an older version; the open goes on once it lets go. */
  blocked?(): void;
  /** Done before anyone gets the connection. */
  opened?(db: IDBDatabase): Promise<void>;
  failed?(error: unknown): void;
}

export interface SharedDatabase {
  /** The first call opens the database; later ones get the same promise, also when that failed. */
  connect(): Promise<IDBDatabase>;
  /** Closes the connection; the next `connect` opens a new one. */
  reset(): Promise<void>;
}

export function sharedDatabase(setup: DatabaseSetup): SharedDatabase {
  let connection: Promise<IDBDatabase> | undefined;

  async function open(): Promise<IDBDatabase> {
    let db: IDBDatabase;
    try {
      db = await openDatabase(setup);
    } catch (error) {
      setup.failed?.(error);
      throw error;
    }
    const forget = () => {
      connection = undefined;
    };
    // The browser closed it, because the site's data was deleted say.
    db.onclose = forget;
    // Another page wants a newer version, or to delete the database.
    db.onversionchange = () => {
      db.close();
      forget();
    };
    await setup.opened?.(db);
    return db;
  }

  return {
    connect() {
      connection ??= open();
      return connection;
    },
    async reset() {
      const current = connection;
      connection = undefined;
      await current?.then((db) => db.close()).catch(() => {});
    },
  };
}

function openDatabase({ name, version, upgrade, blocked }: DatabaseSetup): Promise<IDBDatabase> {
  const request = indexedDB.open(name, version);
  request.onupgradeneeded = ({ oldVersion }) => {
    const tx = request.transaction as IDBTransaction;
    try {
      upgrade(request.result, tx, oldVersion);
    } catch {
      // Left to escape, it would also be reported as an uncaught error of the page.
      tx.abort();
    }
  };
  request.onblocked = () => blocked?.();
  return requestResult(request);
}

export function requestResult<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
}

// Asynchronous, so that a key the database cannot accept rejects like any other failure.

export async function idbGet<T>(
  source: IDBObjectStore | IDBIndex,
  key: IDBValidKey,
): Promise<T | undefined> {
  return requestResult(source.get(key));
}

/** Gives the key of the added record. */
export async function idbAdd<Key extends IDBValidKey>(
  store: IDBObjectStore,
  record: unknown,
): Promise<Key> {
  return (await requestResult(store.add(record))) as Key;
}

export async function idbGetAll<T>(
  source: IDBObjectStore | IDBIndex,
  range?: IDBKeyRange,
): Promise<T[]> {
  return requestResult(source.getAll(range));
}

/** So many records are read in one go: some milliseconds of unpacking, then the page has a turn. */
const RECORDS_AT_ONCE = 2000;

/** All records of a store that may be long, in the order of their keys, which are their `id`. */
export async function idbGetAllInRanges<T extends { id: IDBValidKey }>(
  store: IDBObjectStore,
): Promise<T[]> {
  const records: T[] = [];
  for (;;) {
    const last = records.at(-1);
    const rest = last && IDBKeyRange.lowerBound(last.id, true);
    const range: T[] = await requestResult(store.getAll(rest, RECORDS_AT_ONCE));
    records.push(...range);
    if (range.length < RECORDS_AT_ONCE) return records;
  }
}

export async function idbGetAllByKey<T>(index: IDBIndex, key: IDBValidKey): Promise<T[]> {
  return idbGetAll(index, IDBKeyRange.only(key));
}

export async function idbCount(store: IDBObjectStore): Promise<number> {
  return requestResult(store.count());
}

/** So many requests are placed in one go: a few milliseconds, after which the page has a turn. */
export const REQUESTS_AT_ONCE = 500;

/**
 * Places one request for each item, all in one transaction, and gives their results in order.
 * The next slice is placed while the database still works on the last, so it never runs dry.
 */
export async function idbEach<Item, Result>(
  items: readonly Item[],
  place: (item: Item) => IDBRequest<Result>,
): Promise<Result[]> {
  const results: Result[] = [];
  let underWay: Promise<Result[]> | undefined;
  for (const slice of slices(items, REQUESTS_AT_ONCE)) {
    const placed = resultsOf(slice.map(place));
    results.push(...((await underWay) ?? []));
    underWay = placed;
  }
  return results.concat((await underWay) ?? []);
}

/** Requests succeed in their order, and one that fails takes all behind it along. */
function resultsOf<Result>(requests: IDBRequest<Result>[]): Promise<Result[]> {
  const last = requests.at(-1) as IDBRequest<Result>;
  const results = requestResult(last).then(() => requests.map(({ result }) => result));
  // Nobody comes to wait for these after an earlier failure.
  results.catch(() => {});
  return results;
}

export interface TransactionOptions extends IDBTransactionOptions {
  mode?: IDBTransactionMode;
  /** Names the transaction in the message of a failure. */
  label?: string;
  /** How long it may go without progress; Infinity waits for ever. */
  timeoutMs?: number;
}

export const TIMEOUT_MS = 30_000;

/**
 * Every transaction that writes must be opened here, because no two may run at once, not even on
 * different stores. When Chromium (156 still) dies with two of them open in one database, it takes
 * the site's databases for corrupt at its next start, and deletes them all. So each also holds the
 * database's first store, and the browser makes them take turns, those of other tabs too.
 */
export function openTransaction(
  db: IDBDatabase,
  stores: readonly string[],
  { mode, durability }: TransactionOptions,
): IDBTransaction {
  const shared = mode === "readwrite" ? [...db.objectStoreNames].slice(0, 1) : [];
  return db.transaction([...stores, ...shared], mode, { durability });
}

/**
 * Gives what `work` gives, once its transaction has committed. After any failure, in `work` or
 * around it, nothing of it is kept. `work` may wait for nothing but requests of the transaction.
 */
export async function inTransaction<T>(
  db: IDBDatabase,
  stores: readonly string[],
  options: TransactionOptions,
  work: (tx: IDBTransaction) => T | Promise<T>,
): Promise<T> {
  const tx = openTransaction(db, stores, options);
  const committed = new Promise<boolean>((resolve) => {
    tx.addEventListener("complete", () => resolve(true));
    tx.addEventListener("abort", () => resolve(false));
  });
  const result = (async () => work(tx))();
  try {
    await Promise.all([result, idbComplete(tx, options.label, options.timeoutMs)]);
  } catch (error) {
    // The requests of a transaction that the browser gave up say only that it was aborted.
    const reason = tx.error ?? error;
    try {
      tx.abort();
    } catch {
      // It has ended already, or is being committed.
    }
    // A slow commit can time out and yet not be stopped. What was stored is no failure.
    const noAnswer = new Promise<void>((resolve) => setTimeout(resolve, TIMEOUT_MS));
    if (!(await Promise.race([committed, noAnswer]))) throw reason;
  }
  return result;
}

/** When each connection last answered a request. */
const lastProgress = new WeakMap<IDBDatabase, number>();

/**
 * Resolves when the transaction commits. Call it once, right after placing the requests. It rejects
 * when its database has answered nobody for `timeoutMs`: a stuck transaction shows, while a long one,
 * and one that waits behind a long one, take their time. The transaction itself goes on.
 */
export function idbComplete(tx: IDBTransaction, label = "", timeoutMs = TIMEOUT_MS): Promise<void> {
  const tag = label && ` [${label}]`;
  const noteProgress = () => lastProgress.set(tx.db, performance.now());
  // A request's success does not bubble, but it passes the transaction on its way down.
  tx.addEventListener("success", noteProgress, true);

  return new Promise((resolve, reject) => {
    const watch = () => {
      const left = (lastProgress.get(tx.db) ?? -timeoutMs) + timeoutMs - performance.now();
      if (left > 0) timer = setTimeout(watch, left);
      else reject(new Error(`IDB transaction timed out after ${timeoutMs}ms${tag}`));
    };
    let timer = Number.isFinite(timeoutMs) ? setTimeout(watch, timeoutMs) : undefined;
    const fail = (error: DOMException | null | undefined, what: string) => {
      clearTimeout(timer);
      reject(error ?? new Error(`IDB transaction ${what}${tag}`));
    };
    tx.oncomplete = () => {
      clearTimeout(timer);
      noteProgress();
      resolve();
    };
    // The transaction takes over its request's error only when it aborts, after this event.
    tx.onerror = ({ target }) => fail(tx.error ?? (target as IDBRequest).error, "error");
    tx.onabort = () => fail(tx.error, "aborted");
  });
}
