/** Reads and writes the chat's own database. It is in no backup and is not synchronized. */

import { compareStamps, nextStamp, type ReadOptions, recordDatabase } from "../synced-records.ts";
import type { ChatMessage, ChatThread } from "./chat-types.ts";

export const chatDatabase = recordDatabase("quib-chat", {
  threads: {},
  messages: { byThread: { keyPath: "threadId" } },
});

const threads = chatDatabase.store<ChatThread>("threads");
const messages = chatDatabase.store<ChatMessage>("messages");

const inThread = (threadId: string) => ({ index: "byThread", key: threadId });

export function upsertThread(thread: ChatThread): Promise<void> {
  return threads.put(thread);
}

export function getThread(id: string): Promise<ChatThread | null> {
  return threads.get(id);
}

/** Returns the most recently updated thread first. */
export async function listThreads(options?: ReadOptions): Promise<ChatThread[]> {
  return (await threads.list(options)).sort((a, b) => compareStamps(b.updatedAt, a.updatedAt));
}

/** Returns the renamed thread, or null if it does not exist or was deleted. */
export function renameThread(id: string, title: string): Promise<ChatThread | null> {
  return threads.update(id, (stored) =>
    stored && !stored.deletedAt ? { ...stored, title, updatedAt: nextStamp() } : null,
  );
}

export async function softDeleteThread(id: string): Promise<void> {
  const stamp = nextStamp();
  await threads.softDelete(id, stamp);
  await messages.softDeleteLive(stamp, inThread(id));
}

export function upsertMessage(message: ChatMessage): Promise<void> {
  return messages.put(message);
}

/** Writes the message unless it or its thread was deleted, and returns whether it was written. */
export async function saveUnlessDeleted(message: ChatMessage): Promise<boolean> {
  // A delete that starts after this check reaches the messages only after the write below.
  if (!(await getThread(message.threadId))) return false;
  const written = await messages.update(message.id, (old) => (old?.deletedAt ? null : message));
  return written !== null;
}

export function getMessage(id: string): Promise<ChatMessage | null> {
  return messages.get(id);
}

/** Returns the oldest message first. */
export async function listMessages(
  threadId: string,
  options?: ReadOptions,
): Promise<ChatMessage[]> {
  const found = await messages.list({ ...options, where: inThread(threadId) });
  return found.sort((a, b) => compareStamps(a.createdAt, b.createdAt));
}

export function softDeleteMessage(id: string): Promise<void> {
  return messages.softDelete(id);
}

export async function softDeleteAll(): Promise<void> {
  const stamp = nextStamp();
  await threads.softDeleteLive(stamp);
  await messages.softDeleteLive(stamp);
}

/** Returns every stored record, tombstones included. */
export async function exportAll(): Promise<{ threads: ChatThread[]; messages: ChatMessage[] }> {
  const all = { includeDeleted: true };
  return { threads: await threads.list(all), messages: await messages.list(all) };
}
