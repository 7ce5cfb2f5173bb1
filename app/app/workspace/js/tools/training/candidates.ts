/** Finds the examples that the user's records can give to the training. */

import { fieldOf, textOf } from "#js/lib/records.ts";
import { mapYielding } from "#js/lib/yielding.ts";
import { amountOf, catOf, descriptionOf, subOf, tagsOf } from "#js/row-fields.ts";
import { getAccounts, getTransactions, type Transaction } from "#js/store.ts";
import { anonymize } from "./anonymize.ts";
import { getSentLog, isAlreadySent } from "./sent-log.ts";
import type { TrainingCandidate } from "./service.ts";

type Rows = readonly Transaction[];

/**
 * Returns the names by which a description can tell who the user is: the words of the accounts' names,
 * and the holders that payments name. `rows` are all stored rows, which are read if they are not given.
 * The names found until then are returned if something cannot be read.
 */
export async function getUserNames(rows?: Rows): Promise<string[]> {
  const names = new Set<string>();
  const add = (name: string) => void (/^[a-z].{3}/is.test(name) && names.add(name));
  try {
    for (const { name } of await getAccounts()) textOf(name).split(/\s+/).forEach(add);
    for (const holder of holdersOf(rows ?? (await getTransactions()))) {
      // Some banks write "SILVA,ANA", and some "ANA LIMA SILVA" for "Ana Lima-Silva".
      for (const name of [holder, ...holder.split(/[\s,-]+/)]) add(name);
    }
  } catch (error) {
    console.warn("[training] Failed to read the user's names:", error);
  }
  return [...names];
}

/** Returns one example for each description, the newest first, without those that were sent already. */
export async function getTrainingCandidates(): Promise<TrainingCandidate[]> {
  const rows = await getTransactions();
  const names = await getUserNames(rows);
  const newest = new Map<string, Transaction>();
  for (const row of rows) {
    const key = descriptionOf(row).toLowerCase().trim();
    if (key !== "" && !newest.has(key)) newest.set(key, row);
  }
  const log = getSentLog();
  const candidates = await mapYielding([...newest.values()], (row) => candidateOf(row, names));
  return log.size === 0 ? candidates : candidates.filter((each) => !isAlreadySent(each, log));
}

/** Returns the direction that is sent in place of the amount. */
export function signOf(row: Transaction): TrainingCandidate["amount_sign"] {
  return amountOf(row) < 0 ? "debit" : "credit";
}

function candidateOf(row: Transaction, names: readonly string[]): TrainingCandidate {
  const cat = catOf(row);
  return {
    raw_anonymized: anonymize(descriptionOf(row), names),
    cat,
    sub: subOf(row),
    tags: [...tagsOf(row)],
    type: textOf(row.type),
    amount_sign: signOf(row),
    source: row.needsReview || cat === "" ? "unclassified" : "classified",
  };
}

function holdersOf(rows: Rows): Set<string> {
  const holders = rows.flatMap((row) => [row.owner, fieldOf(row.parsed, "individualName")]);
  return new Set(holders.map((holder) => textOf(holder).trim()));
}
