/** Tells the whole turns of a conversation from those that were cut off. */

import {
  type ChatMessage,
  CONTENT_TEXT,
  ROLE_ASSISTANT,
  ROLE_TOOL_RESULT,
  ROLE_USER,
} from "#js/chat/chat-types.ts";
import { answerPieces, QUESTION } from "./works.ts";

/** `kept` holds the messages of every other turn, without what differs from run to run. */
export function readTurns(messages: readonly ChatMessage[]): { kept: object[]; cutOff: number } {
  const turns: ChatMessage[][] = [];
  for (const message of messages) {
    if (message.role === ROLE_USER || turns.length === 0) turns.push([]);
    turns.at(-1)?.push(message);
  }
  const kept = turns.filter((turn) => !isCutOff(turn));
  return {
    kept: kept.flat().map(({ role, contents, usage }) => ({ role, contents, usage })),
    cutOff: turns.length - kept.length,
  };
}

/** A turn that ends before its answer does, but has nothing wrong or doubled until there. */
function isCutOff([question, ...replies]: ChatMessage[]): boolean {
  const answers = replies.filter(({ role }) => role === ROLE_ASSISTANT);
  const results = replies.filter(({ role }) => role === ROLE_TOOL_RESULT);
  const text = answers.map(textOf).join("");
  return (
    question !== undefined &&
    textOf(question) === QUESTION &&
    answers.length <= 1 &&
    results.length <= 1 &&
    !answers[0]?.usage &&
    answerPieces(text.length).join("").startsWith(text)
  );
}

function textOf({ contents }: ChatMessage): string {
  return contents.map((part) => (part.type === CONTENT_TEXT ? part.text : "")).join("");
}
