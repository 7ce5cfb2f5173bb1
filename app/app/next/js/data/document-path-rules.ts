/** What a note file's place in its watched folder, and its name, say about its Document. */

import { capitalized, withoutExtension } from "#js/lib/text.ts";

export interface PathShape {
  intent: string[];
  format: string;
  tags: string[];
}

/** Of a folder whose files are no Documents. */
export interface PathHandler {
  handler: string;
}

interface FolderRule {
  prefix: string;
  intent: string;
  /** By extension. Without them, every supported file is markdown. */
  formats?: Readonly<Record<string, string>>;
  /** Whether the folders on the way to the file become its tags. */
  folderTags?: boolean;
}

export const SUPPORTED_EXTS = [".md", ".markdown", ".yaml", ".yml", ".txt", ".html", ".htm"];

const MARKDOWN = { ".md": "markdown" };

export const RULES: readonly (FolderRule | ({ prefix: string } & PathHandler))[] = [
  { prefix: "dovets/", handler: "dovet-adapter" },
  { prefix: "specs/", intent: "spec", formats: { ...MARKDOWN, ".yaml": "yaml", ".yml": "yaml" } },
  { prefix: "docs/", intent: "doc", formats: MARKDOWN, folderTags: true },
  { prefix: "kb/", intent: "kb", formats: MARKDOWN },
  { prefix: "notes/", intent: "note", formats: MARKDOWN },
  { prefix: "inbox/", intent: "imported" },
];

/** For files that lie in the watched folder itself. */
export const LOOSE_RULES: Readonly<Record<string, { intent: string; format: string }>> = {
  ".md": { intent: "note", format: "markdown" },
  ".yaml": { intent: "imported", format: "yaml" },
  ".yml": { intent: "imported", format: "yaml" },
  ".txt": { intent: "note", format: "plaintext" },
  ".html": { intent: "imported", format: "html" },
  ".htm": { intent: "imported", format: "html" },
};

export const IGNORE_GLOBS: readonly RegExp[] = [
  /(^|\/)(\.git|node_modules)\//,
  /(^|\/)\.[^/]*$/,
  /\.(lock|swp)$/,
];

/** As in "notes.dc-w8n2k.md". */
const CODE_IN_NAME = /\.(dc-[a-z\d]{5,})\.[a-z]+$/i;

/** A longer name is taken for a sentence, and stays as it is. */
const LONGEST_SLUG = 60;

export function shouldIgnore(relPath: string): boolean {
  const path = normalized(relPath);
  return IGNORE_GLOBS.some((pattern) => pattern.test(path));
}

export function isSupportedDocFile(relPath: string): boolean {
  return SUPPORTED_EXTS.includes(extensionOf(relPath));
}

/** Null where no rule has a place for the file. */
export function inferFromPath(relPath: string): PathShape | PathHandler | null {
  const path = normalized(relPath);
  if (shouldIgnore(path)) return null;
  const rule = RULES.find(({ prefix }) => path.startsWith(prefix));
  if (rule) return "handler" in rule ? { handler: rule.handler } : shapeInFolder(rule, path);
  const loose = path.includes("/") ? undefined : LOOSE_RULES[extensionOf(path)];
  return loose ? { intent: [loose.intent], format: loose.format, tags: [] } : null;
}

export function codeFromFilename(relPath: string): string | null {
  return CODE_IN_NAME.exec(fileNameOf(relPath))?.[1] ?? null;
}

/** "weekly-review.md" is "Weekly Review". */
export function titleFromPath(relPath: string): string {
  const stem = withoutExtension(fileNameOf(relPath));
  if (stem.length > LONGEST_SLUG || /\s/.test(stem)) return stem;
  return stem.split(/[-_]/).filter(Boolean).map(capitalized).join(" ");
}

function shapeInFolder(rule: FolderRule, path: string): PathShape | null {
  const format = rule.formats ? rule.formats[extensionOf(path)] : "markdown";
  if (!format || !isSupportedDocFile(path)) return null;
  const folders = path.slice(rule.prefix.length).split("/").slice(0, -1);
  return { intent: [rule.intent], format, tags: rule.folderTags ? folders.filter(Boolean) : [] };
}

function normalized(path: string): string {
  return path.replace(/^\.?\/+/, "").replaceAll("\\", "/");
}

function fileNameOf(path: string): string {
  return normalized(path).split("/").at(-1) ?? "";
}

function extensionOf(path: string): string {
  const name = fileNameOf(path);
  return name.slice(withoutExtension(name).length).toLowerCase();
}
