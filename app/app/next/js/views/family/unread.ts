/** Decides which threads show the unread dot. */

import { familyChat } from "#js/family-chat/index.ts";
import type { FamilyThread } from "#js/family-chat/records.ts";
import { readPref, writePref } from "#js/lib/prefs.ts";
import { receiptOf } from "./household.ts";
import { timeOf } from "./labels.ts";

const READ_MARK = "quib.familyChat.lastRead.";

/** Notes that the user has the thread open now. */
export function renewReadMark(threadId: string): void {
  writePref(READ_MARK + threadId, new Date().toISOString());
}

export function isMuted({ mutedUntil }: FamilyThread, now: Date): boolean {
  const end = timeOf(mutedUntil);
  return end !== undefined && end > now;
}

/** Whether another member wrote last, and the thread has changed since the user had it open. */
export function isPastReadMark(thread: FamilyThread, selfId: string): boolean {
  const senderId = thread.lastMessagePreview?.senderId;
  if (!senderId || senderId === selfId) return false;
  return (thread.updatedAt ?? "") > (readPref(READ_MARK + thread.id) ?? "");
}

/**
 * Whether the latest message is another member's and the user has not read it. The read mark misses
 * a message that was written before the user last looked, but arrived afterwards.
 */
export async function endsUnread(threadId: string, selfId: string): Promise<boolean> {
  const [latest] = await familyChat.listMessages(threadId, { limit: 1 });
  return latest !== undefined && latest.senderId !== selfId && !receiptOf(latest.readBy, selfId);
}
