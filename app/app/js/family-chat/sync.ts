/**
 * The page's end of the exchange. It pushes the members, threads and messages that this device
 * writes, and merges those that the host forwards from the other devices.
 */

import { type FamilyChatEnvelope, isRecord } from "@quibra/common";
import { attempt } from "../lib/attempt.ts";
import { groupBy } from "../lib/lists.ts";
import { getDeviceId } from "../store/device-id.ts";
import {
  type Change,
  getMember,
  onChange,
  updateMembers,
  updateMessages,
  updateThreads,
} from "./history.ts";
import { applyPeerMember, applyPeerMessage, applyPeerThread } from "./merge.ts";
import { push, unsentIds } from "./outbox.ts";
import { parseMember, parseMessage, parseThread } from "./peer-records.ts";
import type { FamilyChangeEvent, FamilyRecord } from "./records.ts";

type Kind = FamilyChatEnvelope["kind"];
type Payload = Record<string, unknown>;

/** The most records that one transaction merges. The user's own writes run between batches. */
const BATCH_SIZE = 2000;
/** Long enough for the first view to be shown. */
const LISTEN_AFTER_MS = 1000;

const APPLIERS = {
  member: applier(parseMember, applyPeerMember, updateMembers),
  thread: applier(parseThread, applyPeerThread, updateThreads),
  message: applier(parseMessage, applyPeerMessage, updateMessages),
};

/** Forwarded records that wait to be merged, in their order of arrival. */
const inbox: { kind: Kind; payloads: Payload[] }[] = [];
let draining: Promise<void> | undefined;
let stopPushing: (() => void) | undefined;
let isListening = false;

/** Pushing starts even without a host, so that a message which went nowhere is known as unsent. */
export function start(): void {
  stopPushing ??= onChange(handleLocalChange);
  const { quib } = globalThis;
  if (isListening || !quib?.familyChatPush) return;
  isListening = true;
  const listen = () => quib.onFamilyChatPeer?.(dispatchPeer);
  // The host keeps its events until the page listens. Every start replays all files, and thousands
  // of events would hold up the first view.
  setTimeout(() => {
    attempt(listen, "[family-sync] failed to register peer listener");
  }, LISTEN_AFTER_MS);
  pushUnsentMembers().catch((error) => {
    console.error("[family-sync] outbound push failed", "member", error);
  });
}

/** Stops pushing. Records still arrive, because the bridge cannot remove a listener. */
export function stop(): void {
  stopPushing?.();
  stopPushing = undefined;
}

/** Queues a forwarded record. The promise resolves when the queue is empty, and never rejects. */
export function dispatchPeer({ kind, payload }: FamilyChatEnvelope): Promise<void> {
  const isPeerRecord = isRecord(payload) && payload.id && payload.lastModifiedBy !== getDeviceId();
  if (isPeerRecord && Object.hasOwn(APPLIERS, kind)) {
    const batch = inbox.at(-1);
    if (batch?.kind === kind && batch.payloads.length < BATCH_SIZE) batch.payloads.push(payload);
    else inbox.push({ kind, payloads: [payload] });
    draining ??= drainInbox();
  }
  return draining ?? Promise.resolve();
}

function handleLocalChange(...[change, record]: FamilyChangeEvent): void {
  // This keeps the records of other devices from going back out.
  if (!("lastModifiedBy" in record) || record.lastModifiedBy !== getDeviceId()) return;
  if (change === "member:upsert") void push("member", record);
  else if (change === "thread:upsert") void push("thread", record);
  else if (change === "message:upsert") void push("message", record);
}

/**
 * A member is normally written only once. Without this, a user who makes the folder after giving
 * their name would stay nameless on the other devices. Messages are never sent again.
 */
async function pushUnsentMembers(): Promise<void> {
  for (const id of unsentIds("member")) {
    const member = await getMember(id);
    if (member?.lastModifiedBy === getDeviceId()) await push("member", member);
  }
}

async function drainInbox(): Promise<void> {
  for (let batch = inbox.shift(); batch; batch = inbox.shift()) {
    await applyBatch(batch.kind, batch.payloads);
  }
  draining = undefined;
}

async function applyBatch(kind: Kind, payloads: Payload[]): Promise<void> {
  try {
    await APPLIERS[kind](kind, payloads);
  } catch (error) {
    if (payloads.length === 1) return logFailure(kind, error);
    // One record that cannot be stored must not cost its neighbours.
    for (const payload of payloads) await applyBatch(kind, [payload]);
  }
}

function logFailure(kind: Kind, error: unknown): void {
  console.error("[family-sync] inbound apply failed", kind, error);
}

/** Returns a function that merges a batch of one kind in one transaction. */
function applier<T extends FamilyRecord>(
  parse: (payload: Payload) => T,
  rule: (stored: T | null, peer: T) => T | null,
  update: (ids: string[], change: Change<T>) => Promise<unknown>,
) {
  return async (kind: Kind, payloads: Payload[]): Promise<void> => {
    const records = payloads.flatMap((payload) => {
      try {
        return [parse(payload)];
      } catch (error) {
        logFailure(kind, error);
        return [];
      }
    });
    const copiesById = groupBy(records, ({ id }) => id);
    await update([...copiesById.keys()], (stored, id) => {
      let merged = stored;
      for (const copy of copiesById.get(id) ?? []) merged = rule(merged, copy) ?? merged;
      return merged === stored ? null : merged;
    });
  };
}
