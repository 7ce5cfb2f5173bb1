/** Promises over IndexedDB, and the one shared connection that each database of the page has. */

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

/**
 * Resolves when the transaction commits. Call it once, right after placing the requests. Past the
 * time limit it rejects, so that a stuck transaction shows, but the transaction itself goes on.
 */
export function idbComplete(tx: IDBTransaction, label = "", timeoutMs = 30_000): Promise<void> {
  const tag = label && ` [${label}]`;
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      reject(new Error(`IDB transaction timed out after ${timeoutMs}ms${tag}`));
    }, timeoutMs);
    const fail = (error: DOMException | null | undefined, what: string) => {
      clearTimeout(timer);
      reject(error ?? new Error(`IDB transaction ${what}${tag}`));
    };
    tx.oncomplete = () => {
      clearTimeout(timer);
      resolve();
    };
    // The transaction takes over its request's error only when it aborts, after this event.
    tx.onerror = ({ target }) => fail(tx.error ?? (target as IDBRequest).error, "error");
    tx.onabort = () => fail(tx.error, "aborted");
  });
}
