/** The pane of the open thread: its header, its messages and the composer. */

import { familyChat } from "#js/family-chat/index.ts";
import { type FamilyMessage, type FamilyThread, firstText } from "#js/family-chat/records.ts";
import { h } from "#js/lib/dom.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { renderAvatarGroup } from "./avatars.ts";
import { createComposer } from "./composer.ts";
import { showFailure } from "./failure.ts";
import type { Household } from "./household.ts";
import { computePresenceText, quoteOf, threadDisplayTitle } from "./labels.ts";
import { openMessageMenu } from "./menus.ts";
import { createMessageList } from "./message-list.ts";
import style from "./pane.css?inline";

export interface PaneOptions {
  onThreadMenu(button: HTMLElement, thread: FamilyThread): void;
  /** Called after the user has sent, reacted or deleted, so that it shows without delay. */
  onChanged(): void;
}

export interface Pane {
  el: HTMLElement;
  /** Draws the thread and marks it read. The composer keeps its content for the same thread. */
  renderActiveThread(household: Household, thread: FamilyThread, messages: FamilyMessage[]): void;
  /** Forgets the thread, with its unsent text and its reply pin. */
  close(): void;
  refreshTypingIndicator(): void;
  refreshReceipts(): void;
}

export function createPane({ onThreadMenu, onChanged }: PaneOptions, signal: AbortSignal): Pane {
  addStyleOnce("quib-family-pane-styles-v1", style);
  let openThread: FamilyThread | undefined;

  const avatars = h("div", { class: "family-active__avatars" });
  const title = h("h2", { class: "family-active__title quib-cut" });
  const presence = h("div", { class: "family-active__presence" });
  const menuButton = iconBtn("more-horizontal", "Thread actions", (_event, button) => {
    if (openThread) onThreadMenu(button, openThread);
  });
  menuButton.classList.add("family-active__menu");
  menuButton.ariaHasPopup = "menu";
  const info = h("div", { class: "family-active__header-info" }, title, presence);
  const header = h("div", { class: "family-active__header" }, avatars, info, menuButton);
  const list = createMessageList({ onMenu, onReact }, signal);
  const composer = createComposer(onChanged, signal);

  function onMenu(bubble: HTMLElement, message: FamilyMessage, household: Household): void {
    const isOwn = message.senderId === household.self.id;
    openMessageMenu(bubble, {
      onReact: (emoji) => onReact(message.id, emoji),
      onReply: () => composer.pinReply(quoteOf(household, message)),
      onCopy: () => void navigator.clipboard?.writeText(firstText(message.contents)).catch(log),
      onDelete: isOwn ? () => onDelete(message.id) : undefined,
    });
  }

  function onReact(messageId: string, emoji: string): void {
    familyChat
      .addReaction(messageId, emoji)
      .then(onChanged, (error) => showFailure("save the reaction", error));
  }

  function onDelete(messageId: string): void {
    familyChat
      .deleteMessage(messageId)
      .then(onChanged, (error) => showFailure("delete the message", error));
  }

  return {
    el: h("div", { class: "family-active__thread" }, header, list.el, composer.el),
    renderActiveThread(household, thread, messages) {
      openThread = thread;
      avatars.replaceChildren(renderAvatarGroup(household, thread));
      title.textContent = threadDisplayTitle(household, thread);
      presence.textContent = computePresenceText(household, thread, new Date());
      composer.setThread(thread.id);
      list.show({ household, thread, messages });
      // This raises a notice only if it stamped a message, so the reloads come to rest. A failure
      // is not shown, because the user did not ask for this write and the next redraw repeats it.
      familyChat.markThreadRead(thread.id).catch(log);
    },
    close() {
      openThread = undefined;
      composer.setThread(undefined);
      list.show(undefined);
    },
    refreshTypingIndicator: list.refreshTypingIndicator,
    refreshReceipts: list.refreshReceipts,
  };
}

function log(error: unknown): void {
  console.error("[family] action failed", error);
}
