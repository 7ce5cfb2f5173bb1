/*
 * Checks what the chat tools answer, and what they withhold, over transactions in a real IndexedDB
 * store. Before each test the store is refilled with ROWS and the mode set to raw_lines, which
 * shares the most, and tests of narrower modes then switch it. The last test needs no store: it
 * gives buildContext its rows directly.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { restoreBackup } from "../import/restore.ts";
import { oddRows } from "../odd-rows.ts";
import { sampleRow } from "../store/sample-rows.ts";
import { deleteDatabase } from "../store/test-database.ts";
import { importTransactions, type TransactionFields } from "../store.ts";
import { buildContext } from "./chat-context.ts";
import { runTool, setActiveContextMode } from "./chat-tools.ts";
import { TOOL_DEFS } from "./tool-defs.ts";

const monthly = (desc: string, amount: number) =>
  ["01", "02", "03"].map((month) => ({ date: `2024-${month}-05`, desc, amount, cat: "Fun" }));

/** The rows have the ids 1 to 9. */
const ROWS: Partial<TransactionFields>[] = [
  { date: "2024-03-31", desc: "Bakery", amount: -12.5, cat: "", notes: "private" },
  { date: "2024-03-01", desc: "Refund", amount: 50, cat: "Fun" },
  { date: "2024-04-01", desc: "Rent", amount: -900, cat: "Home" },
  ...monthly("Gym", -25),
  ...monthly("Music", -10),
];

/**
 * Deleting the database first keeps rows of an earlier test out of the counts and lets the ids
 * start at 1 again.
 */
async function store(rows: Partial<TransactionFields>[]) {
  await deleteDatabase();
  await importTransactions(rows.map((row) => sampleRow({ sub: "", ...row })));
}

beforeEach(() => {
  // The mode is a module variable of chat-tools.ts, so one set by an earlier test would otherwise
  // carry over.
  setActiveContextMode("raw_lines");
  return store(ROWS);
});

// In March, Bakery, Gym and Music make 12.5 + 25 + 10 = 47.5 spent against the refund of 50, so
// the net is 2.5. The breakdown leaves the refund out: Fun is 25 + 10 = 35 from two rows. A
// min_amount of 20 is held against the size of the charge, so Gym at -25 stays and Music at -10
// goes.
test.each([
  [
    "getMonthlyTotals",
    { from: "2024-02", to: "2024-03" },
    [
      { month: "2024-02", spent: 35, income: 0, net: -35 },
      { month: "2024-03", spent: 47.5, income: 50, net: 2.5 },
    ],
  ],
  ["getMonthlyTotals", { cat: "Home" }, [{ month: "2024-04", spent: 900, income: 0, net: -900 }]],
  [
    "getCategoryBreakdown",
    { from: "2024-03-01", to: "2024-03-31" },
    [
      { cat: "Fun", sub: "", total: 35, count: 2 },
      { cat: "", sub: "", total: 12.5, count: 1 },
    ],
  ],
  [
    "getRecurringSubscriptions",
    { min_amount: 20 },
    [{ merchant: "Gym", amount: -25, cadence: "monthly", lastSeen: "2024-03-05" }],
  ],
  ["toString", {}, { error: "unknown tool: toString" }],
])("%s answers %j", async (name, input, result) => {
  expect(await runTool(name, input)).toEqual(result);
});

// Only eq, between and their like convert "-12.5" to a number; in does not, and nin needs a list.
// Gym at -25 is inside the range of between, making four rows with Bakery, but is not below -25,
// which leaves only Rent.
test("predicates compare loosely, and read own fields only", async () => {
  const cases: [dim: string, op: string, value: unknown, count: number][] = [
    ["amount", "eq", "-12.5", 1],
    ["amount", "in", ["-12.5"], 0],
    ["cat", "nin", ["Fun"], 2],
    ["cat", "nin", "Fun", 0],
    ["notes", "ne", null, 1],
    ["desc", "contains", "gY", 3],
    ["amount", "between", [-25, "-12.5"], 4],
    ["amount", "lt", -25, 1],
    ["date", "gt", "2000-01-01", 0],
    ["constructor", "ne", null, 0],
    ["amount", "constructor", 0, 0],
  ];
  for (const [dim, op, value, count] of cases) {
    const found = await runTool("findTransactions", { predicates: [{ dim, op, value }] });
    // The message names the failing case, since all of them share one test.
    expect(found, `${dim} ${op} ${value}`).toHaveLength(count);
  }
});

test("findTransactions limits its rows and their fields", async () => {
  // One row more than the cap of 200, so that the limit of 1000 shows the cap at work.
  await store(Array.from({ length: 201 }, (_, day) => ({ amount: -day, notes: "private" })));
  const find = (limit: unknown) => runTool("findTransactions", { predicates: [], limit });
  for (const [limit, count] of [
    [1000, 200],
    [0, 50],
    ["many", 50],
    ["7", 7],
  ] as const) {
    expect(await find(limit)).toHaveLength(count);
  }
  // A limit of -3 still gives one row, as the single entry below shows. The notes are set on each
  // row but must not be among the shared fields.
  const fields = ((await find(-3)) as object[]).map((row) => Object.keys(row).join());
  expect(fields).toEqual(["id,date,raw,desc,amount,account,cat,sub"]);
});

test.each([undefined, "everything"])("in the mode %s the store is not even read", async (mode) => {
  // Any read of an IndexedDB store has to open a transaction, so this spy would notice one.
  const opening = vi.spyOn(IDBDatabase.prototype, "transaction");
  onTestFinished(() => opening.mockRestore());
  setActiveContextMode(mode);
  for (const { name } of TOOL_DEFS) {
    expect(await runTool(name, {})).toEqual({ blocked: true, reason: expect.any(String) });
  }
  expect(opening).not.toHaveBeenCalled();
});

test.each(["prompt_only", "aggregates"])(
  "a switch to %s holds for a tool that is still reading the store",
  async (mode) => {
    const running = runTool("findTransactions", { predicates: [] });
    // The call above is not awaited, so the mode changes while the store is being read. The answer
    // must equal that of a call made wholly in the new mode.
    setActiveContextMode(mode);
    expect(await running).toEqual(await runTool("findTransactions", { predicates: [] }));
  },
);

test("odd rows and odd input give a list", async () => {
  await restoreBackup({ transactions: oddRows() });
  const odd = { from: {}, to: [], cat: 0, limit: {}, min_amount: "1", predicates: [null, 1, {}] };
  const contains = { predicates: [{ dim: "desc", op: "contains", value: [] }] };
  for (const { name } of TOOL_DEFS) {
    for (const input of [null, 5, [], odd, contains]) {
      // The mode is raw_lines here, so a list is due from each tool. A blocked or error result
      // would be a plain object and fail.
      expect(await runTool(name, input)).toBeInstanceOf(Array);
    }
  }
});

test("a context summarizes a snapshot only in a mode that shares", () => {
  const txns = [
    { amount: -10, cat: "Groceries" },
    { amount: 5, cat: "Groceries" },
    { amount: -5.125, cat: "" },
  ];
  expect(buildContext({ mode: "other", txns })).toEqual({ mode: "prompt_only" });
  // Spending is 10 + 5.125 = 15.125, rounded to 15.13. The net is rounded from the exact -10.125
  // to -10.12, not computed from the rounded sums. The income of 5 adds to the count of Groceries
  // but not to its total.
  expect(buildContext({ mode: "aggregates", txns })).toEqual({
    mode: "aggregates",
    payload: {
      count: 3,
      totalSpent: 15.13,
      totalIncome: 5,
      netCashFlow: -10.12,
      topCategories: [
        { cat: "Groceries", total: 10, count: 2 },
        { cat: "Uncategorized", total: 5.13, count: 1 },
      ],
    },
  });
});
