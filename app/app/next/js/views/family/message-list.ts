/** The open thread's messages, in runs under day separators. Scrolling up loads older ones. */

import { familyChat } from "#js/family-chat/index.ts";
import {
  type FamilyMessage,
  type FamilyThread,
  THREAD_KIND_DIRECT,
} from "#js/family-chat/records.ts";
import { classes, h } from "#js/lib/dom.ts";
import { keepingFocus, moveFocus } from "#js/lib/focus.ts";
import { renderAvatar } from "./avatars.ts";
import { type BubbleContent, renderBubble, renderBubbleBody } from "./bubble.ts";
import { renderNotice } from "./cards.ts";
import { createElementCache, patchChildren } from "./element-cache.ts";
import { type Household, nameOf, othersIn } from "./household.ts";
import { computeReceiptText, dayLabel, NOT_SENT, quoteOf } from "./labels.ts";
import { memberColors } from "./member-colors.ts";
import { groupIntoRuns, groupReactions, type Run } from "./runs.ts";

export interface OpenThread {
  household: Household;
  thread: FamilyThread;
  /** The loaded messages, oldest first. */
  messages: FamilyMessage[];
}

export interface MessageListOptions {
  onMenu(bubble: HTMLElement, message: FamilyMessage, household: Household): void;
  onReact(messageId: string, emoji: string): void;
}

export interface MessageList {
  el: HTMLElement;
  /** Replaces the loaded messages and scrolls to the last one. */
  show(open: OpenThread | undefined): void;
  refreshTypingIndicator(): void;
  refreshReceipts(): void;
}

/**
 * This also serves as the sign that older messages may exist: with fewer than 50 loaded, loadOlder
 * does not ask for more.
 */
export const PAGE_SIZE = 50;

/** Older messages are loaded within this many pixels of the top. */
const SCROLLBACK_ZONE = 80;
const FLASH_MS = 800;

export function createMessageList(options: MessageListOptions, signal: AbortSignal): MessageList {
  const el = h("div", {
    class: "family-active__messages",
    role: "log",
    "aria-live": "polite",
    "aria-label": "Messages",
    onkeydown: (event) => moveFocus(event, bubbles(), "column"),
    onscroll() {
      // Scroll events come in quick succession near the top. loadOlder itself turns away the calls
      // made while a page is on its way.
      if (el.scrollTop <= SCROLLBACK_ZONE) void loadOlder();
    },
  });
  const dots = [1, 2, 3].map(() => h("span", { class: "family-typing__dot" }));
  const typing = h("div", { class: "family-typing", role: "img", "aria-label": "Typing" }, ...dots);
  const greeting = renderNotice("Say hello 👋", "Send the first message to start the thread.");
  const { reuse, sweep } = createElementCache();
  const end = followEnd(el, signal);
  let open: OpenThread | undefined;
  let isLoadingOlder = false;

  function bubbles(): HTMLElement[] {
    return [...el.querySelectorAll<HTMLElement>(".family-bubble")];
  }

  // Redraws the whole thread from open. Elements come from the cache by key, so a key must contain
  // everything its builder draws, or a change would not show.
  function renderMessages(): void {
    keepingFocus(el, () => {
      patchChildren(el, open ? renderThread(open) : []);
      // Tab stops at the last bubble only. The arrow keys reach the others.
      const all = bubbles();
      for (const bubble of all) bubble.tabIndex = bubble === all.at(-1) ? 0 : -1;
    });
    sweep();
  }

  // The false entries stand for parts that are absent, such as a separator within a day, and are
  // left to patchChildren.
  function renderThread(shown: OpenThread): (HTMLElement | false)[] {
    if (shown.messages.length === 0) return [greeting];
    const runs = groupIntoRuns(shown.messages).flatMap((run) => [
      run.startsDay && renderSeparator(run),
      renderRun(shown, run),
    ]);
    return [...runs, isAnyoneTyping() && typing];
  }

  function renderSeparator({ id, time }: Run): HTMLElement {
    const label = dayLabel(time, new Date());
    // The label is part of the key because the same day can get another label once the current
    // date has moved on.
    return reuse(["day", id, label], () => h("div", { class: "family-day-separator" }, label));
  }

  function renderRun(shown: OpenThread, run: Run): HTMLElement {
    const isOwn = run.senderId === shown.household.self.id;
    const className = `family-run family-run--${isOwn ? "outgoing" : "incoming"}`;
    // The class is set only when the frame is built, so isOwn belongs in the key. The run's
    // content is not in it, because patchChildren updates that on every draw.
    const frame = reuse(["run", run.id, isOwn], () => h("div", { class: className }));
    return patchChildren(frame, [
      !isOwn && shown.thread.kind !== THREAD_KIND_DIRECT && renderHead(shown.household, run),
      ...run.messages.map((message) => renderMessage(shown, message, message.id === run.id)),
      isOwn && renderReceipts(shown, run),
    ]);
  }

  function renderHead(household: Household, { id, senderId }: Run): HTMLElement {
    const name = nameOf(household, senderId) || "?";
    const color = memberColors(senderId, household.membersById.get(senderId)?.color).name;
    return reuse(["head", id, name, color], () => {
      const label = h("span", { class: "family-run__head-name" }, name);
      label.style.color = color;
      return h("div", { class: "family-run__head quib-cut" }, label);
    });
  }

  function renderReceipts({ household, thread }: OpenThread, run: Run): HTMLElement | false {
    // The send state is not stored in the message, so it is looked up on each draw. That is why
    // refreshReceipts is simply a redraw.
    const sent = run.messages.map((each) => ({
      ...each,
      sendState: familyChat.sendState(each.id),
    }));
    const text = computeReceiptText(sent, othersIn(household, thread), new Date());
    if (!text) return false;
    const className = classes("family-run__receipts", text === NOT_SENT && "is-unsent");
    return reuse(["receipts", run.id, text], () => h("div", { class: className }, text));
  }

  function renderMessage(shown: OpenThread, message: FamilyMessage, isFirst: boolean): HTMLElement {
    const { household } = shown;
    const { id, senderId, replyTo } = message;
    const direction = senderId === household.self.id ? "outgoing" : "incoming";
    // Only loaded messages are searched. A reply to an older one shows no quote until scrolling
    // back has loaded that message.
    const quoted = replyTo ? shown.messages.find((other) => other.id === replyTo) : undefined;
    const content: BubbleContent = {
      quote: quoted && quoteOf(household, quoted),
      parts: message.contents,
      isEdited: Boolean(message.edited?.at),
      reactions: groupReactions(household, message),
    };
    const actions = { onQuote: reveal, onReact: (emoji: string) => options.onReact(id, emoji) };
    // The frame is keyed without the content, so a new reaction or an edit replaces the body
    // inside it while the bubble keeps its identity. Focus, an open menu's anchor and the scroll
    // correction in loadOlder rely on that.
    const frame = reuse(["bubble", id, direction], () =>
      renderBubble(id, direction, (bubble) => openMenu(bubble, id)),
    );
    return patchChildren(frame, [
      direction === "incoming" && renderAvatarSlot(household, message, isFirst),
      reuse(["body", id, content], () => renderBubbleBody(content, actions)),
    ]);
  }

  function renderAvatarSlot(household: Household, message: FamilyMessage, isFilled: boolean) {
    const { id, senderId } = message;
    const props = { class: "family-bubble__avatar-slot", "aria-hidden": "true" };
    // A slot that is not the first of its run stays in place but empty, with false in its key. A
    // filled one has the member's record in its key, so a changed member gets a new avatar.
    return reuse(["avatar", id, isFilled && [senderId, household.membersById.get(senderId)]], () =>
      h("div", props, isFilled && renderAvatar(household, senderId)),
    );
  }

  function openMenu(bubble: HTMLElement, messageId: string): void {
    // A bubble outlives a redraw, so its message is looked up anew.
    const message = open?.messages.find(({ id }) => id === messageId);
    if (open && message) options.onMenu(bubble, message, open.household);
  }

  // Scrolls to a quoted message and marks it briefly. If no bubble has this id, each step does
  // nothing.
  function reveal(messageId: string): void {
    const bubble = bubbles().find(({ dataset }) => dataset.messageId === messageId);
    const isStill = matchMedia("(prefers-reduced-motion: reduce)").matches;
    bubble?.scrollIntoView({ behavior: isStill ? "instant" : "smooth", block: "center" });
    bubble?.classList.add("flash");
    setTimeout(() => bubble?.classList.remove("flash"), FLASH_MS);
  }

  async function loadOlder(): Promise<void> {
    const asked = open;
    // Nothing is fetched without a thread, during another fetch, or when less than a full page is
    // loaded, since the first page then already held everything.
    if (!asked || isLoadingOlder || asked.messages.length < PAGE_SIZE) return;
    isLoadingOlder = true;
    const [oldest] = asked.messages;
    // Several messages can share one send time, so the time alone cannot mark the page boundary.
    // The id tells them apart.
    const query = { limit: PAGE_SIZE, before: oldest?.sentAt ?? "", beforeId: oldest?.id };
    // A failed fetch counts as an empty page. The list stays as it is, and the next scroll near
    // the top tries again.
    const older = await familyChat.listMessages(asked.thread.id, query).catch(() => []);
    isLoadingOlder = false;
    // After a reload, or in another thread, this page no longer fits in front.
    if (open !== asked || older.length === 0) return;
    // The same element is measured before and after the redraw. If its top moves from 20 to 4020
    // pixels, the list scrolls by 4000 and the bubble stays where the user saw it.
    const [first] = bubbles();
    const topOfFirst = () => first?.getBoundingClientRect().top ?? 0;
    const before = topOfFirst();
    open = { ...asked, messages: [...older, ...asked.messages] };
    renderMessages();
    el.scrollBy(0, topOfFirst() - before);
  }

  function isAnyoneTyping(): boolean {
    if (!open || open.messages.length === 0) return false;
    return familyChat.typing.members(open.thread.id, open.household.self.id).length > 0;
  }

  return {
    el,
    show(next) {
      // The new object also invalidates a running loadOlder, which compares open by identity. The
      // jump must follow the drawing, because it needs the new scroll height.
      open = next;
      renderMessages();
      end.jump();
    },
    refreshTypingIndicator() {
      // The indicator is added or removed directly, without redrawing the messages. One that is
      // already connected stays untouched.
      if (!isAnyoneTyping()) typing.remove();
      else if (!typing.isConnected) {
        el.append(typing);
        end.jump();
      }
    },
    refreshReceipts: renderMessages,
  };
}

/** Keeps a list at its end while photos load and the composer grows, until the user scrolls up. */
function followEnd(list: HTMLElement, signal: AbortSignal) {
  let isFollowing = true;
  let lastTop = 0;

  // The browser limits scrollTop to the greatest possible value, so it is read back. With a scroll
  // height of 1000 and a client height of 400, 1000 is assigned and 600 is stored.
  function jump(): void {
    list.scrollTop = list.scrollHeight;
    lastTop = list.scrollTop;
    isFollowing = true;
  }

  function keep(): void {
    // A scroll by the user may not have raised its event yet. Noting it first prevents a jump that
    // would pull the user back down.
    noteScroll();
    if (isFollowing) jump();
  }

  // Tells the user's scrolling from growing content. At scrollTop 600 of 1000 with a client height
  // of 400, the list is at its end. If a photo adds 200, the distance becomes 200 but scrollTop
  // has not dropped below lastTop, so following goes on and keep jumps to 800. Only an upward move
  // stops it.
  function noteScroll(): void {
    const { scrollTop, scrollHeight, clientHeight } = list;
    if (scrollHeight - clientHeight - scrollTop < 2) isFollowing = true;
    else if (scrollTop < lastTop) isFollowing = false;
    lastTop = scrollTop;
  }

  list.addEventListener("scroll", noteScroll);
  // A load event does not bubble, so an image inside the list is noticed only in the capture
  // phase.
  list.addEventListener("load", keep, { capture: true });
  const sizes = new ResizeObserver(keep);
  // This sees the list's own box change, as when the composer takes some of its height. Growing
  // content inside a scrolling box does not trigger it.
  sizes.observe(list);
  // A photo that cannot be shown is replaced by its name some time after the drawing.
  const changes = new MutationObserver(keep);
  changes.observe(list, { childList: true, subtree: true });
  signal.addEventListener("abort", () => {
    sizes.disconnect();
    changes.disconnect();
  });
  return { jump };
}
