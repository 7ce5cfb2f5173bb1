/**
 * Classifies the rows of a statement like `classifyRows`, and with all else that is known of them:
 * what the export of another finance application tells, the user's rules, the user's names for
 * people, and the entity model if it is switched on.
 */

import {
  type ClassifiedRow,
  type ClassifiedTransaction,
  type ClassifyProfile,
  toClassifiedRow,
} from "@quibra/sieve";
import { diagnose, ensureClassifier, traceCsvParsed, traceIngest } from "../classify/classify.ts";
import { enrichBatchWithNer } from "../classify/ner.ts";
import { applyRules, findMatchingRule, type Rule } from "../classify/rules.ts";
import type { CsvRow } from "../csv/csv-core.ts";
import { mapYielding } from "../lib/yielding.ts";
import { oldestFirst } from "../parser/oldest-first.ts";
import { applyZelleNameAliases } from "../store/user-aliases.ts";

/** The engine's full answer, which the last passes need. `finishRows` turns it into a stored row. */
export type FullAnswer = ClassifiedTransaction & Pick<CsvRow, "owner">;

/** A classified row that is ready for `storeNewRows`. */
export type FinishedRow = ClassifiedRow & Pick<CsvRow, "owner">;

/** Marks a category that comes from the export itself. */
const BY_SOURCE = "source-category";

/** Returns the answers oldest first, with the user's rules applied. */
export async function classifyFully(
  rows: readonly CsvRow[],
  profile: ClassifyProfile,
  rules: readonly Rule[],
): Promise<FullAnswer[]> {
  await ensureClassifier();
  const answers = await mapYielding(oldestFirst(rows), (row) => {
    traceCsvParsed(row);
    const answer = withSource(diagnose(row, profile), row);
    traceIngest(answer);
    return answer;
  });
  applyRules(answers, rules);
  return answers;
}

/** Applies the passes that compare names, and drops what is not stored. */
export async function finishRows(
  answers: FullAnswer[],
  rules: readonly Rule[],
): Promise<FinishedRow[]> {
  await applyZelleNameAliases(answers);
  // What a rule or the export itself has settled, the model must not change.
  await enrichBatchWithNer(
    answers,
    (answer) =>
      answer.audit.reclassifiedBy === BY_SOURCE || findMatchingRule(answer, rules) !== undefined,
  );
  return answers.map((answer) => {
    const row: FinishedRow = toClassifiedRow(answer);
    if (answer.owner) row.owner = answer.owner;
    return row;
  });
}

function withSource(answer: FullAnswer, source: CsvRow): FullAnswer {
  const { tags = [], owner, sourceCategory, sourceSub } = source;
  answer.owner = owner;
  // A copy, because several answers may share one list of tags.
  answer.tags = [...new Set([...answer.tags, ...tags])];
  if (sourceCategory && (answer.needsReview || answer.cat === "Shopping")) {
    answer.cat = sourceCategory;
    answer.sub = sourceSub || answer.sub;
    answer.needsReview = false;
    answer.audit.reclassifiedBy = BY_SOURCE;
  }
  return answer;
}
