/*
 * Drives the mounted Family view as a user would, with clicks, typing and links, and polls the DOM
 * until the expected texts appear. Records from other members are written through `history`, and
 * the view has to notice them by itself. Spies on `familyChat` make writes fail or hold a read
 * back, and stubs of `prompt` and `confirm` answer the dialogs. Polling matters because the view
 * draws only after its asynchronous reads; a plain `expect` is used where the state should already
 * be settled.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import * as history from "#js/family-chat/history.ts";
import { familyChat } from "#js/family-chat/index.ts";
import { at, peerMember, peerMessage, peerThread } from "#js/family-chat/testing.ts";
import { all, click, fail, frames, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import {
  bubbleTexts,
  deferred,
  mountFamily,
  openHome,
  openThread,
  seedHousehold,
  threadRow,
} from "./family/testing.ts";

const titles = () => texts(".family-thread-row__title");
const unreadIds = () => all(".is-unread").map(({ dataset }) => dataset.threadId);
const notice = () => texts(".family-empty__title");

/**
 * Works only while a thread is open, because the menu button belongs to the open conversation.
 */
async function chooseForThread(entry: string): Promise<void> {
  await click(".family-active__menu");
  await click(".family-reaction-picker__btn", entry);
}

test("the onboarding keeps the typed name while records arrive, and makes one household", async () => {
  await history.deleteFamilyDatabaseForTests();
  await mountFamily();
  expect(await seriousAxeFindings()).toEqual([]);
  // Nothing is clicked first, so this also needs the name field to have the focus. Enter after two
  // spaces must not submit, and the spaces stay in the field.
  await userEvent.keyboard("  {Enter}An");
  // The spy is set after mounting, so its first settled result belongs to the reload that Ben's
  // record causes. Had that reload replaced the form, the "na" typed next would be lost.
  const reads = vi.spyOn(familyChat, "listThreads");
  await history.upsertMember(peerMember());
  await expect.poll(() => reads.mock.settledResults[0]?.type).toBe("fulfilled");
  await userEvent.keyboard("na");
  // Both presses happen without a pause, so the second comes before the writes of the first are
  // done.
  for (let press = 0; press < 2; press++) one(".family-onboarding__cta").click();
  await expect.poll(titles).toEqual(["Household"]);
  expect(texts(".family-threads__group-label, .family-empty__title")).toEqual([
    "Today",
    "Pick a conversation",
  ]);
  // The field held "  Anna" by then, so the stored name has been trimmed.
  const members = await familyChat.listMembers();
  expect(members.map(({ displayName }) => displayName)).toEqual(["Anna", "Ben"]);
});

test("a user who is alone invites a member, and New conversation finds their thread again", async () => {
  await history.deleteFamilyDatabaseForTests();
  await familyChat.ensureSelf("Anna");
  await mountFamily();
  // The first answer is blank and must invite nobody. The second has markup in it, which the title
  // must show as plain text.
  vi.spyOn(window, "prompt").mockReturnValueOnce("  ").mockReturnValueOnce("<b>Cy</b>");
  await click(".family-empty__cta");
  await click(".family-empty__cta");
  await expect.poll(notice).toEqual(["Say hello 👋"]);
  expect(texts(".family-active__title")).toEqual(["<b>Cy</b>"]);

  await chooseForThread("Archive");
  await expect.poll(notice).toEqual(["Pick a conversation"]);
  await click(".family-new-btn");
  await expect.poll(notice).toEqual(["Say hello 👋"]);
  // One title means that the archived thread was reused, not joined by a second one for the same
  // member.
  expect(titles()).toEqual(["<b>Cy</b>"]);
});

test("a thread can be pinned, and is deleted only after a confirmation", async () => {
  await openHome();
  await chooseForThread("Pin");
  await expect.poll(() => texts(".family-threads__group-label")).toEqual(["Pinned", "Older"]);
  // The first "Delete" is refused and must leave both threads; the second is accepted.
  vi.spyOn(window, "confirm").mockReturnValueOnce(false).mockReturnValueOnce(true);
  await chooseForThread("Delete");
  expect(await familyChat.listThreads()).toHaveLength(2);
  await chooseForThread("Delete");
  await expect.poll(titles).toEqual(["Ben"]);
  expect(all(".has-active")).toEqual([]);
});

test("a write that fails is shown, and the screen stays as it was", async () => {
  await seedHousehold();
  await familyChat.send("home", "Hi");
  await mountFamily();
  await openThread("home");
  // Both dialogs are answered so that each action gets as far as its failing write.
  vi.spyOn(window, "prompt").mockReturnValue("Cy");
  vi.spyOn(window, "confirm").mockReturnValue(true);
  async function chooseForMessage(selector: string): Promise<void> {
    await userEvent.click(one(".family-bubble"), { button: "right" });
    await click(selector);
  }
  // The rounds share one mounted view: a failed action has to leave the thread open, or the next
  // round would not find its controls. Each toast names its own action, so one left from an
  // earlier round cannot satisfy the check.
  for (const [write, action, choose] of [
    ["inviteMember", "invite the member", () => click(".family-invite-btn")],
    ["deleteThread", "delete the conversation", () => chooseForThread("Delete")],
    ["addReaction", "save the reaction", () => chooseForMessage("[role=menuitem]:first-child")],
    ["deleteMessage", "delete the message", () => chooseForMessage("[title=Delete]")],
  ] as const) {
    vi.spyOn(familyChat, write).mockImplementation(async () => fail());
    await choose();
    const toast = `Couldn't ${action}: Failed on purpose`;
    await expect.poll(() => document.body.textContent).toContain(toast);
    expect(bubbleTexts()).toEqual(["Hi"]);
  }
});

test("a row is unread until it is opened, also for a message that arrives late, unless muted", async () => {
  await seedHousehold();
  const lastMessagePreview = { text: "Hello", senderId: "ben" };
  // Both threads get the same preview, so only the mute time tells them apart.
  for (const [id, mutedUntil] of [
    ["home", at(0)],
    ["muted", "2999-01-01T00:00:00.000Z"],
  ] as const) {
    await history.upsertThread(peerThread({ id, mutedUntil, lastMessagePreview }));
  }
  await mountFamily();
  expect(unreadIds()).toEqual(["home"]);
  await openThread("home");
  // Archiving changes the thread after it was read, and that alone must not mark it unread again.
  await chooseForThread("Archive");
  await expect.poll(notice).toEqual(["Pick a conversation"]);
  expect(unreadIds()).toEqual([]);

  await history.upsertMessage(peerMessage());
  await expect.poll(unreadIds).toEqual(["home"]);
  await openThread("home");
  await openThread("ben-dm");
  expect(unreadIds()).toEqual([]);
});

test("messages that were read for a thread that is no longer open are dropped", async () => {
  await seedHousehold([{}]);
  const { host } = await mountFamily();
  const { promise: slowRead, resolve } = deferred();
  // Only the read for "home" waits; the one for "ben-dm" goes straight through.
  const reads = vi.spyOn(familyChat, "listMessages").mockImplementation(async (id, query) => {
    if (id === "home") await slowRead;
    return history.listMessages(id, query);
  });
  const drawn: unknown[] = [];
  // Records the bubbles at every change of the DOM, so messages of "home" that were drawn only
  // briefly would be caught too.
  new MutationObserver(() => drawn.push(...bubbleTexts())).observe(host, {
    childList: true,
    subtree: true,
  });
  threadRow("home").click();
  // The read for "home" must have begun before the other row is clicked, or there would be no
  // outdated result to drop.
  await expect.poll(() => reads.mock.calls).toContainEqual(["home", { limit: 50 }]);
  threadRow("ben-dm").click();
  resolve();
  await expect.poll(() => texts(".family-active__title")).toEqual(["Ben"]);
  await frames();
  expect(drawn).toEqual([]);
});

// "ben%2Ddm" decodes to "ben-dm", "unknown" matches no thread, and "100%" is a malformed escape
// that cannot be decoded.
test.each([
  ["#family/ben%2Ddm", ["Ben"]],
  ["#family/unknown", []],
  ["#family/100%", []],
])("the link %s opens %j", async (hash, opened) => {
  await seedHousehold();
  // Set before mounting, because the view reads the link only during its first load.
  location.hash = hash;
  onTestFinished(() => location.replace("#"));
  await mountFamily();
  expect(texts(".family-active__title")).toEqual(opened);
});
