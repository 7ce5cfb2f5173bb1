/** One message: its frame, which opens the menu, and its body with quote, parts and reactions. */

import { familyChat } from "#js/family-chat/index.ts";
import {
  CONTENT_ACCOUNT_LINK,
  CONTENT_IMAGE,
  CONTENT_SYSTEM,
  CONTENT_TEXT,
  CONTENT_TX_LINK,
  type FamilyContentPart,
} from "#js/family-chat/records.ts";
import { attempt } from "#js/lib/attempt.ts";
import { button, type Child, classes, h } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import type { Quote } from "./labels.ts";
import type { ReactionGroup } from "./runs.ts";

export type Direction = "incoming" | "outgoing";

/** Everything that a bubble's body shows. */
export interface BubbleContent {
  quote?: Quote;
  parts: FamilyContentPart[];
  isEdited: boolean;
  reactions: ReactionGroup[];
}

export interface BubbleActions {
  onQuote(messageId: string): void;
  onReact(emoji: string): void;
}

const LONG_PRESS_MS = 500;

/** Returns an empty bubble. A right click, a long press, the menu key and Enter call `onMenu`. */
export function renderBubble(
  messageId: string,
  direction: Direction,
  onMenu: (bubble: HTMLElement) => void,
): HTMLElement {
  // `clearTimeout` ignores undefined and a timer that has already fired, so `cancelPress` may run
  // at any time.
  let press: ReturnType<typeof setTimeout> | undefined;
  const cancelPress = () => clearTimeout(press);

  // This runs half a second after the press. A redraw may have taken the bubble off the page by
  // then, and a menu must not open on an element that is gone.
  function onLongPress(): void {
    // Selecting text also keeps the button down.
    if (el.isConnected && getSelection()?.type !== "Range") onMenu(el);
  }

  // Preventing the default keeps the browser's own context menu shut. Where a touch that is held
  // also raises `contextmenu`, cancelling the timer keeps the menu from opening a second time.
  function openMenu(event: Event): void {
    event.preventDefault();
    cancelPress();
    onMenu(el);
  }

  const el = h("div", {
    class: `family-bubble family-bubble--${direction}`,
    role: "article",
    "data-message-id": messageId,
    "data-key": messageId,
    oncontextmenu: openMenu,
    onkeydown(event) {
      // Enter on a link or button inside the bubble also arrives here. The target check leaves
      // that key to the inner element.
      if (event.key === "Enter" && event.target === el) openMenu(event);
    },
    onpointerdown(event) {
      // A second pointer would overwrite `press`, and the first timer could then no longer be
      // cancelled.
      cancelPress();
      // Button 0 is the main button or a touch. The right button opens the menu through
      // `contextmenu`.
      if (event.button === 0) press = setTimeout(onLongPress, LONG_PRESS_MS);
    },
    onpointerup: cancelPress,
    onpointerleave: cancelPress,
  });
  return el;
}

export function renderBubbleBody(content: BubbleContent, actions: BubbleActions): HTMLElement {
  const { quote, parts, isEdited, reactions } = content;
  return h(
    "div",
    { class: "family-bubble__body" },
    quote && renderReplyQuote(quote, actions),
    ...parts.map(renderContentPart),
    isEdited && h("span", { class: "family-bubble__edited" }, "· edited"),
    reactions.length > 0 && renderReactions(reactions, actions),
  );
}

/**
 * The id handed to `onQuote` is that of the quoted message, not of the message that shows the
 * quote.
 */
function renderReplyQuote({ messageId, name, body }: Quote, { onQuote }: BubbleActions) {
  return button(
    { class: "family-bubble__reply", onclick: () => onQuote(messageId) },
    h("span", { class: "family-bubble__reply-name quib-cut" }, name),
    h("span", { class: "family-bubble__reply-body quib-cut" }, body),
  );
}

/**
 * A type that is not listed gives null, so one unknown part does not stop the rest of the message
 * from being drawn.
 */
function renderContentPart(part: FamilyContentPart): Child {
  switch (part.type) {
    case CONTENT_TEXT:
      return h("span", {}, part.text);
    case CONTENT_IMAGE:
      // With `||`, an empty text also becomes "Photo", so `showName` has a name to show.
      return renderPhoto(part.attachmentId, part.alt || "Photo");
    case CONTENT_TX_LINK:
      return renderLink("transactions", "Transaction", String(part.txId), part.snippet);
    case CONTENT_ACCOUNT_LINK:
      return renderLink("accounts", "Account", String(part.accountId), part.snippet);
    case CONTENT_SYSTEM:
      return h("span", { class: "family-bubble__system" }, part.event);
    default:
      return null;
  }
}

/** A photo that lies on another device, and a file that is no picture, show as their name. */
function renderPhoto(attachmentId: string, alt: string): HTMLElement {
  // The image starts without a source and gets one when the blob's URL arrives. `onerror` covers
  // data that the browser cannot decode.
  const image = h("img", { class: "family-image-attachment", alt, onerror: showName });

  function showName(): void {
    const name = h("div", { class: "family-bubble__photo-name" }, icon("paperclip"), alt);
    // The name is made after the bubble was drawn, so its icon has to be drawn separately.
    drawIcons(name);
    image.replaceWith(name);
  }

  // A missing URL and a rejected promise both end in `showName`, so no rejection is left
  // unhandled.
  familyChat.getAttachmentBlobUrl(attachmentId).then((url) => {
    if (url) image.src = url;
    else showName();
  }, showName);
  return image;
}

/**
 * Without a snippet, the id "abcdef123" in the "transactions" view links to
 * "#transactions/abcdef123" and reads "Transaction abcdef". An id that cannot be encoded leaves
 * the part after the slash empty.
 */
function renderLink(view: string, noun: string, id: string, snippet?: string | null): HTMLElement {
  // Encoding throws on half a surrogate pair.
  const href = `#${view}/${attempt(() => encodeURIComponent(id)) ?? ""}`;
  return h("a", { class: "family-bubble__link", href }, snippet || `${noun} ${id.slice(0, 6)}`);
}

function renderReactions(groups: ReactionGroup[], actions: BubbleActions): HTMLElement {
  const pills = groups.map((group) => renderReactionPill(group, actions));
  return h("div", { class: "family-bubble__reactions" }, ...pills);
}

/**
 * The names "Anna" and "Ben" give the title "Anna, Ben" and the count 2, while a single name shows
 * no count. `onclick` reports the emoji whether or not the user has already reacted with it, so
 * adding or removing is up to `onReact`.
 */
function renderReactionPill({ emoji, names, isMine }: ReactionGroup, { onReact }: BubbleActions) {
  return button(
    {
      class: classes("family-reaction-pill", isMine && "is-mine"),
      title: names.join(", "),
      "aria-pressed": String(isMine),
      onclick: () => onReact(emoji),
    },
    h("span", { class: "family-reaction-pill__emoji quib-cut" }, emoji),
    names.length > 1 && h("span", { class: "family-reaction-pill__count" }, names.length),
  );
}
