/** The texts that the view derives from records. The clock is always an argument. */

import type { SendState } from "#js/family-chat/outbox.ts";
import {
  type FamilyMessage,
  type FamilyThread,
  firstText,
  THREAD_KIND_DIRECT,
  THREAD_KIND_HOUSEHOLD,
} from "#js/family-chat/records.ts";
import { DAY_MS, dayFormat, daysBetween, parseDate } from "#js/lib/days.ts";
import { plural } from "#js/lib/text.ts";
import { type Household, nameOf, othersIn, receiptOf } from "./household.ts";

/**
 * Holds finished texts rather than the message itself, so the reply pin and the bubble can show it
 * without looking anything up.
 */
export interface Quote {
  messageId: string;
  name: string;
  body: string;
}

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const QUOTE_LENGTH = 120;

const shortWeekday = dayFormat({ weekday: "short" });
const shortDate = dayFormat({ month: "short", day: "numeric" });
const longWeekday = dayFormat({ weekday: "long" });
const longDate = dayFormat({ month: "long", day: "numeric" });

/** Returns undefined for a stamp that is no usable time, which a peer's record may hold. */
export function timeOf(stamp: string | null | undefined): Date | undefined {
  const time = parseDate(stamp);
  return time && Math.abs(time.getFullYear()) < 10_000 ? time : undefined;
}

/** Returns "now", "5m", "3h", a weekday or a date. */
export function relativeTime(stamp: string | null | undefined, now: Date): string {
  const time = timeOf(stamp);
  if (!time) return "";
  const age = now.getTime() - time.getTime();
  // A stamp from a device whose clock runs ahead gives a negative age, and so also reads "now".
  if (age < MINUTE_MS) return "now";
  // Rounding is downwards: 5 minutes and 59 seconds are still "5m".
  if (age < HOUR_MS) return `${Math.floor(age / MINUTE_MS)}m`;
  if (age < DAY_MS) return `${Math.floor(age / HOUR_MS)}h`;
  // After seven days a weekday's name would be ambiguous, so the date takes over.
  return age < 7 * DAY_MS ? shortWeekday(time) : shortDate(time);
}

/**
 * Three days back gives a weekday, and seven or more give a date.
 */
export function dayLabel(time: Date, now: Date): string {
  const days = daysBetween(time, now);
  if (days === 0) return "Today";
  if (days === 1) return "Yesterday";
  return days < 7 ? longWeekday(time) : longDate(time);
}

/**
 * The kind is tested before the title, so a title on the household thread has no effect. A direct
 * thread uses its first other member, and any other kind lists the names it knows.
 */
export function threadDisplayTitle(household: Household, thread: FamilyThread): string {
  if (thread.kind === THREAD_KIND_HOUSEHOLD) return "Household";
  if (thread.title) return thread.title;
  const names = othersIn(household, thread).map((id) => nameOf(household, id));
  if (thread.kind === THREAD_KIND_DIRECT) return names[0] || "New conversation";
  return names.filter(Boolean).join(", ") || "Group";
}

export function previewText(household: Household, thread: FamilyThread): string {
  const { text, senderId } = thread.lastMessagePreview ?? {};
  if (!text) return "";
  // Splitting an empty name gives one empty word, so an unknown sender leaves the bare text.
  // Trimming first keeps a leading blank from producing an empty first word.
  const [firstName] = nameOf(household, senderId).trim().split(/\s+/);
  const sender = senderId === household.self.id ? "You" : firstName;
  return sender ? `${sender}: ${text}` : text;
}

/**
 * The household is counted from the known members, the user included, and a group from the ids in
 * its record. Only a direct thread speaks of presence, and there "online" wins over any stamp.
 */
export function computePresenceText(household: Household, thread: FamilyThread, now: Date): string {
  if (thread.kind === THREAD_KIND_HOUSEHOLD) return plural(household.membersById.size, "member");
  if (thread.kind !== THREAD_KIND_DIRECT) return `${thread.memberIds.length} members`;
  const [otherId = ""] = othersIn(household, thread);
  const { online, lastSeenAt } = household.membersById.get(otherId)?.presence ?? {};
  if (online) return "online";
  const lastSeen = timeOf(lastSeenAt);
  if (!lastSeen) return "";
  const age = now.getTime() - lastSeen.getTime();
  // `relativeTime` would say "now" here, which does not fit between "last seen" and "ago".
  if (age < MINUTE_MS) return "last seen just now";
  // An age of 3599 seconds gives "last seen 59m ago". From one day on `relativeTime` returns a
  // weekday or a date, which takes no " ago".
  return `last seen ${relativeTime(lastSeenAt, now)}${age < DAY_MS ? " ago" : ""}`;
}

export const NOT_SENT = "Not sent · the household's iCloud Drive folder is not available";

/** Returns the line under a run of the user's own messages, or "" if there is nothing to say. */
export function computeReceiptText(
  run: readonly (FamilyMessage & { sendState: SendState })[],
  otherIds: readonly string[],
  now: Date,
): string {
  // This comes first, so a message that was not sent is reported even in a thread without other
  // members.
  if (run.some(({ sendState }) => sendState === "unsent")) return NOT_SENT;
  // Only the last message's receipts are looked at, and they stand for the whole run.
  const last = run.at(-1);
  if (!last || otherIds.length === 0) return "";
  const readTimes = otherIds.map((id) => receiptOf(last.readBy, id));
  // One member without a stamp is enough to rule out "Read". ISO stamps sort as text in the order
  // of time, so the last one tells when the final member had read it. The sort works on the new
  // array from `map` and leaves the record alone.
  if (readTimes.every(Boolean)) return `Read · ${relativeTime(readTimes.sort().at(-1), now)}`;
  if (otherIds.every((id) => receiptOf(last.deliveredTo, id))) return "Delivered";
  // While any message is still being sent, the line stays empty.
  return run.every(({ sendState }) => sendState === "sent") ? "Sent" : "";
}

/**
 * The text is cut to 120 UTF-16 units. A message without text, such as a lone photo, is quoted as
 * "[attachment]".
 */
export function quoteOf(household: Household, message: FamilyMessage): Quote {
  return {
    messageId: message.id,
    name: nameOf(household, message.senderId) || "Someone",
    body: firstText(message.contents).slice(0, QUOTE_LENGTH) || "[attachment]",
  };
}
