/*
 * Checks the figures drawn from a list of rows: the summary, the category statistics, the pivots
 * and the order of named totals. Rows are built from short tuples and pass through the same income
 * marking as real ones. The category pivots are built on the grouped totals, while merchants and
 * tags are summed row by row, so both ways are compared against the same rows.
 */
import { expect, test } from "vitest";
import { oddRows } from "#js/odd-rows.ts";
import { _buildPivotData, _buildSubPivotData, type PivotDimension } from "./pivot.ts";
import { type WorkspaceRow, withIncome } from "./rows.ts";
import { type SortMode, sortTotals } from "./sorting.ts";
import { buildCatStats, totalsOf } from "./totals.ts";

type Fields = [cat: string, sub: string, amount: number, rest?: Partial<WorkspaceRow>];

/**
 * The index serves as id, and the optional fields come last so that they can replace any default.
 */
function rows(...all: Fields[]): WorkspaceRow[] {
  return all.map(([cat, sub, amount, rest], id) => {
    const blank = { date: "2026-03-04", desc: "", raw: "", account: "", tags: [] };
    return withIncome({ id, ...blank, cat, sub, amount, ...rest });
  });
}

test("the summary sets transfers and card payments apart", () => {
  const shown = rows(
    ["Dining", "", -0.1],
    ["Dining", "", -0.2],
    ["Transfer", "ATM", -20],
    ["Housing", "", -5, { type: "CC_PAYMENT" }],
    ["Income", "", 40],
    ["", "", 0],
  );
  // Only the two Dining rows are true spending; the transfer and the card payment count in "spent"
  // alone. Plain floating-point addition of 0.1 and 0.2 would give 0.30000000000000004 and fail
  // here. The amount 0 counts as a credit.
  expect(totalsOf(shown).summary).toEqual({
    count: 6,
    spent: 25.3,
    debits: 4,
    received: 40,
    credits: 2,
    trueSpend: 0.3,
  });
});

test("categories are totalled with their signs, and rows without a subcategory only as a whole", () => {
  // These names exist on ordinary objects, so they would be mixed up with built-in properties if
  // the statistics were not kept in maps.
  const shown = rows(["constructor", "__proto__", -5], ["constructor", "", -3], ["Pets", "x", 2]);
  const stats = buildCatStats(shown);
  expect(stats.get("constructor")).toEqual({
    count: 2,
    total: -8,
    subs: new Map([["__proto__", { count: 1, total: -5 }]]),
  });
  expect([...stats.keys()]).toEqual(["constructor", "Pets"]);
});

// Sizes are added, so Dining is 7 + 3 + 2 = 12 of 20, or 60%. A blank category merges with one
// named "Uncategorized". The row tagged both "a" and "b" counts twice, which raises the tag total
// to 22 and makes 9 for "a" 41%. Cafe and Unknown tie at 10 and stay in the order they were met.
test.each<[PivotDimension, string[], string[]]>([
  ["category", ["Dining 12 3 60%", "Uncategorized 8 2 40%"], ["Transfer 5 1 100%"]],
  ["merchant", ["Cafe 10 2 50%", "Unknown 10 3 50%"], ["Cafe 5 1 100%"]],
  ["tag", ["Untagged 11 3 50%", "a 9 2 41%", "b 2 1 9%"], ["a 5 1 100%"]],
])("by %s, income and expenses are told apart by category", (dim, expenses, income) => {
  const shown = rows(
    ["Dining", "Coffee", -7, { desc: "Cafe", tags: ["a"] }],
    ["Dining", "Coffee", 3, { desc: "Cafe" }],
    ["Dining", "", -2, { tags: ["a", "b"] }],
    ["", "", -4],
    ["Uncategorized", "", -4],
    ["Transfer", "ATM", -5, { desc: "Cafe", tags: ["a"] }],
  );
  const texts = (
    side: readonly { key: string; amount: number; count: number; percent: number }[],
  ) =>
    side.map(
      ({ key, amount, count, percent }) => `${key} ${amount} ${count} ${percent.toFixed()}%`,
    );
  const data = _buildPivotData(shown, dim);
  expect([texts(data.expenseRows), texts(data.incomeRows)]).toEqual([expenses, income]);
  expect(texts(_buildSubPivotData(shown, "Dining").rows)).toEqual([
    "Coffee 10 2 83%",
    "Other 2 1 17%",
  ]);
});

test("rows that hold anything never make a total NaN", () => {
  const shown = oddRows().map(withIncome);
  const dims = ["category", "merchant", "tag"] as const;
  const figures = [totalsOf(shown), ...dims.map((dim) => _buildPivotData(shown, dim))];
  // JSON writes NaN as null, so the replacer turns it into text that can be found.
  expect(
    JSON.stringify(figures, (_, value) => (Number.isNaN(value) ? "NaN" : value)),
  ).not.toContain("NaN");
});

test.each<[SortMode, string]>([
  ["count_desc", "b c a"],
  ["count_asc", "a b c"],
  ["amt_desc", "c a b"],
  ["amt_asc", "a b c"],
  ["alpha_desc", "c b a"],
])("%s lists equal ones by name", (mode, order) => {
  // The items start in reverse order of name, so a tie left as given would show: "b" and "c" both
  // count 2, and "a" and "b" both have size 1.
  const items = [
    { label: "c", count: 2, total: -9 },
    { label: "b", count: 2, total: 1 },
    { label: "a", count: 1, total: -1 },
  ];
  expect(
    sortTotals(items, mode, "by name")
      .map(({ label }) => label)
      .join(" "),
  ).toBe(order);
});
