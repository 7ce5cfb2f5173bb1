/**
 * The steps that take a statement from its text to rows that are ready for `storeNewRows`. Each
 * front end composes the steps that it needs.
 */

import {
  type ClassifyProfile,
  canSoftMatch,
  type RawTransaction,
  type SoftMatch,
} from "@quibra/sieve";
import { buildSoftMatches, classify, ensureClassifier } from "../classify/classify.ts";
import { DEFAULT_PROFILE } from "../classify/default-profile.ts";
import type { CsvRow } from "../csv/csv-core.ts";
import { mapYielding } from "../lib/yielding.ts";
import { oldestFirst } from "../parser/oldest-first.ts";
import { type ParseResult, parseCSV } from "../parser/parser.ts";
import { buildProfileOverlay } from "../store/user-aliases.ts";
import { getTransactions } from "../store.ts";

/**
 * Reads ambiguous dates by the user's region. With an empty account name, a file that names its own
 * accounts keeps them. Throws a message for the user if the text is no statement.
 */
export function parseStatement(text: string, accountName: string): ParseResult {
  return parseCSV(text, accountName, navigator.language);
}

/** Extends the default profile with the user's aliases and their labels for repeating charges. */
export async function buildProfile(rows: readonly RawTransaction[]): Promise<ClassifyProfile> {
  // Soft matches need every stored row, and few banks write the ids that they match on.
  return profileWith(rows.some(canSoftMatch) ? buildSoftMatches(await getTransactions()) : []);
}

/** Extends the default profile with the user's aliases and with these soft matches. */
export async function profileWith(softMatches: SoftMatch[]): Promise<ClassifyProfile> {
  const overlay = await buildProfileOverlay();
  return {
    ...DEFAULT_PROFILE,
    paypalMerchants: { ...DEFAULT_PROFILE.paypalMerchants, ...overlay.paypalMerchants },
    knownMerchants: { ...DEFAULT_PROFILE.knownMerchants, ...overlay.knownMerchants },
    ...(softMatches.length > 0 && { softMatches }),
  };
}

/**
 * Returns the classified rows oldest first. They must be stored in that order, because the last row
 * of a day gives the account its balance.
 */
export async function classifyRows(rows: readonly CsvRow[], profile: ClassifyProfile) {
  // Files that are waiting at start-up arrive before the model has loaded.
  await ensureClassifier();
  return mapYielding(oldestFirst(rows), (row) => classify(row, profile));
}
