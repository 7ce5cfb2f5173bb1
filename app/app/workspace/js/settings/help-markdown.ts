/**
 * The markdown of the help articles, as the workspace shows it: headings, flat lists, bold,
 * emphasis, code and links. Every line is a block of its own.
 */

import { escapeHtml, isBlank } from "#js/lib/text.ts";

type ListKind = "ul" | "ol";

interface RenderState {
  html: string;
  openList?: ListKind;
}

const HEADING = /^(#{1,3}) (.*)/s;
const ITEM = /^(?:([-*]) |\d+\. )(.*)/s;

/** Returns markup in which all of the source's text is escaped. */
export function renderMarkdown(source: string): string {
  const state: RenderState = { html: "" };
  for (const line of source.split("\n")) _renderMarkdownLine(line, state);
  openList(state);
  return state.html;
}

export function _renderMarkdownLine(line: string, state: RenderState): void {
  const [, marks, title = ""] = HEADING.exec(line) ?? [];
  const [item, bullet, text = ""] = ITEM.exec(line) ?? [];
  openList(state, item === undefined ? undefined : bullet ? "ul" : "ol");
  if (marks) {
    const tag = marks.length === 3 ? "h3" : "h2";
    state.html += `<${tag}>${_inline(title)}</${tag}>`;
  } else if (item !== undefined) {
    state.html += `<li>${_inline(text)}</li>`;
  } else if (line.startsWith("|")) {
    state.html += `<p class="faq-table-row">${_inline(line)}</p>`;
  } else if (!isBlank(line) && !line.startsWith("```")) {
    state.html += `<p>${_inline(line)}</p>`;
  }
}

/** The marks count in the whole text, also within code. */
export function _inline(text: string): string {
  return escapeHtml(text)
    .replace(/`([^`]+)`/g, "<code>$1</code>")
    .replace(/\*\*(.+?)\*\*/g, "<strong>$1</strong>")
    .replace(/\*(.+?)\*/g, "<em>$1</em>")
    .replace(/\[([^\]]+)\]\(([^)]+)\)/g, (_, label: string, target: string) =>
      target.startsWith("https://")
        ? `<a href="${target}" target="_blank" rel="noopener">${label}</a>`
        : label,
    );
}

/** Closes an open list of another kind, and opens one of this kind. Without a kind, none stays open. */
function openList(state: RenderState, kind?: ListKind): void {
  if (state.openList === kind) return;
  if (state.openList) state.html += `</${state.openList}>`;
  if (kind) state.html += `<${kind}>`;
  state.openList = kind;
}
