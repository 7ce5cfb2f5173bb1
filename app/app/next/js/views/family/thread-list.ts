/** The left column: the header with its two buttons, and the threads by day. */

import type { FamilyThread } from "#js/family-chat/records.ts";
import { h } from "#js/lib/dom.ts";
import { type ConversationRow, createConversationList } from "#js/ui/conversation-list.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { renderAvatarGroup } from "./avatars.ts";
import type { Household } from "./household.ts";
import { previewText, relativeTime, threadDisplayTitle, timeOf } from "./labels.ts";
import { createReloads } from "./reloads.ts";
import { endsUnread, isMuted, isPastReadMark } from "./unread.ts";

export interface ThreadListOptions {
  onOpen(threadId: string): void;
  onNew(): void;
  onInvite(): void;
}

export interface ThreadList {
  el: HTMLElement;
  /**
   * Draws at once with the unread state known so far, then asks for a check of the latest
   * messages, which draws again if a dot has to change.
   */
  renderThreadList(household: Household, threads: FamilyThread[], activeThreadId?: string): void;
  clear(): void;
}

/**
 * The arguments of the last rendering, kept so that the unread check can draw again without the
 * caller.
 */
interface Shown {
  household: Household;
  threads: FamilyThread[];
  activeThreadId?: string;
}

type Row = ConversationRow & { id: string };

export function createThreadList(options: ThreadListOptions, signal: AbortSignal): ThreadList {
  const newButton = iconBtn("plus", "New conversation", options.onNew);
  const inviteButton = iconBtn("user-plus", "Invite member", options.onInvite);
  newButton.classList.add("family-new-btn");
  inviteButton.classList.add("family-invite-btn");
  const title = h("h2", { class: "family-threads__title" }, "Conversations");
  const header = h("div", { class: "family-threads__header" }, newButton, title, inviteButton);
  const el = h("section", { class: "family-threads", "aria-label": "Conversations" }, header);
  const list = createConversationList<Row>(el, {
    label: "Conversations",
    emptyText: "No conversations yet",
    classNames: {
      list: "family-threads__list",
      group: "family-threads__group",
      groupLabel: "family-threads__group-label",
      row: "family-thread-row",
      emptyRow: "family-thread-row--empty",
    },
    // The rows from renderThreadRow already have the shape that the list wants. They also carry
    // the thread's id, which onOpen reads back.
    renderRow: (row) => row,
    onOpen: ({ id }) => options.onOpen(id),
  });

  let shown: Shown | undefined;
  /** The threads whose latest message is unread. */
  const endingUnread = new Set<string>();
  // This takes one read for each thread, so it follows the drawing instead of delaying it.
  const unreadCheck = createReloads(() => checkLatestMessages().catch(() => {}), signal);

  // Asks for the threads' latest messages one after another and updates endingUnread as the
  // answers come. The drawing waits for the end, so a check causes at most one.
  async function checkLatestMessages(): Promise<void> {
    if (!shown) return;
    const { household, threads } = shown;
    let hasChanged = false;
    for (const { id } of threads) {
      // The active thread is read afresh from `shown`, because the user can open another one
      // during the awaits. The open thread counts as read without a lookup.
      const isUnread = id !== shown?.activeThreadId && (await endsUnread(id, household.self.id));
      if (signal.aborted) return;
      // The comparison has to come before the set is updated, or it would find no difference.
      hasChanged ||= isUnread !== endingUnread.has(id);
      if (isUnread) endingUnread.add(id);
      else endingUnread.delete(id);
    }
    // Calls draw and not renderThreadList, which would request the next check from within this
    // one.
    if (hasChanged) draw();
  }

  function draw(): void {
    if (!shown) return;
    const { household, threads, activeThreadId } = shown;
    const now = new Date();
    const rows = threads.map((thread) => {
      // Either sign is enough. The read mark answers at once from the thread's own record, while
      // endingUnread adds what the last check found in the messages.
      const hasNews = endingUnread.has(thread.id) || isPastReadMark(thread, household.self.id);
      // The open thread and a muted one get no dot, but stay in endingUnread. The dot can
      // therefore appear at a later drawing, once the mute has ended or another thread is open.
      const isUnread = hasNews && thread.id !== activeThreadId && !isMuted(thread, now);
      return renderThreadRow(household, thread, isUnread, now);
    });
    list.render(rows, activeThreadId);
  }

  return {
    el,
    renderThreadList(household, threads, activeThreadId) {
      shown = { household, threads, activeThreadId };
      // Takes the mark off the opened thread now, so that it does not come back if the user moves
      // on before the next check.
      if (activeThreadId) endingUnread.delete(activeThreadId);
      draw();
      unreadCheck.request();
    },
    clear() {
      // With nothing shown, a check that is still running ends in a draw that does nothing, so it
      // cannot refill the cleared list.
      shown = undefined;
      list.clear();
    },
  };
}

function renderThreadRow(
  household: Household,
  thread: FamilyThread,
  isUnread: boolean,
  now: Date,
): Row {
  const line = (name: string, text: string) =>
    h("span", { class: `family-thread-row__${name} quib-cut` }, text);
  const dot = { class: "family-thread-row__unread-dot", role: "img", "aria-label": "Unread" };
  // The row's time falls back to the creation time if the thread has no update time, and to 1970
  // if timeOf yields nothing. The dot is part of the content either way, so the class `is-unread`
  // is what tells the rows apart.
  return {
    id: thread.id,
    time: timeOf(thread.updatedAt ?? thread.createdAt) ?? new Date(0),
    pinned: thread.pinned,
    className: isUnread ? "is-unread" : undefined,
    content: [
      h("span", { class: "family-thread-row__avatars" }, renderAvatarGroup(household, thread)),
      h(
        "span",
        { class: "family-thread-row__body" },
        line("title", threadDisplayTitle(household, thread)),
        line("preview", previewText(household, thread)),
      ),
      h(
        "span",
        { class: "family-thread-row__meta" },
        h("span", {}, relativeTime(thread.updatedAt, now)),
        h("span", dot),
      ),
    ],
  };
}
