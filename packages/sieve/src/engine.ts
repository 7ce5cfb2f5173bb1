/**
 * Decides what each statement row is: the first stage that has an answer decides, and later passes
 * complete it.
 */

import { type ClassifierBundle, type ModelPrediction, predict } from "./classifier.ts";
import { fieldExtraction, parseDescription, stripNoise } from "./description.ts";
import { applyPaypalBrand, postModelReclassification } from "./passes.ts";
import {
  type ClassificationAudit,
  type ClassificationStats,
  type ClassifiedRow,
  type ClassifiedTransaction,
  type ClassifyProfile,
  emptyAudit,
  type RawTransaction,
  type RulesContext,
  type StageResult,
  toClassifiedRow,
  type UserContext,
} from "./records.ts";
import { rememberByText } from "./remember.ts";
import { CC_PAYMENT_PATTERNS, rulesEngine, tagBankAccount } from "./rules.ts";
import { findSoftMatch } from "./soft-match.ts";

/** An unflagged answer below this is flagged for review. */
export const AUTO_ACCEPT_THRESHOLD = 0.85;
/** The lower edge of the answers that are worth suggesting; they are flagged like those below. */
export const SUGGEST_THRESHOLD = 0.5;
/** The model's answers below this are dropped. */
export const MIN_CONFIDENCE = 0.3;

/**
 * What an engine can be given at the start. Both parts may be left out; without a classifier the
 * engine works with the user's data and the rules alone.
 */
export interface EngineOptions {
  /** The tier "small" does without the model. */
  environment?: { tier: string };
  /**
   * Null and absent mean the same: rows that the rules do not know end as undecided until
   * setClassifier brings a model.
   */
  classifier?: ClassifierBundle | null;
}

export interface Classification {
  /**
   * One for each row that was passed in, and in the same order.
   */
  transactions: ClassifiedTransaction[];
  /**
   * Counts for this one call of classify; nothing is added up across calls.
   */
  stats: ClassificationStats;
}

/**
 * Holds the tier and the current classifier, and nothing about rows or users, which come in with
 * each call. classify prepares what all rows share, then sends them one by one through
 * #classifyRow, where the first answer is taken, described and completed.
 */
export class ClassificationEngine {
  /**
   * Fixed for the life of the engine, and copied into the statistics of each call.
   */
  readonly #tier: string;
  #classifier: ClassifierBundle | null;

  constructor({ environment, classifier = null }: EngineOptions = {}) {
    // Only "small" is treated specially; any other word, like the default, lets the model be
    // asked.
    this.#tier = environment?.tier ?? "large";
    this.#classifier = classifier;
  }

  /**
   * Takes effect with the next call of classify, and null switches the model off. No memory has to
   * be cleared, as predictions are kept apart for each bundle.
   */
  setClassifier(bundle: ClassifierBundle | null): void {
    this.#classifier = bundle;
  }

  /**
   * Tells whether a bundle is set, not whether it will be asked: an engine of the tier "small" can
   * hold one and still pass it over.
   */
  hasClassifier(): boolean {
    return this.#classifier !== null;
  }

  /**
   * Names for display, in the order of the work. classify does not read this list, so a change to
   * the stages has to be made here as well.
   */
  getStageNames(): string[] {
    return [
      "User Corrections",
      "Soft Match",
      "Rules Engine",
      "Model Inference",
      "Field Extraction",
      "ACH Parser",
      "Reclassification",
      "Confidence Review",
    ];
  }

  /**
   * Classifies the rows of one user. The rows are not changed: each result is a new object. Each
   * row is judged without regard to the others in the list.
   */
  classify(rows: readonly RawTransaction[], user: UserContext = {}): Classification {
    const start = Date.now();
    const stats = emptyStats(rows.length, this.#tier);
    // Built once for the call, since it is the same for all rows of the user.
    const rules = rulesContext(user);
    // The callback also counts into stats as it goes, so the average and the duration can be
    // filled in only afterwards.
    const transactions = rows.map((row) => this.#classifyRow(row, user, rules, stats));
    const sum = transactions.reduce((total, { confidence }) => total + confidence, 0);
    // Without rows the division would be 0 / 0 and give NaN, so the average is set to 0. Two rows
    // with 0.9 and 0.7 give 0.8.
    stats.avgConfidence = rows.length > 0 ? sum / rows.length : 0;
    stats.durationMs = Date.now() - start;
    return { transactions, stats };
  }

  /**
   * Takes one row through all stages and passes, and adds to the given stats. The order counts:
   * the answer must be described before the passes can change it, and the review flag comes last,
   * when nothing alters the confidence any more.
   */
  #classifyRow(
    row: RawTransaction,
    user: UserContext,
    rules: RulesContext,
    stats: ClassificationStats,
  ): ClassifiedTransaction {
    // Kept apart from the other answers, because what came from the user is later spared the
    // PayPal pass.
    const taught = userCorrections(row, user) ?? softMatch(row, user);
    // Each stage runs only if those before it gave undefined, so the model costs nothing for rows
    // that the rules know. The last one always answers, so there is a result for each row.
    const answer =
      taught ?? rulesEngine(row, rules) ?? this.#askModel(row, stats) ?? undecided(row);
    // Counted by the stage that decided first; a later change of category does not move the row to
    // another counter.
    stats[COUNTERS[answer.source]] += 1;

    const transaction = describe(row, answer);
    // What the user said about a payment, nothing else knows better.
    if (!taught && applyPaypalBrand(transaction, user.paypalContacts)) stats.reclassified += 1;
    // Runs for taught answers too, and after the brand, so a contact has the last word on the
    // category. A row that both passes change adds two to reclassified.
    if (applyContact(transaction, user)) stats.reclassified += 1;
    const bank = tagBankAccount(row.account);
    // Makes a new list instead of pushing, so the list that came with the answer is left as it
    // was. The test for the tag keeps it from standing there twice.
    if (bank && !transaction.tags.includes(bank)) transaction.tags = [...transaction.tags, bank];
    // Can only raise the flag, never take it back. A correction with 0.9 passes, a model's answer
    // with 0.84 is flagged, and one with exactly 0.85 is not.
    transaction.needsReview ||= transaction.confidence < AUTO_ACCEPT_THRESHOLD;
    if (transaction.needsReview) stats.needsReview += 1;
    return transaction;
  }

  /**
   * Asks the model unless the tier rules it out. modelSkipped counts the rows that got no answer
   * from it, for want of a classifier or of confidence; on the tier "small" the method returns
   * before counting, so the number stays 0 there.
   */
  #askModel(row: RawTransaction, stats: ClassificationStats): StageResult | undefined {
    if (this.#tier === "small") return undefined;
    const answer = modelInference(row, this.#classifier);
    if (!answer) stats.modelSkipped += 1;
    return answer;
  }
}

/**
 * Maps the source of an answer to its counter. Soft matches and undecided rows also carry the
 * source "rules" and are counted there, so the three counters together add up to the total. A new
 * source needs an entry here.
 */
const COUNTERS = {
  user_correction: "classifiedByUserCorrection",
  rules: "classifiedByRules",
  model: "classifiedByModel",
} as const;

/**
 * Gives the rules every list they read, with empty ones where the user has none, so they need not
 * test for absence. The user's patterns for card payments are added to the built-in ones and do
 * not replace them.
 */
function rulesContext(user: UserContext): RulesContext {
  return {
    ccPatterns: [...CC_PAYMENT_PATTERNS, ...(user.ccPaymentPatterns ?? [])],
    paypalMap: user.paypalContacts ?? {},
    merchantMap: user.knownMerchants ?? {},
    employers: user.knownEmployers ?? {},
  };
}

/**
 * Looks for a merchant that the user corrected at least twice; a single correction might have been
 * meant for one row only. The pattern may stand anywhere in the text, in either case, and of
 * several that fit, the first in the user's list wins.
 */
function userCorrections(
  { raw }: RawTransaction,
  { corrections = [] }: UserContext,
): StageResult | undefined {
  const text = raw.toUpperCase();
  const correction = corrections.find(
    ({ count, merchantPattern }) => count >= 2 && text.includes(merchantPattern.toUpperCase()),
  );
  // The pattern becomes the name, as the user's list writes it: "Safeway" for "SAFEWAY CO ID:X123
  // WEB". The confidence of 0.9 lies above AUTO_ACCEPT_THRESHOLD, so the row is not sent to
  // review.
  return (
    correction && {
      type: "MERCHANT_PURCHASE",
      cat: correction.to.category,
      sub: correction.to.subcategory,
      tags: [],
      desc: correction.merchantPattern,
      needsReview: false,
      confidence: 0.9,
      source: "user_correction",
    }
  );
}

/**
 * Turns a charge that the user has labelled before into an answer. It is flagged itself, and its
 * confidence of 0.7 lies below the threshold as well, so such a row comes up for review even
 * though it wins over the rules.
 */
function softMatch(
  row: RawTransaction,
  { softMatches = [] }: UserContext,
): StageResult | undefined {
  const known = findSoftMatch(row, softMatches);
  return (
    known && {
      type: "PAYPAL_MERCHANT",
      cat: known.cat,
      sub: known.sub,
      tags: [...known.tags],
      desc: known.desc,
      needsReview: true,
      confidence: 0.7,
      source: "rules",
    }
  );
}

/**
 * Asks the given classifier about the raw text alone; amount and date play no part. Undefined
 * means that there is no classifier or that it is too unsure.
 */
export function modelInference(
  { raw }: RawTransaction,
  classifier: ClassifierBundle | null,
): StageResult | undefined {
  if (!classifier) return undefined;
  const { type, cat, sub, confidence } = predictorOf(classifier)(raw);
  // Exactly 0.3 is still kept. Answers from there up to 0.85 are used too, but #classifyRow flags
  // them for review.
  if (confidence < MIN_CONFIDENCE) return undefined;
  // The model gives no name, so the raw text without the bank's additions serves as one.
  return {
    type,
    cat,
    sub,
    tags: [],
    desc: stripNoise(raw),
    needsReview: false,
    confidence,
    source: "model",
  };
}

/**
 * One remembering predictor for each bundle, so that an answer from one model is never given for
 * another. The map is weak: when a bundle is dropped, its remembered texts can go with it.
 */
const predictors = new WeakMap<ClassifierBundle, (text: string) => ModelPrediction>();

/**
 * Gives the bundle's predictor and makes it on first use. Engines that share a bundle share its
 * memory as well.
 */
function predictorOf(bundle: ClassifierBundle): (text: string) => ModelPrediction {
  const known = predictors.get(bundle);
  if (known) return known;
  // Binds the bundle, so that the text is the only thing the answer depends on, as remembering by
  // text requires.
  const predictor = rememberByText((text) => predict(text, bundle));
  predictors.set(bundle, predictor);
  return predictor;
}

/** For rows that no stage can tell anything of. */
function undecided({ raw }: RawTransaction): StageResult {
  // A full answer like the others, so that later steps need no special case. The confidence of 0
  // marks it as a placeholder and pulls the average down.
  return {
    type: "UNKNOWN",
    cat: "Shopping",
    sub: "Online Retail",
    tags: [],
    desc: stripNoise(raw),
    needsReview: true,
    confidence: 0,
    source: "rules",
  };
}

/** The row with its answer, and with what its description tells besides. */
function describe(row: RawTransaction, answer: StageResult): ClassifiedTransaction {
  // Many times as fast as spreading, and it is done for each row.
  const transaction: ClassifiedTransaction = Object.assign({}, row, answer, {
    date: answer.dateOverride ?? row.date,
    extractedFields: {},
    audit: auditOf(answer),
  });
  // Reads the transaction and not the row, since it needs the decided type and name, which the
  // assignment above has put in place of any the row brought along.
  transaction.extractedFields = fieldExtraction(transaction);
  const parsed = parseDescription(transaction);
  // A row that was classified before brings the old one along.
  if (transaction.parsed) delete transaction.parsed;
  // Set only when there is something to tell, so that the key is absent otherwise.
  if (parsed) transaction.parsed = parsed;
  return transaction;
}

/**
 * Lets the contacts of the user change an answer in place, and tells whether they did, so that the
 * caller can count it.
 */
function applyContact(transaction: ClassifiedTransaction, user: UserContext): boolean {
  const contact = postModelReclassification(transaction, user);
  if (!contact) return false;
  // Must be read before the assignment below overwrites them, or the audit would name the new
  // category as the old one. If the PayPal pass changed the row first, this is the category which
  // that pass left.
  const { cat: category, sub: subcategory } = transaction;
  transaction.audit.reclassifiedBy = contact.reclassifiedBy;
  transaction.audit.reclassifiedFrom = { category, subcategory };
  // Replaces only the fields that the contact's result holds; the others stay as the earlier stage
  // set them.
  Object.assign(transaction, contact.result);
  return true;
}

/**
 * Records the first answer under the stage that gave it and leaves the other null. For a user's
 * correction both are null. It is a new object for each row, so applyContact may write into it.
 */
function auditOf({ cat, sub, confidence, source }: StageResult): ClassificationAudit {
  const result = { category: cat, subcategory: sub, confidence };
  return {
    ...emptyAudit(),
    rulesResult: source === "rules" ? result : null,
    modelResult: source === "model" ? result : null,
  };
}

/**
 * Makes a new object for each call, as the rows count directly into it. The average and the
 * duration stay 0 until classify fills them in at the end.
 */
function emptyStats(total: number, environmentTier: string): ClassificationStats {
  return {
    total,
    classifiedByUserCorrection: 0,
    classifiedByRules: 0,
    classifiedByModel: 0,
    modelSkipped: 0,
    reclassified: 0,
    needsReview: 0,
    avgConfidence: 0,
    durationMs: 0,
    environmentTier,
  };
}

/** A profile in the engine's terms. */
export function profileToUserContext(profile: ClassifyProfile): UserContext {
  // Only names change; the lists are handed over as they are, absent ones as undefined, for which
  // the engine has its defaults. Corrections and known contacts are not among them, so rows
  // classified by way of a profile skip those two steps.
  return {
    knownEmployers: profile.payrollEmployers,
    paypalContacts: profile.paypalMerchants,
    knownMerchants: profile.knownMerchants,
    ccPaymentPatterns: profile.ccPaymentPatterns,
    softMatches: profile.softMatches,
  };
}

/**
 * One engine for all callers of the functions below. It starts without a classifier, and so works
 * by the profile and the rules until setDefaultClassifier is called.
 */
const defaultEngine = new ClassificationEngine();

/** One row through the default engine. */
export function legacyClassify(row: RawTransaction, profile: ClassifyProfile = {}): ClassifiedRow {
  // A list of one row, whose statistics are dropped.
  const { transactions } = defaultEngine.classify([row], profileToUserContext(profile));
  const [transaction] = transactions;
  // One row in gives one out, so this only narrows the type for the compiler.
  if (!transaction) throw new Error("The engine gave no answer");
  return toClassifiedRow(transaction);
}

/**
 * Changes the engine that all callers of legacyClassify share, from their next row on; null takes
 * the model away again.
 */
export function setDefaultClassifier(bundle: ClassifierBundle | null): void {
  defaultEngine.setClassifier(bundle);
}

/**
 * Lets a caller find out whether a model still has to be loaded for the default engine.
 */
export function hasDefaultClassifier(): boolean {
  return defaultEngine.hasClassifier();
}
