/** The family database. Every write raises a change notice after its commit. */

import { createEmitter } from "../lib/emitter.ts";
import {
  compareStamps,
  nextStamp,
  type ReadOptions,
  type RecordStore,
  recordDatabase,
} from "../synced-records.ts";
import {
  type FamilyAttachment,
  type FamilyChangeEvent,
  type FamilyMember,
  type FamilyMessage,
  type FamilyRecord,
  type FamilyThread,
  THREAD_KIND_DIRECT,
} from "./records.ts";

export interface MessageQuery extends ReadOptions {
  /** Keeps only the most recent messages. */
  limit?: number;
  /** Keeps only the messages sent before this stamp. It is applied before `limit`. */
  before?: string;
  /**
   * Also keeps the messages sent exactly at `before` whose id is lower than this one. Paging needs
   * it, because a page can end among messages that share a stamp.
   */
  beforeId?: string;
}

/** Receives the stored record, a tombstone included, and returns what to write or null. */
export type Change<T> = (stored: T | null, id: string) => T | null;

const database = recordDatabase("quib-family-chat", {
  members: { byDevice: { keyPath: "deviceIds", multiEntry: true } },
  threads: { byUpdatedAt: { keyPath: "updatedAt" }, byKind: { keyPath: "kind" } },
  messages: {
    byThread: { keyPath: "threadId" },
    byThreadAndSent: { keyPath: ["threadId", "sentAt"] },
  },
  attachments: { bySha256: { keyPath: "sha256" } },
});
const members = database.store<FamilyMember>("members");
const threads = database.store<FamilyThread>("threads");
const messages = database.store<FamilyMessage>("messages");
const attachments = database.store<FamilyAttachment>("attachments");

const notices = createEmitter<{ change: FamilyChangeEvent }>("family-chat", "listener failed");
const raise = (...event: FamilyChangeEvent) => notices.emit("change", ...event);

/**
 * For each thread that `markRead` has gone through on this page: the reader, and the ids of the
 * messages written since. The view marks its thread read at every redraw, and this spares it
 * reading a long thread whole each time.
 */
const readThreads = new Map<string, { memberId: string; writtenSince: Set<string> }>();

export function onChange(fn: (...event: FamilyChangeEvent) => void): () => void {
  return notices.on("change", fn);
}

/** Each `update…` reads, changes and writes in one transaction, and returns what it wrote. */
export const { upsert: upsertMember, update: updateMembers } = writer(members, (member) =>
  raise("member:upsert", member),
);
export const { upsert: upsertThread, update: updateThreads } = writer(threads, (thread) =>
  raise("thread:upsert", thread),
);
export const { upsert: upsertMessage, update: updateMessages } = writer(messages, (message) => {
  readThreads.get(message.threadId)?.writtenSince.add(message.id);
  raise("message:upsert", message);
});
export const { upsert: upsertAttachment } = writer(attachments, (attachment) =>
  raise("attachment:upsert", attachment),
);

export const getMember = (id: string) => members.get(id);
export const getThread = (id: string) => threads.get(id);
export const getMessage = (id: string) => messages.get(id);
export const getAttachment = (id: string) => attachments.get(id);

export async function listMembers(options?: ReadOptions): Promise<FamilyMember[]> {
  const found = await members.list(options);
  return found.sort((a, b) => (a.displayName ?? "").localeCompare(b.displayName ?? ""));
}

export async function findMemberByDeviceId(deviceId: string): Promise<FamilyMember | null> {
  const [member] = await members.list({ where: { index: "byDevice", key: deviceId } });
  return member ?? null;
}

/** Returns pinned threads first, then the most recently updated. Archived ones are included. */
export async function listThreads(options?: ReadOptions): Promise<FamilyThread[]> {
  const rank = ({ pinned }: FamilyThread) => (pinned ? 0 : 1);
  const found = await threads.list(options);
  return found.sort((a, b) => rank(a) - rank(b) || compareStamps(b.updatedAt, a.updatedAt));
}

export async function findDirectThread(a: string, b: string): Promise<FamilyThread | null> {
  const [first, second] = [a, b].sort();
  const isTheirs = ({ kind, memberIds: ids }: FamilyThread) =>
    kind === THREAD_KIND_DIRECT && ids.length === 2 && ids[0] === first && ids[1] === second;
  return (await listThreads()).find(isTheirs) ?? null;
}

/** Returns a thread's messages, oldest first. */
export async function listMessages(
  threadId: string,
  { includeDeleted, limit, before, beforeId = "" }: MessageQuery = {},
): Promise<FamilyMessage[]> {
  function isEarlier({ id, sentAt }: FamilyMessage): boolean {
    if (before === undefined) return true;
    const order = compareStamps(sentAt, before);
    return order < 0 || (order === 0 && id < beforeId);
  }

  if (limit && before !== "" && !includeDeleted) {
    // An array sorts after every text, so `[]` leaves the range open at the top.
    const range = IDBKeyRange.bound([threadId], [threadId, before ?? []]);
    const page = await messages.listLast("byThreadAndSent", range, limit, isEarlier);
    // Messages without `sentAt` come first but are not in that index, so a short page may lack them.
    if (page.length === limit) return page;
  }
  const found = (await messages.list({ includeDeleted, where: inThread(threadId) }))
    .filter(isEarlier)
    .sort((a, b) => compareStamps(a.sentAt, b.sentAt));
  return limit ? found.slice(-limit) : found;
}

/**
 * Stamps the messages of others that the member has not read. It raises no notice when there are
 * none: the view calls this at every redraw and redraws at every notice.
 */
export async function markRead(
  threadId: string,
  memberId: string,
  atIso = nextStamp(),
): Promise<void> {
  function stamp(message: FamilyMessage | null): FamilyMessage | null {
    if (message?.threadId !== threadId || message.deletedAt) return null;
    if (message.senderId === memberId || message.readBy?.[memberId]) return null;
    return { ...message, readBy: { ...message.readBy, [memberId]: atIso }, updatedAt: atIso };
  }

  const known = readThreads.get(threadId);
  readThreads.set(threadId, { memberId, writtenSince: new Set() });
  try {
    const stamped =
      known?.memberId === memberId
        ? await messages.updateEach([...known.writtenSince], stamp)
        : await messages.updateLive(stamp, inThread(threadId));
    const count = stamped.length;
    if (count > 0) raise("message:read", { threadId, memberId, atIso, count });
  } catch (error) {
    readThreads.delete(threadId);
    throw error;
  }
}

export async function softDeleteThread(id: string): Promise<void> {
  const stamp = nextStamp();
  await threads.softDelete(id, stamp);
  await messages.softDeleteLive(stamp, inThread(id));
  raise("thread:delete", { id });
}

export async function softDeleteMessage(id: string): Promise<void> {
  await messages.softDelete(id);
  raise("message:delete", { id });
}

export async function softDeleteAll(): Promise<void> {
  const stamp = nextStamp();
  for (const store of [members, threads, messages, attachments]) await store.softDeleteLive(stamp);
  raise("chat:cleared", {});
}

/** Returns every record, tombstones included. */
export async function exportAll() {
  const all = { includeDeleted: true };
  return {
    members: await members.list(all),
    threads: await threads.list(all),
    messages: await messages.list(all),
    attachments: await attachments.list(all),
  };
}

export async function deleteFamilyDatabaseForTests(): Promise<void> {
  readThreads.clear();
  await database.deleteForTests();
}

function writer<T extends FamilyRecord>(store: RecordStore<T>, onWritten: (record: T) => void) {
  return {
    async upsert(record: T): Promise<void> {
      await store.put(record);
      onWritten(record);
    },
    async update(ids: readonly string[], change: Change<T>): Promise<T[]> {
      const written = await store.updateEach(ids, change);
      for (const record of written) onWritten(record);
      return written;
    },
  };
}

function inThread(threadId: string) {
  return { index: "byThread", key: threadId };
}
