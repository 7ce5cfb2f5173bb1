/*
 * Checks the rules by which a peer's copy of a record is combined with the stored one. The
 * functions take the stored copy first and the peer's second, and the `applyPeer…` ones return
 * what to write, or null to leave the store alone. Members and threads are replaced whole, except
 * for a thread's mute, while messages are merged part by part.
 */
import { expect, test } from "vitest";
import { applyPeerMember, applyPeerMessage, applyPeerThread, mergeMessage } from "./merge.ts";
import type { FamilyMessage } from "./records.ts";
import { at, peerMember, peerMessage, peerThread, saying } from "./testing.ts";

const thumb = (memberId: string, second = 1) => ({ emoji: "👍", memberId, addedAt: at(second) });

test("a member or thread is replaced by a newer copy only, and a tombstone by any", () => {
  // At equal stamps the stored copy stays, and a missing stamp counts as older than any other.
  expect(applyPeerMember(peerMember(), peerMember({ displayName: "Tie" }))).toBeNull();
  expect(applyPeerMember(peerMember({ updatedAt: undefined }), peerMember())).toEqual(peerMember());
  expect(applyPeerThread(peerThread(), peerThread({ pinned: true }))).toBeNull();
  // The tombstone is newer than the live copy, yet the live copy replaces it. Messages follow the
  // opposite rule.
  const deleted = { deletedAt: at(9), updatedAt: at(9) };
  expect(applyPeerMember(peerMember(deleted), peerMember())).toEqual(peerMember());
  expect(applyPeerThread(peerThread(deleted), peerThread())).toEqual(peerThread());
});

test("a newer thread keeps this device's mute", () => {
  const newer = peerThread({ updatedAt: at(1), pinned: true, mutedUntil: at(5) });
  const muted = peerThread({ mutedUntil: at(7) });
  expect(applyPeerThread(muted, newer)).toEqual({ ...newer, mutedUntil: at(7) });
  // A null mute is no mute, so the peer's value comes through.
  expect(applyPeerThread(peerThread({ mutedUntil: null }), newer)).toEqual(newer);
});

test("a message's tombstone wins on either side, however old", () => {
  const live = peerMessage({ updatedAt: at(9), reactions: [thumb("ann")] });
  // Its stamp is far older than the live copy's, which shows that age plays no part here.
  const deleted = peerMessage({ deletedAt: at(1) });
  expect(mergeMessage(live, deleted)).toEqual(deleted);
  expect(mergeMessage(deleted, live)).toBe(deleted);
});

test("reactions, receipts and earlier texts are united", () => {
  const local = peerMessage({
    reactions: [thumb("ann", 1), { emoji: "", memberId: "ann" }, thumb("cy", 5)],
    readBy: { ann: at(1), ben: at(5) },
    deliveredTo: null,
    edited: { at: at(1), history: [..."abcdefgh"] },
  });
  const remote = peerMessage({
    reactions: [thumb("ben"), thumb("cy", 2), thumb("ann", 3)],
    readBy: { ann: at(2), ben: at(4), cy: at(3) },
    deliveredTo: { cy: at(1) },
    edited: { at: at(2), history: ["", ..."fghijklm"] },
  });
  // Each person's reaction and receipt keeps its latest time, so "ann" takes 3 from the peer and
  // "cy" keeps 5. Entries with an empty emoji or text are dropped. The histories unite to a to m,
  // thirteen texts, of which the last ten, d to m, stay.
  expect(mergeMessage(local, remote)).toEqual({
    ...local,
    reactions: [thumb("ann", 3), thumb("cy", 5), thumb("ben")],
    readBy: { ann: at(2), ben: at(5), cy: at(3) },
    deliveredTo: { cy: at(1) },
    edited: { at: at(2), history: [..."defghijklm"] },
  });
});

// The later edit decides the contents and the later `updatedAt` the remaining plain fields. Both
// orders must give the same record, or the two devices would never agree.
test("an edit survives a stale copy that was reacted to later, on both devices", () => {
  const edit = { contents: saying("Edited"), edited: { at: at(1), history: ["Hello"] } };
  const edited = peerMessage({ ...edit, updatedAt: at(1) });
  const stale = peerMessage({ reactions: [thumb("ann")], updatedAt: at(2), lastModifiedBy: "ann" });
  expect(applyPeerMessage(stale, edited)).toEqual({ ...stale, ...edit });
  expect(applyPeerMessage(edited, stale)).toEqual({ ...stale, ...edit });
});

// Only some differences are worth a write. A later time for a known reader, or more history alone,
// changes nothing in the store.
test.each<[string, Partial<FamilyMessage>, boolean]>([
  ["nothing new", {}, false],
  ["a later time for the same reader", { readBy: { ben: at(5) } }, false],
  ["only more history", { edited: { at: null, history: ["Hi"] } }, false],
  ["other contents at the same time", { contents: saying("Other") }, false],
  ["a later stamp", { updatedAt: at(1) }, true],
  ["another reaction", { reactions: [thumb("ann")] }, true],
  ["another reader", { readBy: { ann: at(1) } }, true],
  ["another delivery", { deliveredTo: { ann: at(1) } }, true],
])("a copy with %s is written: %o, %s", (_, fields, isWritten) => {
  expect(applyPeerMessage(peerMessage(), peerMessage(fields)) !== null).toBe(isWritten);
});
