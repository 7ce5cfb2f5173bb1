/** Splits the relay's answer into server-sent events. */

import { attempt } from "../lib/attempt.ts";

export interface ChatStreamEvent {
  name: string;
  /** The parsed JSON data, which need not be a record. */
  payload: unknown;
}

/**
 * Yields each event as soon as it is complete, skipping those without valid JSON data. An
 * unfinished event at the end is dropped. If the caller stops early, the stream is cancelled.
 */
export async function* readEvents(
  body: ReadableStream<Uint8Array>,
): AsyncGenerator<ChatStreamEvent> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let unfinished = "";
  try {
    for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) {
      const texts = (unfinished + decoder.decode(chunk.value, { stream: true })).split("\n\n");
      unfinished = texts.pop() ?? "";
      yield* texts.map(parseEvent).filter(({ payload }) => payload !== undefined);
    }
  } finally {
    // Cancelling a broken stream rejects with the error that has been thrown already.
    reader.cancel().catch(() => {});
  }
}

function parseEvent(text: string): ChatStreamEvent {
  const lines = text.split("\n");
  const field = (prefix: string) =>
    lines
      .findLast((line) => line.startsWith(prefix))
      ?.slice(prefix.length)
      .trim();
  return {
    name: field("event:") ?? "message",
    payload: attempt(() => JSON.parse(field("data:") ?? "")),
  };
}
