/**
 * Tells which rows of a statement are stored already. Rows are alike when day, amount and the bank's
 * description are; the account is left out on purpose, because one file may come under two names.
 * Rows that are alike are counted, so two equal purchases on one day stay two. An edited row counts
 * by the values that it was imported with.
 */

import { idbEach } from "../lib/idb.ts";
import { idbGetAll, read } from "./connection.ts";
import { type DuplicateKey, importedKey, type KeyedRow, readMovedRows } from "./imported-key.ts";
import { inTurn } from "./ledger.ts";

export interface StoredDuplicate<Row> {
  transaction: Row;
  /** The first stored row that is like it. */
  existingId: number;
  reason: "already-stored";
}

export interface DuplicateCheck<Row> {
  toImport: Row[];
  duplicates: StoredDuplicate<Row>[];
}

/** Incoming rows that are alike, and the stored ones like them. */
interface Group<Row> {
  rows: Row[];
  storedCount: number;
  existingId: number;
}

/**
 * Only looks. To store what is new, use `storeNewRows`, which lets nothing come in between. The new
 * rows are those that lack a part of the key, then the others with their likes side by side.
 */
export function findDuplicates<Row extends DuplicateKey>(
  rows: readonly Row[],
): Promise<DuplicateCheck<Row>> {
  return inTurn(async () => {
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
 * For whoever has the turn, and rows that run forward in time. They keep their order, and of those
 * that are alike the later ones are new: the row stored last must have the day's last balance.
 */
export async function splitOffStored<Row extends DuplicateKey>(
  rows: readonly Row[],
): Promise<DuplicateCheck<Row>> {
  const { groups } = await groupWithStored(rows);
  const check: DuplicateCheck<Row> = { toImport: [], duplicates: [] };
  for (const transaction of rows) {
    const group = hasKey(transaction) ? groups.get(keyOf(transaction)) : undefined;
    if (group?.storedCount) {
      group.storedCount -= 1;
      const { existingId } = group;
      check.duplicates.push({ transaction, existingId, reason: "already-stored" });
    } else check.toImport.push(transaction);
  }
  return logged(check);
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
      else groups.set(key, { rows: [row], storedCount: 0, existingId: 0 });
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
 * Reads only the days of the statement and the rows that an edit has moved, so the cost follows the
 * size of the file and not that of the store.
 */
async function countStored(
  days: ReadonlySet<string>,
  groups: ReadonlyMap<string, Group<unknown>>,
): Promise<void> {
  function count(stored: KeyedRow): void {
    const group = groups.get(keyOf(importedKey(stored)));
    if (!group) return;
    if (group.storedCount === 0 || stored.id < group.existingId) group.existingId = stored.id;
    group.storedCount += 1;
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

/** Throws for a key that the index cannot hold, because such a row would be new at every import. */
function hasKey<Row extends DuplicateKey>(row: Row): row is Row & { date: string } {
  const key = [row.date, row.amount, row.raw];
  if (key.some((part) => part === undefined || part === null)) return false;
  if (typeof row.raw !== "string" || !Number.isFinite(row.amount)) IDBKeyRange.only(key);
  return true;
}

function keyOf({ date, amount, raw }: DuplicateKey): string {
  return `${date}\0${amount}\0${raw}`;
}
