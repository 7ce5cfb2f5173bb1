/** Groups a thread's messages into runs of one sender, and a message's reactions by emoji. */

import type { FamilyMessage } from "#js/family-chat/records.ts";
import { daysBetween } from "#js/lib/days.ts";
import { type Household, nameOf } from "./household.ts";
import { timeOf } from "./labels.ts";

export interface Run {
  /** The id of the first message. */
  id: string;
  senderId: string;
  /** The send time of the first message. */
  time: Date;
  /** Whether the run begins on another local day than the run before it. */
  startsDay: boolean;
  messages: FamilyMessage[];
}

export interface ReactionGroup {
  emoji: string;
  names: string[];
  isMine: boolean;
}

/** This is measured to the previous message, so a run can last much longer. */
const RUN_GAP_MS = 60_000;

export function groupIntoRuns(messages: readonly FamilyMessage[]): Run[] {
  const runs: Run[] = [];
  let previousMs = 0;
  for (const message of messages) {
    const { id, senderId } = message;
    const time = timeOf(message.sentAt ?? message.createdAt) ?? new Date(0);
    const run = runs.at(-1);
    if (run?.senderId === senderId && Math.abs(time.getTime() - previousMs) < RUN_GAP_MS) {
      run.messages.push(message);
    } else {
      const startsDay = !run || daysBetween(run.time, time) !== 0;
      runs.push({ id, senderId, time, startsDay, messages: [message] });
    }
    previousMs = time.getTime();
  }
  return runs;
}

/** Returns the groups in the order in which each emoji first occurs. */
export function groupReactions(household: Household, message: FamilyMessage): ReactionGroup[] {
  const groups = new Map<string, ReactionGroup>();
  for (const { emoji, memberId } of message.reactions ?? []) {
    if (!emoji) continue;
    const group = groups.get(emoji) ?? { emoji, names: [], isMine: false };
    group.names.push(nameOf(household, memberId) || "Someone");
    group.isMine ||= memberId === household.self.id;
    groups.set(emoji, group);
  }
  return [...groups.values()];
}
