/** The assistant's screen: the conversations on the left, the open one and the composer beside them. */

import { chat } from "#js/chat/chat-facade.ts";
import { hasRelay } from "#js/chat/chat-stream.ts";
import type { ChatMessage } from "#js/chat/chat-types.ts";
import { failureText } from "#js/import/failure-text.ts";
import { h } from "#js/lib/dom.ts";
import { drawIcons } from "#js/lib/icons.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { createGrowingField } from "#js/ui/growing-field.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { showToast } from "#js/ui/toast.ts";
import type { ViewHandle } from "../view.ts";
import style from "./chat/chat.css?inline";
import { createMessageLog } from "./chat/message-log.ts";
import { createSharingChip } from "./chat/sharing-chip.ts";
import { createThreadColumn } from "./chat/thread-column.ts";

/** What the screen shows of the latest turn, beyond what is stored. */
interface ShownTurn {
  isRunning: boolean;
  /** The answer as it grows in memory, which is ahead of its stored copy. */
  answer?: ChatMessage;
  error?: string;
}

const NO_RELAY = "This build of Quibra has no chat relay, so questions cannot be answered.";

export function mount(host: HTMLElement): ViewHandle {
  addStyleOnce("quib-chat-view-styles-v1", style);
  let isMounted = true;
  let openId: string | undefined;
  /** The thread of a turn that has just ended. The next refresh opens it if it still exists. */
  let answeredId: string | undefined;
  let turn: ShownTurn | undefined;
  let refreshes = 0;

  const threadColumn = createThreadColumn({
    onNew: () => void startThread().catch(showWriteFailure),
    onOpen: openThread,
    onDelete: (id) => void chat.deleteThread(id).catch(showWriteFailure),
  });
  const log = createMessageLog((text) => {
    field.value = text;
    field.focus();
  });
  const field = createGrowingField({
    label: "Message",
    placeholder: "Ask about your finances…",
    maxHeight: 240,
    sendKey: "mod+enter",
    onSend: submit,
  });
  const chip = createSharingChip();
  const sendButton = iconBtn("arrow-up", "Send", submit);
  sendButton.classList.add("chat-send");
  sendButton.dataset.tip = "Send (⌘↵)";

  const controls = h("div", { class: "chat-composer__controls" }, chip.el, sendButton);
  const pane = h(
    "section",
    { class: "chat-pane", "aria-label": "Active conversation" },
    log.el,
    !hasRelay() && h("p", { class: "chat-no-relay" }, NO_RELAY),
    h("div", { class: "chat-composer" }, field, controls),
  );
  host.classList.add("chat-view");
  host.append(threadColumn.el, pane);
  drawIcons(host);

  /** Of overlapping refreshes, only the one that began last is shown. */
  async function refreshList(): Promise<void> {
    const refresh = ++refreshes;
    // A refresh that began during a turn must keep the error with which that turn then fails.
    const endedTurn = turn?.isRunning ? undefined : turn;
    try {
      const threads = await chat.listThreads();
      const listed = (wanted?: string) => threads.find(({ id }) => id === wanted);
      const thread = listed(answeredId) ?? listed(openId) ?? threads[0];
      const stored = thread ? await chat.listMessages(thread.id) : [];
      if (refresh !== refreshes || !isMounted) return;

      openId = thread?.id;
      answeredId = undefined;
      if (turn === endedTurn) turn = undefined;
      const { answer, error } = turn ?? {};
      threadColumn.render(threads, openId);
      log.show(stored.map((message) => (message.id === answer?.id ? answer : message)));
      if (error) log.appendError(error);
    } catch (error) {
      console.error("[chat] refresh failed", error);
    }
  }

  function openThread(id: string): void {
    openId = id;
    answeredId = undefined;
    void refreshList();
  }

  async function startThread(): Promise<void> {
    openThread((await chat.newThread()).id);
    field.focus();
  }

  async function submit(): Promise<void> {
    const text = field.value.trim();
    if (turn?.isRunning || !text) return;
    const current: ShownTurn = { isRunning: true };
    let isStored = false;
    turn = current;
    field.value = "";
    // A disabled button would drop the focus.
    if (document.activeElement === sendButton) field.focus();
    sendButton.disabled = true;
    try {
      const { thread } = await chat.send(openId ?? null, text, {
        onQuestionStored() {
          isStored = true;
        },
        onMessageStart(answer) {
          current.answer = answer;
        },
        onDelta: (piece) => current.answer && log.appendText(current.answer.id, piece),
      });
      answeredId = thread.id;
      void refreshList();
    } catch (error) {
      console.error("[chat] send failed", error);
      current.error = `Couldn't send: ${failureText(error)}`;
      log.appendError(current.error);
      if (!isStored) field.value ||= text;
    } finally {
      current.isRunning = false;
      sendButton.disabled = false;
    }
  }

  const unsubscribe = chat.subscribe(refreshList);
  void refreshList();

  return {
    // An import changes nothing here, and a remount would cost the draft and the sharing choice.
    isBusy: () => true,
    unmount() {
      isMounted = false;
      unsubscribe();
      chip.closePopover();
      host.classList.remove("chat-view");
      host.replaceChildren();
    },
  };
}

function showWriteFailure(error: unknown): void {
  console.error("[chat] write failed", error);
  showToast(failureText(error), { type: "error" });
}
