/** What the batch editor is about to do to the selected rows, worked out from its form. */

import { type BatchChanges, type TextReplacement, textFinder } from "#js/batch-changes.ts";
import type { Rule } from "#js/classify/rules.ts";
import { sumMoney } from "#js/lib/money.ts";
import { amountOf, catOf, dayOf, subOf } from "#js/row-fields.ts";
import type { WorkspaceRow } from "../model/rows.ts";

type Rows = readonly WorkspaceRow[];

export interface BatchEditStage {
  /** Whether the category is to change. The chosen one is kept while this is off. */
  catMode: boolean;
  cat: string;
  sub: string;
  merchantMode: "none" | "set" | "replace";
  merchant: string;
  /** As typed: blanks count. */
  descFind: string;
  descReplace: string;
  descCase: boolean;
  /** Whether the replacement is to become a rule for future imports. */
  promoteRule: boolean;
  tagsAdd: readonly string[];
  tagsRemove: readonly string[];
  reviewMode: "none" | "clear" | "flag";
}

export const NOTHING_STAGED: BatchEditStage = {
  catMode: false,
  cat: "",
  sub: "",
  merchantMode: "none",
  merchant: "",
  descFind: "",
  descReplace: "",
  descCase: false,
  promoteRule: false,
  tagsAdd: [],
  tagsRemove: [],
  reviewMode: "none",
};

/** The result has only what is to change. The action log shows its keys in this order. */
export function changesOf(stage: BatchEditStage): BatchChanges {
  const { catMode, cat, sub, merchantMode, tagsAdd, tagsRemove, reviewMode } = stage;
  const merchant = merchantMode === "set" && stage.merchant.trim();
  const descReplace = replacementOf(stage);
  return {
    ...(catMode && cat && { cat, sub }),
    ...(merchant && { merchant }),
    ...(descReplace && { descReplace }),
    ...(tagsAdd.length > 0 && { tagsAdd }),
    ...(tagsRemove.length > 0 && { tagsRemove }),
    ...(reviewMode !== "none" && { needsReview: reviewMode === "flag" }),
  };
}

function replacementOf(stage: BatchEditStage): TextReplacement | undefined {
  const { merchantMode, descFind: find, descReplace: replace, descCase: caseSensitive } = stage;
  if (merchantMode !== "replace" || find === "") return undefined;
  return { find, replace, caseSensitive };
}

/** Returns how many descriptions the replacement changes, or undefined if there is none. */
export function countMatches(stage: BatchEditStage, rows: Rows): number | undefined {
  const replacement = replacementOf(stage);
  const finds = replacement && textFinder(replacement);
  return finds && rows.filter(({ desc }) => finds(desc)).length;
}

/**
 * Returns how many rows a rule for the replacement matches, because their bank's text has the find
 * text. Undefined without a find text, or with blanks alone, which nearly every row has.
 */
export function countRuleMatches(stage: BatchEditStage, rows: Rows): number | undefined {
  const replacement = replacementOf(stage);
  if (!replacement || replacement.find.trim() === "") return undefined;
  const finds = textFinder(replacement);
  return rows.filter(({ raw }) => finds(raw)).length;
}

/** Returns the rule that gives future rows what the batch gives the selected ones. */
export function ruleOf(stage: BatchEditStage, rows: Rows): Rule | undefined {
  if (!stage.promoteRule || !countRuleMatches(stage, rows)) return undefined;
  const { descFind: pattern, descReplace: desc, tagsAdd } = stage;
  // Rules ignore letter case.
  const finds = textFinder({ find: pattern });
  const example = rows.find(({ raw }) => finds(raw));
  const { cat = example ? catOf(example) : "", sub = example ? subOf(example) : "" } =
    changesOf(stage);
  return { pattern, cat, sub, tags: [...tagsAdd], desc };
}

/** Returns "3 selected · -$13.50 total · 2026-03-01 → 2026-03-04". */
export function selectionSummary(rows: Rows): string {
  const total = sumMoney(rows, amountOf);
  const days = rows.map(dayOf).filter(Boolean).sort();
  const [first, last] = [days[0], days.at(-1)];
  return [
    `${rows.length} selected`,
    `${total < 0 ? "-" : ""}$${Math.abs(total).toFixed(2)} total`,
    ...(first ? [first === last ? first : `${first} → ${last}`] : []),
  ].join(" · ");
}
