/** The import of one statement file, from its text to its stored rows. */

import { messageOf } from "@quibra/common";
import type { ClassifyProfile, SoftMatch } from "@quibra/sieve";
import { buildSoftMatches } from "#js/classify/classify.ts";
import type { Rule } from "#js/classify/rules.ts";
import type { CsvRow } from "#js/csv/csv-core.ts";
import type { DroppedRow } from "#js/csv/parser-context.ts";
import { classifyFully, type FinishedRow, finishRows } from "#js/import/classify-fully.ts";
import { parseStatement, profileWith } from "#js/import/statements.ts";
import { type FormatKey, isUnreadable, type ParseResult } from "#js/parser/parser.ts";
import type { StoredDuplicate } from "#js/store/duplicates.ts";
import {
  getTransactions,
  type ImportResult,
  recordImport,
  storeNewRows,
  type Transaction,
} from "#js/store.ts";
import { ctx, FMT_LABELS, log, record } from "./context.ts";
import {
  checkImportWarnings,
  notifyDroppedRows,
  notifyExistingDuplicates,
  notifyFormatOnboarding,
  notifySuspiciousDuplicates,
} from "./import-notices.ts";

export interface ImportRequest {
  file: Pick<File, "name">;
  /** Absent if the rows were read already. */
  text?: string;
  /** The rows of an Intuit data download. */
  intuitParsed?: readonly CsvRow[];
  accountName?: string;
  /**
   * The user has typed or edited the name, so it is the account of every row. Any other name is only
   * used for rows that come without an account.
   */
  isNameGiven?: boolean;
  /** From `loadBatchProfile`, once for all files of a batch. */
  profile: ClassifyProfile;
  rules: readonly Rule[];
  /** Where the steps are told. */
  status?: HTMLElement;
  mode: "single" | "multi";
}

export interface FileImportOutcome {
  format: FormatKey;
  fmtLabel: string;
  accountName?: string;
  result: ImportResult;
  duplicates: StoredDuplicate<FinishedRow>[];
  totalSkipped: number;
}

/** How many lines of each kind the log takes for a file. */
const LINES_LOGGED = 100;

export async function loadBatchProfile(): Promise<{
  profile: ClassifyProfile;
  existingTxns: Transaction[];
  softMatches: SoftMatch[];
}> {
  const existingTxns = await getTransactions();
  const softMatches = buildSoftMatches(existingTxns);
  return { profile: await profileWith(softMatches), existingTxns, softMatches };
}

/**
 * Stores all new rows of the file or, if the text is no statement or the write fails, throws and
 * stores none.
 */
export async function _importOneFile(request: ImportRequest): Promise<FileImportOutcome> {
  const { file, text = "", accountName, isNameGiven, profile, rules, status, mode } = request;
  const { name } = file;
  const isSingle = mode === "single";
  const place = isSingle ? undefined : `in ${name}`;

  const { format, transactions, droppedRows, suspiciousDuplicates } = readRows(request);
  logParsed(name, { format, transactions, droppedRows, suspiciousDuplicates });
  record("IMPORT_STARTED", { source: "csv", format });
  const fmtLabel = FMT_LABELS[format] ?? format;
  const count = transactions.length;
  if (isSingle && status) {
    status.textContent = `Detected ${fmtLabel} format. Parsed ${count} transactions. Classifying...`;
  }
  notifyDroppedRows(droppedRows.filter(isUnreadable), place ?? "during parse");
  notifySuspiciousDuplicates(suspiciousDuplicates, place ?? "imported");
  // Under a name that the user has given, the accounts of an export are not kept apart.
  if (!isNameGiven) notifyFormatOnboarding(format);

  const rows = await _classifyAndApplyRules(name, transactions, profile, rules);
  if (isSingle) {
    for (const notice of checkImportWarnings(name, text, rows.length, rows)) {
      ctx.addNotification?.(notice);
    }
    if (status) status.textContent = `Classified ${count} transactions. Checking for duplicates...`;
  }

  const { duplicates, ...result } = await storeNewRows(rows);
  const totalSkipped = duplicates.length + result.skipped;
  logStored(name, result.added, totalSkipped, duplicates);
  notifyExistingDuplicates(duplicates, name, !isSingle);
  const account = accountName || fmtLabel;
  await noteImport({ filename: name, account, format, added: result.added, skipped: totalSkipped });
  return { format, fmtLabel, accountName, result, duplicates, totalSkipped };
}

/** Reads the rows, each under the account that it is stored with. */
function readRows({ text = "", intuitParsed, accountName, isNameGiven }: ImportRequest) {
  const givenName = isNameGiven ? accountName : undefined;
  const parsed: ParseResult = intuitParsed
    ? { format: "mint", transactions: [...intuitParsed], droppedRows: [], suspiciousDuplicates: [] }
    : parseStatement(text, givenName ?? "");
  const ownName = accountName || (FMT_LABELS[parsed.format] ?? parsed.format);
  const transactions = parsed.transactions.map((row) => {
    const account = givenName || row.account || ownName;
    return account === row.account ? row : { ...row, account };
  });
  return { ...parsed, transactions };
}

async function _classifyAndApplyRules(
  fileName: string,
  transactions: readonly CsvRow[],
  profile: ClassifyProfile,
  rules: readonly Rule[],
): Promise<FinishedRow[]> {
  const answers = await classifyFully(transactions, profile, rules);
  console.log(`[Import] Classified ${fileName}: ${tally(answers, ({ cat }) => cat)}`);
  return finishRows(answers, rules);
}

/** The rows are stored by now, so a failure must not make the import one. */
async function noteImport(entry: Parameters<typeof recordImport>[0]): Promise<void> {
  try {
    await recordImport(entry);
  } catch (error) {
    log.error("import.history.failed", { file: entry.filename, error: messageOf(error) });
  }
}

function logParsed(fileName: string, parsed: ParseResult): void {
  const { format, transactions, droppedRows, suspiciousDuplicates } = parsed;
  console.log(
    `[Import] Parsed ${fileName}: ${transactions.length} rows, format=${format}, dropped=${droppedRows.length}, suspiciousDups=${suspiciousDuplicates.length}`,
  );
  logEach(
    droppedRows,
    ({ lineNum, reason, raw }: DroppedRow) =>
      `[Import] Dropped ${fileName} line=${lineNum} reason=${reason} raw=${JSON.stringify(raw)}`,
  );
}

function logStored(
  fileName: string,
  added: number,
  skipped: number,
  duplicates: readonly StoredDuplicate<unknown>[],
): void {
  const reasons = duplicates.length > 0 ? `: ${tally(duplicates, ({ reason }) => reason)}` : "";
  console.log(
    `[Import] ${fileName}: +${added} added, ${skipped} skipped (${duplicates.length} dupes${reasons})`,
  );
  logEach(duplicates, ({ reason }) => `[Import] Duplicate ${fileName} reason=${reason}`);
}

function logEach<Item>(items: readonly Item[], lineOf: (item: Item) => string): void {
  for (const item of items.slice(0, LINES_LOGGED)) console.log(lineOf(item));
}

/** Returns "Dining=3, Travel=1", in order of first appearance. */
function tally<Item>(items: readonly Item[], keyOf: (item: Item) => string): string {
  const counts = new Map<string, number>();
  for (const item of items) counts.set(keyOf(item), (counts.get(keyOf(item)) ?? 0) + 1);
  return [...counts].map(([key, count]) => `${key}=${count}`).join(", ");
}
