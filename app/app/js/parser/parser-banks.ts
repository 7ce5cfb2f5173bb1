/**
 * Readers named after banks, for callers that know where a file comes from. `parseCSV` needs none
 * of them: it finds the same out from the file.
 */

import type { CsvRow } from "../csv/csv-core.ts";
import { CsvParser } from "../csv/csv-parser.ts";
import type { CsvSpec } from "../csv/csv-spec.ts";
import type { CsvResult } from "../csv/parser-context.ts";

type BankReader = (text: unknown, accountName?: string) => CsvRow[];

/**
 * For files that list charges as positive amounts: a charge of 12.00 becomes -12.
 */
const INVERTED: Partial<CsvSpec> = { signConventionHint: "inverted" };

/** The five columns of an export without a header line. */
export const WF_FORCE_ROLES = {
  dateCol: 0,
  amountCol: 1,
  typeCol: 2,
  descCol: 4,
  descFallbackCol: 3,
};

/**
 * The readers are built while the module loads, so the constants they take as options must be
 * declared above them.
 */
export const parseBofa = readerFor("BofA Checking");
export const parseApple = readerFor("Apple Card", INVERTED);
export const parseChase = readerFor("Chase");
export const parseCiti = readerFor("Citi");
export const parseAmex = readerFor("AmEx", INVERTED);
export const parseCapitalOne = readerFor("Capital One");
export const parseCapitalOne360 = readerFor("Capital One");
export const parseUSBank = readerFor("US Bank");
export const parseAlly = readerFor("Ally");
export const parseUSAA = readerFor("USAA");
export const parseSchwab = readerFor("Schwab");
export const parseDiscover = readerFor("Discover", INVERTED);
export const parseTDBank = readerFor("TD Bank");
export const parsePNC = readerFor("PNC");
export const parseBarclays = readerFor("Barclays");
export const parseRegions = readerFor("Regions");
export const parseTruist = readerFor("Truist");
export const parseNavyFederal = readerFor("Navy Federal");
export const parseFifthThird = readerFor("Fifth Third");
export const parseKeyBank = readerFor("KeyBank");
export const parseHuntington = readerFor("Huntington");
export const parseCitibankDDA = readerFor("Citi");
/**
 * Without a header line the columns are known by position alone. In "01/15/2024,-45.00,*,1041,"
 * the last cell is empty, so the description comes from column 3 and is "1041".
 */
export const parseWellsFargo = readerFor("Wells Fargo", {
  forcePositional: true,
  forceRoles: WF_FORCE_ROLES,
});

/** Like `parseBofa`, with the lines that gave no row. */
export function parseBofaTracked(
  text: unknown,
  accountName = "BofA Checking",
): Pick<CsvResult, "transactions" | "droppedRows"> {
  // Input that is no text, or is blank, gives two empty lists, so callers need no check of their
  // own.
  const { transactions = [], droppedRows = [] } = read(text, { accountName }) ?? {};
  return { transactions, droppedRows };
}

/**
 * The bank's name is only the default account. It applies when the argument is left out or
 * undefined, whereas an empty string is passed on as it is.
 */
function readerFor(bank: string, options?: Partial<CsvSpec>): BankReader {
  return (text, accountName = bank) => read(text, { accountName, ...options })?.transactions ?? [];
}

/**
 * Returns undefined without parsing if there is nothing to read. Each call makes a new parser, so
 * the options of one bank do not reach another's file.
 */
function read(text: unknown, options: Partial<CsvSpec>): CsvResult | undefined {
  if (typeof text !== "string" || !text.trim()) return undefined;
  return new CsvParser(options).parse(text);
}
