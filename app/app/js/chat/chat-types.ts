/** The chat's records, and the literals that they and the relay protocol share. */

import type { SyncedRecord } from "../synced-records.ts";

export const SCHEMA_VERSION = "1.0.0";

export const CONTENT_TEXT = "text";
export const CONTENT_TOOL_USE = "tool_use";
export const CONTENT_TOOL_RESULT = "tool_result";

export const ROLE_USER = "user";
export const ROLE_ASSISTANT = "assistant";
export const ROLE_TOOL_RESULT = "tool_result";

/** Nothing beyond the typed text is shared. */
export const MODE_PROMPT_ONLY = "prompt_only";
/** Sums and counts may be shared, but no merchant names and no rows. */
export const MODE_AGGREGATES = "aggregates";
/** Matching transactions may be shared. */
export const MODE_RAW_LINES = "raw_lines";

/** Each mode shares more than the one before it. */
export const CONTEXT_MODES = [MODE_PROMPT_ONLY, MODE_AGGREGATES, MODE_RAW_LINES] as const;

/** A thread with this title takes its title from the first question. */
export const DEFAULT_TITLE = "New conversation";

export type ContextMode = (typeof CONTEXT_MODES)[number];

export interface TextPart {
  type: typeof CONTENT_TEXT;
  text: string;
}

export interface ToolCall {
  /** The relay's id of the call. */
  id: string;
  name: string;
  input: Record<string, unknown>;
}

export interface ToolUsePart extends ToolCall {
  type: typeof CONTENT_TOOL_USE;
}

export interface ToolResultPart {
  type: typeof CONTENT_TOOL_RESULT;
  tool_use_id: string;
  /** The tool's result as JSON text. */
  content: string;
}

export type ChatContentPart = TextPart | ToolUsePart | ToolResultPart;

/** The relay's account of a turn. It is stored whole and never interpreted. */
export type ChatUsage = Record<string, unknown>;

interface ChatRecord extends SyncedRecord {
  schemaVersion: string;
  createdAt: string;
  lastModifiedBy: string;
}

export interface ChatThread extends ChatRecord {
  title: string;
  pinned: boolean;
  context_mode: ContextMode;
  /** If this is null, the relay chooses the model. */
  model: string | null;
}

export interface ChatMessage extends ChatRecord {
  threadId: string;
  role: typeof ROLE_USER | typeof ROLE_ASSISTANT | typeof ROLE_TOOL_RESULT;
  contents: ChatContentPart[];
  usage?: ChatUsage;
}
