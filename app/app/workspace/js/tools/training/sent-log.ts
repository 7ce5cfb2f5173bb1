/**
 * Remembers which examples have been given to the training, so that none is offered or sent twice. Both
 * training screens share it.
 */

import { isRecord } from "@quibra/common";
import { attempt } from "#js/lib/attempt.ts";
import { readMapPref } from "#js/lib/prefs.ts";
import { descending } from "#js/lib/text.ts";

/** One labelling of one anonymised description. */
export interface Labelling {
  raw_anonymized: string;
  cat: string;
  sub: string;
  type: string;
  amount_sign: "debit" | "credit";
}

export interface SentLogEntry {
  /** An example that was queued when the application quit stays queued, and is not offered again. */
  status: "queued" | "sent" | "failed";
  /** The time of the last change, in ISO 8601. */
  ts?: string;
  /** Why it failed. */
  error?: string;
}

type SentLog = Map<string, SentLogEntry>;

const KEY = "quib_training_sent_log";
const SENT_LOG_MAX = 2000;
const ERROR_MAX = 240;

export function fingerprint(labelling: Labelling): string {
  const { raw_anonymized, cat, sub, type, amount_sign } = labelling;
  const parts = [raw_anonymized, cat, sub, type].map((part) => part.trim().toLowerCase());
  return [...parts, amount_sign].join("|");
}

/** Returns the entries by fingerprint. */
export function getSentLog(): SentLog {
  return new Map(
    [...readMapPref(KEY)].filter((entry): entry is [string, SentLogEntry] => {
      return isRecord(entry[1]);
    }),
  );
}

/** Returns whether the example is queued or sent. One that failed can be sent again. */
export function isAlreadySent(labelling: Labelling, log = getSentLog()): boolean {
  const status = log.get(fingerprint(labelling))?.status;
  return status === "queued" || status === "sent";
}

/** Marks the examples that are neither queued nor sent yet, and returns them. */
export function markQueued<Item extends Labelling>(items: readonly Item[]): Item[] {
  const log = getSentLog();
  const queued = items.filter((item) => {
    if (isAlreadySent(item, log)) return false;
    note(log, item, { status: "queued" });
    return true;
  });
  if (queued.length > 0) save(log);
  return queued;
}

export function markSent(items: readonly Labelling[]): void {
  markAll(items, { status: "sent" });
}

export function markFailed(items: readonly Labelling[], message: string): void {
  markAll(items, { status: "failed", error: message.slice(0, ERROR_MAX) });
}

function markAll(items: readonly Labelling[], entry: SentLogEntry): void {
  const log = getSentLog();
  for (const item of items) note(log, item, entry);
  save(log);
}

function note(log: SentLog, item: Labelling, { status, ...rest }: SentLogEntry): void {
  log.set(fingerprint(item), { status, ts: new Date().toISOString(), ...rest });
}

/** Keeps the newest entries. If the storage is full, it keeps half of them. */
function save(log: SentLog): void {
  const newestLast = [...log].sort(([, a], [, b]) => descending(b.ts ?? "", a.ts ?? ""));
  const kept = newestLast.slice(-SENT_LOG_MAX);
  if (!write(kept)) write(kept.slice(Math.floor(kept.length / 2)));
}

function write(entries: readonly [string, SentLogEntry][]): boolean {
  const text = JSON.stringify(Object.fromEntries(entries));
  const isWritten = attempt(() => {
    localStorage.setItem(KEY, text);
    return true;
  });
  return isWritten ?? false;
}
