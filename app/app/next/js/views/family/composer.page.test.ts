/*
 * Drives the composer inside the whole family view, with real input in a browser. Each test opens
 * the home thread, types or attaches files, and then reads the page, the stored messages or the
 * calls of a spy. Sending and storing are asynchronous, so results are mostly polled for. Where
 * the order of events or a failure matters, a spy takes the place of a chat method and decides
 * when or how it ends.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import * as history from "#js/family-chat/history.ts";
import { familyChat } from "#js/family-chat/index.ts";
import { peerMessage } from "#js/family-chat/testing.ts";
import { all, click, fail, loggedErrors, one, texts } from "#js/ui/testing.ts";
import { NOT_SENT } from "./labels.ts";
import { bubbleTexts, deferred, field, openHome, openThread } from "./testing.ts";

const chips = () => texts(".family-attachment-chip > span");
const sendButton = () => one<HTMLButtonElement>(".family-composer__send");
const sentTo = async (threadId: string) =>
  (await familyChat.listMessages(threadId)).map(({ contents }) => contents);

/**
 * The files claim to be PNG but hold plain text, so they can be staged and sent but not shown as
 * pictures. `arrayContaining` allows for chips that were there before.
 */
async function attach(...names: string[]): Promise<void> {
  const files = names.map((name) => new File(["no picture"], name, { type: "image/png" }));
  await userEvent.upload(one(".family-composer input"), files);
  await expect.poll(chips).toEqual(expect.arrayContaining(names));
}

test("blanks are not sent, a held Enter sends once, and without a host the run says so", async () => {
  await openHome();
  await userEvent.type(field(), "  {Enter}");
  expect(sendButton().disabled).toBe(true);
  // The two blanks are still in the field, so the bubble "Hi" also proves that the text is
  // trimmed. `{Enter>4/}` repeats the key four times before letting go, and only one message may
  // come of it.
  await userEvent.keyboard("Hi{Enter>4/}");
  await expect.poll(() => texts(".family-run__receipts")).toEqual([NOT_SENT]);
  expect([bubbleTexts(), field().value, sendButton().disabled]).toEqual([["Hi"], "", true]);
});

test("text, caret and focus outlive a message that arrives, but not a change of thread", async () => {
  await openHome();
  // The caret now stands between "a" and "c". The "b" typed after the redraw gives "abc" only if
  // text, caret and focus have all survived.
  await userEvent.type(field(), "ac{ArrowLeft}");
  await history.upsertMessage(peerMessage());
  await expect.poll(bubbleTexts).toEqual(["Hello"]);
  await userEvent.keyboard("b");
  expect(field().value).toBe("abc");

  await userEvent.click(one(".family-bubble"), { button: "right" });
  await click("[title=Reply]");
  await attach("a.png");
  // The name, the quoted text and the cancel button run together in `textContent`.
  expect(one(".family-composer__reply-pin").textContent).toBe("BenHello×");
  await openThread("ben-dm");
  const pin = one(".family-composer__reply-pin");
  expect([field().value, pin.hidden, chips()]).toEqual(["", true, ["a.png"]]);
});

// In the first row the user stays, and the sent "Look" is cut from "Look more". In the second the
// user has moved on, and "Look too" stays whole although it starts with the same word.
test.each([
  ["home", "Look more", " more"],
  ["ben-dm", "Look too", "Look too"],
])("a send keeps to its draft while the user goes on in %s", async (threadId, typed, left) => {
  await openHome();
  const { promise: slowDisk, resolve } = deferred();
  // The real method is kept before the spy replaces it, so the photos are still stored once
  // `slowDisk` resolves.
  const store = familyChat.upsertAttachmentFromBlob;
  vi.spyOn(familyChat, "upsertAttachmentFromBlob").mockImplementation((photo) =>
    slowDisk.then(() => store(photo)),
  );
  await attach("a.png", "b.png");
  await userEvent.type(field(), "Look{Enter}");
  await openThread(threadId);
  await userEvent.fill(field(), typed);
  await attach("later.png");
  // Everything the user does after Enter happens before this line, while the send still waits for
  // its first photo.
  resolve();
  await expect.poll(chips).toEqual(["later.png"]);
  expect(await sentTo("home")).toMatchObject([
    [{ alt: "a.png" }, { alt: "b.png" }, { text: "Look" }],
  ]);
  expect([await sentTo("ben-dm"), field().value]).toEqual([[], left]);
});

test("a failed send and a photo that is left out are reported, and stay in the composer", async () => {
  await openHome();
  loggedErrors();
  await attach("a.png");
  vi.spyOn(familyChat, "upsertAttachmentFromBlob").mockImplementation(async () => fail());
  // Only the first send is rejected, but storing the photo fails both times. The second try
  // therefore sends "Hi" alone, and "a.png" stays staged.
  vi.spyOn(familyChat, "send").mockRejectedValueOnce(new DOMException("", "QuotaExceededError"));
  await userEvent.type(field(), "Hi{Enter}");
  await expect.poll(() => document.body.textContent).toContain("Couldn't send: The disk is full.");
  expect(field().value).toBe("Hi");

  await userEvent.click(sendButton());
  await expect.poll(bubbleTexts).toEqual(["Hi"]);
  expect(document.body.textContent).toContain("Couldn't attach a.png: Failed on purpose");
  expect([chips(), all(".family-attachment-chip__thumb")]).toEqual([["a.png"], []]);
});

test("the typing signal ends two seconds after the last input", async () => {
  await openHome();
  const clear = vi.spyOn(familyChat.typing, "clear");
  // Only the two timer functions are faked.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  for (const key of "ab") {
    await userEvent.type(field(), key);
    // The second key comes 1999 ms after the first and restarts the pause. After 3998 ms in all
    // there is still no `clear`, and one more millisecond brings exactly one.
    vi.advanceTimersByTime(1999);
  }
  expect(clear).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(clear.mock.calls).toEqual([["home"]]);
});
