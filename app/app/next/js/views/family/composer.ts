/** The card in which the user writes: the reply pin, the staged photos, the text and two buttons. */

import { familyChat } from "#js/family-chat/index.ts";
import { CONTENT_IMAGE, CONTENT_TEXT, type FamilyContentPart } from "#js/family-chat/records.ts";
import { button, h, setChildren } from "#js/lib/dom.ts";
import { createGrowingField } from "#js/ui/growing-field.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { showFailure } from "./failure.ts";
import type { Quote } from "./labels.ts";
import { createPhotoTray, type StagedPhoto } from "./photo-tray.ts";

export interface Composer {
  el: HTMLElement;
  /** Another thread starts with no text and no reply pin. Staged photos stay. */
  setThread(threadId: string | undefined): void;
  pinReply(quote: Quote): void;
}

const TYPING_PAUSE_MS = 2000;
const MAX_FIELD_HEIGHT = 200;

export function createComposer(onSent: () => void, signal: AbortSignal): Composer {
  /** This is replaced for each visit to a thread, so a send can tell whether its text is still here. */
  let visit: { threadId: string } | undefined;
  let replyPin: Quote | undefined;
  let isSending = false;
  let typingTimer: ReturnType<typeof setTimeout> | undefined;
  // A pending pause must not call into the chat once the view has ended.
  signal.addEventListener("abort", () => clearTimeout(typingTimer));

  const pin = h("div", { class: "family-composer__reply-pin", hidden: true });
  const field = createGrowingField({
    label: "Message",
    placeholder: "Message…",
    className: "family-composer__textarea",
    maxHeight: MAX_FIELD_HEIGHT,
    sendKey: "enter",
    onSend: submit,
    onInput,
  });
  const tray = createPhotoTray({ onChange: updateSendButton, onRemoved: () => field.focus() });
  const attach = iconBtn("paperclip", "Attach photo", tray.choose);
  attach.classList.add("family-composer__attach");
  const send = iconBtn("arrow-up", "Send");
  send.classList.add("family-composer__send");
  // A click goes through the form's `onsubmit` and so reaches the same `submit` as the Enter key.
  send.type = "submit";
  send.dataset.tip = "Send (⌘↵)";
  const tools = h("div", { class: "family-composer__tools" }, attach, tray.chooser);
  const row = h("div", { class: "family-composer__row" }, tools, send);
  const card = h("div", { class: "family-composer__card" }, pin, tray.el, field, row);
  const el = h("form", { class: "family-composer", autocomplete: "off", onsubmit }, card);
  // This reads both `send` and `tray`, so it has to come after they are created.
  updateSendButton();

  function onsubmit(event: SubmitEvent): void {
    event.preventDefault();
    void submit();
  }

  function hasContent(): boolean {
    return field.value.trim() !== "" || tray.photos().length > 0;
  }

  // Must be called after every change to the text, the photos or `isSending`. Setting the field's
  // value from code raises no input event, so `setThread` and `submit` call it themselves.
  function updateSendButton(): void {
    send.disabled = isSending || !hasContent();
  }

  function onInput(): void {
    updateSendButton();
    // When the user deletes the text, the timer of the last input goes on running and ends the
    // signal.
    if (!visit || !field.value.trim()) return;
    // The timer keeps this id, because `visit` may name another thread by the time it fires.
    const { threadId } = visit;
    const ignore = () => {};
    // The typing signal is a mere hint, so its failure is neither shown nor allowed to disturb the
    // typing.
    familyChat.typing.set(threadId).catch(ignore);
    clearTimeout(typingTimer);
    typingTimer = setTimeout(
      () => familyChat.typing.clear(threadId).catch(ignore),
      TYPING_PAUSE_MS,
    );
  }

  function setPin(quote: Quote | undefined): void {
    replyPin = quote;
    pin.hidden = !quote;
    setChildren(pin, ...(quote ? renderPin(quote, () => pinReply(undefined)) : []));
  }

  // Unlike `setPin`, this also moves the focus to the field, for the user has just chosen or
  // cancelled a reply.
  function pinReply(quote: Quote | undefined): void {
    setPin(quote);
    field.focus();
  }

  // Sends a snapshot of the draft, and afterwards removes only what that snapshot held. Whatever
  // the user typed, pinned or staged in the meantime stays. If the send fails, the text, the pin
  // and the photos are all still in place for another try.
  async function submit(): Promise<void> {
    if (!visit || isSending || !hasContent()) return;
    // The user can go on typing, or open another thread, while the photos are being stored.
    const draft = { visit, typed: field.value, pin: replyPin, photos: tray.photos() };
    // This is set before the first `await`, so a repeated Enter finds it and returns.
    isSending = true;
    updateSendButton();
    try {
      const stored = await storePhotos(draft.photos);
      const text = draft.typed.trim();
      const parts = [...stored.values()];
      if (text) parts.push({ type: CONTENT_TEXT, text });
      // This happens when there is no text and no photo could be stored. `finally` still makes the
      // composer usable again.
      if (parts.length === 0) return;
      await familyChat.send(draft.visit.threadId, parts, { replyTo: draft.pin?.messageId });
      // If "Look" was sent and the field now holds "Look more", the first 4 characters go and "
      // more" stays. Text whose beginning was edited, or that belongs to another visit, is left
      // alone. `setRangeText` keeps the caret in its place, which setting `value` would not.
      if (visit === draft.visit && field.value.startsWith(draft.typed)) {
        field.setRangeText("", 0, draft.typed.length);
      }
      // The pins are compared as objects, so a reply chosen during the send is kept.
      if (replyPin === draft.pin) setPin(undefined);
      // Photos that could not be stored are not among these keys, and so remain staged.
      tray.remove([...stored.keys()]);
      onSent();
    } catch (error) {
      console.error("[family-chat] send failed", error);
      showFailure("send", error);
    } finally {
      isSending = false;
      updateSendButton();
      field.focus();
    }
  }

  return {
    el,
    pinReply,
    setThread(threadId) {
      // A redraw may name the same thread again, and that must not wipe the draft.
      if (threadId === visit?.threadId) return;
      // Going from "home" to another thread and back makes a new object with an equal id. A send
      // from the first visit then does not touch the text of the second.
      visit = threadId === undefined ? undefined : { threadId };
      field.value = "";
      setPin(undefined);
      updateSendButton();
    },
  };
}

function renderPin({ name, body }: Quote, onCancel: () => void): HTMLElement[] {
  const cancel = { class: "family-composer__reply-pin-cancel", "aria-label": "Cancel reply" };
  return [
    h("span", { class: "family-composer__reply-pin-name quib-cut" }, name),
    h("span", { class: "family-composer__reply-pin-body quib-cut" }, body),
    button({ ...cancel, onclick: onCancel }, "×"),
  ];
}

/** Returns the message part of each photo that could be stored, in their order. */
async function storePhotos(photos: readonly StagedPhoto[]) {
  // A map keeps the order of insertion, which gives the parts their order. Its keys tell the
  // caller exactly which photos to unstage.
  const parts = new Map<StagedPhoto, FamilyContentPart>();
  for (const photo of photos) {
    const { blob, name: alt } = photo;
    try {
      const { id } = await familyChat.upsertAttachmentFromBlob({ blob, kind: "image", alt });
      parts.set(photo, { type: CONTENT_IMAGE, attachmentId: id, alt });
    } catch (error) {
      // The loop goes on after a failure, so one bad photo does not hold back the others.
      console.error("[family] attachment upsert failed", error);
      showFailure(`attach ${alt}`, error);
    }
  }
  return parts;
}
