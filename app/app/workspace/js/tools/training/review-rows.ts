/** What the training review knows of each payment: the labels and the text that will be sent. */

import { fieldOf, textOf } from "#js/lib/records.ts";
import { escapeRegExp } from "#js/lib/text.ts";
import { catOf, rawOf, subOf, tagsOf } from "#js/row-fields.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { anonymize, applyRedactions, type RedactionFlags } from "./anonymize.ts";
import { signOf } from "./candidates.ts";
import type { ReviewedExample } from "./service.ts";

export interface ReviewRow {
  tx: WorkspaceRow;
  cat: string;
  sub: string;
  type: string;
  tags: readonly string[];
  /** It is only shown, and not sent. */
  merchant: string;
  comment: string;
  redactionFlags: RedactionFlags;
  /** The text that is sent. */
  anonPreview: string;
}

/** A text that is replaced in every preview. Both texts are taken literally. */
export interface ReviewReplacement {
  search: string;
  replace: string;
}

export const COMMENT_LIMIT = 280;

export function reviewRow(tx: WorkspaceRow): ReviewRow {
  return {
    tx,
    ...labelsOf(tx),
    tags: tagsOf(tx),
    merchant: "",
    comment: "",
    redactionFlags: { pii: false, ids: false, date: false, amount: false },
    anonPreview: "",
  };
}

export function previewOf(
  { tx, redactionFlags }: ReviewRow,
  userNames: readonly string[],
  replacements: readonly ReviewReplacement[],
): string {
  const redacted = applyRedactions(rawOf(tx), userNames, redactionFlags);
  return replacements.reduce(
    (text, { search, replace }) =>
      text.replace(new RegExp(escapeRegExp(search), "gi"), () => replace),
    anonymize(redacted, userNames),
  );
}

export function exampleOf(row: ReviewRow): ReviewedExample {
  const { tx, cat, sub, type, tags, comment, redactionFlags, anonPreview } = row;
  const original = labelsOf(tx);
  return {
    raw_anonymized: anonPreview,
    cat,
    sub,
    tags: [...tags],
    type,
    amount_sign: signOf(tx),
    source: "user_corrected",
    original_cat: original.cat,
    original_sub: original.sub,
    original_type: original.type,
    user_comment: comment,
    redaction_flags: { ...redactionFlags },
  };
}

/** Returns the words of the bank's texts, the most frequent first. */
export function wordsIn(rows: readonly ReviewRow[]): string[] {
  const counts = new Map<string, number>();
  for (const { tx } of rows) {
    for (const word of rawOf(tx).split(/\s+/)) {
      if (word.length >= 2) counts.set(word, (counts.get(word) ?? 0) + 1);
    }
  }
  return [...counts].sort(([, a], [, b]) => b - a).map(([word]) => word);
}

/** Splits the text before the word that is being typed, and finds what that word could become. */
export function complete(text: string, words: readonly string[]) {
  const start = text.lastIndexOf(" ") + 1;
  const typed = text.slice(start).toLowerCase();
  const isLonger = (word: string) => {
    const found = word.toLowerCase();
    return found !== typed && found.startsWith(typed);
  };
  return {
    before: text.slice(0, start),
    suggestion: typed === "" ? undefined : words.find(isLonger),
  };
}

/** Returns "87%", or "—" if the payment was not classified. */
export function confidenceText(tx: WorkspaceRow): string {
  const confidence = fieldOf(tx, "confidence");
  return Number.isFinite(confidence) ? `${Math.round(Number(confidence) * 100)}%` : "—";
}

function labelsOf(tx: WorkspaceRow): Pick<ReviewRow, "cat" | "sub" | "type"> {
  return { cat: catOf(tx), sub: subOf(tx), type: textOf(tx.type) };
}
