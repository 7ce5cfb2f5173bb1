/** Turns the text of a statement into stored transactions. Every statement comes this way. */

import { type ClassifyProfile, canSoftMatch, type RawTransaction } from "@quibra/sieve";
import { buildSoftMatches, classify, ensureClassifier } from "#js/classify/classify.ts";
import { DEFAULT_PROFILE } from "#js/classify/default-profile.ts";
import { applyRules } from "#js/classify/rules.ts";
import { listOf } from "#js/lib/lists.ts";
import { mapInTurns } from "#js/lib/yielding.ts";
import { oldestFirst } from "#js/parser/oldest-first.ts";
import { type FormatKey, isUnreadable, type ParseResult, parseCSV } from "#js/parser/parser.ts";
import { buildProfileOverlay } from "#js/store/user-aliases.ts";
import { type Backup, getRules, getTransactions, importJSON, storeNewRows } from "#js/store.ts";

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

export interface DemoResult {
  transactions: number;
  accounts: number;
}

const DEFAULT_ACCOUNT = "Import";

/**
 * Stores all new rows of the statement or, when a step fails, none. Under an empty account name, a
 * file that names its own accounts keeps them.
 */
export async function importText(text: string, accountName?: string): Promise<StatementResult> {
  const { format, transactions, droppedRows } = parse(text, accountName ?? DEFAULT_ACCOUNT);
  const unreadable = droppedRows.filter(isUnreadable).length;
  if (transactions.length === 0) return { added: 0, duplicates: 0, skipped: 0, unreadable, format };

  // Files that wait at the start are here before the model, and would be sorted without it.
  const [profile, rules] = await Promise.all([
    buildProfile(transactions),
    getRules(),
    ensureClassifier(),
  ]);
  // Of one day's rows the one stored last counts as the latest, and has the account's balance.
  const rows = await mapInTurns(oldestFirst(transactions), (row) => classify(row, profile));
  applyRules(rows, rules);
  const { added, duplicates, skipped } = await storeNewRows(rows);
  return { added, duplicates: duplicates.length, skipped, unreadable, format };
}

/** What `importText` would read, for a look at it first. */
export function parseOnly(text: string, accountName?: string): ParseResult {
  return parse(text, accountName || DEFAULT_ACCOUNT);
}

/** What the user is told of an import. */
export function describeImport(result: ImportCounts): string {
  return `Imported ${result.added} · ${result.duplicates} dup · ${result.skipped} skipped`;
}

/** Replaces the transactions and accounts with those of the sample household. */
export async function loadDemoDataset(): Promise<DemoResult> {
  const response = await fetch("./family-v2.json");
  if (!response.ok) throw new Error(`Failed to fetch demo data (HTTP ${response.status})`);
  const backup: Partial<Backup> = await response.json();
  await importJSON(backup);
  const { transactions, accounts } = backup;
  return { transactions: listOf(transactions).length, accounts: listOf(accounts).length };
}

function parse(text: string, accountName: string): ParseResult {
  return parseCSV(text, accountName, navigator.language);
}

/** What the user has taught so far: by aliases, and by what they called the charges that return. */
async function buildProfile(rows: readonly RawTransaction[]): Promise<ClassifyProfile> {
  const overlay = await buildProfileOverlay();
  // Reading all that is stored takes its time, and few banks write what these matches go by.
  const softMatches = rows.some(canSoftMatch) ? buildSoftMatches(await getTransactions()) : [];
  return {
    ...DEFAULT_PROFILE,
    paypalMerchants: { ...DEFAULT_PROFILE.paypalMerchants, ...overlay.paypalMerchants },
    knownMerchants: { ...DEFAULT_PROFILE.knownMerchants, ...overlay.knownMerchants },
    ...(softMatches.length > 0 && { softMatches }),
  };
}
