/** Who is typing and who is online. This lives in memory and never leaves the device. */

import { createEmitter } from "../lib/emitter.ts";
import type { FamilyPresenceEvent } from "./records.ts";

export const TYPING_TTL_MS = 5000;
export const ONLINE_TTL_MS = 60_000;
/**
 * The extra 100 ms let the entry that started the timer expire before the reap looks at it.
 */
const REAP_DELAY_MS = TYPING_TTL_MS + 100;

/** For each thread, the time at which each member's typing expires. */
const typing = new Map<string, Map<string, number>>();
/**
 * Entries are not removed when they grow old. `isOnline` judges them by age, and `lastSeenAt` can
 * still report them.
 */
const lastSeen = new Map<string, number>();
const notices = createEmitter<{ presence: FamilyPresenceEvent }>(
  "family-presence",
  "listener failed",
);
let isReapPending = false;

export function subscribe(fn: (...event: FamilyPresenceEvent) => void): () => void {
  return notices.on("presence", fn);
}

/**
 * A renewal overwrites the expiry but starts no second timer while one is pending.
 */
export function setTyping(threadId: string, memberId: string): void {
  const expiries = typing.get(threadId) ?? new Map<string, number>();
  typing.set(threadId, expiries.set(memberId, Date.now() + TYPING_TTL_MS));
  notices.emit("presence", "typing:set", { threadId, memberId });
  scheduleReap();
}

/**
 * The notice goes out even if this member was not typing, provided that the thread has an entry
 * for somebody.
 */
export function clearTyping(threadId: string, memberId: string): void {
  const expiries = typing.get(threadId);
  if (!expiries) return;
  expiries.delete(memberId);
  if (expiries.size === 0) typing.delete(threadId);
  notices.emit("presence", "typing:clear", { threadId, memberId });
}

/**
 * Expiry is checked here as well, because an entry can outlive its five seconds until the next
 * reap.
 */
export function typingMembers(threadId: string, selfMemberId?: string): string[] {
  return [...(typing.get(threadId) ?? [])]
    .filter(([memberId, expiry]) => memberId !== selfMemberId && expiry > Date.now())
    .map(([memberId]) => memberId);
}

export function markOnline(memberId: string): void {
  lastSeen.set(memberId, Date.now());
  notices.emit("presence", "online:set", { memberId });
}

/**
 * Going offline raises no notice, so a view has to ask again to see it.
 */
export function isOnline(memberId: string): boolean {
  const seen = lastSeen.get(memberId);
  return seen !== undefined && Date.now() - seen < ONLINE_TTL_MS;
}

export function lastSeenAt(memberId: string): string | null {
  const seen = lastSeen.get(memberId);
  return seen === undefined ? null : new Date(seen).toISOString();
}

function scheduleReap(): void {
  if (isReapPending) return;
  isReapPending = true;
  setTimeout(reap, REAP_DELAY_MS);
}

function reap(): void {
  // The flag is lowered first, or the `scheduleReap` at the end would return without starting a
  // timer.
  isReapPending = false;
  let hasRemoved = false;
  for (const [threadId, expiries] of typing) {
    for (const [memberId, expiry] of expiries) {
      if (expiry > Date.now()) continue;
      expiries.delete(memberId);
      hasRemoved = true;
    }
    if (expiries.size === 0) typing.delete(threadId);
  }
  if (hasRemoved) notices.emit("presence", "typing:reap", {});
  // Entries renewed since the timer began are left for another round. One renewed at 1000 ms
  // expires at 6000, survives the reap at 5100 and goes at 10200.
  if (typing.size > 0) scheduleReap();
}
