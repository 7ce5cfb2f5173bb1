/**
 * Decides what becomes of a stored record when another device's copy of it arrives. Each rule
 * returns the record to write, or null if the stored one stays.
 */

import { compareStamps } from "../synced-records.ts";
import {
  EDIT_HISTORY_LIMIT,
  type FamilyMember,
  type FamilyMessage,
  type FamilyReaction,
  type FamilyRecord,
  type FamilyThread,
  type Receipts,
} from "./records.ts";

type Stamp = string | null | undefined;

/** The newer copy wins whole. A tombstone counts as no record. */
export function applyPeerMember(
  stored: FamilyMember | null,
  peer: FamilyMember,
): FamilyMember | null {
  return !stored || stored.deletedAt || isNewer(peer, stored) ? peer : null;
}

/** Like the rule for members, except that a mute belongs to this device. */
export function applyPeerThread(
  stored: FamilyThread | null,
  peer: FamilyThread,
): FamilyThread | null {
  if (!stored || stored.deletedAt) return peer;
  if (!isNewer(peer, stored)) return null;
  return { ...peer, mutedUntil: stored.mutedUntil ?? peer.mutedUntil ?? null };
}

/**
 * Writes the merge only if it brings something new. A merge that this device modified last is sent
 * out again, so two devices would otherwise pass a message back and forth for ever.
 */
export function applyPeerMessage(
  stored: FamilyMessage | null,
  peer: FamilyMessage,
): FamilyMessage | null {
  if (!stored) return peer;
  const merged = mergeMessage(stored, peer);
  const [before, after] = [progressOf(stored), progressOf(merged)];
  return after.some((value, index) => value !== before[index]) ? merged : null;
}

/** A tombstone wins. Otherwise the newer copy does, with reactions, receipts and edits united. */
export function mergeMessage<Local extends FamilyMessage | null | undefined>(
  local: Local,
  remote: FamilyMessage | null | undefined,
): FamilyMessage | Local {
  if (!remote) return local;
  if (!local) return remote;
  if (remote.deletedAt && !local.deletedAt) return { ...local, ...remote };
  if (local.deletedAt && !remote.deletedAt) return local;

  const [newer, older] = isNewer(remote, local) ? [remote, local] : [local, remote];
  // Reading and reacting move `updatedAt` too, so the newer copy may hold the older text.
  const { contents } = isLater(older.edited?.at, newer.edited?.at) ? older : newer;
  return {
    ...newer,
    contents,
    reactions: mergeReactions([...(local.reactions ?? []), ...(remote.reactions ?? [])]),
    deliveredTo: mergeReceipts(local.deliveredTo, remote.deliveredTo),
    readBy: mergeReceipts(local.readBy, remote.readBy),
    edited: mergeEdits(local.edited, remote.edited),
    schemaVersion: newer.schemaVersion || older.schemaVersion,
  };
}

/** The values whose change is worth a write. The contents change only with one of the stamps. */
function progressOf(message: FamilyMessage): (string | number)[] {
  return [
    message.updatedAt ?? "",
    message.edited?.at ?? "",
    message.reactions?.length ?? 0,
    Object.keys(message.deliveredTo ?? {}).length,
    Object.keys(message.readBy ?? {}).length,
  ];
}

function mergeReactions(reactions: FamilyReaction[]): FamilyReaction[] {
  const merged = new Map<string, FamilyReaction>();
  for (const reaction of reactions) {
    if (!reaction.emoji || !reaction.memberId) continue;
    const key = `${reaction.emoji}|${reaction.memberId}`;
    const known = merged.get(key);
    if (!known || isLater(reaction.addedAt, known.addedAt)) merged.set(key, reaction);
  }
  return [...merged.values()];
}

function mergeReceipts(local?: Receipts | null, remote?: Receipts | null): Receipts {
  const merged = new Map(Object.entries(local ?? {}));
  for (const [memberId, stamp] of Object.entries(remote ?? {})) {
    const known = merged.get(memberId);
    if (!known || isLater(stamp, known)) merged.set(memberId, stamp);
  }
  return Object.fromEntries(merged);
}

function mergeEdits(local: FamilyMessage["edited"], remote: FamilyMessage["edited"]) {
  const texts = new Set([...(local?.history ?? []), ...(remote?.history ?? [])]);
  return {
    at: (isLater(remote?.at, local?.at) ? remote?.at : local?.at) ?? null,
    history: [...texts].filter(Boolean).slice(-EDIT_HISTORY_LIMIT),
  };
}

function isNewer(record: FamilyRecord, other: FamilyRecord): boolean {
  return isLater(record.updatedAt, other.updatedAt);
}

function isLater(stamp: Stamp, other: Stamp): boolean {
  return compareStamps(stamp, other) > 0;
}
