/**
 * Finds the rows of a statement that are already stored. Two rows match when their date, amount and
 * bank description are equal. The account is ignored on purpose, because the same file may be
 * imported under two account names. Matches are counted, so two equal purchases on one day remain
 * two. An edited row is matched by the values it was imported with.
 */

import { idbEach } from "../lib/idb.ts";
import { idbGetAll, read } from "./connection.ts";
import { type DuplicateKey, importedKey, type KeyedRow, readMovedRows } from "./imported-key.ts";
import { withLedgerLock } from "./ledger.ts";

export interface StoredDuplicate<Row> {
  transaction: Row;
  /** The lowest id among the stored rows that match. */
  existingId: number;
  reason: "already-stored";
}

export interface DuplicateCheck<Row> {
  toImport: Row[];
  duplicates: StoredDuplicate<Row>[];
}

/** A stored or incoming row. One from a linked bank has its id there. */
interface LinkedRow {
  plaid_id?: unknown;
}

/** The incoming rows that share a key, and the stored rows that match them. */
interface Group<Row> {
  rows: Row[];
  storedCount: number;
  existingId: number;
  /** The bank's ids of the matching rows that came from a linked bank. */
  linkedIds?: Set<unknown>;
  /** How many of the matching rows came from elsewhere. */
  unlinkedCount: number;
}

/**
 * Checks for duplicates without storing anything. To store the new rows, use `storeNewRows`, which
 * checks and writes under one lock. `toImport` lists the rows with an incomplete key first, then
 * the others grouped by key.
 */
export function findDuplicates<Row extends DuplicateKey>(
  rows: readonly Row[],
): Promise<DuplicateCheck<Row>> {
  return withLedgerLock(async () => {
    const { keyless, groups } = await groupWithStored(rows);
    const check: DuplicateCheck<Row> = { toImport: keyless, duplicates: [] };
    for (const { rows, storedCount, existingId } of groups.values()) {
      for (const [index, transaction] of rows.entries()) {
        if (index < rows.length - storedCount) check.toImport.push(transaction);
        else check.duplicates.push({ transaction, existingId, reason: "already-stored" });
      }
    }
    return logged(check);
  });
}

/**
 * Splits rows into new ones and duplicates, keeping their order. The caller must hold the ledger
 * lock and pass the rows oldest first. Among rows with the same key, the later ones count as new,
 * because the row stored last must carry the day's closing balance.
 *
 * `isNewAtBank` tells which rows a linked bank has added since its last sync. Such a row is another
 * payment than every stored row with another id of that bank, even if all else is equal.
 */
export async function splitOffStored<Row extends DuplicateKey & LinkedRow>(
  rows: readonly Row[],
  isNewAtBank: (row: Row) => boolean = () => false,
): Promise<DuplicateCheck<Row>> {
  const { groups } = await groupWithStored(rows);
  const check: DuplicateCheck<Row> = { toImport: [], duplicates: [] };
  for (const transaction of rows) {
    const group = hasKey(transaction) ? groups.get(keyOf(transaction)) : undefined;
    const find = isNewAtBank(transaction) ? findSamePayment : findEqualRow;
    if (group && find(group, transaction)) {
      const { existingId } = group;
      check.duplicates.push({ transaction, existingId, reason: "already-stored" });
    } else check.toImport.push(transaction);
  }
  return logged(check);
}

/** Each stored row matches only once. */
function findEqualRow(group: Group<unknown>): boolean {
  if (group.storedCount === 0) return false;
  group.storedCount -= 1;
  return true;
}

function findSamePayment(group: Group<unknown>, { plaid_id }: LinkedRow): boolean {
  if (group.linkedIds?.has(plaid_id)) return true;
  if (group.unlinkedCount === 0) return false;
  group.unlinkedCount -= 1;
  return true;
}

async function groupWithStored<Row extends DuplicateKey>(rows: readonly Row[]) {
  const keyless: Row[] = [];
  const groups = new Map<string, Group<Row>>();
  const days = new Set<string>();
  for (const row of rows) {
    if (hasKey(row)) {
      const key = keyOf(row);
      const group = groups.get(key);
      if (group) group.rows.push(row);
      else groups.set(key, { rows: [row], storedCount: 0, existingId: 0, unlinkedCount: 0 });
      days.add(row.date);
    } else keyless.push(row);
  }
  console.log(
    `[Store] findDuplicates: ${rows.length} incoming, ${groups.size} dedup groups, ${keyless.length} ungrouped`,
  );
  await countStored(days, groups);
  return { keyless, groups };
}

function logged<Row>(check: DuplicateCheck<Row>): DuplicateCheck<Row> {
  console.log(
    `[Store] findDuplicates result: ${check.toImport.length} to import, ${check.duplicates.length} duplicates`,
  );
  return check;
}

/**
 * Counts the stored rows that match each group. It reads only the statement's days and the rows
 * that an edit has moved, so the cost grows with the file and not with the store.
 */
async function countStored(
  days: ReadonlySet<string>,
  groups: ReadonlyMap<string, Group<unknown>>,
): Promise<void> {
  function count(stored: KeyedRow & LinkedRow): void {
    const group = groups.get(keyOf(importedKey(stored)));
    if (!group) return;
    if (group.storedCount === 0 || stored.id < group.existingId) group.existingId = stored.id;
    group.storedCount += 1;
    if (!stored.plaid_id) {
      group.unlinkedCount += 1;
      return;
    }
    group.linkedIds ??= new Set();
    group.linkedIds.add(stored.plaid_id);
  }

  await read(["transactions", "schema_meta"], async (store, meta) => {
    const moved = await readMovedRows(meta);
    const byId: (KeyedRow | undefined)[] = await idbEach(moved.ids, (id) => store.get(id));
    for (const stored of byId) if (stored) count(stored);

    // A later edit may have put one of those rows back into the index.
    const counted = new Set(moved.ids);
    const index = store.index("dedup");
    async function countDay(day: string): Promise<void> {
      // As a key, an array sorts after every number and string.
      const rows = await idbGetAll<KeyedRow>(index, IDBKeyRange.bound([day], [day, []]));
      for (const stored of rows) if (!counted.has(stored.id)) count(stored);
    }
    await Promise.all([...new Set([...days, ...moved.days])].map(countDay));
  });
}

/**
 * Returns whether the row has a date, an amount and a description. Throws if the index cannot hold
 * that key, because such a row would count as new at every import.
 */
function hasKey<Row extends DuplicateKey>(row: Row): row is Row & { date: string } {
  const key = [row.date, row.amount, row.raw];
  if (key.some((part) => part === undefined || part === null)) return false;
  if (typeof row.raw !== "string" || !Number.isFinite(row.amount)) IDBKeyRange.only(key);
  return true;
}

function keyOf({ date, amount, raw }: DuplicateKey): string {
  return `${date}\0${amount}\0${raw}`;
}
