/** Sorts transactions by the user's own rules. */

import { listOf } from "../lib/lists.ts";

/** What is read of a rule here; the first one that matches counts. */
export interface Rule {
  /** Looked for in the bank's description, in any letter case. */
  pattern: string;
  cat: string;
  sub: string;
  tags?: readonly string[];
  desc?: string;
}

/** What rules read of a transaction, and change. */
export interface RuleTarget {
  /** Absent before the transaction is stored. */
  id?: number;
  raw?: string | null;
  cat: string;
  sub: string;
  desc?: string;
  /** A row from a restored backup may hold null here, which counts as no tags. */
  tags?: string[] | null;
}

export interface PendingRule<R extends Rule> {
  txId: number;
  rule: R;
}

export function findMatchingRule<R extends Rule>(
  { raw }: Pick<RuleTarget, "raw">,
  rules: readonly R[],
): R | undefined {
  return ruleFinder(rules)(raw);
}

/**
 * Changes the transactions in place. Gives the ids of those that changed and are stored.
 *
 * A stored transaction that agrees with its rule is left alone. A new one still gets the rule's
 * description, because many rules name the category that such transactions get anyway.
 */
export function applyRules(
  transactions: readonly RuleTarget[] = [],
  rules: readonly Rule[] = [],
): number[] {
  const changed: number[] = [];
  const findRule = ruleFinder(rules);
  for (const transaction of transactions) {
    const { id, raw } = transaction;
    const rule = findRule(raw);
    if (!rule || (id !== undefined && agrees(transaction, rule))) continue;
    transaction.cat = rule.cat;
    transaction.sub = rule.sub;
    if (rule.desc) transaction.desc = rule.desc;
    if (!Array.isArray(transaction.tags)) transaction.tags = [];
    transaction.tags.push(...missingTags(transaction, rule));
    if (id !== undefined) changed.push(id);
  }
  return changed;
}

/** What `applyRules` would change. */
export function findPendingRuleApplications<R extends Rule>(
  transactions: readonly (RuleTarget & { id: number })[] = [],
  rules: readonly R[] = [],
): PendingRule<R>[] {
  const findRule = ruleFinder(rules);
  return transactions.flatMap((transaction) => {
    const rule = findRule(transaction.raw);
    return rule && !agrees(transaction, rule) ? { txId: transaction.id, rule } : [];
  });
}

function ruleFinder<R extends Rule>(
  rules: readonly R[],
): (raw: RuleTarget["raw"]) => R | undefined {
  const patterns = rules.map((rule) => ({ text: rule.pattern.toUpperCase(), rule }));
  return (raw) => {
    const upper = raw?.toUpperCase() ?? "";
    return patterns.find(({ text }) => upper.includes(text))?.rule;
  };
}

function agrees(transaction: RuleTarget, rule: Rule): boolean {
  const { cat, sub } = transaction;
  return cat === rule.cat && sub === rule.sub && missingTags(transaction, rule).length === 0;
}

function missingTags({ tags }: RuleTarget, rule: Rule): string[] {
  const present = listOf(tags);
  return [...new Set(rule.tags)].filter((tag) => !present.includes(tag));
}

/** A rule of several conditions, all of which must hold. */
export interface ConditionRule {
  conditionTerms?: readonly string[];
  /** One for each term. */
  conditionModes?: readonly ("has" | "hasNot")[];
  /** Part of the account's name. */
  accountFilter?: string | null;
}

export function matchesRule(
  rule: ConditionRule | undefined,
  raw = "",
  desc = "",
  account = "",
): boolean {
  if (!rule) return false;
  const { conditionTerms = [], conditionModes = [], accountFilter } = rule;
  const text = `${raw} ${desc}`;
  return (
    holds(account, accountFilter ?? "") &&
    conditionTerms
      .slice(0, conditionModes.length)
      .every((term, index) => holds(text, term) === (conditionModes[index] !== "hasNot"))
  );
}

function holds(text: string, part: string): boolean {
  return text.toLowerCase().includes(part.toLowerCase());
}
