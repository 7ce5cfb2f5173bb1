/** Turns stored Documents into the rows of the list, and defines how they are chosen and filtered. */

import { fieldOf, textOf, textsOf } from "#js/lib/records.ts";
import type { Condition, FilterDims } from "#js/table/predicates.ts";
import { type Document, parseSourcePath } from "../../data/store-adapter.ts";
import { commonFieldsOf, textDim, type WorkbenchRow } from "../_shared/workbench/records.ts";

export interface DocumentRow extends WorkbenchRow {
  intent: string[];
  format: string;
  archivedAt?: string;
  /** The source path as it is stored, or "". */
  storedPath: string;
  /** The name of the source file. */
  sourceLabel: string;
  /** The folder of the source file. */
  sourcePath: string;
}

export interface IntentChip {
  id: string;
  label: string;
  /** An intent, or `UNTAGGED_FILTER`. Without it, the chip shows all Documents. */
  filter?: string;
}

export const UNTAGGED_FILTER = "__untagged__";

export const DOC_INTENTS: readonly [IntentChip, ...IntentChip[]] = [
  { id: "all", label: "All" },
  { id: "note", label: "Notes", filter: "note" },
  { id: "kb", label: "KB", filter: "kb" },
  { id: "spec", label: "Specs", filter: "spec" },
  { id: "doc", label: "Docs", filter: "doc" },
  { id: "imported", label: "Imported", filter: "imported" },
  { id: "untagged", label: "Untagged", filter: UNTAGGED_FILTER },
];

// biome-ignore format: a short list of words
export const KNOWN_INTENTS: readonly string[] = [
  "note", "kb", "spec", "doc", "imported", "journal", "meeting", "decision", "brief", "todo",
];

const KNOWN_FORMATS = ["markdown", "yaml", "plaintext", "html"];

/** Matches a drive letter or a network share. On other systems "\" can be part of a name. */
const WINDOWS_PATH = /^([a-z]:[\\/]|\\\\)/i;

export function toDocumentRow(stored: Document): DocumentRow {
  const storedPath = textOf(fieldOf(stored.source, "path"));
  return {
    ...stored,
    ...commonFieldsOf(stored),
    ...splitSource(storedPath),
    intent: textsOf(stored.intent),
    format: textOf(stored.format) || "markdown",
    storedPath,
  };
}

export function isUnderChip(
  { intent }: DocumentRow,
  { filter }: IntentChip,
  knownIntents: ReadonlySet<string>,
): boolean {
  if (filter === UNTAGGED_FILTER) return !intent.some((each) => knownIntents.has(each));
  return !filter || intent.includes(filter);
}

export function defaultIntent({ filter }: IntentChip): string {
  return filter && filter !== UNTAGGED_FILTER ? filter : "note";
}

export function buildDims(): FilterDims<DocumentRow> {
  const choice = { type: "enum", picker: "enum" } as const;
  return {
    title: textDim("Title", "type", (row) => row.title),
    code: textDim("Code", "hash", (row) => row.code),
    body: textDim("Body", "file-text", (row) => row.body),
    intent: {
      ...choice,
      label: "Intent",
      icon: "sticky-note",
      options: KNOWN_INTENTS,
      test: matchesIntent,
    },
    tags: textDim("Tags", "tag", (row) => row.tags.join(" ")),
    source: textDim("Source", "folder", (row) => row.storedPath),
    format: { ...choice, label: "Format", icon: "file-type", options: KNOWN_FORMATS },
  };
}

function matchesIntent({ intent }: DocumentRow, { op, value }: Condition): boolean {
  const wanted = [value].flat();
  const hasOne = intent.some((each) => wanted.includes(each));
  return op === "nin" || op === "ne" ? !hasOne : hasOne;
}

function splitSource(storedPath: string): Pick<DocumentRow, "sourceLabel" | "sourcePath"> {
  const { path, isStale } = parseSourcePath(storedPath);
  const lastBackslash = WINDOWS_PATH.test(path) ? path.lastIndexOf("\\") : -1;
  const cut = Math.max(path.lastIndexOf("/"), lastBackslash);
  const mark = isStale ? "(stale) " : "";
  return {
    sourceLabel: mark + path.slice(cut + 1),
    sourcePath: cut > 0 ? mark + path.slice(0, cut) : "",
  };
}
