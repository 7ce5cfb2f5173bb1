/** What the user does with messages and their photos. */

import { nextStamp } from "../synced-records.ts";
import {
  getAttachment,
  getMessage,
  getThread,
  markRead,
  softDeleteMessage,
  updateMessages,
  upsertAttachment,
  upsertMessage,
} from "./history.ts";
import { changeThread, ensureSelf, getSelf } from "./household.ts";
import { changedHere, newAttachment, newMessage, type Photo } from "./new-records.ts";
import { clearTyping } from "./presence.ts";
import {
  CONTENT_ACCOUNT_LINK,
  CONTENT_IMAGE,
  CONTENT_TEXT,
  CONTENT_TX_LINK,
  EDIT_HISTORY_LIMIT,
  type FamilyAttachment,
  type FamilyContentPart,
  type FamilyMessage,
  type FamilyReaction,
  firstText,
} from "./records.ts";
import { recordMessageSent, recordUsage } from "./usage.ts";

const PREVIEW_LENGTH = 80;

/** The preview of a message without text. The first type that the message holds decides. */
const PART_PREVIEWS = [
  [CONTENT_IMAGE, "📷 Photo"],
  [CONTENT_TX_LINK, "💳 Transaction"],
  [CONTENT_ACCOUNT_LINK, "🏦 Account"],
];

/** Blob addresses by attachment id. They are kept for the life of the page. */
const photoUrls = new Map<string, string>();

/** Resolves when the message is stored. Whether it left this device is told by `sendState`. */
export async function send(
  threadId: string,
  contents: string | FamilyContentPart[],
  { replyTo }: { replyTo?: string | null } = {},
): Promise<FamilyMessage> {
  const self = await ensureSelf();
  if (!(await getThread(threadId))) throw new Error("familyChat.send: thread not found");
  const parts = typeof contents === "string" ? [textPart(contents)] : contents;
  if (!Array.isArray(parts)) {
    throw new Error("familyChat.send: contents must be a string or part[]");
  }
  const message = newMessage(threadId, self.id, parts, replyTo ?? null);
  await upsertMessage(message);
  const { sentAt } = message;
  const lastMessagePreview = { text: previewOf(parts), senderId: self.id, sentAt };
  await changeThread(threadId, { lastMessagePreview }, sentAt);
  clearTyping(threadId, self.id);
  recordMessageSent(message);
  return message;
}

export function editMessage(messageId: string, newText: string): Promise<FamilyMessage> {
  return changeMessage("editMessage", messageId, (message, selfId, at) => {
    if (message.senderId !== selfId) throw new Error("familyChat.editMessage: not own message");
    const oldText = firstText(message.contents);
    const history = [...(message.edited?.history ?? []), ...(oldText ? [oldText] : [])];
    return {
      contents: withText(message.contents, newText),
      edited: { at, history: history.slice(-EDIT_HISTORY_LIMIT) },
    };
  });
}

/** Deletes the message on this device only. */
export async function deleteMessage(messageId: string): Promise<void> {
  const message = await getMessage(messageId);
  if (!message) return;
  const self = await ensureSelf();
  if (message.senderId !== self.id) throw new Error("familyChat.deleteMessage: not own message");
  await softDeleteMessage(messageId);
}

/** Adds the user's reaction with this emoji, or removes it if it is there. */
export async function addReaction(messageId: string, emoji: string): Promise<FamilyMessage> {
  let usage: object | undefined;
  const changed = await changeMessage("addReaction", messageId, (message, memberId, addedAt) => {
    const isOwn = (entry: FamilyReaction) => entry.emoji === emoji && entry.memberId === memberId;
    const reactions = message.reactions ?? [];
    if (reactions.some(isOwn)) return { reactions: reactions.filter((entry) => !isOwn(entry)) };
    usage = { emoji, target_was_self: message.senderId === memberId };
    return { reactions: [...reactions, { emoji, memberId, addedAt }] };
  });
  if (usage) recordUsage("reaction_added", usage);
  return changed;
}

export async function markThreadRead(threadId: string): Promise<void> {
  const self = await getSelf();
  if (self) await markRead(threadId, self.id);
}

export async function upsertAttachmentFromBlob(photo: Photo): Promise<FamilyAttachment> {
  if (!(photo?.blob instanceof Blob)) throw new Error("familyChat.upsertAttachment: blob required");
  const attachment = await newAttachment(photo);
  await upsertAttachment(attachment);
  return attachment;
}

/** Returns an address that an image can show, or null if the photo is not on this device. */
export async function getAttachmentBlobUrl(attachmentId: string): Promise<string | null> {
  if (attachmentId && !photoUrls.has(attachmentId)) {
    const bytes = (await getAttachment(attachmentId))?.bytes;
    // An overlapping call may have made the address meanwhile.
    if (bytes && !photoUrls.has(attachmentId)) {
      photoUrls.set(attachmentId, URL.createObjectURL(bytes));
    }
  }
  return photoUrls.get(attachmentId) ?? null;
}

/** Runs `change` inside the write's transaction, so that a peer's change cannot be overwritten. */
async function changeMessage(
  operation: string,
  messageId: string,
  change: (message: FamilyMessage, selfId: string, stamp: string) => Partial<FamilyMessage>,
): Promise<FamilyMessage> {
  const notFound = () => new Error(`familyChat.${operation}: not found`);
  if (!(await getMessage(messageId))) throw notFound();
  const self = await ensureSelf();
  const [changed] = await updateMessages([messageId], (message) => {
    if (!message || message.deletedAt) return null;
    const stamp = nextStamp();
    return { ...message, ...change(message, self.id, stamp), ...changedHere(stamp) };
  });
  if (!changed) throw notFound();
  return changed;
}

function withText(contents: FamilyContentPart[], text: string): FamilyContentPart[] {
  const first = contents.find((part) => part.type === CONTENT_TEXT);
  if (!first) return [textPart(text), ...contents];
  return contents.map((part) => (part === first ? { ...first, text } : part));
}

function textPart(text: string): FamilyContentPart {
  return { type: CONTENT_TEXT, text };
}

function previewOf(parts: FamilyContentPart[]): string {
  const [, label = ""] =
    PART_PREVIEWS.find(([type]) => parts.some((part) => part.type === type)) ?? [];
  return firstText(parts).slice(0, PREVIEW_LENGTH) || label;
}
