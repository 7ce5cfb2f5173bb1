/**
 * Tells which rows of a statement are stored already. Rows are alike when day, amount and the bank's
 * description are; the account is left out on purpose, because one file may come under two names.
 * Rows that are alike are counted, so two equal purchases on one day stay two.
 */

import { idbGetAll, read } from "./connection.ts";
import { inTurn } from "./ledger.ts";

export interface DuplicateKey {
  date?: string | null;
  amount?: number | null;
  raw?: string | null;
}

export interface StoredDuplicate<Row> {
  transaction: Row;
  /** The first stored row that is like it. */
  existingId: number;
  reason: "already-stored";
}

export interface DuplicateCheck<Row> {
  /** Those that lack a part of the key, then the others with their likes side by side. */
  toImport: Row[];
  duplicates: StoredDuplicate<Row>[];
}

/** Incoming rows that are alike, and the stored ones like them. */
interface Group<Row> {
  rows: Row[];
  storedCount: number;
  existingId: number;
}

/** Only looks. To store what is new, use `storeNewRows`, which lets nothing come in between. */
export function findDuplicates<Row extends DuplicateKey>(
  rows: readonly Row[],
): Promise<DuplicateCheck<Row>> {
  return inTurn(() => splitOffDuplicates(rows));
}

/** `findDuplicates` for whoever has the turn. */
export async function splitOffDuplicates<Row extends DuplicateKey>(
  rows: readonly Row[],
): Promise<DuplicateCheck<Row>> {
  const toImport: Row[] = [];
  const groups = new Map<string, Group<Row>>();
  const days = new Set<string>();
  for (const row of rows) {
    if (hasKey(row)) {
      const key = keyOf(row);
      const group = groups.get(key);
      if (group) group.rows.push(row);
      else groups.set(key, { rows: [row], storedCount: 0, existingId: 0 });
      days.add(row.date);
    } else toImport.push(row);
  }
  console.log(
    `[Store] findDuplicates: ${rows.length} incoming, ${groups.size} dedup groups, ${toImport.length} ungrouped`,
  );

  await countStored(days, groups);
  const duplicates: StoredDuplicate<Row>[] = [];
  for (const { rows, storedCount, existingId } of groups.values()) {
    for (const [index, transaction] of rows.entries()) {
      if (index < rows.length - storedCount) toImport.push(transaction);
      else duplicates.push({ transaction, existingId, reason: "already-stored" });
    }
  }
  console.log(
    `[Store] findDuplicates result: ${toImport.length} to import, ${duplicates.length} duplicates`,
  );
  return { toImport, duplicates };
}

/** Reads one range for each day of the statement, so the work follows the file and not the store. */
async function countStored(
  days: ReadonlySet<string>,
  groups: ReadonlyMap<string, Group<unknown>>,
): Promise<void> {
  async function countDay(index: IDBIndex, day: string): Promise<void> {
    // As a key, a list comes after every number and text.
    const range = IDBKeyRange.bound([day], [day, []]);
    for (const stored of await idbGetAll<DuplicateKey & { id: number }>(index, range)) {
      const group = groups.get(keyOf(stored));
      if (!group) continue;
      if (group.storedCount === 0) group.existingId = stored.id;
      group.storedCount += 1;
    }
  }
  await read(["transactions"], (store) => {
    const index = store.index("dedup");
    return Promise.all([...days].map((day) => countDay(index, day)));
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
