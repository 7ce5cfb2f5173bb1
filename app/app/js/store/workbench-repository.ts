/** A repository stores one kind of workbench record. Documents and dovets each have their own. */

import { TIMEOUT_MS } from "../lib/idb.ts";
import { withFields } from "../lib/records.ts";
import { idbGet, idbGetAll, read, write } from "./connection.ts";
import { createCrossTabLock } from "./cross-tab-lock.ts";
import {
  appendWorkbenchChange,
  type EntityType,
  mintWorkbenchCode,
  stampWorkbenchMetadata,
  type WorkbenchRecord,
} from "./workbench.ts";

/** A row must match every filter that is given. An empty string counts as not given. */
export interface WorkbenchFilters {
  includeDeleted?: boolean;
  tag?: string;
}

export interface RepositorySetup<Row, Filters> {
  store: string;
  entityType: EntityType;
  /** Returns fields that overwrite those of the record before it is saved. */
  defaults?(record: Partial<Row>): Partial<Row>;
  /** Called after each write has committed. */
  onSaved?(row: Row): void;
  /** Returns whether the row passes the filters that are specific to this kind of record. */
  passes(row: Row, filters: Partial<Filters>): boolean;
}

/** Inserts the record, or replaces the whole row that has its id. Returns the stored row. */
export type Save<Row> = (record: Partial<Row>) => Promise<Row>;

/** Every method that takes an id returns null if no row has that id. */
export interface Repository<Row, Filters> {
  save: Save<Row>;
  get(id: string): Promise<Row | null>;
  /**
   * Looks `key` up in each index and returns the first match, even a deleted one. Within an index
   * the lowest id wins. `step` labels the transaction in error messages.
   */
  find(indexes: string[], key: string, step: string): Promise<Row | null>;
  /** Returns the matching rows, sorted by id. */
  list(filters?: Filters): Promise<Row[]>;
  count(filters?: Filters): Promise<number>;
  /** Updates the given fields of the row. A field set to `undefined` is removed. */
  patch(id: string, fields: Partial<Row>): Promise<Row | null>;
  softDelete(id: string): Promise<Row | null>;
  restore(id: string): Promise<Row | null>;
  /**
   * Runs a job that reads and then saves, with no other write in between. The job must write
   * through the `save` it receives: the repository's own write methods would deadlock.
   */
  withWriteLock<T>(job: (save: Save<Row>) => Promise<T>): Promise<T>;
}

export function createRepository<Row extends WorkbenchRecord, Filters extends WorkbenchFilters>(
  setup: RepositorySetup<Row, Filters>,
): Repository<Row, Filters> {
  const { store, entityType, defaults, passes } = setup;
  const recordType = entityType.toLowerCase() as Lowercase<EntityType>;
  const withLock = createCrossTabLock(`quib-${store}`);
  const labelled = (step: string) => ({ label: `${store}.${step}`, timeoutMs: TIMEOUT_MS });

  const lookUp = (id: string, step: string) =>
    read([store], (rows) => idbGet<Row>(rows, id), labelled(step));

  async function save(given: Partial<Row>): Promise<Row> {
    const record = { ...given, ...defaults?.(given) };
    const existing = record.id ? await lookUp(record.id, "lookup") : undefined;
    if (!existing && !record.code) record.code = await mintWorkbenchCode({ entityType, record });
    const row = stampWorkbenchMetadata<Row>(record, { existing });
    await write([store], (rows) => rows.put(row), labelled("save"));
    setup.onSaved?.(row);
    const op = existing ? "update" : "insert";
    await appendWorkbenchChange({ entityType: recordType, id: row.id, op });
    return row;
  }

  async function list(filters: Partial<Filters> = {}): Promise<Row[]> {
    const rows = await read([store], idbGetAll<Row>, labelled("list"));
    return rows.filter(
      (row) =>
        (filters.includeDeleted || !row.deletedAt) &&
        holds(row.tags, filters.tag) &&
        passes(row, filters),
    );
  }

  function withRow(id: string, change: (row: Row) => Promise<Row>): Promise<Row | null> {
    return withLock(async () => {
      const row = await lookUp(id, "get");
      return row ? change(row) : null;
    });
  }

  return {
    // Copy the record now, because the caller may change it while the save waits for the lock.
    save: ({ ...record }) => withLock(() => save(record as Partial<Row>)),
    get: async (id) => (await lookUp(id, "get")) ?? null,
    async find(indexes, key, step) {
      const inEach = (rows: IDBObjectStore) =>
        Promise.all(indexes.map((index) => idbGet<Row>(rows.index(index), key)));
      return (await read([store], inEach, labelled(step))).find(Boolean) ?? null;
    },
    list,
    count: async (filters) => (await list(filters)).length,
    patch: (id, fields) => withRow(id, (row) => save(withFields(row, fields))),
    softDelete: (id) =>
      withRow(id, async (row) =>
        row.deletedAt ? row : save({ ...row, deletedAt: new Date().toISOString() }),
      ),
    restore: (id) =>
      withRow(id, async (row) => {
        const { deletedAt, ...live } = row;
        if (!deletedAt) return row;
        const restored = await save(live as Row);
        await appendWorkbenchChange({ entityType: recordType, id, op: "restore" });
        return restored;
      }),
    withWriteLock: (job) => withLock(() => job(save)),
  };
}

/** Returns whether `list` contains `wanted`. An unset filter matches every row. */
export function holds(list: readonly string[] | undefined, wanted: string | undefined): boolean {
  return !wanted || (Array.isArray(list) && list.includes(wanted));
}

/**
 * Returns whether `value` equals `wanted` or one of its items. An unset filter matches every row.
 */
export function isAmong(value: unknown, wanted: string | readonly string[] | undefined): boolean {
  return !wanted || [wanted].flat().some((each) => each === value);
}
