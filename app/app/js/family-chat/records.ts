/**
 * The records of family messaging, and the constants that go with them.
 *
 * This device fills in every field of the records that it makes. A field is optional here when a
 * record from another device may lack it. Such a record has been checked against these types, but
 * no further: a stamp need not be a valid date, and a colour need not be a valid colour.
 */

export const FAMILY_SCHEMA_VERSION = "1.0.0";

export const THREAD_KIND_DIRECT = "direct";
export const THREAD_KIND_GROUP = "group";
export const THREAD_KIND_HOUSEHOLD = "household";

export const CONTENT_TEXT = "text";
export const CONTENT_IMAGE = "image";
export const CONTENT_TX_LINK = "tx_link";
export const CONTENT_ACCOUNT_LINK = "account_link";
export const CONTENT_SYSTEM = "system";

export const DEFAULT_REACTION_EMOJI = ["👍", "❤️", "😂", "🎉", "🤔", "👀"] as const;

// biome-ignore format: six colours to a line
export const FAMILY_MEMBER_COLOR_PALETTE = [
  "#0064E1", "#FF6B35", "#34C759", "#AF52DE", "#FF2D55", "#5856D6",
  "#FF9500", "#00C7BE", "#A2845E", "#FFCC00", "#5AC8FA", "#FF3B30",
] as const;

/** How many earlier texts an edited message keeps. */
export const EDIT_HISTORY_LIMIT = 10;

/** Stamps are ISO-8601 times in UTC and are compared as text. */
export interface FamilyRecord {
  id: string;
  schemaVersion?: string;
  createdAt?: string;
  updatedAt?: string;
  /** The id of the device that made the last change. */
  lastModifiedBy?: string;
  deletedAt?: string;
}

export interface FamilyMember extends FamilyRecord {
  displayName?: string;
  color?: string;
  avatarBlobId?: string | null;
  initials?: string;
  /** Empty for an invited member. */
  deviceIds?: string[];
  presence?: { online?: boolean; lastSeenAt?: string | null };
  pushTokens?: { apns?: string[]; webpush?: string[]; fcm?: string[] };
}

export interface FamilyThread extends FamilyRecord {
  /** One of the `THREAD_KIND_` constants, unless a newer version wrote the thread. */
  kind: string;
  title?: string | null;
  /** Sorted. The household thread has an empty list, which stands for every member. */
  memberIds: string[];
  createdBy?: string;
  archivedAt?: string | null;
  /** Belongs to this device: a peer's copy does not overwrite it. */
  mutedUntil?: string | null;
  pinned?: boolean;
  lastMessagePreview?: { text?: string; senderId?: string | null; sentAt?: string | null };
}

/** A peer's message may also hold parts of other types. They are kept, and shown as nothing. */
export type FamilyContentPart =
  | { type: typeof CONTENT_TEXT; text: string }
  | { type: typeof CONTENT_IMAGE; attachmentId: string; alt?: string | null }
  | { type: typeof CONTENT_TX_LINK; txId: string | number; snippet?: string | null }
  | { type: typeof CONTENT_ACCOUNT_LINK; accountId: string | number; snippet?: string | null }
  | { type: typeof CONTENT_SYSTEM; event: string };

export interface FamilyReaction {
  emoji: string;
  memberId: string;
  addedAt?: string;
}

/** Maps a member's id to a stamp. */
export type Receipts = Record<string, string>;

export interface FamilyMessage extends FamilyRecord {
  threadId: string;
  senderId: string;
  contents: FamilyContentPart[];
  replyTo?: string | null;
  reactions?: FamilyReaction[] | null;
  deliveredTo?: Receipts | null;
  readBy?: Receipts | null;
  /** `history` holds the earlier texts, oldest first. */
  edited?: { at?: string | null; history?: string[] };
  sentAt?: string;
}

/** A photo. It never leaves the device on which it was attached. */
export interface FamilyAttachment extends FamilyRecord {
  kind: string;
  mime: string;
  width: number | null;
  height: number | null;
  size: number;
  /** Empty if the page could not compute the digest. */
  sha256: string;
  bytes: Blob;
  alt: string | null;
}

/** The kind and the payload of the notice that a write raises after its commit. */
export type FamilyChangeEvent =
  | [kind: "member:upsert", payload: FamilyMember]
  | [kind: "thread:upsert", payload: FamilyThread]
  | [kind: "message:upsert", payload: FamilyMessage]
  | [kind: "attachment:upsert", payload: FamilyAttachment]
  | [kind: "thread:delete" | "message:delete", payload: { id: string }]
  | [kind: "message:read", payload: ReadNotice]
  | [kind: "chat:cleared", payload: Record<string, never>];

interface ReadNotice {
  threadId: string;
  memberId: string;
  atIso: string;
  count: number;
}

export type FamilyPresenceEvent =
  | [kind: "typing:set" | "typing:clear", payload: { threadId: string; memberId: string }]
  | [kind: "typing:reap", payload: Record<string, never>]
  | [kind: "online:set", payload: { memberId: string }];

/** Returns the same colour for the same id on every device. */
export function colorForMemberId(memberId?: string | null): string {
  const id = memberId ?? "";
  let hash = 0;
  for (let index = 0; index < id.length; index++) hash = (hash * 31 + id.charCodeAt(index)) | 0;
  const palette = FAMILY_MEMBER_COLOR_PALETTE;
  return palette[Math.abs(hash) % palette.length] ?? palette[0];
}

/** Returns "AN" for "Anna", "AL" for "Ann Maria Lee", and "?" for an empty name. */
export function initialsFor(displayName?: string | null): string {
  const [first, ...others] = (displayName ?? "").trim().split(/\s+/);
  if (!first) return "?";
  const last = others.at(-1);
  return (last ? first.charAt(0) + last.charAt(0) : first.slice(0, 2)).toUpperCase();
}

/** Returns the text of the first text part, or "" if there is none. */
export function firstText(contents: readonly FamilyContentPart[]): string {
  return contents.find((part) => part.type === CONTENT_TEXT)?.text ?? "";
}
