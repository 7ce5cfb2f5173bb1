/**
 * Narrows payments to a scope and groups them, so that each group can be categorised at once. The
 * companion phone app computes the same groups, ids and hashes, so a change to any result here must
 * be made there too.
 */

export { clusterIdOf } from "./hash.ts";
export {
  ALL_WIZARDS,
  EMPTY_SCOPE,
  type SessionCluster,
  type SessionScope,
  type SessionTransaction,
  type TextFilter,
  type Wizard,
} from "./records.ts";
export { filterTransactionsByScope, scopeHash } from "./scope.ts";
export {
  amountBucket,
  cadenceHint,
  merchantKey,
  normalizeMerchant,
  prettyBucket,
  suggestedCategory,
  totalAbs,
} from "./signals.ts";
export {
  runHybridWizard,
  runMerchantWizard,
  runSimilarityWizard,
  runTagWizard,
  runWizard,
} from "./wizards.ts";
