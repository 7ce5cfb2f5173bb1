/** Builds the records that this device makes, with every field filled in. */

import { randomUuid } from "../lib/uuid.ts";
import { getDeviceId } from "../store/device-id.ts";
import { nextStamp } from "../synced-records.ts";
import {
  colorForMemberId,
  FAMILY_SCHEMA_VERSION,
  type FamilyAttachment,
  type FamilyContentPart,
  type FamilyMember,
  type FamilyMessage,
  type FamilyThread,
  initialsFor,
} from "./records.ts";

/**
 * The blob is the only part a caller must give. Its MIME type and size are read from it, and a
 * missing `kind` becomes "image".
 */
export interface Photo {
  blob: Blob;
  kind?: string;
  alt?: string;
}

/** Returns the stamps that mark a record as changed by this device. */
export function changedHere(updatedAt = nextStamp()) {
  // A caller passes its own stamp when another field must carry the same one, as an edit does with
  // `edited.at`.
  return { updatedAt, lastModifiedBy: getDeviceId() };
}

/**
 * The id is made before the record because the colour is derived from it. `deviceIds` is kept by
 * reference, so the caller should not go on changing that array.
 */
export function newMember(displayName: string, deviceIds: string[]): FamilyMember {
  const id = randomUuid();
  return {
    id,
    schemaVersion: FAMILY_SCHEMA_VERSION,
    displayName,
    color: colorForMemberId(id),
    avatarBlobId: null,
    initials: initialsFor(displayName),
    deviceIds,
    presence: { online: false, lastSeenAt: null },
    pushTokens: { apns: [], webpush: [], fcm: [] },
    ...createdHere(),
  };
}

export function newThread(
  kind: string,
  title: string | null,
  memberIds: string[],
  createdBy: string,
): FamilyThread {
  // The member list is copied before sorting, since `sort` works in place and would reorder the
  // caller's array.
  return {
    id: randomUuid(),
    schemaVersion: FAMILY_SCHEMA_VERSION,
    kind,
    title,
    memberIds: [...memberIds].sort(),
    createdBy,
    archivedAt: null,
    mutedUntil: null,
    pinned: false,
    lastMessagePreview: { text: "", senderId: null, sentAt: null },
    ...createdHere(),
  };
}

export function newMessage(
  threadId: string,
  senderId: string,
  contents: FamilyContentPart[],
  replyTo: string | null,
): FamilyMessage {
  // One stamp serves as `sentAt`, `createdAt`, `updatedAt` and the sender's own read receipt, so a
  // new message already counts as read by its sender.
  const sentAt = nextStamp();
  return {
    id: randomUuid(),
    schemaVersion: FAMILY_SCHEMA_VERSION,
    threadId,
    senderId,
    contents,
    replyTo,
    reactions: [],
    deliveredTo: {},
    readBy: { [senderId]: sentAt },
    edited: { at: null, history: [] },
    sentAt,
    ...createdHere(sentAt),
  };
}

/**
 * A failed digest leaves `sha256` empty and does not stop the photo from being stored. The `catch`
 * also covers a missing `crypto.subtle`, because an error thrown inside an async function becomes
 * a rejection.
 */
export async function newAttachment({ blob, kind, alt }: Photo): Promise<FamilyAttachment> {
  return {
    id: randomUuid(),
    schemaVersion: FAMILY_SCHEMA_VERSION,
    kind: kind ?? "image",
    mime: blob.type || "application/octet-stream",
    width: null,
    height: null,
    size: blob.size,
    // A page that is served over plain HTTP has no `crypto.subtle`.
    sha256: await sha256Of(blob).catch(() => ""),
    bytes: blob,
    alt: alt ?? null,
    ...createdHere(),
  };
}

/**
 * The stamp is drawn once and handed on, so `createdAt` and `updatedAt` are equal in a new record.
 */
function createdHere(createdAt = nextStamp()) {
  return { createdAt, ...changedHere(createdAt) };
}

async function sha256Of(blob: Blob): Promise<string> {
  const digest = new Uint8Array(await crypto.subtle.digest("SHA-256", await blob.arrayBuffer()));
  // Padding keeps two digits for each byte: 10 becomes "0a", not "a", and the digest is 64
  // characters long.
  return Array.from(digest, (byte) => byte.toString(16).padStart(2, "0")).join("");
}
