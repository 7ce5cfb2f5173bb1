export { CATEGORIES } from "./categories.ts";
export {
  buildClassifier,
  type ClassifierBundle,
  type ClassifierInputs,
  type ClassifierManifest,
  loadClassifier,
  type ModelPrediction,
  predict as predictWithClassifier,
  type TaskName,
} from "./classifier.ts";
export { parseDescription } from "./description.ts";
export {
  AUTO_ACCEPT_THRESHOLD,
  ClassificationEngine,
  hasDefaultClassifier,
  legacyClassify,
  profileToUserContext,
  setDefaultClassifier,
} from "./engine.ts";
export { findMerchant, type MerchantMatch, matchMerchant } from "./match-merchant.ts";
export { MERCHANTS, type MerchantEntry } from "./merchants.ts";
export { isNerCandidate, type NerEntity, type NerResult, nerEnrichment } from "./ner.ts";
export { longestFirst, type PatternList } from "./pattern-list.ts";
export * from "./records.ts";
export { canSoftMatch, collectSoftMatches, type LabelledTransaction } from "./soft-match.ts";
