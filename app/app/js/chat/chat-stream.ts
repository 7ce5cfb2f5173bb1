/**
 * The page's side of the relay protocol. It posts a conversation, reads the streamed answer, and
 * answers each tool call with a second request while the stream stays open.
 */

import { isRecord, messageOf } from "@quibra/common";
import { CHAT_RELAY } from "@quibra/common/build-settings";
import { attempt } from "../lib/attempt.ts";
import { readPref } from "../lib/prefs.ts";
import { fieldOf, isPresent } from "../lib/records.ts";
import { getAppUserId } from "./chat-auth.ts";
import type { ChatContext } from "./chat-context.ts";
import { runTool, toolDefinitions } from "./chat-tools.ts";
import {
  type ChatMessage,
  type ChatUsage,
  CONTENT_TOOL_RESULT,
  CONTENT_TOOL_USE,
  MODE_PROMPT_ONLY,
  type ToolCall,
  type ToolResultPart,
} from "./chat-types.ts";
import { readEvents } from "./server-events.ts";

export interface StreamOptions {
  conversationId: string;
  /**
   * A stored message calls its parts contents, but the request calls them content, so callers have
   * to map the field.
   */
  messages: { role: ChatMessage["role"]; content: ChatMessage["contents"] }[];
  model?: string | null;
  context?: ChatContext;
  /**
   * Goes with the streaming request only. The posts of tool results carry no signal.
   */
  signal?: AbortSignal | undefined;
  /**
   * Receives each new piece, not the text so far. A delta without text gives an empty string.
   */
  onTextDelta?(text: string): void;
  /** Called before the tool runs. */
  onToolUse?(call: ToolCall): void;
  /** Called before the result is posted. */
  onToolResult?(part: ToolResultPart): void;
}

export interface ToolResultPost {
  conversationId: string;
  toolUseId: string;
  content: unknown;
  appUserId: string;
}

/** A tool's input arrives in pieces of JSON, which are parsed together when its block stops. */
type Block = { type: "text" } | { type: "tool_use"; id: string; name: string; json: string };

const RELAY_KEY = "quib_chat_worker_url";
/**
 * Marks the lack of a relay. The .invalid domain is reserved and never resolves, and hasRelay
 * compares against this exact string.
 */
const NO_RELAY = "https://chat-relay.invalid";
const RELAY_HINT =
  "There are two ways to get a relay: deploy one and build Quibra with its address as CHAT_RELAY," +
  ` or run one on this computer and save its address in local storage as ${RELAY_KEY}.`;

/**
 * An address saved on this computer wins over the one from the build. The choice is made anew on
 * each call, for tool results too.
 */
export function workerBaseUrl(): string {
  return readPref(RELAY_KEY) || CHAT_RELAY || NO_RELAY;
}

export function hasRelay(): boolean {
  return workerBaseUrl() !== NO_RELAY;
}

/** Runs one turn. Returns its usage record, or null if the relay sent none. */
export async function openStream(options: StreamOptions): Promise<ChatUsage | null> {
  const appUserId = await getAppUserId();
  const response = await requestAnswer(options, appUserId);
  // fetch resolves for HTTP errors as well, so the status needs its own check. A successful answer
  // without a body is also refused.
  if (!response.ok || !response.body) throw await refusal(response);

  // Keyed by the index that the relay gives each block, so the pieces of several open blocks can
  // be told apart.
  const blocks = new Map<unknown, Block>();
  let usage: ChatUsage | null = null;
  let hasEvents = false;
  for await (const { name, payload } of readEvents(response.body)) {
    hasEvents = true;
    // An event may be named by its event line or by the type in its data. Without an event line
    // its name is "message".
    const is = (kind: string) => name === kind || fieldOf(payload, "type") === kind;
    if (is("quib_usage_total")) {
      // A later usage record replaces an earlier one, and one that is not a record leaves it as it
      // was.
      if (isRecord(payload)) usage = payload;
    } else if (is("error")) {
      throw streamError(fieldOf(payload, "error"));
    } else if (isRecord(payload)) {
      const call = applyToBlocks(blocks, payload, options);
      // Waiting here stops the reading of further events until the result is posted, so calls are
      // answered one at a time and in order.
      if (call) await answerToolCall(call, options, appUserId);
    }
  }
  // A sign-in page of a hotel's network, for example, must not pass for an empty answer.
  if (!hasEvents && response.headers.get("Content-Type")?.startsWith("text/html")) {
    throw streamError("the relay answered with a web page");
  }
  return usage;
}

/** Resolves when the relay has answered, with whatever status. */
export async function postToolResult(result: ToolResultPost): Promise<void> {
  const { conversationId, toolUseId, content, appUserId } = result;
  const body = { conversation_id: conversationId, tool_use_id: toolUseId, content };
  await post(`${workerBaseUrl()}/v1/chat/tool-result`, body, appUserId);
}

async function requestAnswer(options: StreamOptions, appUserId: string): Promise<Response> {
  const { conversationId, messages, model, context, signal } = options;
  const base = workerBaseUrl();
  const unreachable = `Chat worker unreachable at ${base}. ${RELAY_HINT}`;
  // Checked before the try block, so this error has no cause and nothing is sent to the
  // placeholder address.
  if (!hasRelay()) throw new Error(unreachable);
  // JSON.stringify keeps the order of these keys, and chat-stream.page.test.ts compares the body
  // as text. Spreading a null or empty model adds no key.
  const body = {
    conversation_id: conversationId,
    messages,
    ...(model && { model }),
    system_prompt_version: "v1",
    tools: toolDefinitions(),
    context: context ?? { mode: MODE_PROMPT_ONLY },
  };
  try {
    // The await is needed: returning the bare promise would let its rejection bypass the catch
    // below.
    return await post(`${base}/v1/chat/stream`, body, appUserId, signal);
  } catch (cause) {
    // A cancelled turn rethrows the original error, so that callers can recognize it by its name,
    // AbortError.
    throw signal?.aborted ? cause : new Error(unreachable, { cause });
  }
}

function post(url: string, body: object, appUserId: string, signal?: AbortSignal) {
  return fetch(url, {
    method: "POST",
    headers: { "Content-Type": "application/json", Authorization: `Bearer ${appUserId}` },
    body: JSON.stringify(body),
    signal: signal ?? null,
  });
}

async function refusal(response: Response): Promise<Error> {
  // If the body cannot be read, the error still reports the status, with no text after it.
  const text = await response.text().catch(() => "");
  if (response.status === 401) return new Error("Chat worker rejected the request (401).");
  return new Error(`chat stream HTTP ${response.status}: ${text.slice(0, 200)}`);
}

function streamError(error: unknown): Error {
  // An error of { message: "too long" } gives too long, a plain string gives itself, and { code: 5
  // } has no message and gives its JSON.
  const reason = asText(fieldOf(error, "message") || error);
  return new Error(`chat stream error: ${reason || "unknown"}`);
}

/** Applies one event to the open blocks. Returns the tool call that it completes, if any. */
function applyToBlocks(
  blocks: Map<unknown, Block>,
  { type, index, content_block, delta }: Record<string, unknown>,
  { onTextDelta }: StreamOptions,
): ToolCall | undefined {
  const block = blocks.get(index);
  if (type === "content_block_start") {
    blocks.set(index, newBlock(content_block));
  } else if (type === "content_block_delta" && isRecord(delta)) {
    // A delta counts only if its type suits its open block. One for an unknown index is ignored.
    if (block?.type === "text" && delta.type === "text_delta") onTextDelta?.(asText(delta.text));
    if (block?.type === "tool_use" && delta.type === "input_json_delta") {
      // A piece need not be valid JSON alone: {"n":1} may arrive as {"n and then ":1}.
      block.json += asText(delta.partial_json);
    }
  } else if (type === "content_block_stop" && block?.type === "tool_use") {
    // Once the block is removed, a repeated stop event cannot run the tool again.
    blocks.delete(index);
    const input: unknown = attempt(() => JSON.parse(block.json));
    // Broken JSON, no pieces at all or a bare number gives an empty input, and the tool still
    // runs, so the relay gets its answer.
    return { id: block.id, name: block.name, input: isRecord(input) ? input : {} };
  }
  return undefined;
}

function newBlock(start: unknown): Block {
  // Blocks of other kinds count as text too, but only their text_delta events reach the caller.
  if (!isRecord(start) || start.type !== CONTENT_TOOL_USE) return { type: "text" };
  return { type: "tool_use", id: asText(start.id), name: asText(start.name), json: "" };
}

async function answerToolCall(
  call: ToolCall,
  { conversationId, onToolUse, onToolResult }: StreamOptions,
  appUserId: string,
): Promise<void> {
  onToolUse?.(call);
  // A tool's failure becomes the content of its result, so the turn goes on. A failure of the post
  // below ends the turn.
  const content = await runTool(call.name, call.input).catch((failure) => ({
    error: messageOf(failure),
  }));
  // The callback gets the result as JSON text, while the post sends the value itself, which is
  // encoded once with the body.
  onToolResult?.({ type: CONTENT_TOOL_RESULT, tool_use_id: call.id, content: asText(content) });
  await postToolResult({ conversationId, toolUseId: call.id, content, appUserId });
}

/** Returns text as it is, a missing value as "", and anything else as JSON. */
function asText(value: unknown): string {
  if (typeof value === "string") return value;
  return isPresent(value) ? JSON.stringify(value) : "";
}
