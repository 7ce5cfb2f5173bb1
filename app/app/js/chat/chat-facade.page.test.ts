/*
 * Runs whole chat turns against a scripted relay and then reads back what was stored. Each test
 * first sets up the relay, queues or streams its answers, and drives the chat through its public
 * methods. Besides the normal turn, the tests cover what remains when a thread is deleted midway,
 * a write fails or the stream breaks off, and how messages are ordered and deleted.
 */
import { expect, test, vi } from "vitest";
import { chat, makeMessage } from "./chat-facade.ts";
import { getThread, listThreads, softDeleteMessage, upsertMessage } from "./chat-history.ts";
import { callsTool, event, says, textPiece, textStart } from "./sample-events.ts";
import { useRelay } from "./testing.ts";

const text = (text: string) => ({ type: "text", text });
const TOOL_USE = { type: "tool_use", id: "t1", name: "getMonthlyTotals", input: {} };

/**
 * Flattens each message to its role followed by its parts, leaving out ids and stamps, which
 * differ on each run.
 */
async function stored(threadId: string) {
  return (await chat.listMessages(threadId)).map(({ role, contents }) => [role, ...contents]);
}

test("a turn is stored to its last tool call, and the next one sends it without the result", async () => {
  const relay = await useRelay();
  relay.answer(says("Looking."), callsTool("t1", "getMonthlyTotals"));
  const { thread, assistantMessage } = await chat.send(null, "x".repeat(200));
  expect(thread.title).toBe("x".repeat(80));
  expect(assistantMessage).not.toHaveProperty("usage");
  // The empty text at the end is added with the tool call, ready for whatever the relay says after
  // it.
  const answer = [text("Looking."), TOOL_USE, text("")];
  expect(await stored(thread.id)).toEqual([
    ["user", text("x".repeat(200))],
    ["assistant", ...answer],
    ["tool_result", expect.objectContaining({ type: "tool_result", tool_use_id: "t1" })],
  ]);

  relay.answer(event({ tokens: 7 }, "quib_usage_total"));
  await chat.send(thread.id, "And?");
  // The first turn accounts for requests 0 and 1, so index 2 is the second question. The slice
  // skips the first question, and the stored tool result must not appear.
  expect(JSON.parse(relay.requests[2]?.body ?? "").messages.slice(1)).toEqual([
    { role: "assistant", content: answer },
    { role: "user", content: [text("And?")] },
  ]);
  expect((await chat.listMessages(thread.id)).at(-1)?.usage).toEqual({ tokens: 7 });
});

test("only the first question renames a thread and moves it up", async () => {
  const relay = await useRelay();
  const untitled = await chat.newThread();
  const titled = await chat.newThread({ title: "Rent" });
  // The untitled thread is asked twice. `relay.requests.length` is read before each send, so its
  // first question is "Question 0", and the later one must not replace that title.
  for (const { id } of [untitled, titled, untitled]) {
    relay.answer();
    await chat.send(id, `Question ${relay.requests.length}`);
  }
  expect((await chat.listThreads()).map(({ title }) => title)).toEqual(["Question 0", "Rent"]);
});

test("an empty text and a deleted thread are refused", async () => {
  await useRelay();
  const { id } = await chat.newThread();
  await expect(chat.send(id, " \n")).rejects.toThrow("chat.send: empty text");
  await expect(chat.regenerate(id)).rejects.toThrow("chat.regenerate: no user message to repeat");
  await chat.deleteThread(id);
  await expect(chat.send(id, "Hello")).rejects.toThrow("chat.send: thread not found");
});

test("a turn whose thread is deleted stores nothing more", async () => {
  const relay = await useRelay();
  const { id } = await chat.newThread();
  const answer = relay.beginAnswer(textStart());
  const turn = chat.send(id, "Hello");
  await relay.asked();
  // Pieces keep arriving while the deletion runs, so that saves of the answer compete with it.
  const writing = setInterval(() => answer.write(textPiece("more ")));
  await chat.deleteThread(id);
  clearInterval(writing);
  answer.write(callsTool("t1", "getMonthlyTotals") + says("Done."));
  answer.end();
  await turn;
  const { threads, messages } = await chat.exportAll();
  expect([...threads, ...messages].filter(({ deletedAt }) => !deletedAt)).toEqual([]);
  // The question and the answer, both marked as deleted. A third message would be the tool result,
  // stored after the deletion.
  expect(messages).toHaveLength(2);
});

test("an answer that cannot be stored fails the turn", async () => {
  (await useRelay()).answer(says("Lost"));
  // The writes start to fail only once the question and the empty answer are stored. Failures of
  // background saves are swallowed, so the error must come from the awaited save that ends the
  // turn.
  const onMessageStart = () =>
    vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
      throw new Error("No room");
    });
  await expect(chat.send(null, "Hello", { onMessageStart })).rejects.toThrow("No room");
});

test("a failed turn keeps the text that had arrived", async () => {
  (await useRelay()).answer(textStart() + textPiece("So ") + textPiece("far"), event({}, "error"));
  const { id } = await chat.newThread();
  await expect(chat.send(id, "Hello")).rejects.toThrow("chat stream error: unknown");
  // The turn waits for its queued saves before it rejects, so the partial text can be read at
  // once.
  expect((await stored(id))[1]).toEqual(["assistant", text("So far")]);
});

test("regenerate replaces the last turn only", async () => {
  const relay = await useRelay();
  const { id } = await chat.newThread();
  // One answer for each question and one for the repeat. The second calls a tool, so a tool result
  // also follows the last question and has to go with it.
  for (const answer of [says("1"), callsTool("t1", "getMonthlyTotals"), says("2")]) {
    relay.answer(answer);
  }
  await chat.send(id, "One");
  await chat.send(id, "Two");
  await chat.regenerate(id);
  expect((await stored(id)).map(([, part]) => part)).toEqual(["One", "1", "Two", "2"].map(text));
});

test("messages of one millisecond keep their order, and a tombstone keeps its stamp", async () => {
  await useRelay();
  // With the clock frozen, the time cannot tell the messages apart, and their random ids give no
  // order either.
  vi.spyOn(Date, "now").mockReturnValue(Date.now());
  const { id: threadId } = await chat.newThread();
  const made = Array.from({ length: 9 }, () =>
    makeMessage({ threadId, role: "user", contents: [] }),
  );
  await Promise.all(made.map(upsertMessage));
  expect(await chat.listMessages(threadId)).toEqual(made);

  await softDeleteMessage(made[0]?.id ?? "");
  await chat.clearAll();
  expect(await getThread(threadId)).toBeNull();
  const [thread] = await listThreads({ includeDeleted: true });
  const { messages } = await chat.exportAll();
  // Clearing gives the thread and its eight remaining messages one common stamp. The ninth was
  // deleted before and keeps its own.
  expect(messages.filter(({ deletedAt }) => deletedAt === thread?.deletedAt)).toHaveLength(8);
});
