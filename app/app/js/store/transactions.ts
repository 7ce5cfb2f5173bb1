/** The user's payments: storing, reading, editing and removing them. */

import { messageOf } from "@quibra/common";
import type { ParsedDescription } from "@quibra/sieve";
import { idbEach, idbGetAllInRanges, REQUESTS_AT_ONCE, requestResult } from "../lib/idb.ts";
import { groupBy, slices } from "../lib/lists.ts";
import { withFields } from "../lib/records.ts";
import { descending } from "../lib/text.ts";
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
  inTurn,
  inTurnIfWhole,
  LEDGER,
  RESTORE_MARK,
  readLedger,
} from "./ledger.ts";
import { type SyncStamps, stampSyncMetadata } from "./sync-stamps.ts";

/** A payment before it is stored. Whatever else it carries is stored with it. */
export interface TransactionFields {
  /** "YYYY-MM-DD" */
  date?: string;
  /** The description as the bank wrote it. */
  raw?: string;
  /** Negative is money out. */
  amount: number;
  /** 0 where the statement tells none. */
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
  /** "plaid" for rows from a linked bank, with their id there. */
  source?: string;
  plaid_id?: string;
}

/** Rows restored from a backup are as it had them, which may be without stamps. */
export interface Transaction extends TransactionFields, Partial<SyncStamps> {
  /** Given by the store, and never again to another row. */
  id: number;
  /** The date, amount and bank text as imported. The store sets it when an edit changes one. */
  imported?: DuplicateKey;
}

/** The latest edit of a transaction; the next one takes its place. */
export interface Override {
  txId: number;
  changes: object;
  updatedAt: string;
}

/** An empty value does not filter. The days are included. */
export interface TransactionFilters {
  account?: string;
  dateFrom?: string;
  dateTo?: string;
}

export interface ImportResult {
  added: number;
  /** Duplicates are not counted here. */
  skipped: 0;
  /** In the order of the stored rows. */
  addedIds: number[];
}

/** A row as an edit leaves it, and what its override is to say. */
export interface EditedRow {
  row: Transaction;
  applied: object;
}

const USER_DATA = [...LEDGER, "undo_stack", "redo_stack", "rules", "import_history"] as const;

/**
 * Stores those of the rows that are not stored yet, in their order: the one way in for statements.
 * Nothing comes between the check and the write, so the same file offered twice at once is stored once.
 */
export async function storeNewRows<Row extends TransactionFields>(
  rows: readonly Row[],
): Promise<ImportResult & { duplicates: StoredDuplicate<Row>[] }> {
  const { addedIds, duplicates } = await inTurnIfWhole(async () => {
    const { toImport, duplicates } = await splitOffStored(rows);
    const addedIds = await write(["transactions"], (store) => addRows(store, toImport));
    return { addedIds, duplicates };
  });
  return { ...(await finishImport(addedIds)), duplicates };
}

/** Stores all of the rows or, when one fails, none. It does not look for duplicates. */
export async function importTransactions(
  rows: readonly TransactionFields[],
): Promise<ImportResult> {
  return finishImport(await changeLedger(["transactions"], (store) => addRows(store, rows)));
}

/** Newest first, those of one day in the order they were stored, those without a date last. */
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

/** The beginning of what `getTransactions` gives, without reading the rest. */
export async function getLatestTransactions(count: number): Promise<Transaction[]> {
  const rows = await readLedger(["transactions"], async (store) => {
    const byDate = store.index("date");
    const request = byDate.openKeyCursor(null, "prev");
    (await requestResult(request))?.advance(count);
    const beyond = request.readyState === "pending" && (await requestResult(request));
    // Among fewer rows those without a date may count too, and the index does not have them.
    if (!beyond) return idbGetAll<Transaction>(store);
    return idbGetAll<Transaction>(byDate, IDBKeyRange.lowerBound(beyond.key));
  });
  return newestFirst(rows).slice(0, count);
}

export function getTransactionCount(): Promise<number> {
  return inTurn(countRows);
}

/** One edit by the user. A field that `changes` names without a value is removed. */
export async function updateTransaction(id: number, changes: Partial<Transaction>): Promise<void> {
  const { id: _ignored, ...applied } = changes;
  const [edited] = await editTransactions([{ id }], (row) => ({
    row: stampSyncMetadata(withFields(row, applied)),
    applied,
  }));
  if (!edited) throw new Error(`Transaction ${id} not found`);
  await logChanges([id], "update");
}

/** For good. Their overrides stay. */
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

/** Empties the ledger, the rules and the histories. Notes, aliases and logs stay. */
export async function clearAllData(): Promise<void> {
  log.warn("db.clearAllData", { stores: USER_DATA });
  await inTurn(async () => {
    // With a restore's mark and copy, the next start would bring back what the user has removed.
    await write(["schema_meta", ...USER_DATA], (meta, ...stores) => {
      for (const store of stores) store.clear();
      meta.delete(RESTORE_MARK);
      resetMovedRows(meta);
    });
    await deleteSafetyCopy();
  });
}

/** Nothing is left to migrate; the earlier front end still asks at its start. */
export async function migrateEntertainment(): Promise<void> {}

/**
 * What every edit does, all in one transaction: reads the row of each request, has `edit` change it,
 * and puts it back with its override. Rows that are not stored, or that `edit` gives nothing for,
 * are passed over; one that is named twice is edited twice. Gives the edited rows as they were.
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

/** The rows are stored by now, and stay so whatever becomes of their entries. */
async function logChanges(ids: readonly number[], op: Change["op"]): Promise<void> {
  try {
    await appendChanges(ids.map((recordId) => ({ recordType: "transaction", recordId, op })));
  } catch (error) {
    const entries = { recordId: ids[0], count: ids.length };
    log.warn("change-log.append.failed", { ...entries, error: messageOf(error) });
  }
}

/** There are far fewer days than rows to compare. */
function newestFirst(rows: readonly Transaction[]): Transaction[] {
  const days = [...groupBy(rows, dayOf)].sort(([a], [b]) => descending(a, b));
  return days.flatMap(([, ofDay]) => ofDay);
}

function dayOf({ date }: Transaction): string {
  return typeof date === "string" ? date : "";
}
