/**
 * Finds a header line that names its columns a little differently from the role patterns, such as
 * "Booking Date" or "Debits(-)". The parser tries this only on files that give no rows otherwise.
 */

import {
  type ColumnRoles,
  inferColumnRoles,
  isDate,
  isNumberShaped,
  tokenize,
} from "./csv-core.ts";
import { areMostly, MOST_COLUMNS } from "./positional-layout.ts";

const SAMPLE_ROWS = 100;
/** Longer cells are no column names, and patterns could take very long on them. */
const LONGEST_NAME = 60;
const DATE_WORD = /(?<![a-z])date(time)?(?![a-z])/i;
const MONEY_SUFFIX = /(\((-|\+|\$|USD)\)|\$)$/i;
const MONEY_COLUMNS = ["amountCol", "debitCol", "creditCol", "balanceCol"] as const;

/** Returns the roles of `fields` if the lines below them hold dated amounts, and null otherwise. */
export function inferLooseRoles(
  fields: readonly string[],
  linesBelow: readonly string[],
  delimiter: string,
): ColumnRoles | null {
  const names = fields
    .slice(0, MOST_COLUMNS)
    .map((field) => (field.length > LONGEST_NAME ? "" : field.trim()));
  const roles = inferColumnRoles(names);
  const bareNames = names.map((name) => name.replace(MONEY_SUFFIX, ""));
  const first = inferColumnRoles(bareNames);
  const last = inferColumnRoles(bareNames.toReversed());
  for (const key of MONEY_COLUMNS) {
    // Of "Amount (-)" and "Amount (+)", neither column is the whole amount.
    const isOnlyOne = first[key] === names.length - 1 - (last[key] ?? 0);
    if (isOnlyOne) roles[key] ??= first[key];
  }
  const money = [roles.amountCol, roles.debitCol, roles.creditCol].filter((c) => c !== null);
  if (money.length === 0) return null;

  const rows = linesBelow.slice(0, SAMPLE_ROWS).map((line) => tokenize(line, delimiter));
  const named = [...names.keys()].filter((column) => DATE_WORD.test(names[column] ?? ""));
  const candidates = roles.dateCol === null ? named : [roles.dateCol, ...named];
  const dateCol = candidates.find((column) => datesTheAmounts(rows, column, money));
  return dateCol === undefined ? null : { ...roles, dateCol };
}

/**
 * Dates and amounts must mostly come together. That rules out a date column that is seldom filled,
 * and the header of a summary above the table.
 */
function datesTheAmounts(
  rows: readonly string[][],
  dateCol: number,
  money: readonly number[],
): boolean {
  const hasDate = (row: readonly string[]) => isDate(row[dateCol] ?? "");
  const hasMoney = (row: readonly string[]) => money.some((column) => isNumberShaped(row[column]));
  return areMostly(
    rows.filter((row) => hasDate(row) || hasMoney(row)),
    (row) => hasDate(row) && hasMoney(row),
  );
}
