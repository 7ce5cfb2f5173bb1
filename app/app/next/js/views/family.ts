/**
 * The Family view: the household's conversations on the left, and the open one on the right. It
 * reads everything again after each change notice of the facade, and draws from what it has read.
 */

import { familyChat } from "#js/family-chat/index.ts";
import type { FamilyThread } from "#js/family-chat/records.ts";
import { attempt } from "#js/lib/attempt.ts";
import { h } from "#js/lib/dom.ts";
import { hasFocusWithin } from "#js/lib/focus.ts";
import { drawIcons } from "#js/lib/icons.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import type { ViewHandle } from "../view.ts";
import { renderEmptyHousehold, renderNotice, renderOnboarding } from "./family/cards.ts";
import { showFailure } from "./family/failure.ts";
import style from "./family/family.css?inline";
import { type Household, householdOf } from "./family/household.ts";
import { closeMenu, openThreadMenu } from "./family/menus.ts";
import { PAGE_SIZE } from "./family/message-list.ts";
import { createPane } from "./family/pane.ts";
import { createReloads } from "./family/reloads.ts";
import { createThreadList } from "./family/thread-list.ts";
import { renewReadMark } from "./family/unread.ts";

const DEEP_LINK = "#family/";

/**
 * Selecting, starting or closing a thread draws nothing itself: it changes `activeThreadId` and
 * has `reloads` run `refreshAll`, which picks the screen from what is stored.
 */
export function mount(host: HTMLElement): ViewHandle {
  addStyleOnce("quib-family-styles-v1", style);
  const life = new AbortController();
  // Undefined until a reload has found the user's own record; `newConversation` does nothing
  // before that.
  let household: Household | undefined;
  // The thread that the user wants open. Handlers set it before its messages are read, and
  // `refreshAll` clears it if the thread is no longer stored.
  let activeThreadId: string | undefined;
  let isFirstLoad = true;

  const reloads = createReloads(reload, life.signal);
  const threadList = createThreadList(
    { onOpen: selectThread, onNew: newConversation, onInvite: invitePrompt },
    life.signal,
  );
  const pane = createPane({ onThreadMenu, onChanged: reloads.now }, life.signal);
  // Built once and reused, so `show` can compare screens by identity and a half-typed name
  // outlives reloads.
  const cards = {
    onboarding: renderOnboarding(getStarted),
    invitation: renderEmptyHousehold(invitePrompt),
    placeholder: renderNotice("Pick a conversation", "Or start a new one with a household member."),
  };
  const active = h("section", { class: "family-active", "aria-label": "Active conversation" });
  const frame = h("div", { class: "family-shell" }, threadList.el, active);
  host.classList.add("family-view");
  host.append(frame);
  drawIcons(frame);

  // Subscribing comes before the first read, so a change during that read still asks for a reload.
  const subscriptions = [
    familyChat.subscribe(reloads.request),
    familyChat.subscribePresence(pane.refreshTypingIndicator),
    familyChat.subscribeSendState(pane.refreshReceipts),
  ];
  reloads.now();

  async function reload(): Promise<void> {
    try {
      await refreshAll();
    } catch (error) {
      // After a later failure the screen keeps its last picture.
      if (isFirstLoad) console.error("[family] initial load failed", error);
    }
    isFirstLoad = false;
  }

  // All reads come before any change to state or DOM, so a read that fails leaves both as they
  // were.
  async function refreshAll(): Promise<void> {
    // Compared again after the reads. If "home" was wanted and the user picks "ben-dm" meanwhile,
    // the two ids differ and the messages of "home" are dropped.
    const wantedId = activeThreadId;
    const self = await familyChat.getSelf();
    const members = await familyChat.listMembers();
    const threads = await familyChat.listThreads();
    // The link counts only for the first load; later the user's own choice does.
    const openId = isFirstLoad ? linkedThreadId() : wantedId;
    const thread = threads.find(({ id }) => id === openId);
    const messages = thread ? await familyChat.listMessages(thread.id, { limit: PAGE_SIZE }) : [];
    // Whoever opened or closed a thread meanwhile has asked for another reload.
    if (life.signal.aborted || activeThreadId !== wantedId) return;

    household = self ? householdOf(self, members) : undefined;
    activeThreadId = household && thread?.id;
    // One member without threads gets the invitation. One member with the household thread, or two
    // members without threads, get the list instead.
    if (!household || (threads.length === 0 && members.length <= 1)) {
      threadList.clear();
      show(household ? cards.invitation : cards.onboarding);
    } else if (thread) {
      // Comes before the list is drawn, so that the row of the open thread does not show as
      // unread.
      renewReadMark(thread.id);
      threadList.renderThreadList(household, threads, thread.id);
      show(pane.el);
      pane.renderActiveThread(household, thread, messages);
    } else {
      threadList.renderThreadList(household, threads);
      show(cards.placeholder);
    }
  }

  /** Leaves a screen that is already shown in place, with its input and its focus. */
  function show(screen: HTMLElement): void {
    if (screen.isConnected) return;
    // Has to be asked before `replaceChildren`, which removes the focused element and its focus
    // with it.
    const hadFocus = hasFocusWithin(active);
    if (screen !== pane.el) pane.close();
    active.replaceChildren(screen);
    drawIcons(screen);
    frame.classList.toggle("has-active", screen === pane.el);
    frame.classList.toggle("has-card", screen === cards.onboarding || screen === cards.invitation);
    // Onboarding takes the focus whenever it appears. Other screens move it, to the first row or
    // action button, only if the swap would otherwise lose it.
    if (screen === cards.onboarding) screen.querySelector("input")?.focus();
    else if (hadFocus) frame.querySelector<HTMLElement>("[data-thread-id], [data-action]")?.focus();
  }

  // Setting the id at once also makes a reload that is still reading another thread drop its
  // result.
  function selectThread(threadId: string): void {
    activeThreadId = threadId;
    reloads.now();
  }

  /** Runs the writes of one user action, and draws once they are all done. */
  function act(action: string, writes: () => Promise<void>): void {
    // The rejection is caught inside the callback, so a failure ends in a toast and the reload can
    // still follow. It may have something to draw: if `inviteMember` succeeds and
    // `newDirectThread` fails, the new member is stored.
    reloads.after(() => writes().catch((error) => showFailure(action, error)));
  }

  function getStarted(name: string): void {
    act("get started", async () => {
      await familyChat.ensureSelf(name);
      await familyChat.ensureHouseholdThread();
    });
  }

  // Offers no choice of member: it opens the thread with the first of the others, or asks for a
  // name if there are none.
  function newConversation(): void {
    if (!household) return;
    const [first] = household.others;
    if (first) act("start the conversation", () => openDirectThread(first.id));
    else invitePrompt();
  }

  function invitePrompt(): void {
    const name = prompt("Add a household member by name:");
    // Covers a cancelled prompt, which gives null, as well as a blank name.
    if (!name?.trim()) return;
    act("invite the member", async () => {
      const member = await familyChat.inviteMember(name);
      await openDirectThread(member.id);
    });
  }

  // Only stores the new id, so it must run inside `act`, whose reload then opens the thread.
  async function openDirectThread(memberId: string): Promise<void> {
    activeThreadId = (await familyChat.newDirectThread(memberId)).id;
  }

  function onThreadMenu(button: HTMLElement, { id, pinned }: FamilyThread): void {
    const closeAfter = (action: string, write: (threadId: string) => Promise<void>) =>
      act(action, async () => {
        // Called without its object, so the facade methods passed here must not depend on `this`.
        // If it rejects, the lines below are skipped and the thread stays open.
        await write(id);
        // Archiving moves the thread's time, which must not make it look unread.
        renewReadMark(id);
        // The user may have opened another thread during the write, and that one must stay open.
        if (activeThreadId === id) activeThreadId = undefined;
      });
    openThreadMenu(button, {
      isPinned: Boolean(pinned),
      // Pinning keeps the thread open, so it does not go through `closeAfter`.
      onPin: () =>
        act(`${pinned ? "unpin" : "pin"} the conversation`, () =>
          familyChat.setThreadPinned(id, !pinned),
        ),
      onArchive: () => closeAfter("archive the conversation", familyChat.archiveThread),
      onDelete: () => closeAfter("delete the conversation", familyChat.deleteThread),
    });
  }

  return {
    // The view shows nothing that an import changes, and a remount would cost the draft.
    isBusy: () => true,
    unmount() {
      // Aborting makes a reload that is still reading stop before it draws into the emptied host.
      life.abort();
      for (const unsubscribe of subscriptions) unsubscribe();
      closeMenu();
      host.classList.remove("family-view");
      host.replaceChildren();
    },
  };
}

/**
 * Gives "ben-dm" for "#family/ben%2Ddm". `decodeURIComponent` throws on a malformed escape such as
 * "100%", and `attempt` keeps that from failing the first load.
 */
function linkedThreadId(): string | undefined {
  if (!location.hash.startsWith(DEEP_LINK)) return undefined;
  return attempt(() => decodeURIComponent(location.hash.slice(DEEP_LINK.length)));
}
