/** Stores, reads, edits and deletes the user's payments. */

import { messageOf } from "@quibra/common";
import type { ParsedDescription } from "@quibra/sieve";
import { idbEach, idbGetAllInRanges, REQUESTS_AT_ONCE, requestResult } from "../lib/idb.ts";
import { groupBy, slices } from "../lib/lists.ts";
import { withFields } from "../lib/records.ts";
import { descending } from "../lib/text.ts";
import { dayOf } from "../row-fields.ts";
import { appendChanges, type Change } from "./change-log.ts";
import { idbGetAll, log, write } from "./connection.ts";
import { type StoredDuplicate, splitOffStored } from "./duplicates.ts";
import {
  addMovedRows,
  type DuplicateKey,
  keepImportedKey,
  resetMovedRows,
} from "./imported-key.ts";
import {
  changeLedger,
  countRows,
  deleteSafetyCopy,
  LEDGER,
  RESTORE_MARK,
  readLedger,
  withIntactLedger,
  withLedgerLock,
} from "./ledger.ts";
import { type SyncStamps, stampSyncMetadata } from "./sync-stamps.ts";

/** A payment before it is stored. Any fields beyond these are stored too. */
export interface TransactionFields {
  /** "YYYY-MM-DD" */
  date?: string;
  /** The description as the bank wrote it. */
  raw?: string;
  /** A negative amount is money going out. */
  amount: number;
  /** The balance is 0 if the statement does not report one. */
  balance?: number;
  account: string;
  type?: string;
  cat: string;
  sub: string;
  tags?: string[];
  /** The description to show. */
  desc?: string;
  needsReview?: boolean;
  parsed?: Partial<ParsedDescription>;
  notes?: string;
  owner?: string;
  /** Rows from a linked bank have the source "plaid", and their id at Plaid in `plaid_id`. */
  source?: string;
  plaid_id?: string;
}

/** A stored payment. Rows from a backup are restored unchanged, so they may lack sync stamps. */
export interface Transaction extends TransactionFields, Partial<SyncStamps> {
  /** The store assigns the id and never reuses it. */
  id: number;
  /** The date, amount and bank text as imported. The store sets it when an edit changes one. */
  imported?: DuplicateKey;
}

/** The latest edit of a transaction. Each edit replaces the previous override. */
export interface Override {
  txId: number;
  changes: object;
  updatedAt: string;
}

/** Empty values are ignored. Both ends of the date range are inclusive. */
export interface TransactionFilters {
  account?: string;
  dateFrom?: string;
  dateTo?: string;
}

export interface ImportResult {
  added: number;
  /** Duplicates are not counted here. */
  skipped: 0;
  /** The new ids, in the order the rows were stored. */
  addedIds: number[];
}

/** An edited row, and the changes to record in its override. */
export interface EditedRow {
  row: Transaction;
  applied: object;
}

const USER_DATA = [...LEDGER, "undo_stack", "redo_stack", "rules", "import_history"] as const;

/**
 * Stores the rows that are not stored yet, in the order given. Every statement import must go
 * through this function. It holds the ledger lock from the duplicate check to the write, so a file
 * that is imported twice at the same time is stored once. `isNewAtBank` is for syncs with a linked
 * bank; see `splitOffStored`.
 */
export async function storeNewRows<Row extends TransactionFields>(
  rows: readonly Row[],
  isNewAtBank?: (row: Row) => boolean,
): Promise<ImportResult & { duplicates: StoredDuplicate<Row>[] }> {
  const { addedIds, duplicates } = await withIntactLedger(async () => {
    const { toImport, duplicates } = await splitOffStored(rows, isNewAtBank);
    const addedIds = await write(["transactions"], (store) => addRows(store, toImport));
    return { addedIds, duplicates };
  });
  return { ...(await finishImport(addedIds)), duplicates };
}

/** Stores all of the rows, or none if one fails. It does not check for duplicates. */
export async function importTransactions(
  rows: readonly TransactionFields[],
): Promise<ImportResult> {
  return finishImport(await changeLedger(["transactions"], (store) => addRows(store, rows)));
}

/**
 * Returns the matching rows, newest first. Rows of the same day keep the order they were stored in,
 * and rows without a date come last.
 */
export async function getTransactions(filters: TransactionFilters = {}): Promise<Transaction[]> {
  const { account, dateFrom, dateTo } = filters;
  const rows = await readLedger(["transactions"], idbGetAllInRanges<Transaction>);
  return newestFirst(
    rows.filter(
      (row) =>
        (!account || row.account === account) &&
        (!dateFrom || dayOf(row) >= dateFrom) &&
        (!dateTo || (dayOf(row) !== "" && dayOf(row) <= dateTo)),
    ),
  );
}

/** Returns the first `count` rows of `getTransactions()` without reading all the others. */
export async function getLatestTransactions(count: number): Promise<Transaction[]> {
  const rows = await readLedger(["transactions"], async (store) => {
    const byDate = store.index("date");
    const request = byDate.openKeyCursor(null, "prev");
    (await requestResult(request))?.advance(count);
    const beyond = request.readyState === "pending" && (await requestResult(request));
    // The index has at most `count` rows, so the undated rows, which it omits, may be needed too.
    if (!beyond) return idbGetAll<Transaction>(store);
    return idbGetAll<Transaction>(byDate, IDBKeyRange.lowerBound(beyond.key));
  });
  return newestFirst(rows).slice(0, count);
}

export function getTransactionCount(): Promise<number> {
  return withLedgerLock(countRows);
}

/** Applies one edit by the user. A field set to `undefined` in `changes` is removed. */
export async function updateTransaction(id: number, changes: Partial<Transaction>): Promise<void> {
  const { id: _ignored, ...applied } = changes;
  const [edited] = await editTransactions([{ id }], (row) => ({
    row: stampSyncMetadata(withFields(row, applied)),
    applied,
  }));
  if (!edited) throw new Error(`Transaction ${id} not found`);
  await logChanges([id], "update");
}

/** Deletes the rows permanently. Their overrides are kept. */
export async function deleteTransactionsByIds(ids?: readonly number[]): Promise<void> {
  if (!ids?.length) return;
  await changeLedger(["transactions"], (store) => idbEach(ids, (id) => store.delete(id)));
}

export async function clearTransactions(): Promise<void> {
  await changeLedger(["transactions", "schema_meta"], (store, meta) => {
    store.clear();
    resetMovedRows(meta);
  });
}

/**
 * Empties the ledger, the rules, the undo and redo stacks and the import history. Everything else,
 * such as notes, aliases and logs, is kept.
 */
export async function clearAllData(): Promise<void> {
  log.warn("db.clearAllData", { stores: USER_DATA });
  await withLedgerLock(async () => {
    // The restore mark and the safety copy go too, or the next start would bring the data back.
    await write(["schema_meta", ...USER_DATA], (meta, ...stores) => {
      for (const store of stores) store.clear();
      meta.delete(RESTORE_MARK);
      resetMovedRows(meta);
    });
    await deleteSafetyCopy();
  });
}

/** Does nothing, and nothing calls it. The name belongs to the store's interface. */
export async function migrateEntertainment(): Promise<void> {}

/**
 * Applies edits in one transaction. For each request it reads the row, passes it to `edit`, and
 * stores the result with its override. A request is skipped if its row does not exist or `edit`
 * returns undefined. A row that is requested twice is edited twice. Returns the edited rows as they
 * were before each edit.
 */
export async function editTransactions<Request extends { id: number }>(
  requests: readonly Request[],
  edit: (row: Transaction, request: Request) => EditedRow | undefined,
): Promise<Transaction[]> {
  if (requests.length === 0) return [];
  const stores = ["transactions", "overrides", "schema_meta"] as const;
  return changeLedger(stores, async (transactions, overrides, meta) => {
    const updatedAt = new Date().toISOString();
    const before: Transaction[] = [];
    for (const slice of slices(requests, REQUESTS_AT_ONCE)) {
      const found: (Transaction | undefined)[] = await idbEach(slice, ({ id }) =>
        transactions.get(id),
      );
      const rows = new Map(found.flatMap((row) => (row ? [[row.id, row]] : [])));
      for (const request of slice) {
        const row = rows.get(request.id);
        const edited = row && edit(row, request);
        if (!edited) continue;
        const after = keepImportedKey(row, edited.row);
        transactions.put(after);
        overrides.put({ txId: row.id, changes: edited.applied, updatedAt } satisfies Override);
        rows.set(row.id, after);
        before.push(row);
      }
      await addMovedRows(meta, [...rows.values()]);
    }
    return before;
  });
}

async function addRows(
  store: IDBObjectStore,
  rows: readonly (TransactionFields & { id?: unknown })[],
): Promise<number[]> {
  const now = new Date().toISOString();
  const ids = await idbEach(rows, ({ id, ...row }) => store.add(stampSyncMetadata(row, now)));
  return ids as number[];
}

async function finishImport(addedIds: number[]): Promise<ImportResult> {
  console.log(`[Store] importTransactions: stored ${addedIds.length} txns`);
  await logChanges(addedIds, "insert");
  return { added: addedIds.length, skipped: 0, addedIds };
}

/** Never rejects: the rows are already committed, so a change log failure is only a warning. */
async function logChanges(ids: readonly number[], op: Change["op"]): Promise<void> {
  try {
    await appendChanges(ids.map((recordId) => ({ recordType: "transaction", recordId, op })));
  } catch (error) {
    const entries = { recordId: ids[0], count: ids.length };
    log.warn("change-log.append.failed", { ...entries, error: messageOf(error) });
  }
}

/** Sorts the days instead of the rows, because there are far fewer of them. */
function newestFirst(rows: readonly Transaction[]): Transaction[] {
  const days = [...groupBy(rows, dayOf)].sort(([a], [b]) => descending(a, b));
  return days.flatMap(([, ofDay]) => ofDay);
}
