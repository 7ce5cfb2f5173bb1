/** Markdown within a line: code, images, links and emphasis. */

import { escapeHtml } from "../../lib/text.ts";

/**
 * What is finished is taken out of the text, so that no later rule can change it, and a number
 * between two of these marks stands in its place.
 */
const MARK = "\uE000";
const STAND_IN = /\uE000(\d+)\uE000/g;

// A bracket that leads to no address is matched all the same, and left as it is: else the search
// would begin again at each of a thousand brackets in a row. For the same reason an address has
// a greatest length.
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

  // The text's own marks are held first, so that none of it can pass for a stand-in.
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

/** Addresses without a scheme, and those of the web and of mail. */
function isAllowed(url: string): boolean {
  // The browser skips control characters, and would find a scheme behind them.
  if ([...url].some((character) => character < " " || character === "\u007F")) return false;
  const [, scheme] = /^([a-z][a-z\d+.-]*):/i.exec(url) ?? [];
  return scheme === undefined || /^(https?|mailto)$/i.test(scheme);
}
