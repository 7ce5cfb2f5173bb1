/** The notices about the contents of an imported file. */

import type { CsvRow } from "#js/csv/csv-core.ts";
import type { DroppedRow } from "#js/csv/parser-context.ts";
import { groupBy } from "#js/lib/lists.ts";
import { firstLines, plural } from "#js/lib/text.ts";
import type { FormatKey } from "#js/parser/parser.ts";
import type { Notice } from "../state/notices.ts";
import { ctx } from "./context.ts";

/**
 * All three fields are mandatory here, so a check below cannot return a notice that lacks its
 * title or its body.
 */
export type ImportNotice = Required<Pick<Notice, "severity" | "title" | "body">>;

/** Notices are kept in local storage, which a large file could fill. */
const LINES_LISTED = 20;
/**
 * Counted in characters. With `LINES_LISTED`, it holds a body to about 20 × 200 = 4,000
 * characters, however many rows a file has.
 */
const LONGEST_LINE = 200;

/** Banks cap their exports at about this many rows. */
const MANY_ROWS = 1000;
/**
 * The limit counts as large and the sign does not matter: 1000 and -1000 pass, 999.99 does not.
 */
const LARGE_PAYMENT = 1000;
/**
 * Counts only payments that reach `LARGE_PAYMENT`, so one of 2000 and one of 5 under the same text
 * are not enough.
 */
const REPEATED = 2;
const TITLE_LENGTH = 40;
/**
 * Matches anywhere in the text and in any case, so "Acme payroll" is covered. Without the `g`
 * flag, `test` keeps no position between calls, which lets one expression serve all groups.
 */
const SELF_EXPLAINING =
  /DES:PAYROLL|DIRECT DEP|DIR DEP|PAYROLL|ACH CREDIT|DIRECT DEPOSIT|DES:LOAN PAYMT/i;

/** `suffix` tells where the rows were, such as "in june.csv". */
export function notifyDroppedRows(droppedRows: readonly DroppedRow[], suffix: string): void {
  // Without this, a file with nothing dropped would still bring a notice about 0 rows.
  if (droppedRows.length === 0) return;
  ctx.addNotification?.({
    severity: "warn",
    title: `${plural(droppedRows.length, "row")} skipped ${suffix}`,
    body: listed(droppedRows, ({ reason, raw }) => `${reason}: ${raw}`),
  });
}

export function notifySuspiciousDuplicates(rows: readonly CsvRow[], suffix: string): void {
  if (rows.length === 0) return;
  // The amount is shown without its sign, so a payment of -4.5 is listed as $4.50.
  ctx.addNotification?.({
    severity: "warn",
    title: `${plural(rows.length, "possible duplicate")} ${suffix}`,
    body: listed(rows, ({ date, raw, amount }) => `${date} ${raw} $${Math.abs(amount).toFixed(2)}`),
  });
}

/** Each notice comes once for every load of the page. */
export function notifyFormatOnboarding(format: FormatKey): void {
  // The flag lives on the shared context, so it holds across all files of a batch. Rows of an
  // Intuit data download also come with the format "mint" and use up the same notice.
  if (format === "mint" && !ctx.mintOnboardingShown) {
    ctx.mintOnboardingShown = true;
    ctx.addNotification?.({
      severity: "info",
      title: "Imported from Mint",
      body: "Each account from your Mint export has been kept separate. Use the Accounts filter to browse them, or rename accounts inline via the account dropdown.",
    });
  } else if (format === "monarch" && !ctx.monarchOnboardingShown) {
    ctx.monarchOnboardingShown = true;
    ctx.addNotification?.({
      severity: "info",
      title: "Imported from Monarch",
      body: "Each account from your Monarch export has been kept separate. Categories from Monarch have been preserved where possible.",
    });
  }
}

/**
 * Only the number of duplicates is used, so the items may be of any type.
 */
export function notifyExistingDuplicates(
  duplicates: readonly unknown[],
  fileName: string,
  isMultiFile: boolean,
): void {
  const count = duplicates.length;
  if (count === 0) return;
  const subject = plural(count, "transaction");
  const isStored = `${count === 1 ? "is" : "are"} already stored`;
  // 300 duplicates in june.csv give the title "300 duplicates in june.csv" among several files,
  // and "300 duplicates already in database" for a single one, where the body names the file
  // instead.
  ctx.addNotification?.({
    severity: "info",
    title: `${plural(count, "duplicate")} ${isMultiFile ? `in ${fileName}` : "already in database"}`,
    body: isMultiFile
      ? `${subject} already stored. No data was lost.`
      : `${subject} from ${fileName} ${isStored}. No data was lost — these are visible in your existing transactions.`,
  });
}

/** Returns the notices about a file that seems cut off, or repeats payments worth a look. */
export function checkImportWarnings(
  fileName: string,
  text: string,
  count: number,
  rows: readonly Pick<CsvRow, "raw" | "amount">[] = [],
): ImportNotice[] {
  // The warning about the count comes first, then one notice for each repeated text. Without
  // `rows`, only the count is judged.
  const warning = countWarning(fileName, text, count);
  return [...(warning ? [warning] : []), ...largePayments(rows)];
}

function countWarning(fileName: string, text: string, count: number): ImportNotice | undefined {
  // Comes before the test for Chase, so an empty file gets this warning whatever its name.
  if (count === 0) {
    return {
      severity: "warn",
      title: "No transactions found",
      body: `"${fileName}" was imported but contained no transactions. The file may be in an unsupported format.`,
    };
  }
  // 999 rows pass without a word; 1000 already count as a possible cut.
  if (count < MANY_ROWS) return undefined;
  if (isChaseExport(fileName, text)) {
    return {
      severity: "warn",
      title: "Chase export may be truncated",
      body: `${count.toLocaleString()} transactions imported. Chase CSV exports are typically limited — this file may be cut off at the limit. Try exporting a shorter date range to get complete data.`,
    };
  }
  return {
    severity: "info",
    title: "Large import — possible truncation",
    body: `${count.toLocaleString()} transactions imported from "${fileName}". If this seems unexpectedly high, your bank may have capped the export. Try a shorter date range.`,
  };
}

/**
 * Either sign is enough: "chase" in the file name, or a header that holds all three column names.
 * A renamed export is thus still recognised by its header.
 */
function isChaseExport(fileName: string, text: string): boolean {
  const [header = ""] = firstLines(text, 1);
  const names = ["transaction date", "post date", "category"];
  return (
    fileName.toLowerCase().includes("chase") ||
    names.every((name) => header.toLowerCase().includes(name))
  );
}

function largePayments(rows: readonly Pick<CsvRow, "raw" | "amount">[]): ImportNotice[] {
  // Groups by the exact text, so payments whose text differs in as little as a reference number
  // are not seen as repeated.
  return [...groupBy(rows, ({ raw }) => raw)].flatMap(([raw, all]) => {
    // Amounts of -1000, 5 and 1000 leave two payments with a total of 2000: the small one drops
    // out, and money in and money out add up instead of cancelling.
    const payments = all.filter(({ amount }) => Math.abs(amount) >= LARGE_PAYMENT);
    if (payments.length < REPEATED || SELF_EXPLAINING.test(raw)) return [];
    const total = payments.reduce((sum, { amount }) => sum + Math.abs(amount), 0);
    return {
      severity: "info",
      title: `Large recurring payment: ${raw.slice(0, TITLE_LENGTH)}`,
      body: `${payments.length} payments totalling ${ctx.fmtCompact?.(total)} — review category/subcategory.`,
    };
  });
}

/**
 * For 300 items this gives 20 lines and "… and 280 more", 21 in all. With exactly 20 items, `more`
 * is 0 and the last line is left out.
 */
function listed<Item>(items: readonly Item[], lineOf: (item: Item) => string): string {
  // Cuts the list before making the lines, so `lineOf` runs at most 20 times even for a huge file.
  const lines = items.slice(0, LINES_LISTED).map((item) => lineOf(item).slice(0, LONGEST_LINE));
  const more = items.length - lines.length;
  return [...lines, ...(more > 0 ? [`… and ${more} more`] : [])].join("\n");
}
