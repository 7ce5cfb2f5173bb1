/** The one door to the classification: what a payment is, told by the engine and its model. */

import {
  ClassificationEngine,
  type ClassifiedRow,
  type ClassifiedTransaction,
  type ClassifierBundle,
  type ClassifyProfile,
  collectSoftMatches,
  type LabelledTransaction,
  legacyClassify,
  loadClassifier,
  profileToUserContext,
  type RawTransaction,
  type SoftMatch,
  setDefaultClassifier,
  toClassifiedRow,
} from "@quibra/sieve";
import { FLAGS } from "./flags.ts";
import { ingestTraceActive, traceIngest } from "./ingest-trace.ts";

export { CATEGORIES, ClassificationEngine, MERCHANTS, matchMerchant } from "@quibra/sieve";
export { ingestTraceActive, traceCsvParsed, traceIngest } from "./ingest-trace.ts";

const diagnosticEngine = new ClassificationEngine();
const traceEngine = ingestTraceActive ? new ClassificationEngine() : undefined;

export function classify(row: RawTransaction, profile: ClassifyProfile = {}): ClassifiedRow {
  if (!traceEngine) return legacyClassify(row, profile);
  const transaction = classifyWith(traceEngine, row, profile);
  traceIngest(transaction);
  return toClassifiedRow(transaction);
}

/** The engine's full answer, with the record of how it came to it. */
export function diagnose(
  row: RawTransaction,
  profile: ClassifyProfile = {},
): ClassifiedTransaction {
  return classifyWith(diagnosticEngine, row, profile);
}

function classifyWith(
  engine: ClassificationEngine,
  row: RawTransaction,
  profile: ClassifyProfile,
): ClassifiedTransaction {
  const [transaction] = engine.classify([row], profileToUserContext(profile)).transactions;
  if (!transaction) throw new Error("The engine gave no answer");
  return transaction;
}

let loading: Promise<ClassifierBundle | undefined> | undefined;
let isReady = false;

/** Loads the model once; until then, and when that fails, the rules decide alone. */
export function ensureClassifier(baseUrl = "./models/"): Promise<ClassifierBundle | undefined> {
  loading ??= loadInto(baseUrl);
  return loading;
}

export function classifierReady(): boolean {
  return isReady;
}

async function loadInto(baseUrl: string): Promise<ClassifierBundle | undefined> {
  try {
    const bundle = await loadClassifier(baseUrl);
    setDefaultClassifier(bundle);
    traceEngine?.setClassifier(bundle);
    diagnosticEngine.setClassifier(bundle);
    isReady = true;
    const { nFeat, category, subcategory, type } = bundle;
    const counts = `cats=${category.nClasses} subs=${subcategory.nClasses} types=${type.nClasses}`;
    console.debug("[classify]", `classifier ready vocab=${nFeat} ${counts}`);
    return bundle;
  } catch (error) {
    console.warn("[classify]", "classifier failed to load — rules-only fallback", error);
    loading = undefined;
    return undefined;
  }
}

// It takes a moment to arrive, and the first import should not have to wait for it.
if (typeof window !== "undefined" && typeof fetch === "function") void ensureClassifier();

/** What the user called the charges that keep coming back, for the next import's profile. */
export function buildSoftMatches(stored: readonly LabelledTransaction[]): SoftMatch[] {
  const groups = collectSoftMatches(stored);
  const kept = groups.filter(({ count }) => count >= 2);
  if (FLAGS.verbose_soft_match) {
    const told = `${groups.length} groups scanned, ${kept.length} kept (count≥2)`;
    console.debug("[classify] buildSoftMatches:", told);
  }
  return kept;
}
