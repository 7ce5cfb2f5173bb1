/** What the user is told of statements that came in without the Import view. */

import type { Queue } from "@quibra/common";
import { failureText } from "#js/import/failure-text.ts";
import type { ImportCounts } from "#js/import/import-text.ts";
import { plural } from "#js/lib/text.ts";
import { showToast, type Toast } from "#js/ui/toast.ts";

/** Takes the outcome of one imported file. */
export type ImportReporter = (file: string, counts: ImportCounts) => void;

/** Long enough to read why a file was refused. */
const SHOWN_MS = 12_000;
const FILES_NAMED = 3;
/** Files that were saved together reach the page within this time of each other. */
const TOGETHER_MS = 400;

let last: { files: string[]; toast?: Toast; until: number } | undefined;

export function describeImport(result: ImportCounts): string {
  return `Imported ${result.added} · ${result.duplicates} dup · ${result.skipped} skipped`;
}

export function tellImported(subject: string, counts: ImportCounts): void {
  showToast(`${subject}: ${describeImport(counts)}`, { type: "success" });
}

/**
 * Sums up files that come together in one toast, and leaves out those without rows. The toast waits
 * in the queue of `imports`, so it also covers files that were waiting behind a slow one.
 */
export function createBatchReporter(imports: Queue): ImportReporter {
  let batch: (ImportCounts & { file: string })[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function tellBatch(): Promise<void> {
    const [first] = batch;
    if (!first) return;
    const sum = (count: keyof ImportCounts) => batch.reduce((all, each) => all + each[count], 0);
    const counts = { added: sum("added"), duplicates: sum("duplicates"), skipped: sum("skipped") };
    tellImported(batch.length > 1 ? `${batch.length} files` : first.file, counts);
    batch = [];
  }

  return (file, counts) => {
    if (counts.added + counts.duplicates + counts.skipped === 0) return;
    batch.push({ ...counts, file });
    clearTimeout(timer);
    timer = setTimeout(() => imports(tellBatch), TOGETHER_MS);
  };
}

/** Files that fail one after another, as at a start, share one notice. */
export function tellFailure(file: string, error: unknown): void {
  const files = last && Date.now() < last.until ? [...new Set([...last.files, file])] : [file];
  const names = `${files.slice(0, FILES_NAMED).join(", ")}${files.length > FILES_NAMED ? ", …" : ""}`;
  // The list of all supported banks is for the Import view.
  const reason = failureText(error).replace(/ Supported:.*/s, "");
  const message =
    files.length > 1
      ? `Import failed for ${files.length} files (${names}). Open one under Import to see why.`
      : `Import failed: ${file}: ${reason}`;
  last?.toast?.dismiss();
  const toast = showToast(message, { type: "error", duration: SHOWN_MS });
  last = { files, toast, until: Date.now() + SHOWN_MS };
}

/** The file counts as imported and will not come again, so this is the one word of what it lacks. */
export function tellUnreadable(file: string, lines: number): void {
  if (lines === 0) return;
  showToast(`${file}: ${plural(lines, "line")} could not be read`, { duration: SHOWN_MS });
}
