/**
 * A relay for page tests, which cannot start a server. It stands in for `fetch`, so that a test
 * decides exactly when each chunk arrives. `tests/chat-relay.ts` is the one that speaks HTTP.
 */

import { expect, onTestFinished, vi } from "vitest";
import { chatDatabase } from "./chat-history.ts";
import { setActiveContextMode } from "./chat-tools.ts";

export const RELAY = "https://relay.test";

/** Starts the test with an empty chat database and a relay that has not been asked anything. */
export async function useRelay() {
  await chatDatabase.deleteForTests();
  localStorage.setItem("quib_chat_worker_url", RELAY);
  const requests: { url: string; body: string }[] = [];
  const answers: ReadableStream<Uint8Array>[] = [];

  const fetching = vi.spyOn(globalThis, "fetch").mockImplementation(async (url, init) => {
    init?.signal?.throwIfAborted();
    requests.push({ url: String(url), body: String(init?.body) });
    return new Response(String(url).endsWith("/stream") ? answers.shift() : null);
  });
  onTestFinished(() => {
    vi.restoreAllMocks();
    localStorage.clear();
    setActiveContextMode();
  });

  /** Prepares the answer to the next question. It stays open until the test ends it. */
  function beginAnswer(...chunks: (string | Uint8Array)[]) {
    const cancelled = vi.fn();
    let stream: ReadableStreamDefaultController<Uint8Array>;
    const write = (chunk: string | Uint8Array) =>
      stream.enqueue(typeof chunk === "string" ? new TextEncoder().encode(chunk) : chunk);
    const start = (controller: typeof stream) => {
      stream = controller;
    };
    answers.push(new ReadableStream({ start, cancel: cancelled }));
    chunks.forEach(write);
    return { write, end: () => stream.close(), cancelled };
  }

  return {
    requests,
    fetching,
    beginAnswer,
    answer: (...chunks: (string | Uint8Array)[]) => beginAnswer(...chunks).end(),
    asked: (times = 1) => expect.poll(() => requests).toHaveLength(times),
  };
}
