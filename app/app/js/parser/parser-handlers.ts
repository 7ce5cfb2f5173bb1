/** The CSV parser's parts under their older names, and what the headers of some banks ask for. */

import { type ColumnRoles, inferColumnRoles as inferRoles } from "../csv/csv-core.ts";
import { stripBOM } from "../lib/text.ts";

export {
  detectDateFormat,
  detectDecimalSep,
  detectDelimiter,
  detectLineEnding,
  matchesHeader,
  parseAmountHandler,
  parseDateHandler,
  parseDescHandler,
  resolveSignHandler,
  tokenize as tokenizeLine,
} from "../csv/csv-core.ts";

/** The description is the first column that describes the payment, whichever role it has. */
export function inferColumnRoles(headers: readonly string[]): ColumnRoles {
  const roles = inferRoles(headers);
  return { ...roles, descCol: roles.descCols[0] ?? null };
}

export function handleEncoding(text: unknown) {
  const hadBOM = typeof text === "string" && text.startsWith("\uFEFF");
  return { text: stripBOM(text), encoding: "utf-8", hadBOM };
}

const HEADER_SCAN_LIMIT = 15;

export function detectHeaderRow(
  rows: readonly string[][],
): { headerIdx: number; roles: ColumnRoles } | null {
  for (const [headerIdx, cells] of rows.slice(0, HEADER_SCAN_LIMIT).entries()) {
    const roles = inferColumnRoles(cells);
    const hasMoney = roles.amountCol !== null || roles.debitCol !== null;
    if (roles.dateCol !== null && hasMoney) return { headerIdx, roles };
  }
  return null;
}

export interface BankHint {
  name: string;
  /** The hint holds where the header has cells for all patterns of one of these groups. */
  anyOf: RegExp[][];
  overrides: { skipPatterns?: RegExp[]; multiLineDesc?: boolean; signFlip?: boolean };
}

export const BANK_HINTS: readonly BankHint[] = [
  {
    name: "bofa",
    anyOf: [[/summary\s*amt/i], [/running\s*bal/i, /^date$/i]],
    overrides: {
      skipPatterns: [/^beginning balance/i, /^ending balance/i, /^total /i],
      multiLineDesc: true,
    },
  },
  {
    name: "amex",
    anyOf: [[/card\s*member/i, /account\s*#/i]],
    overrides: { signFlip: true },
  },
  {
    name: "apple",
    anyOf: [[/clearing\s*date/i, /purchased\s*by/i]],
    overrides: { signFlip: true },
  },
  { name: "capitalOne", anyOf: [[/card\s*no/i]], overrides: {} },
];

/** What the first matching hint asks for. */
export function detectBankHints(headers: readonly string[]): BankHint["overrides"] {
  const isIn = (pattern: RegExp) => headers.some((cell) => pattern.test(cell));
  return BANK_HINTS.find(({ anyOf }) => anyOf.some((all) => all.every(isIn)))?.overrides ?? {};
}
