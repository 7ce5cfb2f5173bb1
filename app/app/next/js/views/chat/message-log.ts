/** The open conversation's messages, or the starter cards if it has none. */

import {
  type ChatContentPart,
  type ChatMessage,
  CONTENT_TEXT,
  CONTENT_TOOL_USE,
  ROLE_TOOL_RESULT,
} from "#js/chat/chat-types.ts";
import { button, h } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";

export interface MessageLog {
  el: HTMLElement;
  /** Replaces all that is shown, including an error. */
  show(messages: readonly ChatMessage[]): void;
  /** Adds a piece to the message's last run of text. Does nothing if the message is not shown. */
  appendText(messageId: string, text: string): void;
  /**
   * Takes the place of an earlier error, so there is at most one, below the messages.
   */
  appendError(text: string): void;
}

/**
 * The heading and the hint are shown on the card. The text is what goes into the field.
 */
const STARTER_PROMPTS = [
  {
    heading: "Where did my money go this month?",
    hint: "Top categories by spend",
    text: "Where did my money go this month? Show top categories by spend.",
  },
  {
    heading: "Recurring subscriptions over $20",
    hint: "Find ongoing charges",
    text: "List recurring subscriptions over $20 with their cadence.",
  },
  {
    heading: "Compare this month to last",
    hint: "Spend by category",
    text: "Compare my category spend this month vs last month.",
  },
  {
    heading: "Help me set a grocery budget",
    hint: "Suggest a target",
    text: "Based on my last 6 months of grocery spend, suggest a reasonable monthly budget.",
  },
];

const INTRODUCTION =
  "Start a conversation. By default no transaction data is sent — " +
  "use the privacy chip below the input to share aggregates or rows.";

export function createMessageLog(onStarter: (text: string) => void): MessageLog {
  const column = h("div", { class: "chat-log__column" });
  const el = h(
    "div",
    {
      class: "chat-log",
      role: "log",
      "aria-live": "polite",
      "aria-label": "Messages",
      tabindex: 0,
    },
    column,
  );
  // Built once and used again, so an empty conversation that is refreshed keeps the same cards and
  // their focus.
  const welcome = renderWelcome(onStarter);
  // Maps a message's id to its element in the column, so that a streamed piece finds its place
  // without a redraw.
  let bubbles = new Map<string, HTMLElement>();
  let scrolling = 0;

  function scrollToEnd(): void {
    el.scrollTop = el.scrollHeight;
  }

  /**
   * Leaves the unchanged elements at the start in place, so that they keep the focus and the text
   * selection, and a screen reader does not announce them again.
   */
  function setContent(elements: HTMLElement[]): void {
    // A copy, because the live collection would shift while elements are removed.
    const shown = [...column.children];
    // With A, B, C shown and A, D, C wanted, the index is 1: B and C go, D and the new C are
    // appended. An old element without a counterpart is compared with null and so counts as
    // changed.
    const changed = shown.findIndex((old, index) => !old.isEqualNode(elements[index] ?? null));
    // No difference gives -1. Then everything shown stays, and just the additional elements are
    // appended.
    const kept = changed < 0 ? shown.length : changed;
    for (const old of shown.slice(kept)) old.remove();
    column.append(...elements.slice(kept));
  }

  return {
    el,
    show(messages) {
      // Tool results are left out, so a conversation with nothing else shows the welcome.
      const visible = messages.filter(({ role }) => role !== ROLE_TOOL_RESULT);
      setContent(visible.length > 0 ? visible.map(renderBubble) : [welcome]);
      // Read back from the column, because setContent drops a new bubble that equals the one in
      // place. Pieces written to the dropped copy would never be seen.
      const drawn = column.querySelectorAll<HTMLElement>(".chat-message");
      bubbles = new Map(Array.from(drawn, (bubble) => [bubble.dataset.id ?? "", bubble]));
      if (visible.length > 0) scrollToEnd();
    },
    appendText(messageId, text) {
      const bubble = bubbles.get(messageId);
      if (!bubble) return;
      const last = bubble.lastElementChild;
      // After a tool line the last element is no text, so the answer goes on in a new paragraph
      // below it.
      const run = last?.matches(".chat-text") ? last : bubble.appendChild(renderText(""));
      // Extending the text node in place spares the rest of the paragraph, including a selection
      // in it.
      if (run.lastChild instanceof Text) run.lastChild.appendData(text);
      else run.append(text);
      // Scrolling forces a layout, so it is done once per frame and not once per piece.
      cancelAnimationFrame(scrolling);
      scrolling = requestAnimationFrame(scrollToEnd);
    },
    appendError(text) {
      column.querySelector(".chat-error")?.remove();
      // The error is a plain child of the column and matches no bubble, so the next show removes
      // it.
      column.append(h("p", { class: "chat-error" }, text));
      scrollToEnd();
    },
  };
}

function renderBubble({ id, role, contents }: ChatMessage): HTMLElement {
  // The id in the data attribute is what show later builds its map from.
  const props = { class: `chat-message chat-message--${role}`, "data-id": id };
  return h("div", props, ...contents.map(renderPart));
}

/**
 * Parts of other types have no drawing of their own and give undefined.
 */
function renderPart(part: ChatContentPart): HTMLElement | undefined {
  if (part.type === CONTENT_TEXT) return renderText(part.text);
  if (part.type === CONTENT_TOOL_USE) return h("p", { class: "chat-tool" }, `wrench ${part.name}`);
  return undefined;
}

function renderText(text: string): HTMLElement {
  return h("p", { class: "chat-text" }, text);
}

function renderWelcome(onStarter: (text: string) => void): HTMLElement {
  const cards = STARTER_PROMPTS.map(({ heading, hint, text }) =>
    button(
      { class: "chat-starter", onclick: () => onStarter(text) },
      h("strong", {}, heading),
      h("span", {}, hint),
    ),
  );
  const welcome = h(
    "div",
    { class: "chat-welcome" },
    h("span", { class: "chat-welcome__glyph" }, icon("sparkles")),
    h("h2", {}, "How can I help?"),
    h("p", {}, INTRODUCTION),
    h("div", { class: "chat-starters" }, ...cards),
  );
  // Drawn here because the welcome may enter the column long after the view has drawn its own
  // icons.
  drawIcons(welcome);
  return welcome;
}
