/** Family messaging between two real applications, whose homes share a stand-in for the cloud drive. */

import { appendFileSync, existsSync, mkdirSync, readdirSync, readFileSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import {
  at,
  peerMember,
  peerMessage,
  peerThread,
  saying,
} from "../app/app/js/family-chat/testing.ts";
import { put } from "../app/testing.ts";
import { startAsUser, useBuild } from "./user.ts";

/**
 * Each person has a home of their own, with a separate copy of the exchange folder. Lines pass
 * between the two only when the test calls carry.
 */
const ANN = join(homedir(), "ann");
// A hidden folder in the home's own path must not hide the exchange files.
const BEN = join(homedir(), ".ben");
const NOT_SENT = "Not sent · the household's iCloud Drive folder is not available";

const folder = useBuild();
afterEach(() => void vi.unstubAllEnvs());

const exchangeIn = (home: string) =>
  join(home, "Library/Mobile Documents/com~apple~CloudDocs/quib/family-chat");
/**
 * Creates only the parent of the exchange folder. That is what makes the drive available; the
 * exchange folder itself is left to the application.
 */
const joinDrive = (home: string) => mkdirSync(dirname(exchangeIn(home)), { recursive: true });

/** Returns the whole lines of an exchange file, and what follows the last of them. */
function read(home: string, name: string) {
  // For "a\nb\nc" the lines are a and b, and the rest is c. A file that is missing, or that ends
  // with a line break, has an empty rest.
  const path = join(exchangeIn(home), name);
  const lines = (existsSync(path) ? readFileSync(path, "utf8") : "").split("\n");
  return { rest: lines.pop() ?? "", lines };
}

/** The cloud drive: appends the lines that `to` lacks. It can break off in a message's line. */
function carry(from: string, to: string, { breakOff = false } = {}): void {
  for (const name of readdirSync(exchangeIn(from))) {
    const { lines, rest } = read(to, name);
    const missing = read(from, name).lines.filter((line) => !lines.includes(line));
    // Leaves out the last 40 characters, line break included, so the last message arrives without
    // its end.
    const end = breakOff && name.startsWith("msg-") ? -40 : undefined;
    const text = missing.map((line) => `${line}\n`).join("");
    if (text) appendFileSync(join(exchangeIn(to), name), text.slice(rest.length, end));
  }
}

function countLines(home: string): number {
  return readdirSync(exchangeIn(home)).flatMap((name) => read(home, name).lines).length;
}

/**
 * The variables must be set before the start, because the application takes its home from them.
 * They stay set afterwards, so each start sets them anew.
 */
async function start(home: string) {
  mkdirSync(home, { recursive: true });
  vi.stubEnv("HOME", home);
  vi.stubEnv("APPDATA", home);
  const user = await startAsUser(folder);
  // Works on a copy of each bubble, because removing the quoted reply and the reactions from the
  // page itself would damage what the test looks at.
  const shownTexts = () =>
    user.window.evaluate(`[...document.querySelectorAll(".family-bubble__body")].map((body) => {
      const copy = body.cloneNode(true);
      for (const extra of copy.querySelectorAll(".family-bubble__reply, .family-bubble__reactions")) {
        extra.remove();
      }
      return copy.textContent;
    })`) as Promise<string[]>;
  const inPage = (code: string) => user.window.evaluate(code);

  // Takes the last bubble that contains the text. The text is put into the code as a JSON string,
  // so quotes in it do no harm.
  async function chooseInMenu(bubble: string, entry: string): Promise<void> {
    await inPage(`[...document.querySelectorAll(".family-bubble")]
      .findLast((bubble) => bubble.textContent.includes(${JSON.stringify(bubble)}))
      .dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true }))`);
    await user.clickOn(`.family-reaction-picker ${entry}`);
  }

  return {
    ...user,
    shownTexts,
    async giveName(name: string) {
      await user.open("family");
      await user.clickOn("#family-name-input");
      await user.type(name);
      // A double click must still leave one household thread, not two.
      await user.clickOn(".family-onboarding__cta", { clicks: 2 });
      await user.sees(".family-thread-row__title").toEqual(["Household"]);
    },
    async openThread() {
      await user.open("family");
      await user.sees(".family-thread-row__title").toEqual(["Household"]);
      await user.clickOn(".family-thread-row[data-thread-id]");
    },
    async write(text: string) {
      await user.clickOn(".family-composer__textarea");
      await user.type(text);
      await user.press("Enter");
      await expect.poll(shownTexts).toContain(text);
      // A send writes the thread after the message, and the composer is cleared after both.
      await expect
        .poll(() => inPage(`document.querySelector(".family-composer__textarea").value`))
        .toBe("");
    },
    thumbUp: (bubble: string) => chooseInMenu(bubble, ".family-reaction-picker__btn"),
    replyTo: (bubble: string) => chooseInMenu(bubble, "[title=Reply]"),
    listThreads: () => inPage("Quib.familyChat.listThreads()"),
    listMembers: () => inPage("Quib.familyChat.listMembers()"),
  };
}

/** Keeps the drive running while it waits for a value. */
function overDrive<T>(look: () => Promise<T>) {
  // Carries both ways before each look. While an exchange folder does not exist yet, carrying
  // throws, and the poll simply tries again.
  return expect.poll(() => {
    carry(ANN, BEN);
    carry(BEN, ANN);
    return look();
  });
}

test("two people write, reply, react and catch up, and then the files come to rest", async () => {
  for (const home of [ANN, BEN]) joinDrive(home);
  let ann = await start(ANN);
  await ann.giveName("Ann");
  await ann.openThread();
  await ann.write("Rent is due");

  // Ben's application takes the records in while it shows another view.
  let ben = await start(BEN);
  await overDrive(ben.listThreads).toHaveLength(1);
  // A name that looks like markup has to appear on Ann's side letter for letter.
  await ben.giveName("<b>Ben</b>");
  await ben.openThread();
  await overDrive(ben.shownTexts).toEqual(["Rent is due"]);
  await ben.replyTo("Rent is due");
  await ben.write("Paid it");
  await overDrive(() => ann.texts(".family-bubble__reply-body")).toEqual(["Rent is due"]);
  await overDrive(() => ann.texts(".family-run__head-name")).toEqual(["<b>Ben</b>"]);

  // Both react to one message before either has heard of the other's reaction.
  for (const user of [ann, ben]) await user.thumbUp("Paid it");
  for (const user of [ann, ben]) {
    await overDrive(() => user.texts(".family-reaction-pill__count")).toEqual(["2"]);
  }

  await ben.quit();
  const written = countLines(ANN);
  await ann.write("Thank you");
  await ann.write("Dinner at seven?");
  // Two sends write four lines, a message and a thread each. Waiting for them makes sure that the
  // drive finds all of them to carry.
  await expect.poll(() => countLines(ANN)).toBe(written + 4);
  // Ben is away and gets "Thank you" whole but "Dinner at seven?" cut off. He must see the first
  // three messages, and the fourth once the drive has completed its line.
  carry(ANN, BEN, { breakOff: true });
  ben = await start(BEN);
  await ben.openThread();
  const conversation = ["Rent is due", "Paid it", "Thank you", "Dinner at seven?"];
  await expect.poll(ben.shownTexts).toEqual(conversation.slice(0, 3));
  await overDrive(ben.shownTexts).toEqual(conversation);

  await ann.quit();
  await ben.quit();
  // Counted while neither application runs, so nothing can be added in between.
  const before = [ANN, BEN].map(countLines);
  ann = await start(ANN);
  ben = await start(BEN);
  // A file is forwarded in order, so whoever sees these has been through the replay before them.
  for (const [user, text] of [
    [ann, "Good night"],
    [ben, "Sleep well"],
  ] as const) {
    await user.openThread();
    await user.write(text);
    conversation.push(text);
  }
  for (const user of [ann, ben]) {
    await overDrive(user.shownTexts).toEqual(conversation);
    // Replaying the files after the restart must not count a reaction, a member or a thread twice.
    await user.sees(".family-reaction-pill__count").toEqual(["2"]);
    expect(await user.listMembers()).toHaveLength(2);
    expect(await user.listThreads()).toHaveLength(1);
  }
  // Each of the two sends wrote its message and its thread, and nothing else was sent.
  await overDrive(async () => [ANN, BEN].map(countLines)).toEqual(before.map((count) => count + 4));
}, 180_000);

test("without the folder a message is marked as not sent, and only the name follows later", async () => {
  let ann = await start(ANN);
  await ann.giveName("Ann");
  await ann.openThread();
  await ann.write("Anybody there?");
  await ann.sees(".family-run__receipts").toEqual([NOT_SENT]);
  // The application must not create the drive's folder by itself when there is none.
  expect(existsSync(join(ANN, "Library/Mobile Documents"))).toBe(false);
  await ann.quit();

  // The drive appears between two starts. The next start writes Ann's name, but the old message
  // keeps its mark, and no file for messages or threads is created.
  joinDrive(ANN);
  ann = await start(ANN);
  await expect
    .poll(() => read(ANN, "members.ndjson").lines)
    .toEqual([expect.stringMatching("Ann")]);
  await ann.openThread();
  await ann.sees(".family-run__receipts").toEqual([NOT_SENT]);
  expect(readdirSync(exchangeIn(ANN))).toEqual(["members.ndjson"]);
});

test("whatever stands in the files, the good lines are shown, also after a restart", async () => {
  // Values that are not dates, for fields that should hold one. Records with them must neither
  // stop the reading nor spoil the view.
  const odd = { updatedAt: "soon", sentAt: "never", createdAt: "" };
  // Each file mixes usable records with ones whose fields have the wrong type. Ids that look like
  // a path or like built-in properties of objects must do no harm, and of the four messages only
  // two are expected on screen.
  const files = {
    "members.ndjson": [
      peerMember({ color: "url(//example.com)", presence: { lastSeenAt: "never" } }),
      { ...peerMember({ id: "bad" }), displayName: {} },
    ],
    "threads.ndjson": [{ ...peerThread({ id: "bad" }), memberIds: 5 }, peerThread(odd)],
    "msg-peer.ndjson": [
      peerMessage({ id: "../first", contents: saying("<img src=x>") }),
      { ...peerMessage({ id: "bad" }), reactions: 5 },
      peerMessage({ id: "huge", contents: saying("x".repeat(3_000_000)), sentAt: at(1) }),
      peerMessage({ ...odd, senderId: "constructor", replyTo: "__proto__" }),
    ],
  };
  for (const [name, records] of Object.entries(files)) {
    const lines = records.map((record) => JSON.stringify(record));
    // Puts a broken line between each two records and ends with one that has no line break.
    // Records A and B thus give A, a fragment, B and an unfinished fragment.
    put(join(exchangeIn(ANN), name), `${lines.join('\n{"id":\n')}\n{"id":"ha`);
  }
  // The second start reads the same files with Ann's name already stored, so only the first asks
  // for it.
  for (const isFirstStart of [true, false]) {
    const ann = await start(ANN);
    if (isFirstStart) {
      await expect.poll(ann.listThreads).toHaveLength(1);
      await ann.giveName("Ann");
    }
    await ann.openThread();
    await expect.poll(ann.shownTexts).toEqual(["<img src=x>", "Hello"]);
    // Ann and the one good peer. The record whose name is an object is not counted.
    await ann.sees(".family-active__presence").toEqual(["2 members"]);
    await ann.quit();
  }
});
