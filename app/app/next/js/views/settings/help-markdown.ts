/**
 * The small markdown of the help articles: headings, flat lists, code blocks, bold and code.
 * Unlike in a note, every line is a block of its own, and there are no links.
 */

import { escapeHtml, isBlank } from "#js/lib/text.ts";

const FENCE = "```";
const HEADING = /^(#{1,3}) (.*)/s;
const ITEM = /^\s*(?:([-*])|\d+\.)\s+(.*)/s;

/** Returns markup in which all of the source's text is escaped. */
export function renderMarkdown(src: string): string {
  let html = "";
  let openList: "ul" | "ol" | undefined;
  let isInCode = false;

  function closeList(): void {
    if (openList) html += `</${openList}>`;
    openList = undefined;
  }

  for (const line of src.split("\n")) {
    const item = ITEM.exec(line);
    if (line.startsWith(FENCE)) {
      html += isInCode ? "</code></pre>" : "<pre><code>";
      isInCode = !isInCode;
    } else if (isInCode) {
      html += `${escapeHtml(line)}\n`;
    } else if (item) {
      const [, bullet, text = ""] = item;
      // An item joins the open list, even one of the other kind.
      if (!openList) {
        openList = bullet ? "ul" : "ol";
        html += `<${openList}>`;
      }
      html += `<li>${inlineMd(text)}</li>`;
    } else {
      closeList();
      html += headingOrParagraph(line);
    }
  }
  if (isInCode) html += "</code></pre>";
  closeList();
  return html;
}

function headingOrParagraph(line: string): string {
  const [, marks, text = line] = HEADING.exec(line) ?? [];
  const tag = marks ? `h${marks.length + 1}` : "p";
  return isBlank(line) ? "" : `<${tag}>${inlineMd(text)}</${tag}>`;
}

function inlineMd(text: string): string {
  return escapeHtml(text)
    .replace(/\*\*([^*]+)\*\*/g, "<strong>$1</strong>")
    .replace(/`([^`]+)`/g, "<code>$1</code>");
}
