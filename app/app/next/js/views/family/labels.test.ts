/*
 * Checks the derived texts and the grouping into runs on plain records, without a page. A
 * household of three serves the tables: Anna is the user, and Ben and Cy are the others. The
 * current time is passed in wherever an age is expected, so the limits between two wordings can be
 * hit to the second. The last test feeds messages to `groupIntoRuns` and looks only at each run's
 * length and day flag.
 */
import { expect, test } from "vitest";
import type { FamilyMessage, FamilyThread } from "#js/family-chat/records.ts";
import { at, peerMember, peerMessage, peerThread } from "#js/family-chat/testing.ts";
import { householdOf } from "./household.ts";
import {
  computePresenceText,
  computeReceiptText,
  NOT_SENT,
  previewText,
  threadDisplayTitle,
} from "./labels.ts";
import { groupIntoRuns } from "./runs.ts";

const me = peerMember({ id: "me", displayName: "Anna" });
const ben = peerMember({ displayName: "Ben Lee", presence: { lastSeenAt: at(0) } });
/**
 * The id "gone", used below, belongs to none of these members and stands for someone unknown on
 * this device.
 */
const household = householdOf(me, [me, ben, peerMember({ id: "cy", displayName: "Cy" })]);
const direct = (...ids: string[]) => peerThread({ kind: "direct", memberIds: ["me", ...ids] });
const group = (...ids: string[]) => ({ ...direct(...ids), kind: "group" });

// The household thread ignores its title, while a group's own title wins over its names. Unknown
// members drop out of a group's list, and a fallback appears when no name is left.
test.each<[FamilyThread, string]>([
  [peerThread({ title: "Renamed" }), "Household"],
  [direct("ben"), "Ben Lee"],
  [direct("gone"), "New conversation"],
  [group("ben", "gone", "cy"), "Ben Lee, Cy"],
  [group("gone"), "Group"],
  [{ ...group("ben"), title: "Trip" }, "Trip"],
])("thread %# is titled as its kind and members say", (thread, title) => {
  expect(threadDisplayTitle(household, thread)).toBe(title);
});

test("a preview names its sender by the first word, if the sender is known", () => {
  const previews = ["me", "ben", "gone"].map((senderId) =>
    previewText(household, peerThread({ lastMessagePreview: { text: "Hi", senderId } })),
  );
  expect(previews).toEqual(["You: Hi", "Ben: Hi", "Hi"]);
});

// The ages lie at the edges of the wordings. From 86,400 seconds on the line has a weekday and no
// " ago", and from seven days on it has a date. The patterns ask only for letters or a digit, as
// the wording depends on the locale.
test.each([
  [59, /^last seen just now$/],
  [3599, /^last seen 59m ago$/],
  [86_399, /^last seen 23h ago$/],
  [86_400, /^last seen \p{L}+\.?$/u],
  [7 * 86_400, /^last seen .*\d(?!.* ago)/],
])("after %i seconds the presence line matches %s", (age, line) => {
  expect(computePresenceText(household, direct("ben"), new Date(at(age)))).toMatch(line);
});

// In the first row the later reading counts: 360 - 60 is 300 seconds, or "5m". "constructor" names
// something that every plain object inherits, and it must not pass for a receipt.
test.each<[Partial<FamilyMessage>, string[], string]>([
  [{ readBy: { ben: at(0), cy: at(60) } }, ["ben", "cy"], "Read · 5m"],
  [{ deliveredTo: { ben: at(0), cy: at(0) } }, ["ben", "cy"], "Delivered"],
  [{}, ["ben", "cy"], "Sent"],
  [{}, ["constructor"], "Sent"],
  [{}, [], ""],
])("the receipt of %j for %j is %j", (fields, others, text) => {
  const run = [{ ...peerMessage(fields), sendState: "sent" as const }];
  expect(computeReceiptText(run, others, new Date(at(360)))).toBe(text);
});

test("a run is not called sent before the host has accepted all of it", () => {
  const receipt = (...states: ("sending" | "sent" | "unsent")[]) => {
    const run = states.map((sendState) => ({ ...peerMessage(), sendState }));
    return computeReceiptText(run, ["cy"], new Date());
  };
  // One "sending" message silences the line wherever it stands in the run, and one "unsent"
  // message outweighs a "sent" one after it.
  const receipts = [
    receipt("sent", "sending"),
    receipt("sending", "sent"),
    receipt("unsent", "sent"),
  ];
  expect(receipts).toEqual(["", "", NOT_SENT]);
});

test("a run is measured to the previous message, and stays under the day on which it began", () => {
  // The gaps are 50, 50, 60 and 5 seconds. The third message joins the run although it is 100
  // seconds after the first and past midnight. The gap of 60 starts a new run, the first to begin
  // on the second day. The last message starts another only because its sender differs. The times
  // carry no zone, so midnight is the local one.
  const sent = ["23:59:00", "23:59:50", "00:00:40", "00:01:40", "00:01:45"];
  const messages = sent.map((time, index) =>
    peerMessage({
      senderId: index === 4 ? "cy" : "ben",
      sentAt: new Date(`2025-03-0${index < 2 ? 1 : 2}T${time}`).toISOString(),
    }),
  );
  const runs = groupIntoRuns(messages).map((run) => `${run.messages.length} ${run.startsDay}`);
  expect(runs).toEqual(["3 true", "1 true", "1 false"]);
});
