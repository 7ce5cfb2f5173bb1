/**
 * Checks records from other devices against their types. Anybody can write anything into the
 * exchange files, and a malformed record in the store would break every drawing of the view.
 * Unknown fields and unknown part types pass, because a newer version may have written them.
 */

import { isRecord } from "@quibra/common";
import {
  CONTENT_ACCOUNT_LINK,
  CONTENT_IMAGE,
  CONTENT_SYSTEM,
  CONTENT_TEXT,
  CONTENT_TX_LINK,
  type FamilyMember,
  type FamilyMessage,
  type FamilyRecord,
  type FamilyThread,
} from "./records.ts";

type Check = (value: unknown) => boolean;

/** One check for each field of the type, so that a new field cannot be forgotten. */
type Fields<T> = { [Name in keyof T]-?: Check };

const text: Check = (value) => typeof value === "string";
const flag: Check = (value) => typeof value === "boolean";
const textOrNumber: Check = (value) => text(value) || typeof value === "number";

const RECORD: Fields<FamilyRecord> = {
  id: text,
  schemaVersion: optional(text),
  createdAt: optional(text),
  updatedAt: optional(text),
  lastModifiedBy: optional(text),
  deletedAt: nullable(text),
};

const PARTS = new Map<unknown, Check>([
  [CONTENT_TEXT, shape({ text })],
  [CONTENT_IMAGE, shape({ attachmentId: text, alt: nullable(text) })],
  [CONTENT_TX_LINK, shape({ txId: textOrNumber, snippet: nullable(text) })],
  [CONTENT_ACCOUNT_LINK, shape({ accountId: textOrNumber, snippet: nullable(text) })],
  [CONTENT_SYSTEM, shape({ event: text })],
]);

const part: Check = (value) =>
  isRecord(value) && text(value.type) && (PARTS.get(value.type)?.(value) ?? true);

const texts = optional(listOf(text));

/** Each parser returns the record unchanged, or throws an error that names the wrong field. */
export const parseMember = parser<FamilyMember>({
  ...RECORD,
  displayName: optional(text),
  color: optional(text),
  avatarBlobId: nullable(text),
  initials: optional(text),
  deviceIds: texts,
  presence: optional(shape({ online: optional(flag), lastSeenAt: nullable(text) })),
  pushTokens: optional(shape({ apns: texts, webpush: texts, fcm: texts })),
});

export const parseThread = parser<FamilyThread>({
  ...RECORD,
  kind: text,
  title: nullable(text),
  memberIds: listOf(text),
  createdBy: optional(text),
  archivedAt: nullable(text),
  mutedUntil: nullable(text),
  pinned: optional(flag),
  lastMessagePreview: optional(
    shape({ text: optional(text), senderId: nullable(text), sentAt: nullable(text) }),
  ),
});

export const parseMessage = parser<FamilyMessage>({
  ...RECORD,
  threadId: text,
  senderId: text,
  contents: listOf(part),
  replyTo: nullable(text),
  reactions: nullable(
    listOf(shape({ emoji: optional(text), memberId: optional(text), addedAt: optional(text) })),
  ),
  deliveredTo: nullable(mapOf(text)),
  readBy: nullable(mapOf(text)),
  edited: optional(shape({ at: nullable(text), history: texts })),
  sentAt: optional(text),
});

function parser<T>(fields: Fields<T>): (record: Record<string, unknown>) => T {
  const checks = Object.entries<Check>(fields);
  return (record) => {
    const wrong = checks.find(([name, check]) => !check(record[name]));
    if (wrong) throw new TypeError(`The field "${wrong[0]}" is malformed`);
    return record as T;
  };
}

function shape(fields: Record<string, Check>): Check {
  const checks = Object.entries(fields);
  return (value) => isRecord(value) && checks.every(([name, check]) => check(value[name]));
}

function optional(check: Check): Check {
  return (value) => value === undefined || check(value);
}

function nullable(check: Check): Check {
  return (value) => value === undefined || value === null || check(value);
}

function listOf(check: Check): Check {
  return (value) => Array.isArray(value) && value.every(check);
}

function mapOf(check: Check): Check {
  return (value) => isRecord(value) && Object.values(value).every(check);
}
