/** Keeps the workbench's records of one kind. Documents and dovets are two of these. */

import { TIMEOUT_MS } from "../lib/idb.ts";
import { withFields } from "../lib/records.ts";
import { idbGet, idbGetAll, read, write } from "./connection.ts";
import { createSiteQueue } from "./cross-tab-lock.ts";
import {
  appendWorkbenchChange,
  type EntityType,
  mintWorkbenchCode,
  stampWorkbenchMetadata,
  type WorkbenchRecord,
} from "./workbench.ts";

/** All that are given must hold; an empty text counts as not given. */
export interface WorkbenchFilters {
  includeDeleted?: boolean;
  tag?: string;
}

export interface RepositorySetup<Row, Filters> {
  store: string;
  entityType: EntityType;
  /** The fields to lay over a record before it is saved. */
  defaults?(record: Partial<Row>): Partial<Row>;
  /** After each write. */
  onSaved?(row: Row): void;
  /** Whether the row passes the filters that are this kind's own. */
  passes(row: Row, filters: Partial<Filters>): boolean;
}

/** Inserts the record, or replaces the row of its id whole, and gives what is stored now. */
export type Save<Row> = (record: Partial<Row>) => Promise<Row>;

/** Whatever takes an id gives null when no row has it. */
export interface Repository<Row, Filters> {
  save: Save<Row>;
  get(id: string): Promise<Row | null>;
  /** The row with the lowest id in the first of the indexes that has this key, deleted or not. */
  find(indexes: string[], key: string, step: string): Promise<Row | null>;
  /** In the order of their ids. */
  list(filters?: Filters): Promise<Row[]>;
  count(filters?: Filters): Promise<number>;
  /** Saves the row with these fields; one that is named without a value goes. */
  patch(id: string, fields: Partial<Row>): Promise<Row | null>;
  softDelete(id: string): Promise<Row | null>;
  restore(id: string): Promise<Row | null>;
  /** For work that reads and then saves: nobody else writes until it has ended. */
  inTurn<T>(job: (save: Save<Row>) => Promise<T>): Promise<T>;
}

export function createRepository<Row extends WorkbenchRecord, Filters extends WorkbenchFilters>(
  setup: RepositorySetup<Row, Filters>,
): Repository<Row, Filters> {
  const { store, entityType, defaults, passes } = setup;
  const recordType = entityType.toLowerCase() as Lowercase<EntityType>;
  const queue = createSiteQueue(`quib-${store}`);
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
    return queue(async () => {
      const row = await lookUp(id, "get");
      return row ? change(row) : null;
    });
  }

  return {
    // Copied now: the caller may change its record while it waits.
    save: ({ ...record }) => queue(() => save(record as Partial<Row>)),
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
    inTurn: (job) => queue(() => job(save)),
  };
}

/** For filters: whether the row's list has what is wanted. */
export function holds(list: readonly string[] | undefined, wanted: string | undefined): boolean {
  return !wanted || (Array.isArray(list) && list.includes(wanted));
}

/** For filters: whether the row's value is the wanted one, or one of them. */
export function isAmong(value: unknown, wanted: string | readonly string[] | undefined): boolean {
  return !wanted || [wanted].flat().some((each) => each === value);
}
