/** The column that lists the conversations. */

import { type ChatThread, DEFAULT_TITLE } from "#js/chat/chat-types.ts";
import { h } from "#js/lib/dom.ts";
import { drawIcons } from "#js/lib/icons.ts";
import { createConversationList } from "#js/ui/conversation-list.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";

export interface ThreadActions {
  onNew(): void;
  onOpen(id: string): void;
  onDelete(id: string): void;
}

export interface ThreadColumn {
  el: HTMLElement;
  render(threads: readonly ChatThread[], openId?: string): void;
}

export function createThreadColumn({ onNew, onOpen, onDelete }: ThreadActions): ThreadColumn {
  const header = h(
    "header",
    { class: "chat-threads__header" },
    iconBtn("plus", "New conversation", onNew),
    h("h2", {}, "Conversations"),
  );
  const el = h("section", { class: "chat-threads", "aria-label": "Conversation list" }, header);
  const list = createConversationList<ChatThread>(el, {
    label: "Conversations",
    emptyText: "No conversations yet",
    renderRow: ({ id, title, updatedAt, createdAt }) => ({
      time: new Date(updatedAt || createdAt || Date.now()),
      content: [h("span", { class: "quib-cut" }, title || DEFAULT_TITLE)],
      action: renderDeleteButton(id),
    }),
    onOpen: ({ id }) => onOpen(id),
  });

  // Copying a drawn icon is much faster than drawing it for each row. Without its mark, the list
  // does not draw the copies again.
  const deleteButton = iconBtn("trash-2", "Delete conversation");
  drawIcons(deleteButton);
  deleteButton.querySelector("svg")?.removeAttribute("data-lucide");

  function renderDeleteButton(id: string): HTMLElement {
    const copy = deleteButton.cloneNode(true) as HTMLElement;
    copy.addEventListener("click", () => onDelete(id));
    return copy;
  }

  let shown = "";

  /** A turn refreshes the view several times, and rarely changes anything in this list. */
  function render(threads: readonly ChatThread[], openId?: string): void {
    const rows = threads.map(({ id, title, updatedAt }) => [id, title, updatedAt]);
    const wanted = JSON.stringify([new Date().toDateString(), openId, rows]);
    if (wanted !== shown) list.render(threads, openId);
    shown = wanted;
  }

  return { el, render };
}
