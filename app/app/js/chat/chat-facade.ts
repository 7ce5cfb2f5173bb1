/** The chat's entry point: it runs turns, stores them, and notifies subscribers of changes. */

import { createQueue } from "@quibra/common";
import { registerFacade } from "../facades.ts";
import { createEmitter } from "../lib/emitter.ts";
import { isBlank } from "../lib/text.ts";
import { randomUuid } from "../lib/uuid.ts";
import { getDeviceId } from "../store/device-id.ts";
import { nextStamp } from "../synced-records.ts";
import { buildContext } from "./chat-context.ts";
import * as history from "./chat-history.ts";
import { openStream, type StreamOptions } from "./chat-stream.ts";
import {
  type ChatMessage,
  type ChatThread,
  type ChatUsage,
  CONTENT_TEXT,
  CONTENT_TOOL_USE,
  DEFAULT_TITLE,
  MODE_PROMPT_ONLY,
  ROLE_ASSISTANT,
  ROLE_TOOL_RESULT,
  ROLE_USER,
  SCHEMA_VERSION,
  type TextPart,
  type ToolCall,
} from "./chat-types.ts";

export interface SendOptions {
  /** Called when the user's text is stored. A failure after this does not lose it. */
  onQuestionStored?(): void;
  /** Receives the empty answer before the relay is called. The same object then grows in place. */
  onMessageStart?(assistantMessage: ChatMessage): void;
  onDelta?(text: string): void;
  /** Called before the tool runs. */
  onToolUse?(call: ToolCall): void;
  onUsage?(usage: ChatUsage): void;
  signal?: AbortSignal;
}

export interface Turn {
  thread: ChatThread;
  userMessage: ChatMessage;
  assistantMessage: ChatMessage;
}

const TITLE_LENGTH = 80;
const THREAD_NOT_FOUND = "chat.send: thread not found";

const changes = createEmitter<{ change: [] }>("chat", "subscriber failed");

export const chat = {
  send,
  regenerate,
  newThread,
  deleteThread,
  clearAll,
  exportAll: history.exportAll,
  listThreads: () => history.listThreads(),
  listMessages: (threadId: string) => history.listMessages(threadId),
  subscribe,
};

registerFacade("chat", chat);

export function makeThread({ title }: { title?: string } = {}): ChatThread {
  return {
    id: randomUuid(),
    schemaVersion: SCHEMA_VERSION,
    title: title || DEFAULT_TITLE,
    ...newStamps(),
    pinned: false,
    context_mode: MODE_PROMPT_ONLY,
    model: null,
  };
}

export function makeMessage(
  fields: Pick<ChatMessage, "threadId" | "role" | "contents" | "usage">,
): ChatMessage {
  const { threadId, role, contents, usage } = fields;
  return {
    id: randomUuid(),
    schemaVersion: SCHEMA_VERSION,
    threadId,
    role,
    contents,
    ...(usage && { usage }),
    ...newStamps(),
  };
}

/**
 * Runs one turn, in a new thread if `threadId` is null. If it fails, what was stored so far stays.
 * If the thread is deleted while the answer streams, the turn runs on but stores nothing more.
 */
async function send(
  threadId: string | null,
  text: string,
  options: SendOptions = {},
): Promise<Turn> {
  if (typeof text !== "string" || isBlank(text)) throw new Error("chat.send: empty text");
  const thread = await threadFor(threadId, text.slice(0, TITLE_LENGTH));

  const userMessage = await addMessage(thread, ROLE_USER, text);
  options.onQuestionStored?.();
  const messages = (await history.listMessages(thread.id))
    .filter(({ role }) => role !== ROLE_TOOL_RESULT)
    .map(({ role, contents }) => ({ role, content: contents }));
  const assistantMessage = await addMessage(thread, ROLE_ASSISTANT, "");
  options.onMessageStart?.(assistantMessage);

  const recorder = answerRecorder(assistantMessage, options);
  const usage = await openStream({
    conversationId: thread.id,
    messages,
    model: thread.model,
    context: buildContext({ mode: thread.context_mode }),
    signal: options.signal,
    ...recorder.callbacks,
  }).finally(recorder.settled);
  if (usage) assistantMessage.usage = usage;
  await recorder.save();
  if (usage) options.onUsage?.(usage);
  notify();
  return { thread, userMessage, assistantMessage };
}

/** Deletes the last question and everything after it, and sends that question again. */
async function regenerate(threadId: string, options?: SendOptions): Promise<Turn> {
  const messages = await history.listMessages(threadId);
  const last = messages.findLastIndex(({ role }) => role === ROLE_USER);
  const [question, ...replies] = last < 0 ? [] : messages.slice(last);
  for (const { id } of replies) await history.softDeleteMessage(id);
  notify();
  const text = question?.contents.find((part) => part.type === CONTENT_TEXT)?.text;
  if (!question || !text) throw new Error("chat.regenerate: no user message to repeat");
  await history.softDeleteMessage(question.id);
  notify();
  return send(threadId, text, options);
}

async function newThread(fields?: { title?: string }): Promise<ChatThread> {
  const thread = makeThread(fields);
  await history.upsertThread(thread);
  notify();
  return thread;
}

async function deleteThread(threadId: string): Promise<void> {
  await history.softDeleteThread(threadId);
  notify();
}

async function clearAll(): Promise<void> {
  await history.softDeleteAll();
  notify();
}

function subscribe(subscriber: () => void): () => void {
  return changes.on("change", subscriber);
}

function notify(): void {
  changes.emit("change");
}

/** Returns the thread for a question, giving it `title` if it has none of its own yet. */
async function threadFor(threadId: string | null, title: string): Promise<ChatThread> {
  let thread = threadId ? await history.getThread(threadId) : await newThread({ title });
  if (thread?.title === DEFAULT_TITLE) thread = await history.renameThread(thread.id, title);
  if (!thread) throw new Error(THREAD_NOT_FOUND);
  return thread;
}

async function addMessage(thread: ChatThread, role: ChatMessage["role"], text: string) {
  const message = makeMessage({ threadId: thread.id, role, contents: [textPart(text)] });
  if (!(await history.saveUnlessDeleted(message))) throw new Error(THREAD_NOT_FOUND);
  notify();
  return message;
}

/** Adds what the stream delivers to `answer`, and saves it in the background. */
function answerRecorder(answer: ChatMessage, { onDelta, onToolUse }: SendOptions) {
  const { threadId, contents } = answer;
  const inOrder = createQueue();
  let waiting: Promise<unknown> | undefined;

  /** Pieces arrive faster than they can be written, so all that wait share one write. */
  function save(): Promise<unknown> {
    waiting ??= inOrder(() => {
      waiting = undefined;
      answer.updatedAt = nextStamp();
      return history.saveUnlessDeleted(answer);
    });
    return waiting;
  }

  // A background save may fail unnoticed. The awaited save that ends the turn reports the problem.
  const callbacks = {
    onTextDelta(text) {
      const last = contents.at(-1);
      if (last?.type === CONTENT_TEXT) last.text += text;
      else contents.push(textPart(text));
      save().catch(() => {});
      onDelta?.(text);
    },
    onToolUse(call) {
      contents.push({ type: CONTENT_TOOL_USE, ...call }, textPart(""));
      onToolUse?.(call);
    },
    onToolResult(part) {
      const result = makeMessage({ threadId, role: ROLE_TOOL_RESULT, contents: [part] });
      inOrder(() => history.saveUnlessDeleted(result)).catch(() => {});
    },
  } satisfies Partial<StreamOptions>;

  return { callbacks, save, settled: () => inOrder(async () => {}) };
}

function textPart(text: string): TextPart {
  return { type: CONTENT_TEXT, text };
}

function newStamps() {
  const now = nextStamp();
  return { createdAt: now, updatedAt: now, lastModifiedBy: getDeviceId() };
}
