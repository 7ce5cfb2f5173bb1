import { MERCHANTS, matchMerchant } from "@quibra/sieve";
import { beforeEach, expect, test, vi } from "vitest";
import { requestResult } from "../lib/idb.ts";
import { getDB } from "./connection.ts";
import {
  addMerchant,
  getMerchantDBVersion,
  listMerchantNames,
  type MerchantRecord,
  queryMerchant,
  seedMerchantsIfEmpty,
} from "./merchant-store.ts";
import { addRecords, deleteDatabase, openVersion } from "./test-database.ts";

beforeEach(deleteDatabase);

function stored(db: IDBDatabase): Promise<(MerchantRecord & { id: number })[]> {
  return requestResult(db.transaction("merchants").objectStore("merchants").getAll());
}

test("a new database gets the built-in merchants once, in their order", async () => {
  const print = vi.spyOn(console, "log").mockImplementation(() => {});
  const db = await openVersion(12);
  expect(await getMerchantDBVersion(db)).toBeUndefined();
  await seedMerchantsIfEmpty(db);
  await seedMerchantsIfEmpty(db);
  db.close();

  expect(await getMerchantDBVersion(await getDB())).toBe("1.0.0");
  const records = await stored(await getDB());
  expect(records.map(({ pattern }) => pattern)).toEqual(MERCHANTS.map(({ p }) => p));
  expect(Object.keys(records[0] ?? {}).sort()).toEqual([
    "cat",
    "id",
    "name",
    "pattern",
    "sub",
    "tags",
  ]);
  expect(print.mock.calls).toEqual([
    [`[merchant-db] Seeded ${MERCHANTS.length} merchant patterns (v1.0.0)`],
  ]);
  print.mockRestore();
});

test("a table of another version is replaced, and the user's merchants stay", async () => {
  const old = await openVersion(12);
  const outdated = { pattern: "OLD SHOP", name: "Old Shop", cat: "Shopping", sub: "", tags: [] };
  await addRecords(old, {
    merchants: [outdated],
    schema_meta: [{ key: "merchant_db_version", value: "2.0.0" }],
  });
  await addMerchant(old, { name: "Corner Deli" });
  old.close();

  const names = await listMerchantNames(await getDB());
  expect(names).toContain("Corner Deli");
  expect(names).not.toContain("Old Shop");
  expect(new Set(names)).toEqual(new Set([...MERCHANTS.map(({ name }) => name), "Corner Deli"]));
});

test("an added merchant is listed once, and found unless a built-in one fits as well", async () => {
  const db = await getDB();
  await expect(addMerchant(db, { name: "" })).rejects.toThrow("Merchant name is required");
  expect(await listMerchantNames(db)).not.toContain("Corner Deli");
  await addMerchant(db, { name: "Corner Deli" });
  await addMerchant(db, { name: "Corner Deli" });
  await addMerchant(db, { name: "My Films", pattern: "netflix", cat: "Dining" });

  const names = await listMerchantNames(db);
  expect(names.filter((name) => name === "Corner Deli")).toHaveLength(1);
  expect(names).toEqual(names.toSorted((a, b) => a.localeCompare(b)));
  expect((await stored(db)).at(-1)).toMatchObject({ pattern: "netflix", cat: "Dining", sub: "" });

  const { icon, ...netflix } = matchMerchant("NETFLIX.COM") ?? {};
  expect(await queryMerchant(db, "NETFLIX.COM")).toEqual(netflix);
  expect(await queryMerchant(db, "the corner deli 12")).toEqual({
    name: "Corner Deli",
    cat: "",
    sub: "",
    tags: [],
  });
  expect(await queryMerchant(db, "")).toBeUndefined();
});
