/** The chat's tools over 100,000 stored rows, and its view over 100,000 stored messages. */

import { makeMessage, makeThread } from "#js/chat/chat-facade.ts";
import { listThreads, upsertThread } from "#js/chat/chat-history.ts";
import { runTool, setActiveContextMode } from "#js/chat/chat-tools.ts";
import { textPiece, textStart } from "#js/chat/sample-events.ts";
import type { ToolName } from "#js/chat/tool-defs.ts";
import { addDays } from "#js/lib/days.ts";
import { idbEach, inTransaction, requestResult } from "#js/lib/idb.ts";
import { mount } from "../../app/app/next/js/views/chat.ts";
import { AN_INSTANT, type Figure } from "./figure.ts";
import { READING_ALL } from "./reading-all.ts";
import { showView } from "./shell-view.ts";
import { atRest, longestWait, painted, time } from "./time.ts";

/**
 * 500 conversations of 200 messages make the 100,000 that the name of the figure promises.
 */
const [THREADS, MESSAGES_EACH] = [500, 200];
/**
 * Keep this a multiple of 10. streamAnswer sends 5,000 / 10 = 500 chunks of five pieces and then
 * one chunk of 2,500, which together are the 5,000 that its last check expects.
 */
const PIECES = 5000;
const SENTENCE = "Groceries came to $412.80 this month, which is a little less than in April. ";

/**
 * The goal is a multiple of READING_ALL, so 1.3 allows a tool 30 percent more time than that
 * yardstick takes in the same run.
 */
const TOOL_CALLS: [name: ToolName, input: object, goal: number][] = [
  ["getMonthlyTotals", {}, 1.3],
  ["getCategoryBreakdown", {}, 1.3],
  ["findTransactions", { predicates: [{ dim: "desc", op: "contains", value: "plan" }] }, 1.3],
  ["getRecurringSubscriptions", {}, 1.5],
];

export const figures: Figure[] = [
  ...TOOL_CALLS.map(
    ([name, input, goal]): Figure => ({
      work: `chat: ${name} over 100,000 stored rows`,
      // Nothing is seeded here, because the household context is filled once, when it is first
      // opened.
      measure: () => timeTool(name, input),
      yardstick: READING_ALL,
      goal,
      store: "household",
    }),
  ),
  {
    work: "chat view: open it over 100,000 messages in 500 conversations",
    // Seeding comes before the clock starts. Otherwise the first measurement on a new store would
    // count the writing of 100,000 messages as opening the view.
    async measure() {
      await seedConversations();
      return time(() => showView(mount, ".chat-message"));
    },
    yardstick: AN_INSTANT,
    goal: 2,
    store: "scratch",
  },
  {
    work: "chat view: stream 5,000 pieces, the longest time without a reaction",
    measure: streamAnswer,
    yardstick: AN_INSTANT,
    goal: 1,
    rounds: 3,
    store: "scratch",
  },
];

/**
 * The context mode is set before the clock starts. An answer that is no array, or an empty one,
 * throws, so a tool that finds nothing cannot pass as a fast one.
 */
function timeTool(name: ToolName, input: object): Promise<number> {
  setActiveContextMode("raw_lines");
  return time(async () => {
    const result = await runTool(name, input);
    if (!Array.isArray(result) || result.length === 0) throw new Error("The tool found nothing.");
  });
}

/** The conversations stay for the later rounds. */
async function seedConversations(): Promise<void> {
  // On later rounds this is zero or less and the loop is skipped. With 120 conversations already
  // there it would be 380, and only those would be added.
  const missing = THREADS - (await listThreads()).length;
  // No version is given, so this opens the database as it stands and creates no stores. "messages"
  // must exist by now.
  const db = await requestResult(indexedDB.open("quib-chat"));
  for (let count = 0; count < missing; count += 1) {
    const thread = makeThread({ title: `Where did my money go in week ${count}?` });
    const messages = Array.from({ length: MESSAGES_EACH }, (_, index) => {
      const isAnswer = index % 2 === 1;
      const message = makeMessage({
        threadId: thread.id,
        role: isAnswer ? "assistant" : "user",
        contents: [{ type: "text", text: SENTENCE.repeat(isAnswer ? 5 : 1) }],
      });
      // The stamps of so many messages would run ahead of the clock, and so of the next question.
      return { ...message, createdAt: new Date(index).toISOString() };
    });
    // Each conversation is a day older than the one before. Number 0 is dated today and number 499
    // is dated 499 days back, so no two share a date.
    await upsertThread({ ...thread, updatedAt: addDays(new Date(), -count).toISOString() });
    // The 200 messages of a conversation share one transaction, which is much cheaper than one for
    // each message.
    await inTransaction(db, ["messages"], { mode: "readwrite" }, (tx) =>
      idbEach(messages, (message) => tx.objectStore("messages").put(message)),
    );
  }
  // An open connection would hold up a later upgrade or deletion of this database.
  db.close();
  await atRest();
}

/** The first half of the pieces trickles in, and the second half arrives in a single chunk. */
async function streamAnswer(): Promise<number> {
  // The seeded messages must be in place before the view mounts, so that the answer streams into a
  // full history.
  await seedConversations();
  const host = await showView(mount, ".chat-message");
  const piece = textPiece("word ");
  const chunks = [
    textStart(),
    ...Array(PIECES / 10).fill(piece.repeat(5)),
    piece.repeat(PIECES / 2),
  ];
  // Hands out one chunk for each pull and closes when none is left. Without the close, the reader
  // would wait for more and the answer would never end.
  const body = new ReadableStream<string>({
    async pull(stream) {
      // A timer puts each chunk in a task of its own, so the page can react between chunks. Chunks
      // that were ready at once could run together into one long task.
      await new Promise((resolve) => setTimeout(resolve));
      if (chunks.length > 0) stream.enqueue(chunks.shift());
      else stream.close();
    },
  });
  // The address and the replaced fetch must both be in place before the click. The body can be
  // read only once, so it serves a single question.
  localStorage.setItem("quib_chat_worker_url", "https://relay.test");
  globalThis.fetch = async () => new Response(body.pipeThrough(new TextEncoderStream()));

  const send = host.querySelector<HTMLButtonElement>(".chat-send");
  const field = host.querySelector("textarea");
  if (!send || !field) throw new Error("The view has no composer.");
  field.value = "Tell me everything";
  await atRest();
  const longest = await longestWait(async () => {
    send.click();
    // This relies on the click disabling the button at once. If the loop ended too early, the
    // comparison below would find an incomplete answer.
    while (send.disabled) await painted();
    await atRest();
  });
  const answer = host.querySelector(".chat-message:last-child")?.textContent;
  // The comparison is exact, so a lost, doubled or reordered piece fails the figure. The expected
  // text has 5,000 times 5, or 25,000, characters.
  if (answer !== "word ".repeat(PIECES)) throw new Error("The answer is not complete.");
  return longest;
}
