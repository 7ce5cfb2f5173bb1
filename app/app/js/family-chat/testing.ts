/** Records as another device writes them, for tests. */

import type { FamilyMember, FamilyMessage, FamilyThread } from "./records.ts";

/** Returns a stamp in the past. A greater `second` is later. */
export const at = (second: number) => new Date(Date.UTC(2025, 0, 1, 0, 0, second)).toISOString();

/**
 * The two builders of members and messages share this stamp and writer, and so does the thread's.
 * It is spread after their defaults and before `fields`, so a test can still replace it. Any stamp
 * from `at(1)` on is newer than these records.
 */
const FROM_PEER = { schemaVersion: "1.0.0", updatedAt: at(0), lastModifiedBy: "peer-device" };

export function peerMember(fields: Partial<FamilyMember> = {}): FamilyMember {
  return { id: "ben", displayName: "Ben", deviceIds: ["peer-device"], ...FROM_PEER, ...fields };
}

export function peerThread(fields: Partial<FamilyThread> = {}): FamilyThread {
  return { id: "home", kind: "household", memberIds: [], ...FROM_PEER, ...fields };
}

export function peerMessage(fields: Partial<FamilyMessage> = {}): FamilyMessage {
  // The defaults fit together: `threadId` and `senderId` are the default ids of `peerThread` and
  // `peerMember`. The spread is shallow, so a given `readBy` or `edited` replaces the whole
  // object.
  return {
    id: "hello",
    threadId: "home",
    senderId: "ben",
    contents: saying("Hello"),
    replyTo: null,
    reactions: [],
    deliveredTo: {},
    readBy: { ben: at(0) },
    edited: { at: null, history: [] },
    sentAt: at(0),
    ...FROM_PEER,
    ...fields,
  };
}

export function saying(text: string): FamilyMessage["contents"] {
  return [{ type: "text", text }];
}
