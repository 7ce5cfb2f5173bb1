/*
 * Runs the chat's public functions and the arrival of peer records against a real store, with only
 * the host's push function replaced by a mock. Records enter through `dispatchPeer`, and the tests
 * then look at what was stored, what was pushed and what was logged. Between them they cover which
 * changes leave the device, how overlapping changes merge, how bad records are kept apart from
 * good ones, and how the send state follows the host's answers.
 */
import type { FamilyChatEnvelope } from "@quibra/common";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getDeviceId } from "../store/device-id.ts";
import { deleteFamilyDatabaseForTests, exportAll, getMessage } from "./history.ts";
import { familyChat } from "./index.ts";
import { dispatchPeer } from "./sync.ts";
import { at, peerMember, peerMessage, peerThread } from "./testing.ts";

const familyChatPush = vi.fn<(envelope: FamilyChatEnvelope) => Promise<boolean>>();
const pushedKinds = () => familyChatPush.mock.calls.map(([{ kind }]) => kind);

/**
 * The payloads are dispatched without waiting for one another, so a batch really overlaps.
 */
const arrive = (kind: FamilyChatEnvelope["kind"], ...payloads: unknown[]) =>
  Promise.all(payloads.map((payload) => dispatchPeer({ kind, payload })));

// Each test starts with an empty database and a host that accepts everything. A test that needs
// another host changes the stub itself.
beforeEach(async () => {
  await deleteFamilyDatabaseForTests();
  familyChatPush.mockReset().mockResolvedValue(true);
  vi.stubGlobal("quib", { familyChatPush });
});
afterEach(() => void vi.unstubAllGlobals());

test("only this device's members, threads and messages go out, and they do not come back", async () => {
  await arrive("thread", peerThread());
  await arrive("message", peerMessage(), peerMessage({ id: "own", lastModifiedBy: getDeviceId() }));
  expect(await getMessage("own")).toBeNull();
  const { id } = await familyChat.send("home", "Hi");
  await familyChat.markThreadRead("home");
  await familyChat.upsertAttachmentFromBlob({ blob: new Blob(["photo"]) });
  await familyChat.deleteMessage(id);
  await familyChat.deleteThread("home");
  // The member comes from `ensureSelf` inside `send`, and the thread from its new preview.
  // Reading, attaching and deleting add no push, nor do the records that arrived.
  expect(pushedKinds()).toEqual(["member", "message", "thread"]);
});

test("overlapping changes of one message all survive, and a replay writes nothing", async () => {
  await familyChat.ensureSelf();
  await arrive("message", peerMessage());
  // Each copy carries one reaction from a different member, so a single lost update would show in
  // the count: 600 copies and the user's own reaction make 601.
  const copies = Array.from({ length: 600 }, (_, index) =>
    peerMessage({ reactions: [{ emoji: "🎉", memberId: `m${index}` }], updatedAt: at(index) }),
  );
  await Promise.all([familyChat.addReaction("hello", "👍"), arrive("message", ...copies)]);
  expect((await getMessage("hello"))?.reactions).toHaveLength(601);

  const notice = vi.fn();
  const unsubscribe = familyChat.subscribe(notice);
  // Every stamp and reaction in the copies is already stored, so each merge equals the stored
  // message and must raise no notice.
  await arrive("message", ...copies);
  unsubscribe();
  expect(notice).not.toHaveBeenCalled();
});

test("a record with a wrong type in any field is dropped, and its neighbours arrive", async () => {
  const logged = vi.spyOn(console, "error").mockImplementation(() => {});
  const unknown = { extra: 1, contents: [{ type: "poll", text: 5 }] };
  const cases = [
    ["member", peerMember(), [{ presence: { lastSeenAt: 5 } }, { deviceIds: [null] }]],
    ["thread", peerThread(), [{ memberIds: undefined }, { lastMessagePreview: { text: {} } }]],
    [
      "message",
      peerMessage(),
      [
        { contents: [null] },
        { contents: [{ type: "text", text: {} }] },
        { reactions: [{ emoji: 5 }] },
        { readBy: { ben: 5 } },
        { readBy: ["ben"] },
        { edited: { history: "abc" } },
      ],
    ],
  ] as const;
  for (const [kind, good, nested] of cases) {
    const faults = [...nested, ...Object.keys(good).map((name) => ({ [name]: 5 }))];
    // The fault is spread last, so that the case with a wrong `id` replaces the "bad" id too.
    const broken = faults.map((fault, index) => ({ ...good, id: `bad${index}`, ...fault }));
    logged.mockClear();
    await arrive(
      kind,
      good,
      ...broken,
      { ...good, id: undefined },
      { ...good, ...unknown, id: "z" },
    );
    // The record without an id is dropped as well, but it adds no log entry, so only the broken
    // ones are counted.
    expect(logged).toHaveBeenCalledTimes(broken.length);
    expect(logged.mock.lastCall?.slice(0, 2)).toEqual(["[family-sync] inbound apply failed", kind]);
    // The record "z" is kept with its unknown field and unknown part type intact.
    expect((await exportAll())[`${kind}s`]).toEqual([good, { ...good, ...unknown, id: "z" }]);
  }
  logged.mockRestore();
});

test("a record that cannot be stored does not cost the rest of its batch", async () => {
  // The function passes the field checks as an unknown field, but it cannot be cloned into the
  // database, so the failure comes only at the write.
  const unclonable = { ...peerMessage({ id: "c" }), extra: () => {} };
  await arrive("message", ...[..."ab"].map((id) => peerMessage({ id })), unclonable, peerMessage());
  expect((await exportAll()).messages.map(({ id }) => id)).toEqual(["a", "b", "hello"]);
});

test.each([
  ["refuses", () => familyChatPush.mockResolvedValue(false)],
  ["has no transport", () => familyChatPush.mockRejectedValue(new Error("No handler"))],
  ["is missing", () => vi.stubGlobal("quib", undefined)],
])("a message is unsent when the host %s, until a later push succeeds", async (_, breakHost) => {
  await arrive("thread", peerThread());
  breakHost();
  const message = await familyChat.send("home", "Hi");
  // `send` resolves once the message is stored, which may be before the host's answer, hence the
  // polling.
  await expect.poll(() => familyChat.sendState(message.id)).toBe("unsent");
  // The failure is remembered outside the record, so the stored message is still the one that
  // `send` returned.
  expect(await getMessage(message.id)).toEqual(message);

  // The promise stays open until the test calls `answer`, which makes the "sending" state
  // observable.
  let answer = (_: boolean) => {};
  const answered = new Promise<boolean>((resolve) => {
    answer = resolve;
  });
  vi.stubGlobal("quib", { familyChatPush: () => answered });
  await familyChat.editMessage(message.id, "Hi again");
  expect(familyChat.sendState(message.id)).toBe("sending");
  answer(true);
  // `subscribeSendState` serves as the promise's executor, so `resolve` becomes the listener and
  // the wait ends at the next answer. Subscribing after `answer(true)` is in time, because `push`
  // resumes only in a later microtask.
  await new Promise<void>(familyChat.subscribeSendState);
  expect(familyChat.sendState(message.id)).toBe("sent");
});
