/*
 * Drives the mounted chat view by mouse and keyboard, while a test relay plays the other side of
 * the conversation. Answers are set up on the relay before the question is sent, and one that was
 * merely begun can be written to and ended later, which lets a test act in the middle of a turn.
 * Storage and drawing finish at their own pace, so most expectations poll the text on the screen.
 * Where a failed write is needed, the put of IndexedDB is replaced for a while.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { chat } from "#js/chat/chat-facade.ts";
import { runTool } from "#js/chat/chat-tools.ts";
import { callsTool, event, says, textPiece, textStart } from "#js/chat/sample-events.ts";
import { useRelay } from "#js/chat/testing.ts";
import { MARKUP } from "#js/odd-rows.ts";
import {
  all,
  click,
  fail,
  frames,
  loggedErrors,
  one,
  seriousAxeFindings,
  texts,
} from "#js/ui/testing.ts";
import * as view from "./chat.ts";
import { mountOnStage } from "./testing.ts";

const ROW = ".chat-threads [role=option]";
const OPEN_ROW = ".chat-threads [aria-selected=true]";

/**
 * Looked up at each use, since every test mounts a view of its own.
 */
const field = () => one<HTMLTextAreaElement>(".chat-composer textarea");
const sees = (selector: string) => expect.poll(() => texts(selector));
/**
 * The view disables the button for the length of a turn. Before a question is sent this holds too,
 * so call it after ask.
 */
const turnEnds = () => sees(".chat-send:enabled").toHaveLength(1);

/** Opens the view over empty conversations with these titles, of which the last is the newest. */
async function open(...titles: string[]) {
  // The relay has to be in place before mounting, because the view asks for it once, while it
  // builds the pane.
  const relay = await useRelay();
  for (const title of titles) await chat.newThread({ title });
  const mounted = mountOnStage(view);
  // The starters appear with the first refresh, so the view is ready for input from here on.
  await sees(".chat-starter").toHaveLength(4);
  return { relay, ...mounted };
}

async function ask(question: string): Promise<void> {
  await userEvent.fill(field(), question);
  await userEvent.keyboard("{Control>}{Enter}{/Control}");
}

test("a starter fills the field, and the answer streams into one run until it ends", async () => {
  const { relay } = await open();
  expect(await seriousAxeFindings()).toEqual([]);
  await userEvent.click(one(".chat-starter:nth-child(3)"));
  const question = "Compare my category spend this month vs last month.";
  expect(field().value).toBe(question);

  const answer = relay.beginAnswer(says("One."));
  await click(".chat-send");
  await sees(".chat-message").toEqual([question, "One."]);
  // Holds the element itself, so the next check fails if the streamed text goes into a new
  // paragraph.
  const run = one(".chat-message--assistant .chat-text");
  // During the turn only text is appended, so the tool call shows up later, when the refresh after
  // the turn draws the whole message.
  answer.write(callsTool("t1", MARKUP) + says(MARKUP));
  await expect.poll(() => run.textContent).toBe(`One.${MARKUP}`);

  // A submit during a turn returns early and leaves the draft alone.
  await ask("Too early");
  expect(field().value).toBe("Too early");
  answer.end();
  await sees(".chat-message--assistant > *").toEqual(["One.", `wrench ${MARKUP}`, MARKUP]);
  expect(texts(OPEN_ROW)).toEqual([question]);
  expect(all(".injected")).toEqual([]);
  expect(await seriousAxeFindings()).toEqual([]);
});

test("Enter alone, or during the composition of a character, sends nothing", async () => {
  await open();
  await userEvent.type(field(), "a{Enter}b");
  // Control is held here, so that the composition is the one reason not to send.
  const composing = { key: "Enter", ctrlKey: true, isComposing: true };
  field().dispatchEvent(new KeyboardEvent("keydown", composing));
  // Sending empties the field at once, so the text still being there proves that nothing was sent.
  expect(field().value).toBe("a\nb");
});

test("an answer is whole after a look at another thread, and its thread opens at the end", async () => {
  const { relay } = await open("Other", "Asked");
  const answer = relay.beginAnswer(textStart(), textPiece("One, "));
  await ask("Count");
  await sees(".chat-message").toEqual(["Count", "One, "]);
  await click(ROW, "Other");
  await sees(".chat-message").toEqual([]);
  // Only the answer in memory has this piece.
  const saving = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(fail);
  answer.write(textPiece("two."));
  await click(ROW, "Asked");
  await sees(".chat-message").toEqual(["Count", "One, two."]);
  // Restored before the answer ends, so that the end of the turn can be stored.
  saving.mockRestore();

  await click(ROW, "Other");
  await sees(OPEN_ROW).toEqual(["Other"]);
  answer.end();
  // The end of a turn opens its thread, even if the user is looking at another one.
  await sees(OPEN_ROW).toEqual(["Asked"]);
});

test("a thread that is deleted by keyboard during its turn is not opened again", async () => {
  const { relay } = await open("Kept", "Newer", "Deleted");
  const answer = relay.beginAnswer(says("One"));
  await ask("Count");
  await relay.asked();
  one(OPEN_ROW).focus();
  // Tab goes from the row to its delete button, and Enter presses that.
  await userEvent.keyboard("{Tab}{Enter}");
  await sees(OPEN_ROW).toEqual(["Newer"]);
  // Newer is the fallback after the deletion, so a move to Kept shows that the end of the turn
  // changes nothing.
  await click(ROW, "Kept");
  answer.end();
  await turnEnds();

  relay.answer(says("Yes"));
  await ask("Still there?");
  await sees(".chat-message").toEqual(["Still there?", "Yes"]);
  expect(texts(OPEN_ROW)).toEqual(["Kept"]);
});

test("without a relay the view says so, and the error outlasts the turn's own refreshes", async () => {
  await useRelay();
  // Clearing the storage after the setup takes the relay away again, which the notice below
  // confirms.
  localStorage.clear();
  mountOnStage(view);
  const errors = loggedErrors();
  expect(one(".chat-no-relay").checkVisibility()).toBe(true);
  await ask("Hello");
  // The empty text is the answer, which was begun and then received nothing.
  await sees(".chat-message").toEqual(["Hello", ""]);
  await frames();
  expect(texts(".chat-error")).toEqual([expect.stringContaining("Couldn't send: Chat worker")]);
  // The question had been stored before the failure, so it must not return to the field as well.
  expect([field().value, errors]).toEqual(["", ["[chat] send failed"]]);
  expect(await seriousAxeFindings()).toEqual([]);

  await click("[aria-label='New conversation']");
  await sees(".chat-error").toEqual([]);
  await expect.element(field()).toHaveFocus();
});

test("a question that could not be stored goes back into the field", async () => {
  const { relay } = await open();
  loggedErrors();
  const saving = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(fail);
  await ask("Hello");
  await sees(".chat-error").toEqual(["Couldn't send: Failed on purpose"]);
  expect(field().value).toBe("Hello");

  saving.mockRestore();
  relay.answer(says("Hi"), event({ tokens: 1 }, "quib_usage_total"));
  await click(".chat-send");
  // Two children and no third: the old error is gone, and the usage event draws nothing.
  await sees(".chat-log__column > *").toEqual(["Hello", "Hi"]);
});

test("raw rows need the summary, and every visit begins with nothing shared", async () => {
  const { host, unmount } = await open();
  one(".chat-chip").focus();
  // Enter opens the popover, each Tab and space ticks the next box, and Escape leaves the popover
  // open, as the expanded state shows.
  await userEvent.keyboard("{Enter}{Tab} {Tab} {Escape}");
  expect(texts(".chat-chip.is-active[aria-expanded=true]")).toEqual(["Raw rows on"]);
  expect(await seriousAxeFindings()).toEqual([]);

  // Clears the summary, which also unticks and disables the raw rows. Ticking it again brings back
  // the summary alone.
  await click(".chat-sharing input");
  expect(texts(".chat-chip:not(.is-active)")).toEqual(["No data shared"]);
  expect(all(".chat-sharing input:disabled:not(:checked)")).toHaveLength(1);
  await click(".chat-sharing input");
  expect(texts(".chat-chip")).toEqual(["Summary on"]);

  unmount?.();
  expect([host.className, host.innerHTML, all(".chat-sharing")]).toEqual(["", "", []]);
  mountOnStage(view);
  // The new visit has reset the mode, so a tool that reads totals is refused.
  expect(await runTool("getMonthlyTotals", {})).toMatchObject({ blocked: true });
});
