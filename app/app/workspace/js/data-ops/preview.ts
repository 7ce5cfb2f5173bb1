/** The table in which the user looks at several files before they are imported. */

import type { CsvRow } from "#js/csv/csv-core.ts";
import { failureText } from "#js/import/failure-text.ts";
import { parseStatement } from "#js/import/statements.ts";
import { button, type Child, classes, h } from "#js/lib/dom.ts";
import { detectFormat, type FormatKey } from "#js/parser/parser.ts";
import { isMint } from "#js/parser/parser-mint.ts";
import { isOFX } from "#js/parser/parser-ofx.ts";
import { deriveAccountName } from "./account-name.ts";
import { FMT_LABELS } from "./context.ts";
import { type FileContent, readStatementFile } from "./statement-file.ts";

/**
 * One object accompanies a file through the whole table: the scan creates it, `computeFilePreview`
 * fills it in, and the input in its table row writes the edited name back into it. Pass on the
 * same object, not a copy, or edits are lost.
 */
export interface PendingImportFile extends FileContent {
  file: File;
  /** Absent if the file could not be read. */
  format?: FormatKey;
  /**
   * At first derived from the file name or, failing that, the label of the format; empty for an
   * unreadable file whose name yields nothing.
   */
  accountName: string;
  /** The user has edited the name. */
  isNameGiven?: boolean;
  /** The first rows. */
  preview: readonly CsvRow[];
  /**
   * Stays 0 until `computeFilePreview` has run, and also if parsing fails.
   */
  totalRows: number;
  /** Why the file cannot be imported. */
  parseError?: string;
}

const PREVIEW_ROWS = 5;
const LONGEST_DESCRIPTION = 40;

/** Throws if the file cannot be read or unpacked. */
export async function scanOneFileForPreview(file: File): Promise<PendingImportFile> {
  const content = await readStatementFile(file);
  const format = formatOf(content);
  const accountName = deriveAccountName(file.name) ?? labelOf(format);
  // No rows are read yet. Rendered in this state, the file would show 0 rows and a disabled
  // toggle, so `computeFilePreview` has to come first.
  return { file, ...content, format, accountName, preview: [], totalRows: 0 };
}

/** Stands for a file that could not be scanned, so that the table can say why. */
export function unreadableFile(file: File, error: unknown): PendingImportFile {
  const accountName = deriveAccountName(file.name) ?? "";
  // The reason set here makes `computeFilePreview` leave the file alone, and no format is given,
  // which the table shows as "?".
  return { file, text: "", accountName, preview: [], totalRows: 0, parseError: failureText(error) };
}

/** Fills in the first rows and their number, or why there are none. */
export function computeFilePreview(pending: PendingImportFile): void {
  // Keeps the first reason; parsing the empty text of an unreadable file could only replace it
  // with a less useful one.
  if (pending.parseError !== undefined) return;
  const { text, accountName, intuitParsed } = pending;
  try {
    // An Intuit download has rows but an empty text, so its rows must be taken before any parsing
    // is tried.
    const rows = intuitParsed ?? parseStatement(text, accountName).transactions;
    pending.preview = rows.slice(0, PREVIEW_ROWS);
    pending.totalRows = rows.length;
  } catch (error) {
    // Parsing fails before either field is assigned, so the preview stays empty and the count 0.
    pending.parseError = failureText(error);
  }
}

/**
 * Four headings and an empty cell for the toggle make five columns, which the preview row spans
 * with its `colspan`. Change them together.
 */
export function renderPreviewTable(pendingFiles: readonly PendingImportFile[]): HTMLTableElement {
  const headings = ["File", "Format", "Rows", "Account"].map((name) => h("th", {}, name));
  return h(
    "table",
    { class: "ifl-table" },
    h("thead", {}, h("tr", {}, ...headings, h("td"))),
    h("tbody", {}, ...pendingFiles.flatMap(fileRows)),
  );
}

/** Lets every toggle in the holder show and hide the first rows of its file. */
export function wirePreviewToggles(holder: HTMLElement): void {
  // Call this once, after the table is in the holder. A second call on the same table would add a
  // second listener, and each click would then open and close the rows at once.
  for (const toggle of holder.querySelectorAll<HTMLElement>("[data-ifl-preview]")) {
    const rows = holder.querySelector<HTMLElement>(`#iflPreview${toggle.dataset.iflPreview}`);
    // A file without preview rows has a toggle but no row for it to show.
    if (!rows) continue;
    toggle.addEventListener("click", () => {
      rows.hidden = !rows.hidden;
      toggle.textContent = rows.hidden ? "▼" : "▲";
      toggle.ariaExpanded = String(!rows.hidden);
    });
  }
}

/**
 * The order decides: ready rows of Intuit come first, as they have no text to examine, then OFX,
 * then Mint, and only then the general detection. Text that nothing recognises is "generic", so
 * there is always a format.
 */
function formatOf({ text, intuitParsed }: FileContent): FormatKey {
  if (intuitParsed) return "mint";
  if (isOFX(text)) return "ofx";
  return isMint(text) ? "mint" : (detectFormat(text) ?? "generic");
}

function labelOf(format: FormatKey): string {
  return FMT_LABELS[format] ?? format;
}

function fileRows(pending: PendingImportFile, index: number): HTMLElement[] {
  const { file, format, accountName, preview, totalRows, parseError } = pending;
  const account = h("input", {
    class: "quib-field",
    type: "text",
    autocomplete: "off",
    "aria-label": `Account of ${file.name}`,
    "data-ifl-idx": index,
    // Any edit marks the name as given, even one that clears the field.
    oninput() {
      pending.accountName = account.value.trim();
      pending.isNameGiven = true;
    },
  });
  // Setting the value from code fires no input event, so a derived name is not taken for one that
  // the user has given.
  account.value = accountName;
  const toggle = button(
    {
      class: "quib-icon-btn ifl-preview-btn",
      title: "Preview rows",
      "aria-label": `Preview rows of ${file.name}`,
      "aria-expanded": "false",
      "data-ifl-preview": index,
      disabled: preview.length === 0,
    },
    "▼",
  );
  // On failure, the cell says "Error" in place of a number and gives the reason as its tooltip.
  const rowCount =
    parseError === undefined
      ? h("td", { class: "ifl-rows" }, totalRows.toLocaleString())
      : h("td", { class: "ifl-rows is-debit", title: parseError }, "Error");
  const row = h(
    "tr",
    {},
    h("td", { class: "ifl-name quib-cut", title: file.name }, file.name),
    h("td", { class: "ifl-format" }, format ? labelOf(format) : "?"),
    rowCount,
    h("td", {}, account),
    h("td", {}, toggle),
  );
  // The hidden row follows directly after that of its file, so it opens right beneath it.
  return preview.length === 0 ? [row] : [row, previewRow(pending, index)];
}

/**
 * The id must match the `data-ifl-preview` index of the toggle, or `wirePreviewToggles` will not
 * find the row. It starts hidden, in step with the toggle's `aria-expanded` of "false".
 */
function previewRow({ preview, totalRows }: PendingImportFile, index: number): HTMLElement {
  const headings = ["Date", "Description", "Amount", "Category"].map((name) => h("th", {}, name));
  // With 12 rows in the file and 5 shown, this is 7; at 0 the line below the table is left out.
  const more = totalRows - preview.length;
  return h(
    "tr",
    { id: `iflPreview${index}`, class: "ifl-preview-row", hidden: true },
    h(
      "td",
      { colspan: 5 },
      h(
        "table",
        { class: "ifl-preview-table" },
        h("thead", {}, h("tr", {}, ...headings)),
        h("tbody", {}, ...preview.map(paymentRow)),
      ),
      more > 0 && h("div", { class: "ifl-preview-more" }, `+ ${more} more rows`),
    ),
  );
}

function paymentRow({ date, raw, amount, sourceCategory }: CsvRow): HTMLElement {
  const isDebit = amount < 0;
  // The sign goes before the currency: -4.5 becomes "-$4.50". An amount of 0 counts as a credit
  // and has no sign.
  const size = `${isDebit ? "-" : ""}$${Math.abs(amount).toFixed(2)}`;
  const cell = (content: Child, className?: string) => h("td", { class: className }, content);
  return h(
    "tr",
    {},
    cell(date),
    cell(raw.slice(0, LONGEST_DESCRIPTION)),
    cell(size, classes("ifl-amount", isDebit ? "is-debit" : "is-credit")),
    cell(sourceCategory),
  );
}
