/** What the user is told of statements that came in without the Import view. */

import { plural } from "../../../js/lib/text.ts";
import { showToast, type Toast } from "../../../js/ui/toast.ts";
import { failureText } from "./failure-text.ts";

/** Long enough to read why a file was refused. */
const SHOWN_MS = 12_000;
const FILES_NAMED = 3;

let last: { files: string[]; toast?: Toast; until: number } | undefined;

/** Files that fail one after another, as at a start, share one notice. */
export function tellFailure(file: string, error: unknown): void {
  const files = last && Date.now() < last.until ? [...new Set([...last.files, file])] : [file];
  const names = `${files.slice(0, FILES_NAMED).join(", ")}${files.length > FILES_NAMED ? ", …" : ""}`;
  // The list of all supported banks is for the Import view.
  const reason = failureText(error).replace(/ Supported:.*/s, "");
  const message =
    files.length > 1
      ? `Import failed for ${files.length} files: ${names}. Open one under Import to see why.`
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
