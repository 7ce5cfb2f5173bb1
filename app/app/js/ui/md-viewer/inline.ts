/** Renders inline Markdown: code, images, links and emphasis. */

import { escapeHtml } from "../../lib/text.ts";

/**
 * Finished HTML is taken out of the text so that later rules cannot change it. Its placeholder is
 * an index between two of these marks.
 */
const MARK = "\uE000";
const STAND_IN = /\uE000(\d+)\uE000/g;

// The target is optional, so a bracket without a URL still matches and is left unchanged. Otherwise
// the search would restart at each bracket of a long run and take quadratic time. The URL's length
// is limited for the same reason.
const TARGET = String.raw`(?:\]\(([^)\s]{1,4096})(?:\s+"([^"]*)")?\))?`;
const IMAGE = new RegExp(String.raw`!\[([^\]]*)${TARGET}`, "g");
const LINK = new RegExp(String.raw`\[([^\]]+)${TARGET}`, "g");

const EMPHASES = [
  [/\*\*([^*]+)\*\*/g, "strong"],
  [/__([^_]+)__/g, "strong"],
  [/(?<!\*)\*([^*\n]+)\*(?!\*)/g, "em"],
  [/(?<!_)_([^_\n]+)_(?!_)/g, "em"],
  [/~~([^~]+)~~/g, "del"],
] as const;

export function renderInline(source: string): string {
  const held: { html: string; source: string }[] = [];
  const restore = (text: string, form: "html" | "source") =>
    text.replace(STAND_IN, (_, index: string) => held[Number(index)]?.[form] ?? "");
  const literal = (text: string) => restore(text, "source");
  const hold = (html: string, original = "") =>
    `${MARK}${held.push({ html, source: literal(original) }) - 1}${MARK}`;
  const attribute = (name: string, text: string) => ` ${name}="${escapeHtml(literal(text))}"`;
  const titled = (title?: string) => (title ? attribute("title", title) : "");

  // Marks in the source are replaced first, so that the source cannot forge a placeholder.
  held.push({ html: MARK, source: MARK });
  let text = source
    .replaceAll(MARK, `${MARK}0${MARK}`)
    .replace(/`([^`]+)`/g, (span, code: string) =>
      hold(`<code>${escapeHtml(literal(code))}</code>`, span),
    )
    .replace(IMAGE, (whole, alt: string, url?: string, title?: string) => {
      if (!url || !isAllowed(literal(url))) return whole;
      return hold(`<img${attribute("src", url)}${attribute("alt", alt)}${titled(title)}>`, whole);
    })
    .replace(LINK, (whole, label: string, url?: string, title?: string) => {
      if (!url || !isAllowed(literal(url))) return whole;
      return `${hold(`<a${attribute("href", url)}${titled(title)}>`)}${label}${hold("</a>")}`;
    });
  for (const [pattern, tag] of EMPHASES) {
    text = text.replace(pattern, (_, inner) => `${hold(`<${tag}>`)}${inner}${hold(`</${tag}>`)}`);
  }
  return restore(escapeHtml(text), "html");
}

/** Allows http, https and mailto URLs, and URLs without a scheme. */
function isAllowed(url: string): boolean {
  // Browsers ignore control characters in a URL, so these could hide a scheme from the check.
  if ([...url].some((character) => character < " " || character === "\u007F")) return false;
  const [, scheme] = /^([a-z][a-z\d+.-]*):/i.exec(url) ?? [];
  return scheme === undefined || /^(https?|mailto)$/i.test(scheme);
}
