/*
 * Runs whole turns of openStream against the relay that useRelay sets up, with answers written as
 * event text by the helpers of sample-events.ts. An answer is queued before the turn that reads
 * it. The turn helper gathers the text pieces and the usage record, and the tests compare these,
 * the recorded requests, the order of callbacks or the error that ends the turn.
 */
import { expect, test, vi } from "vitest";
import { openStream, type StreamOptions } from "./chat-stream.ts";
import { callsTool, event, says, textPiece, textStart } from "./sample-events.ts";
import { RELAY, useRelay } from "./testing.ts";
import { TOOL_DEFS } from "./tool-defs.ts";

const USAGE = { type: "quib_usage_total", tokens: 7 };

/**
 * The options are spread last, so a test can replace onTextDelta, and pieces then stays empty.
 */
async function turn(options: Partial<StreamOptions> = {}) {
  const pieces: string[] = [];
  const onTextDelta = (text: string) => void pieces.push(text);
  const usage = await openStream({ conversationId: "c1", messages: [], onTextDelta, ...options });
  return { pieces, usage };
}

test("a request has its keys in the order of the format, and a model only if one is named", async () => {
  const relay = await useRelay();
  for (const model of [null, "small"]) {
    relay.answer();
    await turn({ model });
  }
  const tail = `"system_prompt_version":"v1","tools":${JSON.stringify(TOOL_DEFS)},"context":{"mode":"prompt_only"}}`;
  // The bodies are compared as text, because toEqual on parsed objects would ignore the order of
  // their keys.
  expect(relay.requests.map(({ body }) => body)).toEqual([
    `{"conversation_id":"c1","messages":[],${tail}`,
    `{"conversation_id":"c1","messages":[],"model":"small",${tail}`,
  ]);
});

test("an answer reads the same wherever its bytes are cut", async () => {
  const relay = await useRelay();
  const bytes = new TextEncoder().encode(textStart() + textPiece("5 € 🥐") + event(USAGE));
  // The euro sign takes three bytes and the croissant four, so some cuts fall inside a character
  // and others between the two newlines that end an event.
  for (let cut = 0; cut <= bytes.length; cut += 1) {
    relay.answer(bytes.slice(0, cut), bytes.slice(cut));
    expect(await turn()).toEqual({ pieces: ["5 € 🥐"], usage: USAGE });
  }
});

test.each([
  ["broken JSON, null and no data", `data: {\n\n${event(null)}event: error\n\n`, [], null],
  ["a delta for no block", textPiece("lost", 4), [], null],
  ["a delta without text", textPiece(undefined), [""], null],
  ["two data lines", `data: 1\n${textPiece("second")}`, ["second"], null],
  ["usage by name, twice", event(USAGE) + event({ n: 2 }, "quib_usage_total"), [], { n: 2 }],
  ["an unfinished last event", event(USAGE).slice(0, -1), [], null],
])("reads %s", async (_name, events, pieces, usage) => {
  // Block 0 is open in each case, so the delta for block 4 is lost only because its own block
  // never started.
  (await useRelay()).answer(textStart(), events);
  expect(await turn()).toEqual({ pieces, usage });
});

test.each([
  [event({ type: "error", error: "overloaded" }), "overloaded"],
  [event({ error: { message: "too long" } }, "error"), "too long"],
  [event({ type: "error", error: { code: 5 } }), '{"code":5}'],
  [event(null, "error"), "unknown"],
])("an error event fails the turn and cancels the stream: %s", async (error, reason) => {
  const { cancelled } = (await useRelay()).beginAnswer(says("So far"), error);
  await expect(turn()).rejects.toThrow(`chat stream error: ${reason}`);
  // The throw leaves the for await loop in openStream, which runs the finally block of readEvents
  // and so cancels the reader.
  expect(cancelled).toHaveBeenCalled();
});

test("tool calls are answered one at a time, and unreadable input counts as none", async () => {
  const relay = await useRelay();
  relay.answer(callsTool("a", "first", { n: 1 }) + callsTool("b", "second", "{broken") + says("!"));
  const steps: unknown[] = [];
  // The first request is the conversation itself, so length - 1 is the number of tool results
  // posted before the step. The text after both calls therefore notes 2.
  const note = (step: unknown) => void steps.push([relay.requests.length - 1, step]);
  await turn({ onToolUse: note, onToolResult: ({ content }) => note(content), onTextDelta: note });
  expect(steps).toEqual([
    [0, { id: "a", name: "first", input: { n: 1 } }],
    [0, '{"error":"unknown tool: first"}'],
    [1, { id: "b", name: "second", input: {} }],
    [1, '{"error":"unknown tool: second"}'],
    [2, "!"],
  ]);
  expect(relay.requests[1]).toEqual({
    url: `${RELAY}/v1/chat/tool-result`,
    body: '{"conversation_id":"c1","tool_use_id":"a","content":{"error":"unknown tool: first"}}',
  });
});

test("a cancellation is not reported as an unreachable relay", async () => {
  await useRelay();
  // The signal is aborted before the turn starts, so fetch rejects and requestAnswer must pass
  // that error on unwrapped.
  await expect(turn({ signal: AbortSignal.abort() })).rejects.toMatchObject({ name: "AbortError" });
});

test("without a relay no request is made", async () => {
  const fetching = vi.spyOn(globalThis, "fetch");
  await expect(turn()).rejects.toThrow("Chat worker unreachable at https://chat-relay.invalid. ");
  expect(fetching).not.toHaveBeenCalled();
  fetching.mockRestore();
});
