/** The import of a statement: every front end stores a file's payments through `importText`. */

import { DEFAULT_PROFILE } from "../classify/default-profile.ts";
import { applyRules } from "../classify/rules.ts";
import type { CsvRow } from "../csv/csv-core.ts";
import { type FormatKey, isUnreadable, type ParseResult } from "../parser/parser.ts";
import { getRules, storeNewRows } from "../store.ts";
import { buildProfile, classifyRows, parseStatement } from "./statements.ts";

export interface ImportOptions {
  /**
   * Classifies the rows with the built-in profile alone, without the user's rules and aliases and
   * without what earlier corrections have taught.
   */
  builtInOnly?: boolean;
  /** Whom the payments belong to, if the folder of the statement tells. */
  owner?: string;
}

export interface ImportCounts {
  added: number;
  /** Rows that were stored already. */
  duplicates: number;
  skipped: number;
}

export interface StatementResult extends ImportCounts {
  /** The new ids, in the order the rows were stored. */
  addedIds: number[];
  /** Lines that may have been payments, but could not be read. */
  unreadable: number;
  format: FormatKey;
}

const DEFAULT_ACCOUNT = "Import";

/**
 * Stores all new rows of the statement or, when a step fails, none. Under an empty account name, a
 * file that names its own accounts keeps them.
 */
export async function importText(
  text: string,
  accountName?: string,
  { builtInOnly = false, owner }: ImportOptions = {},
): Promise<StatementResult> {
  const { format, transactions, droppedRows } = parseStatement(
    text,
    accountName ?? DEFAULT_ACCOUNT,
  );
  const unreadable = droppedRows.filter(isUnreadable).length;
  if (transactions.length === 0) {
    return { added: 0, addedIds: [], duplicates: 0, skipped: 0, unreadable, format };
  }
  const rows = builtInOnly
    ? await classifyRows(transactions, DEFAULT_PROFILE)
    : await classifyForUser(transactions);
  const { duplicates, ...stored } = await storeNewRows(
    owner ? rows.map((row) => ({ ...row, owner })) : rows,
  );
  return { ...stored, duplicates: duplicates.length, unreadable, format };
}

/** Returns what `importText` would read, for a preview. */
export function parseOnly(text: string, accountName?: string): ParseResult {
  return parseStatement(text, accountName || DEFAULT_ACCOUNT);
}

async function classifyForUser(transactions: readonly CsvRow[]) {
  const rows = await classifyRows(transactions, await buildProfile(transactions));
  applyRules(rows, await getRules());
  return rows;
}
