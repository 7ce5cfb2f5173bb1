/** Stores the merchants that the user can pick: a copy of the built-in ones, and the user's own. */

import {
  findMerchant,
  longestFirst,
  MERCHANTS,
  type MerchantMatch,
  type PatternList,
} from "@quibra/sieve";
import { inTransaction, requestResult } from "../lib/idb.ts";

export interface MerchantRecord {
  /** The text to look for in descriptions, ignoring case. */
  pattern: string;
  name: string;
  /** The category and subcategory are empty if the user gave none. */
  cat: string;
  sub: string;
  tags: readonly string[];
  /** The user's own merchants are kept when the built-in ones are reseeded. */
  isUserAdded?: true;
}

export type NewMerchant = Pick<MerchantRecord, "name"> & Partial<MerchantRecord>;

export const MERCHANT_DB_VERSION_KEY = "merchant_db_version";
/** Change this whenever the built-in table changes, or existing databases will not be reseeded. */
export const CURRENT_MERCHANT_DB_VERSION = "1.0.0";

const READING = { mode: "readonly", label: "merchants" } as const;
const WRITING = { mode: "readwrite", label: "merchants" } as const;

/** Caches the whole store from the first time it is needed. */
let cached: PatternList<MerchantRecord> | undefined;

export async function seedMerchantsIfEmpty(db: IDBDatabase): Promise<void> {
  if ((await getMerchantDBVersion(db)) === CURRENT_MERCHANT_DB_VERSION) return;
  await inTransaction(db, ["merchants", "schema_meta"], WRITING, async (tx) => {
    const merchants = tx.objectStore("merchants");
    const stored = await requestResult<(MerchantRecord & { id: number })[]>(merchants.getAll());
    merchants.clear();
    for (const { p: pattern, name, cat, sub, tags = [] } of MERCHANTS) {
      merchants.add({ pattern, name, cat, sub, tags });
    }
    for (const { id, ...merchant } of stored) if (merchant.isUserAdded) merchants.add(merchant);
    const version = { key: MERCHANT_DB_VERSION_KEY, value: CURRENT_MERCHANT_DB_VERSION };
    tx.objectStore("schema_meta").put(version);
  });
  invalidateMerchantCache();
  console.log(
    `[merchant-db] Seeded ${MERCHANTS.length} merchant patterns (v${CURRENT_MERCHANT_DB_VERSION})`,
  );
}

/** A merchant without a category is only offered as a name to pick. */
export async function addMerchant(db: IDBDatabase, merchant: NewMerchant): Promise<void> {
  const { name, pattern, cat = "", sub = "", tags = [] } = merchant;
  if (!name) throw new Error("Merchant name is required");
  const record: MerchantRecord = {
    pattern: pattern || name.toUpperCase(),
    name,
    cat,
    sub,
    tags,
    isUserAdded: true,
  };
  await inTransaction(db, ["merchants"], WRITING, (tx) =>
    requestResult(tx.objectStore("merchants").add(record)),
  );
  invalidateMerchantCache();
}

/** Returns the distinct names in alphabetical order. */
export async function listMerchantNames(db: IDBDatabase): Promise<string[]> {
  const { patterns } = await loadMerchants(db);
  const names = new Set(patterns.map(({ row }) => row.name));
  return [...names].sort(new Intl.Collator().compare);
}

/** Returns the merchant that a description names, whether built in or added by the user. */
export async function queryMerchant(
  db: IDBDatabase,
  description: string | undefined,
): Promise<MerchantMatch | undefined> {
  if (!description) return undefined;
  const merchant = findMerchant(await loadMerchants(db), description);
  if (!merchant) return undefined;
  const { name, cat, sub, tags } = merchant;
  return { name, cat, sub, tags };
}

export function invalidateMerchantCache(): void {
  cached = undefined;
}

/** Returns the version of the seeded merchant table, or undefined before the first seeding. */
export function getMerchantDBVersion(db: IDBDatabase): Promise<string | undefined> {
  return inTransaction(db, ["schema_meta"], READING, async (tx) => {
    const meta = tx.objectStore("schema_meta");
    const row = await requestResult<{ value?: string } | undefined>(
      meta.get(MERCHANT_DB_VERSION_KEY),
    );
    return row?.value;
  });
}

async function loadMerchants(db: IDBDatabase): Promise<PatternList<MerchantRecord>> {
  if (!cached) {
    const records = await inTransaction(db, ["merchants"], READING, (tx) =>
      requestResult<MerchantRecord[]>(tx.objectStore("merchants").getAll()),
    );
    cached = longestFirst(records, ({ pattern }) => pattern);
  }
  return cached;
}
