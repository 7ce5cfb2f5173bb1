/** Usage events for the page's action recorder. They hold labels and counts, never text or ids. */

import { attempt } from "../lib/attempt.ts";
import { CONTENT_TEXT, type FamilyMessage, firstText } from "./records.ts";

type UsageEvent = "thread_created" | "thread_archived" | "message_sent" | "reaction_added";

interface RecorderScope {
  actionLog?: { record(type: string, props: object): void };
}

/** Does nothing if the page has no recorder, or if the recorder fails. */
export function recordUsage(event: UsageEvent, props: object): void {
  attempt(() => (globalThis as RecorderScope).actionLog?.record(`family_chat.${event}`, props));
}

export function recordMessageSent({ threadId, contents, replyTo }: FamilyMessage): void {
  const { length } = firstText(contents);
  recordUsage("message_sent", {
    thread_id_hash: fnv1a(threadId),
    kind: contents[0]?.type ?? CONTENT_TEXT,
    length_bucket: length < 60 ? "short" : length < 240 ? "medium" : "long",
    has_reply: Boolean(replyTo),
  });
}

function fnv1a(text: string): string {
  let hash = 2166136261;
  for (let index = 0; index < text.length; index++) {
    hash = Math.imul(hash ^ text.charCodeAt(index), 16777619);
  }
  return (hash >>> 0).toString(16).padStart(8, "0");
}
