/**
 * The notices of the notification centre. They stay until the user dismisses them, also over a
 * reload.
 */

import { isRecord } from "@quibra/common";
import { readJsonPref, writeJsonPref } from "#js/lib/prefs.ts";
import { textOf, textsOf } from "#js/lib/records.ts";
import type { TextTable } from "../kit/text-table.ts";
import { _showToast } from "../kit/toasts.ts";
import { events } from "./events.ts";

export interface NotificationRecord {
  id: number;
  severity: string;
  title: string;
  body: string;
  table?: TextTable;
}

export interface Notice {
  /** "info", "warn" or "error". Any other value shows as "info". Defaults to "warn". */
  severity?: string;
  /** Shown as text, never as markup, and so is the body. */
  title?: string;
  body?: string;
  /** Shown above the body. */
  table?: TextTable;
}

const KEY = "quib_notifs";

/** The notices, oldest first. The list is replaced, never changed in place. */
export let NOTIFICATIONS: readonly NotificationRecord[] = [];

/** The last id that was given out. Ids are never used again, also not after the list was cleared. */
let _notifIdSeq = 0;
/** The highest id in the list when the user last looked at it. */
let _notifLastSeen = 0;

/** Returns the notice's id, with which it can be dismissed. */
export function addNotification(notice: Notice): number {
  const { severity = "warn", title = "", body = "", table } = notice;
  const record = { id: ++_notifIdSeq, severity, title, body, ...(table && { table }) };
  change([...NOTIFICATIONS, record]);
  _showToast(record);
  return record.id;
}

export function dismissNotification(id: number): void {
  change(NOTIFICATIONS.filter((notice) => notice.id !== id));
}

export function clearAllNotifications(): void {
  change([]);
}

export function unseenCount(): number {
  return NOTIFICATIONS.filter(({ id }) => id > _notifLastSeen).length;
}

export function _markNotifsSeen(): void {
  const seen = Math.max(_notifLastSeen, ...NOTIFICATIONS.map(({ id }) => id));
  if (seen === _notifLastSeen) return;
  _notifLastSeen = seen;
  change(NOTIFICATIONS);
}

/** Reads the stored notices. Those of the wrong shape are dropped. */
export function _loadNotifs(): void {
  const stored = readJsonPref(KEY);
  const { items, seq, lastSeen } = isRecord(stored) ? stored : {};
  NOTIFICATIONS = Array.isArray(items) ? items.flatMap((item) => parseNotice(item) ?? []) : [];
  _notifIdSeq = Math.max(countOf(seq), ...NOTIFICATIONS.map(({ id }) => id));
  _notifLastSeen = countOf(lastSeen);
  events.emit("notices");
}

function change(notices: readonly NotificationRecord[]): void {
  NOTIFICATIONS = notices;
  writeJsonPref(KEY, { seq: _notifIdSeq, items: notices, lastSeen: _notifLastSeen });
  events.emit("notices");
}

function parseNotice(stored: unknown): NotificationRecord | undefined {
  if (!isRecord(stored) || countOf(stored.id) === 0) return undefined;
  const { id, severity, title, body, table } = stored;
  return {
    ...{ id: countOf(id), severity: textOf(severity), title: textOf(title), body: textOf(body) },
    ...(isRecord(table) && { table: parseTable(table) }),
  };
}

function parseTable({ head, rows }: Record<string, unknown>): TextTable {
  return { head: textsOf(head), rows: Array.isArray(rows) ? rows.map(textsOf) : [] };
}

function countOf(value: unknown): number {
  return typeof value === "number" && Number.isSafeInteger(value) && value > 0 ? value : 0;
}
