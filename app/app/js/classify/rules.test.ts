/*
 * Checks that the first matching rule decides a row's category, tags and description, and that
 * conditions on text and account combine correctly. The preview and the applying function get the
 * same rows, so their answers can be compared. Applying changes rows in place, which is why the
 * order of calls matters.
 */
import { expect, test } from "vitest";
import {
  applyRules,
  type ConditionRule,
  findPendingRuleApplications,
  matchesRule,
  type Rule,
} from "./rules.ts";

const streaming: Rule = {
  pattern: "netflix",
  cat: "Entertainment",
  sub: "Streaming",
  tags: ["tv", "family"],
  desc: "",
};
const anything: Rule = { pattern: "", cat: "Shopping", sub: "Online Retail", desc: "Something" };

function payment(id: number, raw: string, cat: string, tags?: string[]) {
  const sub = cat === "Entertainment" ? "Streaming" : "Services";
  return { id, raw, cat, sub, desc: "As it was", ...(tags && { tags }) };
}

test("the first matching rule changes what does not agree with it yet", () => {
  // Row 1 has the wrong category and row 2 lacks the tag "tv". Row 3 has both tags in another
  // order, which still agrees, and row 4 falls through to the second rule.
  const rows = [
    payment(1, "NETFLIX.COM", "Shopping"),
    payment(2, "Netflix", "Entertainment", ["family", "mine"]),
    payment(3, "NETFLIX", "Entertainment", ["family", "tv"]),
    payment(4, "CORNER DELI", "Dining"),
  ];
  const rules = [streaming, anything];
  // The copy shows that the preview leaves the rows alone, and later supplies the untouched row 3.
  const before = structuredClone(rows);

  expect(findPendingRuleApplications(rows, rules)).toEqual([
    { txId: 1, rule: streaming },
    { txId: 2, rule: streaming },
    { txId: 4, rule: anything },
  ]);
  expect(rows).toEqual(before);

  expect(applyRules(rows, rules)).toEqual([1, 2, 4]);
  expect(rows).toEqual([
    payment(1, "NETFLIX.COM", "Entertainment", ["tv", "family"]),
    payment(2, "Netflix", "Entertainment", ["family", "mine", "tv"]),
    before[2],
    {
      id: 4,
      raw: "CORNER DELI",
      cat: "Shopping",
      sub: "Online Retail",
      desc: "Something",
      tags: [],
    },
  ]);
  expect(applyRules(rows, rules)).toEqual([]);
});

test("a new row also gets the description of a rule that it agrees with", () => {
  const { id: _, ...row } = payment(1, "NETFLIX.COM", "Entertainment", ["tv", "family"]);
  // Without an id the row is changed but not reported, since only ids of stored rows are returned.
  // Its tags are not doubled.
  expect(applyRules([row], [{ ...streaming, desc: "Netflix" }])).toEqual([]);
  expect(row).toEqual({ ...row, desc: "Netflix", tags: ["tv", "family"] });
});

test("a row whose tags are null counts as a row without tags", () => {
  const rows = [{ ...payment(1, "NETFLIX.COM", "Entertainment"), tags: null }];
  expect(findPendingRuleApplications(rows, [{ ...streaming, tags: [] }])).toEqual([]);
  expect(findPendingRuleApplications(rows, [streaming])).toEqual([{ txId: 1, rule: streaming }]);
  // The null must be replaced by an array before tags can be pushed.
  applyRules(rows, [streaming]);
  expect(rows).toMatchObject([{ tags: ["tv", "family"] }]);
});

// Terms beyond the end of the mode list are ignored, so "cafe" without a mode cannot fail. With
// "hasNot", finding "corner" makes the whole rule fail.
test.each<[string, ConditionRule, boolean]>([
  ["no condition", {}, true],
  ["a term of the display text", { conditionTerms: ["DELI"], conditionModes: ["has"] }, true],
  ["a term that must be absent", { conditionTerms: ["corner"], conditionModes: ["hasNot"] }, false],
  [
    "one of two that fails",
    { conditionTerms: ["corner", "cafe"], conditionModes: ["has", "has"] },
    false,
  ],
  ["a term without its mode", { conditionTerms: ["cafe"] }, true],
  ["the account", { accountFilter: "chase" }, true],
  ["another account", { accountFilter: "savings" }, false],
])("conditions: %s", (_, rule, expected) => {
  expect(matchesRule(rule, "SQ *CORNER", "Corner Deli", "Chase Sapphire")).toBe(expected);
});
