/** The user's own rules for sorting payments. */

import type { Rule } from "../classify/rules.ts";
import { idbAdd, idbGet, idbGetAll, read, write } from "./connection.ts";

export interface StoredRule extends Rule {
  id: number;
  tags: readonly string[];
  createdAt: string;
}

/** In the order they were added, which is the order in which they are tried. */
export function getRules(): Promise<StoredRule[]> {
  return read(["rules"], idbGetAll<StoredRule>);
}

/** Gives the new rule's id. */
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
