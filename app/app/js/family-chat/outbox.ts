/**
 * Hands this device's records to the host, and remembers which of them it has not accepted. That is
 * kept in local storage: a mark in the record would travel to the other devices.
 */

import type { FamilyChatEnvelope } from "@quibra/common";
import { createEmitter } from "../lib/emitter.ts";
import { prefKeys, readPref, removePref, writePref } from "../lib/prefs.ts";
import type { FamilyRecord } from "./records.ts";

type Kind = FamilyChatEnvelope["kind"];

export type SendState = "sending" | "sent" | "unsent";

const KEY_PREFIX = "quib.familyChat.unsent.";

/** The latest push of each record that is still waiting for its answer. */
const underWay = new Map<string, Promise<boolean>>();
/** This page's failures, which must show even if local storage is full. */
const refused = new Set<string>();
const answers = createEmitter<{ answer: [] }>("family-chat", "subscriber failed");

export async function push(kind: Kind, record: FamilyRecord): Promise<void> {
  const { id } = record;
  // The mark is set first, so that it stays if the page closes before the answer comes.
  writePref(KEY_PREFIX + id, kind);
  const answer = askHost({ kind, payload: record });
  underWay.set(id, answer);
  const isAccepted = await answer;
  if (underWay.get(id) !== answer) return;
  underWay.delete(id);
  if (isAccepted) {
    refused.delete(id);
    removePref(KEY_PREFIX + id);
  } else refused.add(id);
  answers.emit("answer");
}

/**
 * Tells whether a record has reached the household's folder: "sending" until the host has answered,
 * then "sent" or "unsent". A record from another device counts as "sent".
 */
export function sendState(id: string): SendState {
  if (underWay.has(id)) return "sending";
  return refused.has(id) || readPref(KEY_PREFIX + id) ? "unsent" : "sent";
}

/** Calls `fn` after each answer of the host. Returns a function that unsubscribes. */
export function subscribeSendState(fn: () => void): () => void {
  return answers.on("answer", fn);
}

export function unsentIds(kind: Kind): string[] {
  return prefKeys()
    .filter((key) => key.startsWith(KEY_PREFIX) && readPref(key) === kind)
    .map((key) => key.slice(KEY_PREFIX.length));
}

async function askHost(envelope: FamilyChatEnvelope): Promise<boolean> {
  try {
    // The request fails whenever the host's transport is off, which is not worth a log entry.
    return (await globalThis.quib?.familyChatPush?.(envelope).catch(() => false)) === true;
  } catch (error) {
    console.error("[family-sync] outbound push failed", envelope.kind, error);
    return false;
  }
}
