/*
 * Drives family messaging through its facade against a database that is emptied before each test.
 * Records that must look as if another device wrote them go in through the history functions, past
 * the facade's checks, and tombstones are read back with `exportAll`, since the lists hide them.
 * Several tests start calls without awaiting each one, to prove that look-ups and edits take
 * turns.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import {
  deleteFamilyDatabaseForTests,
  exportAll,
  getMessage,
  softDeleteAll,
  upsertMessage,
  upsertThread,
} from "./history.ts";
import { familyChat } from "./index.ts";
import { at, peerMessage, peerThread, saying } from "./testing.ts";

// This also clears the in-memory notes on which threads were read, which would otherwise outlive
// the messages they describe.
beforeEach(deleteFamilyDatabaseForTests);

/**
 * Counting starts at the call, so a test does its preparing writes first. The unsubscribe function
 * is run when the test finishes.
 */
function countNotices() {
  const notice = vi.fn();
  onTestFinished(familyChat.subscribe(notice));
  return notice;
}

test("overlapping calls make one member, one household thread and one direct thread", async () => {
  const { ensureSelf, ensureHouseholdThread, newDirectThread } = familyChat;
  // Six calls overlap in all. The named `ensureSelf` comes first because the other two also make
  // the member, but without a name, and would call it "Me".
  const start = () => [ensureSelf("Ann Lee"), ensureHouseholdThread(), newDirectThread("0-ben")];
  await Promise.all([...start(), ...start()]);
  const { members, threads } = await exportAll();
  expect(members).toMatchObject([{ displayName: "Ann Lee", initials: "AL" }]);
  expect(threads).toHaveLength(2);
  const direct = threads.find(({ kind }) => kind === "direct");
  // The pair must be stored sorted, because `findDirectThread` sorts the two ids it is given and
  // compares them place by place.
  expect(direct?.memberIds).toEqual(["0-ben", members[0]?.id].sort());

  const { id, color } = await ensureSelf();
  // A rename spreads the stored member, so the id and colour stay and only the name and what
  // derives from it change.
  expect(await ensureSelf("Annie")).toMatchObject({ id, color, initials: "AN" });
});

test("sending moves the thread to the top, below the pinned ones, and sets its preview", async () => {
  for (const id of ["a", "b", "c"]) await upsertThread(peerThread({ id }));
  await familyChat.setThreadPinned("c", true);
  // Ninety characters are more than a preview holds, so the 80 expected below prove the cut.
  const { senderId, sentAt, readBy } = await familyChat.send("b", "x".repeat(90));
  // The sender counts as a reader from the moment of sending.
  expect(readBy).toEqual({ [senderId]: sentAt });
  expect(await familyChat.listThreads()).toMatchObject([
    { id: "c" },
    { id: "b", updatedAt: sentAt, lastMessagePreview: { text: "x".repeat(80), senderId, sentAt } },
    { id: "a" },
  ]);

  // The text part is empty, so the preview has to fall back to the photo's label.
  await familyChat.send("c", [...saying(""), { type: "image", attachmentId: "photo" }]);
  expect((await familyChat.listThreads())[0]?.lastMessagePreview?.text).toBe("📷 Photo");
});

test("what breaks a rule is refused with its reason", async () => {
  await upsertThread(peerThread());
  // This message has another sender, so `hello` is found and then refused for its ownership, while
  // `gone` is not found at all.
  await upsertMessage(peerMessage());
  const { id } = await familyChat.ensureSelf();
  // Each call is wrapped in a function so that it starts only in its turn, and its rejection is
  // awaited at once.
  const refusals: [() => Promise<unknown>, string][] = [
    [() => familyChat.newDirectThread(id), "newDirectThread: cannot DM self"],
    [() => familyChat.newGroupThread("", ["ben"]), "newGroupThread: need >=2 members"],
    [() => familyChat.send("gone", "Hi"), "send: thread not found"],
    [() => familyChat.send("home", 5 as never), "send: contents must be a string or part[]"],
    [() => familyChat.editMessage("gone", "Hi"), "editMessage: not found"],
    [() => familyChat.editMessage("hello", "Hi"), "editMessage: not own message"],
    [() => familyChat.deleteMessage("hello"), "deleteMessage: not own message"],
    [() => familyChat.addReaction("gone", "👍"), "addReaction: not found"],
    [() => familyChat.upsertAttachmentFromBlob({} as never), "upsertAttachment: blob required"],
  ];
  // The member already exists by now. Otherwise `newGroupThread`, which calls `ensureSelf` before
  // it checks the ids, would make one and raise a notice.
  const notice = countNotices();
  for (const [call, reason] of refusals) {
    await expect(call()).rejects.toThrow(`familyChat.${reason}`);
  }
  expect(notice).not.toHaveBeenCalled();
});

test("editing keeps the last ten texts, and a reaction toggles", async () => {
  await upsertThread(peerThread());
  const photo = { type: "image", attachmentId: "photo" } as const;
  const { id } = await familyChat.send("home", [photo]);
  // Twelve edits overlap and none may be lost. The last leaves "l" as the text, and of the eleven
  // replaced ones, a to k, the history keeps b to k.
  await Promise.all([..."abcdefghijkl"].map((text) => familyChat.editMessage(id, text)));
  // The second thumb takes back the first, so only the other emoji remains.
  await Promise.all(["👍", "🎉", "👍"].map((emoji) => familyChat.addReaction(id, emoji)));
  expect(await getMessage(id)).toMatchObject({
    contents: [...saying("l"), photo],
    edited: { history: [..."bcdefghijk"] },
    reactions: [{ emoji: "🎉" }],
  });
});

// A limited query reads the index by thread and time first, and that index lacks "a", which has no
// `sentAt`. With a limit of 5 it yields only b, c, e and f, so the whole thread is read and "a"
// joins them. With a limit of 3 the page c, e, f is full and is returned as it is.
test.each([
  [{}, "abcef"],
  [{ limit: 3 }, "cef"],
  [{ limit: 5 }, "abcef"],
  [{ limit: 2, before: at(4) }, "bc"],
  [{ limit: 3, before: at(4) }, "abc"],
  [{ limit: 1, before: at(1) }, "a"],
  [{ limit: 1, before: at(1), beforeId: "c" }, "b"],
  [{ limit: 3, before: at(1), beforeId: "c" }, "ab"],
  [{ limit: 3, before: "", beforeId: "b" }, "a"],
  [{ limit: 3, includeDeleted: true }, "def"],
])("listMessages with %o gives %s", async (query, ids) => {
  // "c" is written before "b" with the same stamp, to show that ties come out by id. "g" belongs
  // to a thread whose id merely begins with "home", so it must never appear.
  const stored = [
    { id: "a", sentAt: undefined },
    { id: "c", sentAt: at(1) },
    { id: "b", sentAt: at(1) },
    { id: "d", sentAt: at(3), deletedAt: at(9) },
    { id: "e", sentAt: at(4) },
    { id: "f", sentAt: at(5) },
    { id: "g", sentAt: at(2), threadId: "home2" },
  ];
  for (const fields of stored) await upsertMessage(peerMessage(fields));
  expect((await familyChat.listMessages("home", query)).map(({ id }) => id).join("")).toBe(ids);
});

test("marking a thread read stamps what is new from others, and is silent otherwise", async () => {
  const { id } = await familyChat.ensureSelf();
  await upsertMessage(peerMessage({ id: "a" }));
  await upsertMessage(peerMessage({ id: "own", senderId: id }));
  await upsertMessage(peerMessage({ id: "deleted", deletedAt: at(1) }));
  // This first call goes through the whole thread and stamps only "a". Later calls look just at
  // the messages written since.
  await familyChat.markThreadRead("home");
  await upsertMessage(peerMessage({ id: "b" }));
  const notice = countNotices();
  // Only this call finds something to stamp, namely "b". The repeat and the typing signal must
  // stay silent, which leaves one notice.
  await familyChat.markThreadRead("home");
  await familyChat.markThreadRead("home");
  await familyChat.typing.set("home");
  expect(notice).toHaveBeenCalledOnce();
  const read = (await exportAll()).messages.filter(({ readBy }) => readBy?.[id]);
  // Reading does not claim authorship of the change, so `lastModifiedBy` still names the peer's
  // device.
  expect(read).toMatchObject([{ id: "a", lastModifiedBy: "peer-device" }, { id: "b" }]);
});

test("deleting leaves tombstones, which no list shows", async () => {
  await upsertThread(peerThread());
  await familyChat.send("home", "Hi");
  await familyChat.deleteThread("home");
  // Changing a deleted thread writes nothing, so pinning cannot bring it back.
  await familyChat.setThreadPinned("home", true);
  expect(await familyChat.listThreads()).toEqual([]);
  expect(await familyChat.listMessages("home")).toEqual([]);
  await softDeleteAll();
  expect(await familyChat.getSelf()).toBeNull();
  const tombstones = [{ deletedAt: expect.any(String) }];
  expect(await exportAll()).toMatchObject({ members: tombstones, messages: tombstones });
});

test("a photo is stored with its digest and keeps one address", async () => {
  const photo = await familyChat.upsertAttachmentFromBlob({ blob: new Blob(["abc"]) });
  expect(photo).toMatchObject({ kind: "image", mime: "application/octet-stream", size: 3 });
  // The digest is the SHA-256 of "abc": 16 hex digits are spelled out and 48 remain, 64 in all.
  expect(photo.sha256).toMatch(/^ba7816bf8f01cfea.{48}$/);
  // Asking twice at once for the same photo must give one address, and an unknown id gives null.
  const urls = await Promise.all([photo.id, photo.id, "gone"].map(familyChat.getAttachmentBlobUrl));
  expect(urls).toEqual([expect.stringMatching(/^blob:/), urls[0], null]);
});

test("usage events hold neither text nor ids", async () => {
  const record = vi.fn();
  vi.stubGlobal("actionLog", { record });
  onTestFinished(() => void vi.unstubAllGlobals());
  // Writing the thread straight to the history avoids the `thread_created` event, so the message's
  // event is the only one.
  await upsertThread(peerThread({ id: "a" }));
  await familyChat.send("a", "x".repeat(60), { replyTo: "hello" });
  expect(record).toHaveBeenCalledExactlyOnceWith("family_chat.message_sent", {
    thread_id_hash: "e40c292c",
    kind: "text",
    length_bucket: "medium",
    has_reply: true,
  });
});
