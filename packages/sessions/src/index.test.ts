import { expect, test } from "vitest";
import { hashOf } from "./hash.ts";
import {
  amountBucket,
  cadenceHint,
  clusterIdOf,
  EMPTY_SCOPE,
  filterTransactionsByScope,
  normalizeMerchant,
  prettyBucket,
  runWizard,
  type SessionScope,
  type SessionTransaction,
  scopeHash,
  suggestedCategory,
  type Wizard,
} from "./index.ts";

/** Returns payments with the ids "1", "2" and so on. */
function payments(...rows: Partial<SessionTransaction>[]): SessionTransaction[] {
  const defaults = { desc: "", raw: "", amount: -10, account: "Visa", date: "2026-03-04" };
  return rows.map((fields, index) => ({ id: `${index + 1}`, ...defaults, ...fields }));
}

function reversed<T extends object>(record: T): T {
  return Object.fromEntries(Object.entries(record).reverse()) as T;
}

// The expected hashes were computed by a separate program. The first three are the published
// examples of FNV-1a.
test.each([
  [hashOf(""), "cbf29ce484222325"],
  [hashOf("a"), "af63dc4c8601ec8c"],
  [hashOf("foobar"), "85944171f73967e8"],
  [clusterIdOf("merchant", "café"), "245ee1c4eafd3f7f"],
  [clusterIdOf("tags", "__untagged__"), "7226e231b1082707"],
  [clusterIdOf("merchant", "peets aldi"), "18b4c84ceb53e4"],
  [scopeHash(EMPTY_SCOPE), "e831142fa7b504b6"],
  [scopeHash(reversed(EMPTY_SCOPE)), "e831142fa7b504b6"],
  [scopeHash({ ...EMPTY_SCOPE, needsReviewOnly: true }), "840f3e10eeae70c3"],
  [
    scopeHash({ ...EMPTY_SCOPE, needsReviewOnly: true, inheritFromParent: false }),
    "73649a2ecedd4150",
  ],
  [
    scopeHash({
      ...EMPTY_SCOPE,
      accounts: ['Café "1"\\', "A\tB\u0001"],
      categories: ["Food"],
      dateRangeStart: "2026-01-01",
      dateRangeEnd: 1767225600000,
      tags: ["b", "a"],
      textFilters: [{ term: "é", mode: "has not" }],
      merchantFilter: "日本",
    }),
    "70b1ccb6c130e34e",
  ],
])("a hash is the one that the phone app computes: %s", (hash, expected) => {
  expect(hash).toBe(expected);
});

const LEDGER = payments(
  { desc: "Café Rouge", raw: "SQ *ROUGE", cat: "Dining", tags: ["work", "trip"] },
  { desc: "Salary", amount: 900, date: "2026-03-05", account: "Checking", needsReview: true },
  { desc: "Nothing", amount: 0, date: "soon 12", cat: "", tags: [] },
  { desc: "Rent", cat: "Home", date: Date.UTC(2026, 2, 6), needsReview: true },
);

test.each<[string, Partial<SessionScope>]>([
  ["1234", {}],
  ["24", { needsReviewOnly: true }],
  ["123", { dateRangeStart: "2026-03-04", dateRangeEnd: "2026-03-05" }],
  ["234", { dateRangeStart: Date.UTC(2026, 2, 5) }],
  ["1234", { dateRangeStart: "spring", dateRangeEnd: "" }],
  ["2", { accounts: ["Checking", "visa"] }],
  ["14", { categories: ["Dining", "Home", ""] }],
  ["1", { tags: ["trip", "Work"] }],
  ["14", { directionFilter: "Debits" }],
  ["2", { directionFilter: "Credits" }],
  ["1", { textFilters: [{ term: "ROUGE sq", mode: "has" }] }],
  [
    "3",
    {
      textFilters: [
        { term: "r", mode: "has not" },
        { term: "", mode: "has" },
      ],
    },
  ],
  ["", { textFilters: [{ term: "", mode: "has not" }] }],
  ["1", { merchantFilter: "CAFÉ" }],
  ["", { merchantFilter: "SQ" }],
])("only the payments %s pass the scope %o", (ids, conditions) => {
  const kept = filterTransactionsByScope(LEDGER, { ...EMPTY_SCOPE, ...conditions });
  expect(kept.map(({ id }) => id).join("")).toBe(ids);
});

test.each([
  ["STARBUCKS STORE #802 SEATTLE WA", "starbucks store 802 seattle"],
  ["TRADER JOE'S #552", "trader joes"],
  ["SHELL  OIL CA 12345", "shell oil"],
  ["NETFLIX 12", "netflix 12"],
  ["Café\tRouge", "cafrouge"],
  ["802", "802"],
  ["* #", ""],
])("the merchant of %j is %j", (text, key) => {
  expect(normalizeMerchant(text)).toBe(key);
});

test("an amount on the limit belongs to the bucket above it", () => {
  const labels = [4.99, -5, 20, 100, 500, -2000].map((amount) =>
    prettyBucket(amountBucket(amount)),
  );
  expect(labels).toEqual(["< $5", "$5–20", "$20–100", "$100–500", "$500–2k", "> $2k"]);
  expect(prettyBucket("else")).toBe("else");
});

test.each([
  ["none", [0, 7]],
  ["none", [5, 5, 5]],
  ["weekly", [14, 0, 7]],
  ["monthly", [0, 30, 60]],
  ["irregular", [0, 14, 28]],
  ["irregular", [0, 30, 60, 61]],
  // Of two gaps in the middle, the larger one counts.
  ["weekly", [0, 5, 11]],
])("the cadence is %s for payments on the days %j", (cadence, days) => {
  const dates = days.map((day) => Date.UTC(2026, 0, 1 + day));
  expect(cadenceHint([...dates, "unknown"])).toBe(cadence);
});

test("the most frequent labels are suggested, of equally frequent ones the first", () => {
  const [food, shopping] = [{ cat: "Food", sub: "Groceries" }, { cat: "Shopping" }];
  const suggest = (...labels: Partial<SessionTransaction>[]) =>
    suggestedCategory(payments(...labels));
  expect(suggest(food, shopping, shopping, food)).toEqual({ ...food, confidence: 0.5 });
  expect(suggest(shopping, { cat: "", sub: "" }, {})).toEqual({
    cat: null,
    sub: null,
    confidence: 2 / 3,
  });
  expect(suggest()).toEqual({ cat: null, sub: null, confidence: 0 });
});

/** Describes each group by its label and the ids of its members. */
function grouped(wizard: Wizard, transactions: SessionTransaction[]): string[] {
  const clusters = runWizard(wizard, EMPTY_SCOPE, transactions);
  return clusters.map(({ label, memberIds }) => `${label}: ${memberIds.join()}`);
}

const MIXED = payments(
  { desc: "Peets #101", amount: -4 },
  { desc: "* *", raw: "ATM", amount: 30 },
  { desc: "PEETS", amount: 6, tags: ["constructor"] },
  { raw: "Zoo", amount: -300, tags: ["trip", "constructor"] },
  { desc: "!!", amount: -25 },
  { desc: "None", amount: -10 },
);

test.each<[Wizard, string[]]>([
  ["merchant", ["zoo: 4", "peets: 1,3", "none: 6"]],
  [
    "similarity",
    [
      "zoo · $100–500: 4",
      "(unknown) · $20–100: 2,5",
      "$5–20: 6",
      "peets · $5–20: 3",
      "peets · < $5: 1",
    ],
  ],
  ["tags", ["#constructor: 3,4", "#trip: 4", "(no tags): 1,2,5,6"]],
  ["hybrid", ["#trip: 4", "#constructor: 4", "(unknown) · $20–100: 2,5", "peets: 1,3", "None: 6"]],
  ["constructor" as Wizard, []],
])("the %s wizard puts the largest groups first", (wizard, expected) => {
  expect(grouped(wizard, MIXED)).toEqual(expected);
});

test("a group names the wizard that formed it, and its id depends on nothing but its signal", () => {
  const labels = { cat: "Dining", sub: "" };
  const rows = payments(
    { desc: "Peets", ...labels },
    { desc: "Peets", amount: 5.5, ...labels },
    { desc: "Zoo & Co.", amount: -15.5, ...labels },
  );
  expect(runWizard("hybrid", EMPTY_SCOPE, rows)).toEqual([
    {
      id: clusterIdOf("merchant", "peets"),
      label: "peets",
      memberIds: ["1", "2"],
      memberCount: 2,
      totalAmount: 15.5,
      suggestedCat: "Dining",
      suggestedSub: null,
      suggestedConfidence: 1,
      wizard: "merchant",
      signal: "peets",
    },
    {
      id: clusterIdOf("hybrid", "3"),
      label: "Zoo & Co.",
      memberIds: ["3"],
      memberCount: 1,
      totalAmount: 15.5,
      suggestedCat: "Dining",
      suggestedSub: "",
      suggestedConfidence: 0,
      wizard: "hybrid",
      signal: "singleton:3",
    },
  ]);
});
