/** The user's rules, applied to the payments that are stored already. An import applies them itself. */

import { withTag } from "#js/batch-changes.ts";
import { findPendingRuleApplications, type PendingRule, type Rule } from "#js/classify/rules.ts";
import { failureText } from "#js/import/failure-text.ts";
import { listOf } from "#js/lib/lists.ts";
import { plural } from "#js/lib/text.ts";
import { addRule, getRules } from "#js/store.ts";
import { addNotification } from "../state/notices.ts";
import { state } from "../state/state.ts";
import { trackCategoryChanged } from "../telemetry/analytics.ts";
import { restoreRows, rowsOf, type Stored } from "./edits.ts";

export async function _loadRules(): Promise<void> {
  state.ALL_RULES = await getRules();
}

/**
 * Stores the rule and applies it, whatever older rules say of the same payments. Resolves to whether
 * the rule was stored.
 */
export async function saveRule(rule: Rule): Promise<boolean> {
  try {
    await addRule(rule);
  } catch (error) {
    addNotification({ severity: "error", title: "Rule not saved", body: failureText(error) });
    return false;
  }
  void _loadRules().catch((error) => console.error("[Rules] Reload failed:", error));
  void applyNewRule(rule);
  return true;
}

/** Changes all payments that do not match their rules. Their descriptions stay as they are. */
export async function _applyPendingRules(): Promise<void> {
  await _loadRules();
  if (state.ALL_RULES.length === 0) {
    tell(
      "No rules",
      "No classification rules defined. Right-click on a transaction description to create one.",
    );
    return;
  }
  const pending = pendingOf(state.ALL_RULES);
  if (pending.length === 0) {
    tell("All rules applied", "All transactions already match their rules.");
    return;
  }
  if (!(await apply(pending))) return;
  const rules = new Set(pending.map(({ rule }) => rule.id)).size;
  const updated = plural(pending.length, "transaction");
  tell("Rules applied", `Updated ${updated} across ${plural(rules, "rule")}.`);
}

async function applyNewRule(rule: Rule): Promise<void> {
  const outcome = `"${rule.pattern}" → ${rule.cat}/${rule.sub}.`;
  const pending = pendingOf([rule]);
  if (pending.length === 0) tell("Rule saved", `${outcome} No existing matches found.`);
  else if (await apply(pending, rule.desc)) {
    tell("Rule applied", `${outcome} Updated ${plural(pending.length, "transaction")}.`);
    trackCategoryChanged();
  }
}

function pendingOf<R extends Rule>(rules: readonly R[]): PendingRule<R>[] {
  // The bank's text can be anything in a row of a restored backup.
  const readable = state.ALL_DATA.filter(({ raw }) => typeof raw === "string");
  return findPendingRuleApplications(readable, rules);
}

function apply(pending: readonly PendingRule<Rule>[], desc?: string): Stored {
  const rules = new Map(pending.map(({ txId, rule }) => [txId, rule]));
  const rows = rowsOf(rules.keys());
  return restoreRows(
    rows.flatMap(({ id, tags }) => {
      const rule = rules.get(id);
      if (!rule) return [];
      const { cat, sub } = rule;
      const all = listOf(rule.tags).reduce(withTag, listOf(tags));
      return { id, cat, sub, tags: all, needsReview: false, ...(desc && { desc }) };
    }),
  );
}

function tell(title: string, body: string): void {
  addNotification({ severity: "info", title, body });
}
