/**
 * The ways to group payments. Each takes the payments that are already in scope; the scope itself is
 * not read. The groups with the largest totals come first.
 */

import { clusterIdOf } from "./hash.ts";
import type { SessionCluster, SessionScope, SessionTransaction, Wizard } from "./records.ts";
import {
  amountBucket,
  cadenceHint,
  merchantKey,
  prettyBucket,
  suggestedCategory,
  totalAbs,
} from "./signals.ts";

type Transactions = readonly SessionTransaction[];
type Run = (scope: SessionScope, transactions: Transactions) => SessionCluster[];

const UNTAGGED = "__untagged__";

/** Groups by merchant. Payments whose description has no usable letters are left out. */
export function runMerchantWizard(
  _scope: SessionScope,
  transactions: Transactions,
): SessionCluster[] {
  const groups = groupBy(transactions, (row) => [merchantKey(row)].filter(Boolean));
  return largestFirst(
    Array.from(groups, ([key, members]) => clusterOf("merchant", key, key, members)),
  );
}

/** Groups by merchant and size of the amount together. */
export function runSimilarityWizard(
  _scope: SessionScope,
  transactions: Transactions,
): SessionCluster[] {
  const groups = groupBy(transactions, (row) => [
    `${merchantKey(row)}|${amountBucket(row.amount)}`,
  ]);
  return largestFirst(
    Array.from(groups, ([key, members]) => {
      const [merchant = "", bucket = ""] = key.split("|");
      const cadence = cadenceHint(members.map(({ date }) => date));
      const parts = [merchant || "(unknown)", prettyBucket(bucket), cadence];
      const label = parts.filter((part) => part !== "none").join(" · ");
      return clusterOf("similarity", `${key}|${cadence}`, label, members);
    }),
  );
}

/** Groups by tag. A payment with two tags is in both groups. Those without tags come last. */
export function runTagWizard(_scope: SessionScope, transactions: Transactions): SessionCluster[] {
  const groups = groupBy(transactions, ({ tags = [] }) => tags);
  const untagged = transactions.filter(({ tags }) => !tags?.length);
  const clusters = Array.from(groups, ([tag, members]) =>
    clusterOf("tags", tag, `#${tag}`, members),
  );
  return [
    ...largestFirst(clusters),
    ...(untagged.length > 0 ? [clusterOf("tags", UNTAGGED, "(no tags)", untagged)] : []),
  ];
}

/**
 * Groups by merchant, then what is left by similarity, then by tag. Whatever remains is a group of
 * its own.
 */
export function runHybridWizard(scope: SessionScope, transactions: Transactions): SessionCluster[] {
  const claimed = new Set<string>();
  const unclaimed = () => transactions.filter(({ id }) => !claimed.has(id));
  const claim = (clusters: SessionCluster[]) => {
    for (const id of clusters.flatMap(({ memberIds }) => memberIds)) claimed.add(id);
    return clusters;
  };
  const shared = ({ memberCount }: SessionCluster) => memberCount >= 2;

  const byMerchant = claim(runMerchantWizard(scope, transactions).filter(shared));
  const bySimilarity = claim(runSimilarityWizard(scope, unclaimed()).filter(shared));
  const tagged = unclaimed().filter(({ tags }) => tags?.length);
  const byTag = claim(runTagWizard(scope, tagged));
  return largestFirst([...byMerchant, ...bySimilarity, ...byTag, ...unclaimed().map(singleton)]);
}

const RUNS = new Map<string, Run>([
  ["merchant", runMerchantWizard],
  ["similarity", runSimilarityWizard],
  ["tags", runTagWizard],
  ["hybrid", runHybridWizard],
]);

/** An unknown wizard gives no groups. */
export function runWizard(
  wizard: Wizard,
  scope: SessionScope,
  transactions: Transactions,
): SessionCluster[] {
  return RUNS.get(wizard)?.(scope, transactions) ?? [];
}

function clusterOf(
  wizard: Wizard,
  signal: string,
  label: string,
  members: Transactions,
): SessionCluster {
  const { cat, sub, confidence } = suggestedCategory(members);
  return {
    id: clusterIdOf(wizard, signal),
    label,
    memberIds: members.map(({ id }) => id),
    memberCount: members.length,
    totalAmount: totalAbs(members),
    suggestedCat: cat,
    suggestedSub: sub,
    suggestedConfidence: confidence,
    wizard,
    signal,
  };
}

function singleton(row: SessionTransaction): SessionCluster {
  const { id, desc, raw, cat = null, sub = null } = row;
  return {
    ...clusterOf("hybrid", `singleton:${id}`, desc || raw || "(unknown)", [row]),
    id: clusterIdOf("hybrid", id),
    suggestedCat: cat,
    suggestedSub: sub,
    suggestedConfidence: 0,
  };
}

/** Clusters with equal totals keep their order. */
function largestFirst(clusters: SessionCluster[]): SessionCluster[] {
  return clusters.toSorted((a, b) => b.totalAmount - a.totalAmount);
}

/** Puts a payment into the group of each of its keys. The keys keep the order of the input. */
function groupBy(
  transactions: Transactions,
  keysOf: (row: SessionTransaction) => readonly string[],
): Map<string, SessionTransaction[]> {
  const groups = new Map<string, SessionTransaction[]>();
  for (const row of transactions) {
    for (const key of keysOf(row)) {
      const group = groups.get(key);
      if (group) group.push(row);
      else groups.set(key, [row]);
    }
  }
  return groups;
}
