/** Writes the relay's events as text, for the tests and the bench. */

export function event(payload: unknown, name?: string): string {
  return `${name ? `event: ${name}\n` : ""}data: ${JSON.stringify(payload)}\n\n`;
}

export function textStart(index = 0): string {
  return event({ type: "content_block_start", index, content_block: { type: "text" } });
}

export function textPiece(text: unknown, index = 0): string {
  return event({ type: "content_block_delta", index, delta: { type: "text_delta", text } });
}

/** A whole block of text. */
export function says(text: string): string {
  return textStart() + textPiece(text) + event({ type: "content_block_stop", index: 0 });
}

/** A whole tool block. Its input, which may be given as JSON text, comes in two pieces. */
export function callsTool(id: string, name: string, input: unknown = {}): string {
  const json = typeof input === "string" ? input : JSON.stringify(input);
  const pieces = [json.slice(0, 3), json.slice(3)].map((partial_json) => ({
    type: "content_block_delta",
    delta: { type: "input_json_delta", partial_json },
  }));
  return [
    { type: "content_block_start", content_block: { type: "tool_use", id, name } },
    ...pieces,
    { type: "content_block_stop" },
  ]
    .map((payload) => event({ ...payload, index: 1 }))
    .join("");
}
