/** Renders Markdown to HTML. Any HTML in the document is escaped. */

import { escapeHtml, isBlank } from "../../lib/text.ts";
import { renderInline } from "./inline.ts";

export interface Heading {
  /** The id of the heading's element, which is unique within the document. */
  id: string;
  level: number;
  /** The heading's source text, neither rendered nor escaped. */
  text: string;
}

export interface Rendered {
  html: string;
  headings: Heading[];
}

/**
 * One reader is shared by all the rules for a document. A rule moves `at` past the lines it uses,
 * which is how the rules and the main loop stay in step.
 */
interface Reader {
  lines: string[];
  /** The index of the next line to read. */
  at: number;
  headings: Heading[];
  /** Maps each id in use to the last numeric suffix that was tried for it. */
  ids: Map<string, number>;
}

/**
 * Consumes one block and returns its HTML. If `line` does not start a block of this kind, it
 * consumes nothing and returns undefined.
 */
type BlockRule = (reader: Reader, line: string) => string | undefined;

/**
 * The first rule that matches wins, so the order matters: `rule` must precede `list`, or * * *
 * would become a list item.
 */
const BLOCKS: BlockRule[] = [fence, heading, rule, quote, table, list];

/** Lists nest at most this deep. Items that are indented further join the deepest list. */
const DEEPEST_LIST = 50;

export function renderMarkdown(md: string): Rendered {
  // Null and undefined give an empty text, whose single blank line renders as nothing.
  const lines = String(md ?? "").split(/\r\n|\r|\n/);
  const reader: Reader = { lines, at: 0, headings: [], ids: new Map() };
  const blocks: string[] = [];
  let paragraph: string[] = [];
  const endParagraph = () => {
    if (paragraph.length > 0) blocks.push(`<p>${renderInline(paragraph.join(" "))}</p>`);
    paragraph = [];
  };

  for (let line = lines[0]; line !== undefined; line = lines[reader.at]) {
    const block = readBlock(reader, line);
    if (block !== undefined) {
      // The paragraph collected so far is closed before the block is added, or it would come out
      // after it. The block's rule has already moved `reader.at`.
      endParagraph();
      blocks.push(block);
      continue;
    }
    if (isBlank(line)) endParagraph();
    else paragraph.push(line.trim());
    reader.at += 1;
  }
  endParagraph();
  return { html: blocks.join("\n"), headings: reader.headings };
}

function readBlock(reader: Reader, line: string): string | undefined {
  for (const read of BLOCKS) {
    const block = read(reader, line);
    if (block !== undefined) return block;
  }
  return undefined;
}

function readWhile(reader: Reader, belongs: (line: string) => boolean): string[] {
  const start = reader.at;
  while (reader.at < reader.lines.length && belongs(reader.lines[reader.at] ?? "")) reader.at += 1;
  return reader.lines.slice(start, reader.at);
}

function fence(reader: Reader, line: string): string | undefined {
  const [, ticks, language] = /^(`{3,})\s*([\w-]*)$/.exec(line.trim()) ?? [];
  if (!ticks) return undefined;
  // The opening line must be skipped first: without a language it equals its own closing line and
  // would end the block at once. The closing line needs the same number of backticks, so four do
  // not close a block opened with three.
  reader.at += 1;
  const code = readWhile(reader, (inner) => inner.trim() !== ticks).join("\n");
  reader.at += 1;
  return `<pre><code${language ? ` class="language-${language}"` : ""}>${escapeHtml(code)}</code></pre>`;
}

function heading(reader: Reader, line: string): string | undefined {
  const [, hashes, rest] = /^(#{1,6})\s+(.*)$/s.exec(line.trim()) ?? [];
  if (!hashes || rest === undefined) return undefined;
  reader.at += 1;
  // Removes closing hashes: "## B #" gives "B". The look-behind lets a match begin only at the
  // start of a run of hashes, so that a long run is not retried from each one.
  const text = rest.replace(/(?<!#)#+$/, "").trimEnd();
  const [id, level] = [freeId(slugOf(text), reader.ids), hashes.length];
  reader.headings.push({ id, level, text });
  return `<h${level} id="${id}">${renderInline(text)}</h${level}>`;
}

function slugOf(text: string): string {
  const plain = text.toLowerCase().replace(/[^a-z\d\s-]/g, "");
  return plain.trim().replace(/\s+/g, "-") || "section";
}

/**
 * With "intro" and "intro-1" taken, another "intro" tries 1, finds it in use and returns
 * "intro-2". The next one starts at 3, as the last number is remembered.
 */
function freeId(slug: string, ids: Map<string, number>): string {
  let id = slug;
  while (ids.has(id)) {
    const number = (ids.get(slug) ?? 0) + 1;
    ids.set(slug, number);
    id = `${slug}-${number}`;
  }
  ids.set(id, 0);
  return id;
}

function rule(reader: Reader, line: string): string | undefined {
  if (!/^[-*_]{3,}$/.test(line.replace(/\s/g, ""))) return undefined;
  reader.at += 1;
  return "<hr>";
}

function quote(reader: Reader): string | undefined {
  const lines = readWhile(reader, (line) => line.trimStart().startsWith(">"));
  if (lines.length === 0) return undefined;
  // Joins the lines into one inline text, so blocks inside a quote are not recognized: "> # a"
  // shows "# a".
  const text = lines.map((line) => line.trim().replace(/^>\s?/, "")).join(" ");
  return `<blockquote>${renderInline(text)}</blockquote>`;
}

function table(reader: Reader, line: string): string | undefined {
  // Looks at the next line without consuming it, because a header row makes a table only if
  // separators follow. With one column, |a| over |-| stays a paragraph.
  const separators = line.includes("|") ? cellsOf(reader.lines[reader.at + 1] ?? "") : [];
  if (separators.length < 2 || !separators.every((cell) => /^:?-+:?$/.test(cell))) return undefined;
  reader.at += 2;
  const styles = separators.map(alignment);
  const row = (text: string, tag: "th" | "td") => {
    const cells = cellsOf(text).map(
      (cell, index) => `<${tag}${styles[index] ?? ""}>${renderInline(cell)}</${tag}>`,
    );
    return `<tr>${cells.join("")}</tr>`;
  };
  const body = readWhile(reader, (text) => text.includes("|")).map((text) => row(text, "td"));
  return `<table><thead>${row(line, "th")}</thead><tbody>${body.join("")}</tbody></table>`;
}

function cellsOf(row: string): string[] {
  const inner = row.trim().replace(/^\||\|$/g, "");
  return inner.split("|").map((cell) => cell.trim());
}

function alignment(separator: string): string {
  const [left, right] = [separator.startsWith(":"), separator.endsWith(":")];
  if (!left && !right) return "";
  return ` style="text-align:${left && right ? "center" : left ? "left" : "right"}"`;
}

interface Item {
  indent: number;
  isOrdered: boolean;
  texts: string[];
  nested: string[];
}

function list(reader: Reader, line: string, depth = 1): string | undefined {
  const first = itemOf(line);
  if (!first) return undefined;
  const items = [first];
  reader.at += 1;
  for (let last = first; skipToListLine(reader, first.indent); ) {
    const next = reader.lines[reader.at] ?? "";
    const item = itemOf(next);
    if (item && item.indent > first.indent && depth < DEEPEST_LIST) {
      // The nested call consumes its own lines, so `at` must not be advanced here. Its HTML goes
      // to the latest item: "- b" indented under "- a" ends up inside the entry of a.
      last.nested.push(list(reader, next, depth + 1) ?? "");
      continue;
    }
    // The kind of marker is not compared, so "- b" after "1. a" joins the ordered list.
    if (item) items.push(item);
    else last.texts.push(next.trim());
    last = item ?? last;
    reader.at += 1;
  }
  const tag = first.isOrdered ? "ol" : "ul";
  const entries = items.map(
    ({ texts, nested }) => `<li>${renderInline(texts.join(" "))}${nested.join("")}</li>`,
  );
  return `<${tag}>${entries.join("")}</${tag}>`;
}

/** Returns whether the list at `indent` continues. Blank lines are consumed only if it does. */
function skipToListLine(reader: Reader, indent: number): boolean {
  const start = reader.at;
  const blanks = readWhile(reader, isBlank);
  const line = reader.lines[reader.at];
  const item = itemOf(line ?? "");
  // A plain line continues the item only without a blank line before it, while an item at this
  // indent or deeper goes on even after one.
  const goesOn = item ? item.indent >= indent : line !== undefined && blanks.length === 0;
  // Giving the blank lines back lets an outer list see them too. Otherwise text after a blank line
  // would end the nested list but be added to the outer item.
  if (!goesOn) reader.at = start;
  return goesOn;
}

function itemOf(line: string): Item | undefined {
  const [, indent = "", marker, text = ""] = /^(\s*)([-*+]|\d+\.)\s+(.*)$/s.exec(line) ?? [];
  if (!marker) return undefined;
  return {
    indent: indent.length,
    isOrdered: marker.endsWith("."),
    texts: [text.trim()],
    nested: [],
  };
}
