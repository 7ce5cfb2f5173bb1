/** Imports a single file at once, and several after the user has looked at them. */

import { messageOf } from "@quibra/common";
import { failureText } from "#js/import/failure-text.ts";
import { plural } from "#js/lib/text.ts";
import { mapYielding } from "#js/lib/yielding.ts";
import { getRules } from "#js/store.ts";
import { deriveAccountName } from "./account-name.ts";
import { ctx, log, record } from "./context.ts";
import {
  accountNameInput,
  dropZone,
  fileInput,
  importStatus,
  offerImportAll,
  showOutcome,
  showPreview,
  showProgress,
  showStatus,
} from "./dialog.ts";
import { _gatherDroppedFiles } from "./dropped-files.ts";
import { _importOneFile, type ImportRequest, loadBatchProfile } from "./pipeline.ts";
import {
  computeFilePreview,
  type PendingImportFile,
  renderPreviewTable,
  scanOneFileForPreview,
  unreadableFile,
} from "./preview.ts";
import {
  type FileContent,
  isArchive,
  isSupportedFile,
  readStatementFile,
} from "./statement-file.ts";

/** What the files of one import add up to. */
interface MultiImportTotals {
  /**
   * Grows only when a file has been imported to its end; a file that fails adds to `errors` alone.
   */
  added: number;
  skipped: number;
  /** The files that failed. */
  errors: number;
  /**
   * The rows that undoing the import has to remove.
   */
  addedIds: number[];
  /**
   * A set, so that two files of the same account count as one account.
   */
  accountsSeen: Set<string>;
}

/** Shows its progress in the dialog. Never rejects. */
export async function handleCSVFile(file: File): Promise<void> {
  const start = performance.now();
  // Stays "unknown" in the log and the records if the import fails before `_importOneFile`
  // returns.
  let format = "unknown";
  try {
    showStatus("Parsing...");
    // Read before the first wait, because closing the dialog clears the field while the import
    // goes on.
    const typedName = accountNameInput.value.trim();
    if (isArchive(file)) showStatus("Extracting Mint archive...");
    // Reading comes before any access to the store, so an unreadable file or a foreign archive
    // ends here with nothing changed.
    const content = await _loadFileContent(file, typedName);
    const size = (file.size / 1024).toFixed(1);
    console.log(`[Import] Starting single-file import: ${file.name} (${size} KB)`);

    const { profile, existingTxns, softMatches } = await loadBatchProfile();
    console.log(
      `[Import] Soft-match pool: ${existingTxns.length} existing txns, ${softMatches.length} soft matches`,
    );
    const rules = await getRules();
    if (rules.length > 0) console.log(`[Import] Applied ${rules.length} user rules`);
    const { result, totalSkipped, fmtLabel, ...outcome } = await _importOneFile({
      file,
      ...content,
      isNameGiven: typedName !== "",
      profile,
      rules,
      status: importStatus,
      mode: "single",
    });
    // Failures after this point are reported with the format that was found.
    format = outcome.format;

    const { added, addedIds } = result;
    console.log(`[Import] Complete: +${added} added, ${totalSkipped} skipped, ${since(start)}ms`);
    const done = `Done! ${added} added, ${totalSkipped} duplicates skipped.`;
    showOutcome(done, "success", file.name);
    const accountName = content.accountName ?? fmtLabel;
    recordUndo(accountName, accountName, addedIds);
    recordComplete(format, added, totalSkipped);
    await ctx.loadData?.();
  } catch (error) {
    // The user gets the text of `failureText`; the logs below keep the error's own message.
    showOutcome(`Error: ${failureText(error)}`, "error", file.name);
    log.error("import.failed", { file: file.name, format, error: messageOf(error) });
    console.error(describeFailure(file, format, error));
    recordFailure(format, error);
  }
}

/** Shows a preview of the files, which `startMultiImport` then imports. */
export async function handleCSVFiles(files: readonly File[]): Promise<void> {
  showStatus("Scanning files...");
  // Until the scan is complete, the button must not start an import of a half-filled list.
  offerImportAll(false);
  const scan: PendingImportFile[] = [];
  // Set before the first wait. The array's identity marks this scan as the current one: choosing
  // other files or closing the dialog puts another array in its place, which the check below
  // detects.
  ctx.pendingFiles = scan;
  // Sorts a copy by name. This order gives the rows of the preview their indexes and is also the
  // order of the import.
  for (const file of files.toSorted((a, b) => a.name.localeCompare(b.name))) {
    const unreadable = (error: unknown) => unreadableFile(file, error);
    // A file that cannot be read becomes an entry with its error, so the rest are still scanned
    // and the table can show the reason.
    scan.push(await scanOneFileForPreview(file).catch(unreadable));
  }
  await mapYielding(scan, computeFilePreview);
  // By now the dialog may have been closed, or other files chosen.
  if (ctx.pendingFiles !== scan) return;
  showPreview(renderPreviewTable(scan));
  // Files that failed count as 0 rows: seven files of which two hold 1 and 2 rows give "7 files (3
  // rows)".
  const rows = scan.reduce((sum, { totalRows }) => sum + totalRows, 0).toLocaleString();
  showStatus(
    `${scan.length} files (${rows} rows). Review preview, edit accounts, then Import All.`,
  );
}

/** Imports the files of the preview. If one fails, the others are still imported. Never rejects. */
export async function startMultiImport(): Promise<void> {
  const start = performance.now();
  // Both are remembered before the first wait, to find out at the end whether other files were
  // chosen or a backup was restored meanwhile.
  const { pendingFiles: pending, restores } = ctx;
  // A copy, because the names can still be edited while the import runs.
  const files = pending.map((file) => ({ ...file }));
  const count = files.length;
  if (count === 0) return;
  const none = { added: 0, skipped: 0, errors: 0 };
  const totals: MultiImportTotals = { ...none, addedIds: [], accountsSeen: new Set() };
  // Hidden at once, so that a second click cannot import the same files again.
  offerImportAll(false);
  showProgress(0);
  showStatus(`Importing ${count} files...`);
  try {
    const rules = await getRules();
    // Loaded once and shared by all files of the batch. The existing transactions and soft matches
    // are only counted for the log here.
    const { profile, existingTxns, softMatches } = await loadBatchProfile();
    console.log(
      `[Import] Multi-import started: ${count} files, ${existingTxns.length} existing txns, ${softMatches.length} soft matches, ${rules.length} rules`,
    );
    for (const [index, file] of files.entries()) {
      // Counts the file that is about to start, so of 7 files the third shows 43 % and the last
      // already 100 % while it is being imported.
      showProgress(Math.round(((index + 1) / count) * 100));
      showStatus(`[${index + 1}/${count}] ${file.file.name}...`);
      // One file at a time, in the order of the preview. `addFile` catches what goes wrong with a
      // file, so the loop always reaches the next one.
      await addFile(totals, file, { profile, rules });
    }

    const { added, skipped, errors, addedIds, accountsSeen } = totals;
    console.log(
      `[Import] Multi-import complete: ${count} files, +${added} added, ${skipped} skipped, ${errors} errors, ${accountsSeen.size} accounts, ${since(start)}ms`,
    );
    // After a restore, undoing the import could delete restored rows.
    if (ctx.restores === restores) {
      recordUndo(`${count} files`, `${accountsSeen.size} accounts`, addedIds);
    }
    recordComplete(`${count}_files`, added, skipped);
    // Only a batch without a single success is shown as failed. With 5 failures among 7 files it
    // still counts as a success, and the summary names the failures.
    showOutcome(_multiImportSummary(totals, count), errors === count ? "error" : "success");
    showProgress(100);
    // A list that was chosen during the import is a different array and stays, ready for its own
    // Import All.
    if (ctx.pendingFiles === pending) ctx.pendingFiles = [];
    await ctx.loadData?.();
  } catch (error) {
    showOutcome(`Error: ${failureText(error)}`, "error");
    log.error("import.failed", { format: `${count}_files`, error: messageOf(error) });
    // Nothing was imported yet, so the files can be tried again.
    if (ctx.pendingFiles === pending) offerImportAll(true);
  }
}

/** Attaches the drop zone. Files dropped elsewhere are ignored. */
export function bindDropZone(): void {
  // Left to itself, the browser would show the file in the page's place.
  for (const type of ["dragover", "drop"] as const) {
    // Events reach the window after the drop zone, whose listeners have then prevented the
    // default, so files dropped there are left alone here. Dragged text or links carry no "Files"
    // type and keep their usual behaviour.
    window.addEventListener(type, (event) => {
      const { dataTransfer } = event;
      if (event.defaultPrevented || !dataTransfer?.types.includes("Files")) return;
      event.preventDefault();
      // Makes the pointer show that nothing can be dropped here.
      dataTransfer.dropEffect = "none";
    });
  }
  const highlight = (isOver: boolean) => dropZone.classList.toggle("dragover", isOver);
  dropZone.addEventListener("dragover", (event) => {
    // Without this the browser would not allow a drop on the zone.
    event.preventDefault();
    highlight(true);
  });
  dropZone.addEventListener("dragleave", () => highlight(false));
  dropZone.addEventListener("drop", (event) => {
    event.preventDefault();
    highlight(false);
    // Has to be called directly in the listener, since the lists of the transfer are gone after
    // the first wait.
    if (event.dataTransfer) void _gatherDroppedFiles(event.dataTransfer).then(take);
  });
  dropZone.addEventListener("click", () => fileInput.click());
}

export function bindFileInput(): void {
  fileInput.addEventListener("change", () => {
    // Copied into an array first, because clearing the value also empties the input's own list.
    const files = [...(fileInput.files ?? [])];
    // Otherwise choosing the same file again would not count as a change.
    fileInput.value = "";
    // The `accept` attribute is only a suggestion to the browser, so other files can still arrive.
    take(files.filter(({ name }) => isSupportedFile(name)));
  });
}

/**
 * One file is imported without a preview and several get one. An empty choice, or one with no
 * supported file, does nothing.
 */
function take(files: readonly File[]): void {
  const [first] = files;
  if (files.length > 1) void handleCSVFiles(files);
  else if (first) void handleCSVFile(first);
}

/**
 * Reads the file and settles its account: a typed name wins, then comes the one derived from the
 * file name, or "Mint" for an archive.
 */
async function _loadFileContent(
  file: File,
  typedName: string,
): Promise<FileContent & { accountName?: string }> {
  const content = await readStatementFile(file);
  if (!isArchive(file)) {
    return { ...content, accountName: typedName || deriveAccountName(file.name) };
  }
  // Applies to archives only. An empty plain file passes through here and is rejected later for
  // its unrecognized format.
  if (content.text === "" && !content.intuitParsed) {
    throw new Error("No Mint/Intuit data found in zip. Is this a Mint or Intuit data export?");
  }
  return { ...content, accountName: typedName || "Mint" };
}

/** Imports one file of several, and adds to the totals what came of it. */
async function addFile(
  totals: MultiImportTotals,
  pending: PendingImportFile,
  batch: Pick<ImportRequest, "profile" | "rules">,
): Promise<void> {
  const { file, text, intuitParsed, accountName, isNameGiven, parseError } = pending;
  try {
    // An error from the scan is raised again here, so that it is counted and recorded just like a
    // failure during the import.
    if (parseError !== undefined) throw new Error(parseError);
    const request = { file, text, intuitParsed, accountName, isNameGiven, ...batch };
    const { result, totalSkipped } = await _importOneFile({ ...request, mode: "multi" });
    totals.added += result.added;
    totals.skipped += totalSkipped;
    totals.addedIds = totals.addedIds.concat(result.addedIds);
    if (accountName) totals.accountsSeen.add(accountName);
  } catch (error) {
    // The format the scan found, if it got that far. The error ends here and is not passed on,
    // which is what lets the batch continue.
    const { format = "unknown" } = pending;
    totals.errors += 1;
    console.warn(describeFailure(file, format, error));
    recordFailure(format, error);
  }
}

/**
 * Three rows from 7 files, 5 of them failed, give "Done! 3 added, 0 duplicates skipped from 7
 * files. 5 files failed. (2 accounts)". Without failures the middle sentence is left out.
 */
function _multiImportSummary(
  { added, skipped, errors, accountsSeen }: MultiImportTotals,
  count: number,
): string {
  const done = `Done! ${added.toLocaleString()} added, ${skipped.toLocaleString()} duplicates skipped from ${count} files.`;
  const failed = errors > 0 ? ` ${plural(errors, "file")} failed.` : "";
  return `${done}${failed} (${accountsSeen.size} accounts)`;
}

/** `subject` is what the history calls the import. */
function recordUndo(subject: string, accountName: string, addedIds: readonly number[]): void {
  const addedCount = addedIds.length;
  // An import that found only duplicates has nothing to take back, so it leaves no entry in the
  // history.
  if (addedCount === 0) return;
  const description = `Import ${subject} (${addedCount} rows)`;
  ctx.recordAction?.("IMPORT_CSV", description, { accountName, addedIds, addedCount });
}

/**
 * For a batch, `format` holds the number of files instead, such as "7_files".
 */
function recordComplete(format: string, count: number, duplicates: number): void {
  record("IMPORT_COMPLETE", { source: "csv", format, count, duplicates });
}

function recordFailure(format: string, error: unknown): void {
  const [errorType] = messageOf(error).split(":");
  record("IMPORT_ERROR", { source: "csv", format, error_type: errorType || "unknown" });
}

function describeFailure({ name }: File, format: string, error: unknown): string {
  return `[Import] FAILED ${name} (format=${format}): ${messageOf(error)}`;
}

/**
 * Whole milliseconds since `start`, which must also come from `performance.now()`.
 */
function since(start: number): number {
  return Math.round(performance.now() - start);
}
