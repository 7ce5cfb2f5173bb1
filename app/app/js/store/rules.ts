/** Stores the user's own rules for categorizing payments. */

import type { Rule } from "../classify/rules.ts";
import { idbAdd, idbGet, idbGetAll, read, write } from "./connection.ts";

export interface StoredRule extends Rule {
  id: number;
  tags: readonly string[];
  createdAt: string;
}

/** Returns the rules in the order they were added, which is also the order they are tried in. */
export function getRules(): Promise<StoredRule[]> {
  return read(["rules"], idbGetAll<StoredRule>);
}

/** Returns the new rule's id. */
export function addRule(rule: Rule): Promise<number> {
  const record = { ...rule, tags: rule.tags ?? [], createdAt: new Date().toISOString() };
  return write(["rules"], (rules) => idbAdd<number>(rules, record));
}

export function updateRule(id: number, changes: Partial<Rule>): Promise<void> {
  return write(["rules"], async (rules) => {
    const rule = await idbGet<StoredRule>(rules, id);
    if (!rule) throw new Error(`Rule ${id} not found`);
    rules.put({ ...rule, ...changes, id });
  });
}

export async function deleteRule(id: number): Promise<void> {
  await write(["rules"], (rules) => rules.delete(id));
}
