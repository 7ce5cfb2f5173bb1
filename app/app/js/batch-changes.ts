/**
 * What an edit of many transactions, and its undoing, does to one of them. The store and the screens
 * that mirror it in their own rows both ask here, so they cannot disagree.
 */

import { isRecord } from "@quibra/common";
import { listOf } from "./lib/lists.ts";
import { withFields } from "./lib/records.ts";
import { escapeRegExp } from "./lib/text.ts";
import { parsedMerchantOf } from "./row-fields.ts";
import type { Transaction } from "./store.ts";

/** What is absent, empty or of another form asks for nothing. */
export interface BatchChanges {
  cat?: string;
  /** Goes with `cat`, which without it empties the subcategory. */
  sub?: string;
  merchant?: string;
  account?: string;
  descReplace?: TextReplacement;
  tagsAdd?: readonly string[];
  tagsRemove?: readonly string[];
  needsReview?: boolean;
}

export interface TextReplacement {
  /** Taken literally. */
  find: string;
  /** "$&" in it is the text that was found, "$$" a dollar sign. */
  replace?: string;
  caseSensitive?: boolean;
  wholeWord?: boolean;
}

export interface BatchOptions {
  /** Only with "all" do `sub` without `cat`, `account` and `wholeWord` count. */
  fields?: "all";
}

const BATCH_FIELDS = ["cat", "sub", "tags", "desc", "merchant", "needsReview", "account"] as const;

/** The fields that a batch can change. `merchant` is that of the row's parsed description. */
export type BatchFields = Partial<
  Pick<Transaction & { merchant: string }, (typeof BATCH_FIELDS)[number]>
>;

/** A row before a batch, for undoing it. */
export interface BatchSnapshot extends BatchFields {
  id: number;
}

export interface BatchEdit<Row> {
  /** A changed copy. */
  row: Row;
  /** The fields that were set, with their new values. */
  applied: BatchFields;
}

/** Undefined when the changes make no difference to the row. */
export function applyBatchChanges<Row extends Transaction>(
  row: Row,
  changes: BatchChanges,
  { fields }: BatchOptions = {},
): BatchEdit<Row> | undefined {
  const { cat, sub, merchant, account, descReplace, needsReview } = changes;
  const all = fields === "all";
  const applied: BatchFields = {};

  if (isText(cat)) {
    const newSub = isText(sub) ? sub : "";
    if (cat !== row.cat || newSub !== row.sub) Object.assign(applied, { cat, sub: newSub });
  } else if (all && isText(sub) && sub !== row.sub) applied.sub = sub;

  if (isText(merchant) && merchant !== parsedMerchantOf(row)) applied.merchant = merchant;
  if (all && isText(account) && account !== row.account) applied.account = account;

  if (isText(descReplace?.find) && typeof row.desc === "string") {
    const desc = replaceText(row.desc, { ...descReplace, wholeWord: all && descReplace.wholeWord });
    if (desc !== row.desc) applied.desc = desc;
  }

  const toAdd = listOf(changes.tagsAdd).filter(isText);
  const toRemove = listOf(changes.tagsRemove).filter(isText);
  // `tagsOf` would drop entries that are not text, and an edit must keep what it does not name.
  const before = listOf(row.tags);
  const added = toAdd.reduce(withTag, before);
  const tags = toRemove.reduce(withoutTag, added);
  if (added.length > before.length || tags.length < added.length) applied.tags = tags;

  if (typeof needsReview === "boolean" && needsReview !== row.needsReview) {
    applied.needsReview = needsReview;
  }

  if (Object.keys(applied).length === 0) return undefined;
  const touchesTags = toAdd.length + toRemove.length > 0;
  return { row: setFields(row, touchesTags ? { ...applied, tags } : applied), applied };
}

/** Holds every field that a batch with these options could change, also those without a value. */
export function snapshotOf(row: Transaction, { fields }: BatchOptions = {}): BatchSnapshot {
  const { id, cat, sub, desc, needsReview, account } = row;
  const snapshot = { id, cat, sub, tags: listOf(row.tags), desc, merchant: row.parsed?.merchant };
  return { ...snapshot, needsReview, ...(fields === "all" && { account }) };
}

/** Brings back the fields that the snapshot holds, and leaves the others. */
export function applySnapshot<Row extends Transaction>(
  row: Row,
  snapshot: BatchSnapshot,
): BatchEdit<Row> {
  const held = BATCH_FIELDS.filter((field) => field in snapshot);
  const applied: BatchFields = Object.fromEntries(held.map((field) => [field, snapshot[field]]));
  if ("tags" in applied) applied.tags = listOf(applied.tags);
  return { row: setFields(row, applied), applied };
}

export function withTag(tags: string[], tag: string): string[] {
  return tags.includes(tag) ? tags : [...tags, tag];
}

/** Of a tag that stands twice, the first goes. */
export function withoutTag(tags: string[], tag: string): string[] {
  return tags.includes(tag) ? tags.toSpliced(tags.indexOf(tag), 1) : tags;
}

/** Returns a test of whether a value is a text in which the replacement finds something. */
export function textFinder(replacement: TextReplacement): (value: unknown) => boolean {
  const found = findExpression(replacement);
  return (value) => typeof value === "string" && value.search(found) >= 0;
}

function setFields<Row extends Transaction>(row: Row, fields: BatchFields): Row {
  const { merchant, ...own } = fields;
  const changed = withFields(row, own as Partial<Row>);
  if (!("merchant" in fields)) return changed;
  const parsed = withFields(isRecord(row.parsed) ? row.parsed : {}, { merchant });
  if (Object.keys(parsed).length > 0) return { ...changed, parsed };
  // The record was made for the merchant that is taken back here, or there never was one.
  if (isRecord(row.parsed)) delete changed.parsed;
  return changed;
}

function replaceText(text: string, replacement: TextReplacement): string {
  const { replace } = replacement;
  return text.replace(findExpression(replacement), isText(replace) ? replace : "");
}

function findExpression({ find, caseSensitive, wholeWord }: TextReplacement): RegExp {
  const edge = wholeWord ? "\\b" : "";
  return new RegExp(edge + escapeRegExp(find) + edge, caseSensitive ? "g" : "gi");
}

function isText(value: unknown): value is string {
  return typeof value === "string" && value !== "";
}
