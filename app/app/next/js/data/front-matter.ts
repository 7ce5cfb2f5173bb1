/** The block of `key: value` lines at the top of a note: a small part of YAML, which never fails. */

import { isPresent } from "#js/lib/records.ts";
import { isBlank } from "#js/lib/text.ts";
import type { PathShape } from "./document-path-rules.ts";

/** Numbers and truth values stay text. */
export type Frontmatter = Record<string, string | string[] | null>;

export interface ParsedNote {
  frontmatter: Frontmatter;
  body: string;
  /** The line of the opening fence, from 0. */
  fenceStart?: number;
}

export interface MergedShape extends PathShape {
  title?: string;
  code?: string;
}

const FENCE = /^---\s*$/;
const PAIR = /^([A-Za-z_]\w*)\s*:(.*)$/s;
/** An item of a list with its comma. A quote that is never closed runs to the end. */
const LIST_ITEM = /((?:"[^"]*"?|'[^']*'?|[^,"'])*)(?:,|$)/g;

/** A block that is not closed is no front matter, and stays in the body. */
export function parseFrontmatter(text?: string | null): ParsedNote {
  const whole = (text ?? "").replace(/^\uFEFF/, "");
  const lines = whole.split(/\r?\n/);
  const fenceStart = lines.findIndex((line) => !isBlank(line));
  const fenceEnd = lines.findIndex((line, index) => index > fenceStart && FENCE.test(line));
  if (!FENCE.test(lines[fenceStart] ?? "") || fenceEnd < 0) return { frontmatter: {}, body: whole };

  const pairs = lines.slice(fenceStart + 1, fenceEnd).flatMap((line) => {
    const [, key, value = ""] = PAIR.exec(line) ?? [];
    return key ? [[key, readValue(value.trim())] as const] : [];
  });
  const body = lines.slice(fenceEnd + 1).join("\n");
  return { frontmatter: Object.fromEntries(pairs), body: body.replace(/^\n+/, ""), fenceStart };
}

/** The front matter's intent and format take the place of the path's; its tags join those. */
export function applyFrontmatterOverride(
  inferred: Partial<PathShape> | null | undefined,
  frontmatter: Frontmatter = {},
): MergedShape {
  const { intent, format, tags } = frontmatter;
  const merged: MergedShape = {
    intent: [intent ?? inferred?.intent ?? []].flat(),
    format: isPresent(format) ? String(format) : inferred?.format || "markdown",
    tags: [...(inferred?.tags ?? [])],
  };
  for (const written of [tags ?? []].flat()) {
    const tag = written.replace(/^#/, "");
    if (tag && !merged.tags.includes(tag)) merged.tags.push(tag);
  }
  for (const key of ["title", "code"] as const) {
    const value = String(frontmatter[key] ?? "");
    if (value) merged[key] = value;
  }
  return merged;
}

function readValue(text: string): Frontmatter[string] {
  if (/^(|~|null)$/i.test(text)) return null;
  if (!text.startsWith("[") || !text.endsWith("]")) return unquoted(text);
  const matches = [...text.slice(1, -1).matchAll(LIST_ITEM)];
  // What has no comma after it is the last item, and counts only where it holds something.
  const items = matches.filter(([whole, item = ""]) => whole !== item || !isBlank(item));
  return items.map(([, item = ""]) => unquoted(item.trim()));
}

function unquoted(text: string): string {
  return text.replace(/^(["'])(.*)\1$/s, "$2");
}
