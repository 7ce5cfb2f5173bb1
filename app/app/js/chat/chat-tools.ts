/**
 * Runs the model's tool calls over the local transactions. This is the only way in which financial
 * data reaches the relay, so the user's sharing choice is enforced here.
 */

import { isRecord } from "@quibra/common";
import { getTransactions } from "../store.ts";
import { MODE_AGGREGATES, MODE_PROMPT_ONLY, MODE_RAW_LINES } from "./chat-types.ts";
import { categoryBreakdown, monthlyTotals, recurringCharges, sharedRows } from "./tool-answers.ts";
import { TOOL_DEFS, type ToolName } from "./tool-defs.ts";
import { matchingRows } from "./tool-predicates.ts";

export type ToolResult =
  readonly object[] | { blocked: true; reason: string; count?: number } | { error: string };

const NOTHING_SHARED = "no data shared by user — sharing can be turned on with the privacy chip";
const ROWS_NOT_SHARED = "raw_lines context not enabled by user — only aggregates/counts permitted";

let activeMode: string = MODE_PROMPT_ONLY;

/** Applies to every thread, and to every tool call that has not been answered yet. */
export function setActiveContextMode(mode?: string | null): void {
  activeMode = mode || MODE_PROMPT_ONLY;
}

export function toolDefinitions(): typeof TOOL_DEFS {
  return TOOL_DEFS;
}

/** Rejects if the store cannot be read. A blocked or unknown tool is an ordinary result. */
export async function runTool(name: string, input: unknown): Promise<ToolResult> {
  if (!isToolName(name)) return { error: `unknown tool: ${name}` };
  const rows = sharesAnything() ? await getTransactions() : [];
  // Reading a large store takes a while, and the user may have turned sharing off in that time.
  if (!sharesAnything()) return { blocked: true, reason: NOTHING_SHARED };
  const fields = isRecord(input) ? input : {};
  const sharesRows = activeMode === MODE_RAW_LINES;

  switch (name) {
    case "getMonthlyTotals":
      return monthlyTotals(rows, fields);
    case "getCategoryBreakdown":
      return categoryBreakdown(rows, fields);
    case "getRecurringSubscriptions": {
      const charges = recurringCharges(rows, fields);
      return sharesRows ? charges : countOnly(charges);
    }
    case "findTransactions": {
      const found = matchingRows(rows, fields.predicates);
      return sharesRows ? sharedRows(found, fields) : countOnly(found);
    }
  }
}

function sharesAnything(): boolean {
  return activeMode === MODE_AGGREGATES || activeMode === MODE_RAW_LINES;
}

function isToolName(name: string): name is ToolName {
  return TOOL_DEFS.some((tool) => tool.name === name);
}

function countOnly({ length }: readonly object[]): ToolResult {
  return { blocked: true, reason: ROWS_NOT_SHARED, count: length };
}
