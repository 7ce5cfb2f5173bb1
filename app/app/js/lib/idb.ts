/** Wraps IndexedDB in promises and keeps one shared connection per database. */

import { slices } from "./lists.ts";

export interface DatabaseSetup {
  name: string;
  version: number;
  /**
   * Migrates the schema to `version`. It may wait only for requests of its own transaction. If it
   * throws, the whole upgrade is rolled back and the open fails.
   */
  upgrade(db: IDBDatabase, tx: IDBTransaction, oldVersion: number): void;
  /** Called when another page has an older version open. The open continues once that closes. */
  blocked?(): void;
  /** Runs after the database has opened and before `connect` resolves. */
  opened?(db: IDBDatabase): Promise<void>;
  failed?(error: unknown): void;
}

export interface SharedDatabase {
  /**
   * The first call opens the database. Later calls return the same promise, even a rejected one.
   */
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
    // The browser closed the connection, for example because the site's data was deleted.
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
      // The error is not rethrown, because the page would also report it as uncaught.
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

// These helpers are async so that an invalid key rejects instead of throwing synchronously.

export async function idbGet<T>(
  source: IDBObjectStore | IDBIndex,
  key: IDBValidKey,
): Promise<T | undefined> {
  return requestResult(source.get(key));
}

/** Returns the key of the added record. */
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

/** A batch this large deserializes in a few milliseconds. The page can respond between batches. */
const RECORDS_AT_ONCE = 2000;

/** Reads all records of a large store in batches, in key order. The store's key must be `id`. */
export async function idbGetAllInRanges<T extends { id: IDBValidKey }>(
  store: IDBObjectStore,
): Promise<T[]> {
  const records: T[] = [];
  await idbReadRanges<T>(store, RECORDS_AT_ONCE, (range) => records.push(...range));
  return records;
}

/**
 * Passes the records to `take` in key order, at most `count` at a time. The database reads the next
 * batch while `take` works on the current one. The store's key must be `id`.
 */
export async function idbReadRanges<T extends { id: IDBValidKey }>(
  store: IDBObjectStore,
  count: number,
  take: (range: T[]) => void,
): Promise<void> {
  let request: IDBRequest<T[]> | undefined = store.getAll(null, count);
  while (request) {
    const range: T[] = await requestResult(request);
    const last = range[count - 1];
    request = last && store.getAll(IDBKeyRange.lowerBound(last.id, true), count);
    if (range.length > 0) take(range);
  }
}

export async function idbGetAllByKey<T>(index: IDBIndex, key: IDBValidKey): Promise<T[]> {
  return idbGetAll(index, IDBKeyRange.only(key));
}

export async function idbCount(store: IDBObjectStore): Promise<number> {
  return requestResult(store.count());
}

/** A batch this large is issued in a few milliseconds. The page can respond between batches. */
export const REQUESTS_AT_ONCE = 500;

/**
 * Issues one request per item and returns the results in order. The requests must belong to one
 * transaction. Each batch is issued while the previous one is still running, so that the database
 * is never idle.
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

/**
 * Waits for the last request only: requests finish in order, and a failure aborts all later ones.
 */
function resultsOf<Result>(requests: IDBRequest<Result>[]): Promise<Result[]> {
  const last = requests.at(-1) as IDBRequest<Result>;
  const results = requestResult(last).then(() => requests.map(({ result }) => result));
  // If an earlier batch fails, nothing awaits this promise and its rejection would be unhandled.
  results.catch(() => {});
  return results;
}

export interface TransactionOptions extends IDBTransactionOptions {
  mode?: IDBTransactionMode;
  /** Names the transaction in error messages. */
  label?: string;
  /** How long the transaction may go without progress. Infinity disables the timeout. */
  timeoutMs?: number;
}

export const TIMEOUT_MS = 30_000;

/**
 * Every write transaction must be opened here, because no two may run at once, even on different
 * stores. If Chromium (as of version 156) is killed with two of them open in one database, it
 * treats the site's databases as corrupt at its next start and deletes them all. Each write
 * therefore also locks the database's first store, so that the browser runs writes one at a time,
 * across tabs too.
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
 * Runs `work` in a transaction and returns its result after the commit. If `work` or the
 * transaction fails, everything is rolled back and the promise rejects. `work` may await only
 * requests of this transaction.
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
    // When the browser aborts a transaction, its requests report only "aborted". The cause is in
    // `tx.error`.
    const reason = tx.error ?? error;
    try {
      tx.abort();
    } catch {
      // The transaction has already finished or is committing.
    }
    // A slow commit can time out when it is too late to abort. If it completes, it is a success.
    const noAnswer = new Promise<void>((resolve) => setTimeout(resolve, TIMEOUT_MS));
    if (!(await Promise.race([committed, noAnswer]))) throw reason;
  }
  return result;
}

/** Records when a request or transaction last succeeded on each connection. */
const lastProgress = new WeakMap<IDBDatabase, number>();

/**
 * Resolves when the transaction commits. Call it once, right after issuing the requests. It rejects
 * if the transaction fails, or if no request on the connection has succeeded for `timeoutMs`. So a
 * stuck transaction times out, but a long one, or one queued behind a long one, does not. A timeout
 * does not abort the transaction.
 */
export function idbComplete(tx: IDBTransaction, label = "", timeoutMs = TIMEOUT_MS): Promise<void> {
  const tag = label && ` [${label}]`;
  const noteProgress = () => lastProgress.set(tx.db, performance.now());
  // A request's success event does not bubble, so it is caught in the capture phase.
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
    // `tx.error` is set only on abort, which follows this event, so the request's error is used.
    tx.onerror = ({ target }) => fail(tx.error ?? (target as IDBRequest).error, "error");
    tx.onabort = () => fail(tx.error, "aborted");
  });
}
