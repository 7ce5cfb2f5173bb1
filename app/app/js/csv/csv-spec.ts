/** What a caller may say about a file before it is parsed; the file itself tells the rest. */

import type { DecimalSep } from "../lib/text.ts";
import { type ColumnRoles, DEFAULT_ROLE_PATTERNS, type RolePatterns } from "./csv-core.ts";
import type { DateFormat } from "./csv-handlers/date.ts";
import type { SignMode } from "./csv-handlers/sign-resolver.ts";
import type { RowStrategy } from "./csv-strategies/index.ts";

export interface CsvSpec {
  roles: RolePatterns;
  /** Columns that the caller knows; they replace the detected ones. */
  forceRoles: Partial<ColumnRoles> | null;
  /** With `forceRoles`: the file has no header line. */
  forcePositional: boolean;
  strategies: readonly RowStrategy[] | null;
  accountName: string | null;
  /** "inverted": where the rows leave it open, purchases are positive, as on a card statement. */
  signConventionHint: "auto" | "inverted";
  /** The reader's language tag, such as "en-GB": it decides the date order where the file does not. */
  region: string | null;
  /** These four are starting values; the file's own replace them. */
  delimiter: string | null;
  dateFormat: DateFormat;
  decimalSep: DecimalSep;
  signMode: SignMode;
}

export function defaultSpec(): CsvSpec {
  return {
    roles: DEFAULT_ROLE_PATTERNS,
    forceRoles: null,
    forcePositional: false,
    strategies: null,
    accountName: null,
    signConventionHint: "auto",
    region: null,
    delimiter: null,
    dateFormat: "MDY",
    decimalSep: ".",
    signMode: "single",
  };
}

export function mergeWithDefaults(userSpec?: Partial<CsvSpec> | null): CsvSpec {
  const given = typeof userSpec === "object" ? userSpec : null;
  return { ...defaultSpec(), ...given, roles: given?.roles ?? DEFAULT_ROLE_PATTERNS };
}
