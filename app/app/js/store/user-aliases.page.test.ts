/*
 * Teaches, replaces and deletes aliases, then checks the two ways they are used: as an overlay for
 * an import's profile, and as a relabelling of Zelle payments already classified. The module keeps
 * its aliases in a cache that outlives a test, so the setup has to reset that as well as the
 * database and the log. Each test builds its input from one valid alias and overrides only the
 * fields it is about.
 */
import { clearLogBuffer, getLogBuffer } from "@quibra/logger";
import { type ClassifiedTransaction, type ExtractedFields, emptyAudit } from "@quibra/sieve";
import { beforeEach, expect, test, vi } from "vitest";
import { getDB } from "./connection.ts";
import { deleteDatabase } from "./test-database.ts";
import {
  type AliasInput,
  addAlias,
  applyZelleNameAliases,
  buildProfileOverlay,
  deleteAlias,
  getAllAliases,
  registerConsoleAPI,
} from "./user-aliases.ts";

const gardener: AliasInput = {
  ...{ kind: "zelle_name", pattern: "Ana Silva", aliasName: "Ana's Gardens" },
  ...{ cat: "Housing", sub: "Home Repair/Maintenance", tags: ["zelle", "contractor"] },
};

beforeEach(async () => {
  await deleteDatabase();
  // Any write clears the module's cache of aliases.
  await deleteAlias("none");
  // This comes last because the deletion above writes a log entry of its own, which the first test
  // would otherwise find among those it expects.
  clearLogBuffer();
});

/**
 * The defaults differ from what an alias sets, so a changed type, category or confidence shows up.
 * The tag "zelle" is also one of the alias's tags, which tests that merging keeps it once.
 */
function payment(extractedFields: ExtractedFields): ClassifiedTransaction {
  return {
    ...{ date: "2024-05-06", raw: "ZELLE", amount: -40, type: "ZELLE_OUT", cat: "Transfer" },
    ...{ sub: "Peer-to-Peer", tags: ["zelle"], desc: "Zelle", needsReview: true, confidence: 0.7 },
    ...{ source: "rules", extractedFields, audit: emptyAudit() },
  };
}

test("teaching an alias again replaces it, in any letter case", async () => {
  const first = await addAlias({ ...gardener, kind: "paypal_id", pattern: " ab12 " });
  expect(first).toMatchObject({ key: "paypal_id:AB12", pattern: "AB12", hitCount: 0 });
  expect(await getAllAliases()).toEqual([first]);
  // Kind and pattern form the key, so this overwrites "paypal_id:AB12". The next call has the same
  // pattern but another kind, so it adds a second row, which sorts after the first by key.
  const again = await addAlias({ ...gardener, kind: "paypal_id", pattern: "AB12", sub: "Rent" });
  const other = await addAlias({ ...gardener, kind: "raw_substring", pattern: "AB12" });
  expect(await getAllAliases()).toEqual([again, other]);

  await deleteAlias(again.key);
  expect(await getAllAliases()).toEqual([other]);
  expect(getLogBuffer().filter(({ msg }) => msg.startsWith("user-aliases"))).toMatchObject([
    { msg: "user-aliases.add", data: { kind: "paypal_id", pattern: "AB12", cat: "Housing" } },
    { msg: "user-aliases.add" },
    { msg: "user-aliases.add" },
    { msg: "user-aliases.delete", data: { key: "paypal_id:AB12" } },
  ]);
});

// A pattern of blanks is trimmed to nothing and so counts as missing. The kind is checked only
// once all required fields are present.
test.each([
  [{ sub: "" }, "addAlias: kind, pattern, aliasName, cat, sub are required"],
  [{ pattern: "  " }, "addAlias: kind, pattern, aliasName, cat, sub are required"],
  [{ kind: "phone" }, "addAlias: unknown kind phone"],
])("an alias with %o is refused", async (change, message) => {
  await expect(addAlias({ ...gardener, ...change })).rejects.toThrow(message);
  expect(await getAllAliases()).toEqual([]);
});

test("the store is read once until an alias changes, and again after a failure", async () => {
  const db = await getDB();
  const transactions = vi.spyOn(db, "transaction");
  // Only the next transaction throws; later ones reach the real database again.
  transactions.mockImplementationOnce(() => {
    throw new Error("no room");
  });
  await expect(getAllAliases()).rejects.toThrow("no room");
  // The second call starts while the first is still reading and shares its promise, so the two
  // cost one transaction.
  await Promise.all([getAllAliases(), buildProfileOverlay()]);
  await getAllAliases();
  // The two are the failed read and the shared one. The last call was answered from the cache.
  expect(
    transactions.mock.calls.filter(([store]) => String(store) === "user_aliases"),
  ).toHaveLength(2);
});

test("ids and pieces of descriptions go into the profile of an import", async () => {
  await addAlias(gardener);
  await addAlias({ ...gardener, kind: "paypal_id", pattern: "ab12" });
  await addAlias({ ...gardener, kind: "raw_substring", pattern: "city water", tags: undefined });
  const { cat = "", sub = "", tags } = gardener;
  // The Zelle alias appears in neither map, because it is applied after classification.
  expect(await buildProfileOverlay()).toEqual({
    paypalMerchants: { AB12: { name: "Ana's Gardens", cat, sub, tags } },
    knownMerchants: { "CITY WATER": { cat, sub, tags: [] } },
  });
});

test("payments to a person with an alias take its labels", async () => {
  const console: { teachAlias?: typeof addAlias } = {};
  registerConsoleAPI(console);
  await console.teachAlias?.(gardener);
  const other = payment({ personName: "Rui Costa" });
  // " ANA silva" becomes "ANA SILVA" and matches. The last row has no name, which is looked up as
  // an empty pattern, and no alias can have that.
  const rows = [payment({ personName: " ANA silva", memo: "May" }), other, payment({})];
  // The rows are changed in place, so the expectation needs a copy from before.
  const before = structuredClone(rows);

  expect(await applyZelleNameAliases(rows)).toBe(rows);
  const { cat = "", sub = "" } = gardener;
  // The strict comparison would also notice a `personName` left behind as undefined.
  expect(rows).toStrictEqual([
    {
      ...before[0],
      ...{ type: "MERCHANT_PURCHASE", cat, sub, desc: "Ana's Gardens", confidence: 0.9 },
      ...{ needsReview: false, tags: ["zelle", "contractor"] },
      extractedFields: { memo: "May", merchantName: "Ana's Gardens" },
      audit: { ...emptyAudit(), reclassifiedBy: "user-alias" },
    },
    ...before.slice(1),
  ]);
  expect(getLogBuffer().at(-1)).toMatchObject({
    msg: "user-aliases.zelle-applied",
    data: { hits: 1, classified: 3 },
  });
});
