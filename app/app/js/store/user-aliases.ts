/**
 * Stores the user's own names for people and shops that no built-in rule can know. The user adds
 * them in the developer console. An alias matches a PayPal id, the name in a Zelle payment, or any
 * part of a description.
 */

import type { ClassifiedTransaction, ClassifyProfile, Labels, PaypalContact } from "@quibra/sieve";
import { idbGetAll, log, read, write } from "./connection.ts";

const KINDS = ["paypal_id", "zelle_name", "raw_substring"] as const;
type AliasKind = (typeof KINDS)[number];

export interface Alias {
  /** The kind, a colon and the pattern. */
  key: string;
  kind: AliasKind;
  /** The pattern is trimmed and in upper case. */
  pattern: string;
  aliasName: string;
  cat: string;
  sub: string;
  tags: readonly string[];
  /** The time the alias was added or last replaced. */
  createdAt: string;
  hitCount: number;
}

/** An alias as typed in the console, where any field may be missing. */
export interface AliasInput {
  kind?: string;
  pattern?: string | number;
  aliasName?: string;
  cat?: string;
  sub?: string;
  tags?: readonly string[];
}

/** Caches the promise of all aliases. A write or a failed read clears it. */
let aliases: Promise<readonly Alias[]> | undefined;

/** Replaces any alias with the same kind and pattern. */
export async function addAlias(input: AliasInput = {}): Promise<Alias> {
  const { kind, aliasName, cat, sub, tags } = input;
  const pattern = normalize(input.pattern ?? "");
  if (!kind || !pattern || !aliasName || !cat || !sub) {
    throw new Error("addAlias: kind, pattern, aliasName, cat, sub are required");
  }
  if (!isKind(kind)) throw new Error(`addAlias: unknown kind ${kind}`);
  const alias: Alias = {
    key: `${kind}:${pattern}`,
    kind,
    pattern,
    aliasName,
    cat,
    sub,
    tags: Array.isArray(tags) ? [...tags] : [],
    createdAt: new Date().toISOString(),
    hitCount: 0,
  };
  await change((store) => store.put(alias));
  log.info("user-aliases.add", { kind, pattern, cat, sub });
  return alias;
}

export async function deleteAlias(key: string): Promise<void> {
  await change((store) => store.delete(key));
  log.info("user-aliases.delete", { key });
}

export async function getAllAliases(): Promise<Alias[]> {
  return [...(await loadAliases())];
}

/**
 * Returns the aliases that the classifier applies itself, to be merged into an import's profile.
 */
export async function buildProfileOverlay(): Promise<
  Required<Pick<ClassifyProfile, "paypalMerchants" | "knownMerchants">>
> {
  const paypalMerchants: Record<string, PaypalContact> = {};
  const knownMerchants: Record<string, Labels> = {};
  for (const { kind, pattern, aliasName, cat, sub, tags } of await loadAliases()) {
    const labels = { cat, sub, tags: [...tags] };
    if (kind === "paypal_id") paypalMerchants[pattern] = { name: aliasName, ...labels };
    if (kind === "raw_substring") knownMerchants[pattern] = labels;
  }
  return { paypalMerchants, knownMerchants };
}

/** Reclassifies, in place, the payments whose person matches a `zelle_name` alias. */
export async function applyZelleNameAliases(
  classified: ClassifiedTransaction[],
): Promise<ClassifiedTransaction[]> {
  if (classified.length === 0) return classified;
  const named = (await loadAliases()).filter(({ kind }) => kind === "zelle_name");
  const byName = new Map(named.map((alias) => [alias.pattern, alias]));
  let hits = 0;
  for (const transaction of classified) {
    // Rows that come from the store may have no `extractedFields`.
    const { personName = "", ...otherFields } = transaction.extractedFields ?? {};
    const alias = byName.get(normalize(personName));
    if (!alias) continue;
    const { aliasName, cat, sub, tags } = alias;
    Object.assign(transaction, {
      type: "MERCHANT_PURCHASE",
      cat,
      sub,
      desc: aliasName,
      confidence: 0.9,
      needsReview: false,
      extractedFields: { ...otherFields, merchantName: aliasName },
      tags: [...new Set([...transaction.tags, ...tags])],
      audit: { ...transaction.audit, reclassifiedBy: "user-alias" },
    } satisfies Partial<ClassifiedTransaction>);
    hits += 1;
  }
  if (hits > 0) log.info("user-aliases.zelle-applied", { hits, classified: classified.length });
  return classified;
}

export function registerConsoleAPI(target?: object): void {
  if (!target) return;
  const members = { teachAlias: addAlias, listAliases: getAllAliases, forgetAlias: deleteAlias };
  Object.assign(target, members);
}

function loadAliases(): Promise<readonly Alias[]> {
  if (aliases) return aliases;
  const reading = read(["user_aliases"], idbGetAll<Alias>);
  aliases = reading;
  reading.catch(() => {
    if (aliases === reading) aliases = undefined;
  });
  return reading;
}

async function change(work: (store: IDBObjectStore) => void): Promise<void> {
  await write(["user_aliases"], work, { label: "user_aliases" });
  aliases = undefined;
}

function normalize(pattern: string | number): string {
  return String(pattern).trim().toUpperCase();
}

function isKind(kind: string): kind is AliasKind {
  return KINDS.some((known) => known === kind);
}
