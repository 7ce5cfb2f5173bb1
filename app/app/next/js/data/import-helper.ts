/** The shell's import: every statement takes these steps, wherever it comes from. */

import { applyRules } from "#js/classify/rules.ts";
import { buildProfile, classifyRows, parseStatement } from "#js/import/statements.ts";
import { type FormatKey, isUnreadable, type ParseResult } from "#js/parser/parser.ts";
import { getRules, storeNewRows } from "#js/store.ts";

export { loadDemoDataset } from "#js/import/restore.ts";

export interface ImportCounts {
  added: number;
  /** Rows that were stored already. */
  duplicates: number;
  skipped: number;
}

export interface StatementResult extends ImportCounts {
  /** Lines that may have been payments, but could not be read. */
  unreadable: number;
  format: FormatKey;
}

const DEFAULT_ACCOUNT = "Import";

/**
 * Stores all new rows of the statement or, when a step fails, none. Under an empty account name, a
 * file that names its own accounts keeps them.
 */
export async function importText(text: string, accountName?: string): Promise<StatementResult> {
  const { format, transactions, droppedRows } = parseStatement(
    text,
    accountName ?? DEFAULT_ACCOUNT,
  );
  const unreadable = droppedRows.filter(isUnreadable).length;
  if (transactions.length === 0) return { added: 0, duplicates: 0, skipped: 0, unreadable, format };

  const rows = await classifyRows(transactions, await buildProfile(transactions));
  applyRules(rows, await getRules());
  const { added, duplicates, skipped } = await storeNewRows(rows);
  return { added, duplicates: duplicates.length, skipped, unreadable, format };
}

/** Returns what `importText` would read, for a preview. */
export function parseOnly(text: string, accountName?: string): ParseResult {
  return parseStatement(text, accountName || DEFAULT_ACCOUNT);
}

export function describeImport(result: ImportCounts): string {
  return `Imported ${result.added} · ${result.duplicates} dup · ${result.skipped} skipped`;
}
