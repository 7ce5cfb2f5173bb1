/** What the user does with the household's members and threads. */

import { createQueue } from "@quibra/common";
import { getDeviceId } from "../store/device-id.ts";
import { nextStamp } from "../synced-records.ts";
import {
  findDirectThread,
  findMemberByDeviceId,
  listThreads,
  updateMembers,
  updateThreads,
  upsertMember,
  upsertThread,
} from "./history.ts";
import { changedHere, newMember, newThread } from "./new-records.ts";
import {
  type FamilyMember,
  type FamilyThread,
  initialsFor,
  THREAD_KIND_DIRECT,
  THREAD_KIND_GROUP,
  THREAD_KIND_HOUSEHOLD,
} from "./records.ts";
import { recordUsage } from "./usage.ts";

// Calls that look for a record and make it if it is missing take turns, or a double press would
// make two. Threads have a queue of their own, because making one waits for `ensureSelf`.
const selfQueue = createQueue();
const threadQueue = createQueue();

/** Returns the member who owns this device. */
export function getSelf(): Promise<FamilyMember | null> {
  return findMemberByDeviceId(getDeviceId());
}

/** Makes this device's member if there is none, and renames it if another name is given. */
export function ensureSelf(displayName?: string): Promise<FamilyMember> {
  return selfQueue(async () => {
    const self = await getSelf();
    if (!self) return addMember(displayName || "Me", [getDeviceId()]);
    if (!displayName || displayName === self.displayName) return self;
    const name = { displayName, initials: initialsFor(displayName) };
    const [renamed] = await updateMembers(
      [self.id],
      (stored) => stored && { ...stored, ...name, ...changedHere() },
    );
    return renamed ?? self;
  });
}

export async function addMember(displayName: string, deviceIds: string[]): Promise<FamilyMember> {
  const member = newMember(displayName, deviceIds);
  await upsertMember(member);
  return member;
}

/** Returns the user's thread with that member, and makes it if there is none. */
export function newDirectThread(peerMemberId: string): Promise<FamilyThread> {
  return threadQueue(async () => {
    const { id } = await ensureSelf();
    if (peerMemberId === id) throw new Error("familyChat.newDirectThread: cannot DM self");
    const existing = await findDirectThread(id, peerMemberId);
    return existing ?? addThread(newThread(THREAD_KIND_DIRECT, null, [id, peerMemberId], id));
  });
}

export async function newGroupThread(
  title: string | null | undefined,
  memberIds: string[],
): Promise<FamilyThread> {
  const { id } = await ensureSelf();
  if (!Array.isArray(memberIds) || memberIds.length < 2) {
    throw new Error("familyChat.newGroupThread: need >=2 members");
  }
  const everyone = [...new Set([id, ...memberIds])];
  return addThread(newThread(THREAD_KIND_GROUP, title || "Group", everyone, id));
}

export function ensureHouseholdThread(): Promise<FamilyThread> {
  return threadQueue(async () => {
    const existing = (await listThreads()).find(({ kind }) => kind === THREAD_KIND_HOUSEHOLD);
    if (existing) return existing;
    return addThread(newThread(THREAD_KIND_HOUSEHOLD, "Household", [], (await ensureSelf()).id));
  });
}

export async function archiveThread(threadId: string): Promise<void> {
  const archivedAt = nextStamp();
  const thread = await changeThread(threadId, { archivedAt }, archivedAt);
  if (thread) recordUsage("thread_archived", { thread_kind: thread.kind });
}

export async function setThreadPinned(threadId: string, pinned: boolean): Promise<void> {
  await changeThread(threadId, { pinned: Boolean(pinned) });
}

/** Returns the changed thread, or undefined if it is unknown or deleted. */
export async function changeThread(
  threadId: string,
  fields: Partial<FamilyThread>,
  stamp?: string,
): Promise<FamilyThread | undefined> {
  const [changed] = await updateThreads([threadId], (thread) =>
    thread && !thread.deletedAt ? { ...thread, ...fields, ...changedHere(stamp) } : null,
  );
  return changed;
}

async function addThread(thread: FamilyThread): Promise<FamilyThread> {
  await upsertThread(thread);
  const { kind, memberIds } = thread;
  recordUsage("thread_created", { thread_kind: kind, member_count: memberIds.length });
  return thread;
}
