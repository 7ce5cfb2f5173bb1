/*
 * Runs the whole path from loaded rows to shown ones on five fixed rows. Each case replaces a few
 * fields of a state that otherwise filters as little as possible, and compares the ids that come
 * out, so both the selection and the order are checked. All runs share one list, for which the
 * pipeline remembers its last sort order; cases that change the column or direction therefore also
 * check that a remembered order is not reused wrongly.
 */
import { expect, test } from "vitest";
import { CAT_TREE } from "#js/classify/category-tree.ts";
import type { Transaction } from "#js/store.ts";
import type { TableFilterCondition } from "./conditions.ts";
import { type PipelineState, runPipeline } from "./pipeline.ts";
import { withIncome } from "./rows.ts";

/**
 * The cast admits what the type forbids: missing fields and an amount of "?". Row 5 must still
 * pass as money in and sort ahead of the amounts of size 4.
 */
const ROWS = [
  { id: 1, date: "2026-01-03", account: "Visa", cat: "Dining", sub: "Coffee", amount: -4 },
  { id: 2, date: "2026-01-01", cat: "Dining", sub: "Tea", desc: "Tea shop", amount: 0 },
  { id: 3, date: "2026-01-02", cat: "Hobbies", sub: "", amount: 4, tags: ["Trip"] },
  { id: 4, date: "2026-01-02", account: "Giro", cat: "Transfer", sub: "Internal", amount: -90 },
  { id: 5, date: "2026-01-02", account: "Giro", cat: "Pets", sub: "Veterinary", amount: "?" },
].map((fields) => withIncome(fields as unknown as Transaction));

/**
 * Months count from 0, so NOW is 31 January. The "all" preset adds no date test, so NOW has no
 * effect here.
 */
function run(changes: Partial<PipelineState>) {
  return runPipeline({
    ALL_DATA: ROWS,
    ACCOUNTS: accounts("Visa", "Giro"),
    CAT_TREE,
    dateFilter: { type: "preset", value: "all" },
    search: "",
    filterState: filters({}),
    _activeFilters: [],
    tableFilters: { logic: "and", conditions: [] },
    _srPredicate: undefined,
    sortCol: "date",
    sortDir: -1,
    NOW: new Date(2026, 0, 31),
    ...changes,
  });
}

const shown = (changes: Partial<PipelineState>) => run(changes).filtered.map(({ id }) => id);

function filters(chosen: Partial<PipelineState["filterState"]>): PipelineState["filterState"] {
  const none = { debits: false, credits: false, needsReview: false };
  return { types: new Set(), tags: new Set(), ...none, ...chosen };
}

function accounts(...selected: string[]): PipelineState["ACCOUNTS"] {
  return ["Visa", "Giro"].map((label) => {
    return { id: label, label, icon: "", selected: selected.includes(label) };
  });
}

/**
 * Copies the nodes, because the imported tree is shared by the other cases and must stay fully
 * selected.
 */
function treeWithout(off: string): PipelineState["CAT_TREE"] {
  return CAT_TREE.map((node) => {
    return {
      ...node,
      subs: node.subs.map((sub) => (sub.label === off ? { ...sub, sel: false } : sub)),
    };
  });
}

// Row 4, the internal transfer, is missing from every result. Without "Pizza", Dining is no longer
// untouched, so the unlisted "Tea" of row 2 goes; without "Gifts" it stays. Either change drops
// row 3, whose category is not in the tree. By amount, rows 1 and 3 share the key 4, as the sign
// is ignored, and keep their order.
test.each<[string, Partial<PipelineState>, number[]]>([
  ["all but internal transfers, the oldest first", {}, [2, 3, 5, 1]],
  ["equal days in their own order, also downwards", { sortDir: 1 }, [1, 3, 5, 2]],
  ["one account's", { ACCOUNTS: accounts("Giro") }, [5]],
  ["every account's while none is selected", { ACCOUNTS: accounts() }, [2, 3, 5, 1]],
  [
    "unlisted subcategories only of an untouched category",
    { CAT_TREE: treeWithout("Pizza") },
    [5, 1],
  ],
  [
    "unlisted categories only with an untouched tree",
    { CAT_TREE: treeWithout("Gifts") },
    [2, 5, 1],
  ],
  ["a tag in any letter case", { search: "tRIP" }, [3]],
  ["what has a blank where the search has one", { search: "tea " }, [2]],
  ["money in, of which 0 is a part", { filterState: filters({ credits: true }) }, [2, 3, 5]],
  ["both directions", { filterState: filters({ credits: true, debits: true }) }, [2, 3, 5, 1]],
  ["the smallest amounts first", { sortCol: "amount" }, [2, 5, 1, 3]],
])("shows %s", (_, changes, ids) => {
  expect(shown(changes)).toEqual(ids);
});

test("the rows without the category conditions are a list of their own only if there are any", () => {
  const plain = run({});
  expect(plain.filteredBase).toBe(plain.filtered);
  const conditions = [
    { id: 1, field: "category", op: "is", values: [{ cat: "Pets" }] },
    { id: 2, field: "amount", op: "lt", values: [4] },
  ] satisfies TableFilterCondition[];
  const { filtered, filteredBase } = run({ tableFilters: { logic: "and", conditions } });
  // The base list drops only the category condition. Row 1 fails "lt 4" although its amount is −4,
  // so the condition compares sizes without the sign.
  expect([filtered, filteredBase].map((rows) => rows.map(({ id }) => id))).toEqual([[5], [2, 5]]);
});
