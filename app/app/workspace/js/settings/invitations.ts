/** Writes invitations to friends. The host sends them, from the user's own mail account. */

import type { ReferralSendResult } from "@quibra/common";
import { WEBSITE } from "@quibra/common/build-settings";
import { button, h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { plural } from "#js/lib/text.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { press } from "../kit/press.ts";
import { addNotification } from "../state/notices.ts";

const MAX_RECIPIENTS = 10;
const ADDRESS = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

const referralChips = h("div", { id: "referralChips" });
const referralEmailInput = h("input", {
  id: "referralEmailInput",
  class: "quib-field",
  type: "email",
  placeholder: "Enter email and press Enter",
  autocomplete: "off",
  onkeydown(event) {
    // While an input method is composing, Enter confirms the composed text and must not add an
    // address.
    if (event.key !== "Enter" || event.isComposing) return;
    event.preventDefault();
    _addReferralChip();
  },
});
const referralMessage = h("textarea", {
  id: "referralMessage",
  class: "quib-field",
  rows: 3,
  placeholder: "Hey! I've been using Quibra to track my spending — thought you might like it too.",
});
/**
 * Has no label until renderRecipients runs, which sets both the text and whether it is disabled.
 */
const referralSendBtn = textButton("", "primary", {
  id: "referralSendBtn",
  ...press("_sendReferralEmails"),
});
const referralSendStatus = h("span", { id: "referralSendStatus", role: "status" });

export const invitationForm = h(
  "div",
  { class: "referral-fields" },
  labelled("Recipients", referralEmailInput),
  referralChips,
  labelled("Personal message (optional)", referralMessage),
  h("div", { class: "about__actions" }, referralSendBtn, referralSendStatus),
);

/**
 * Replaced by a new array at each change and never altered in place, so a send under way keeps the
 * list it began with.
 */
let recipients: string[] = [];
/**
 * Set from the start of a send until its result is shown. It blocks a second send and drives the
 * button's label.
 */
let isSending = false;

/** Empties the form. */
export function resetInvitation(): void {
  recipients = [];
  referralEmailInput.value = "";
  referralMessage.value = "";
  showStatus("");
  renderRecipients();
}

export function _addReferralChip(): void {
  const address = referralEmailInput.value.trim();
  if (address === "") return;
  if (!ADDRESS.test(address)) {
    // The rejected text stays in the field, so it can be corrected.
    tellError("Invalid email", "Please enter a valid email address.");
    return;
  }
  // An address already listed is not added again, but the field is cleared as if it had been. The
  // limit is checked inside, so repeating one of ten addresses raises no error.
  if (!recipients.includes(address)) {
    if (recipients.length === MAX_RECIPIENTS) {
      tellError("Limit reached", `Maximum ${MAX_RECIPIENTS} recipients per send.`);
      return;
    }
    recipients = [...recipients, address];
  }
  referralEmailInput.value = "";
  renderRecipients();
}

export function _removeReferralChip(index: number): void {
  // The index comes from the last render. Each change renders the chips anew, which keeps their
  // indexes in step with the array.
  recipients = recipients.toSpliced(index, 1);
  renderRecipients();
  // With the last chip gone there is no remove button left to focus, so the input takes over.
  if (recipients.length === 0) referralEmailInput.focus();
}

export async function _sendReferralEmails(): Promise<void> {
  if (recipients.length === 0 || isSending) return;
  const { referralMail } = globalThis.quib ?? {};
  if (!referralMail?.send) {
    showStatus("SMTP sending requires the desktop app.", "error");
    return;
  }
  // Set before renderRecipients, which reads it to disable the button and show "Sending…".
  isSending = true;
  showStatus("");
  renderRecipients();
  // Chips can still be added or removed during the wait. This holds on to the addresses that the
  // call was made with.
  const invited = recipients;
  try {
    const message = referralMessage.value.trim();
    showResult(
      await referralMail.send({ recipients: invited, message, referralLink: WEBSITE }),
      invited,
    );
  } catch {
    // The recipients and the message are left as they were, so the user can try again.
    showStatus("Send failed — check your connection.", "error");
  }
  isSending = false;
  renderRecipients();
  // A button that is disabled loses the focus.
  const { activeElement } = document;
  // Focus is moved only if it is on the button or was lost to the body; a user who has gone
  // elsewhere is left there. After a full success the list is empty and the button disabled, so
  // the address field gets it.
  if (activeElement !== referralSendBtn && activeElement !== document.body) return;
  (referralSendBtn.disabled ? referralEmailInput : referralSendBtn).focus({ preventScroll: true });
}

function showResult(result: ReferralSendResult, invited: readonly string[]): void {
  if (!result.ok) {
    showStatus(result.error || "Send failed", "error");
    return;
  }
  const { sent = 0, errors = [] } = result;
  const [first] = errors;
  // If nothing was sent, the first error stands for all of them, and the form keeps its content.
  if (sent === 0 && first) {
    showStatus(first.error, "error");
    return;
  }
  // Whoever was added in the meantime has not been invited.
  recipients = recipients.filter((address) => !invited.includes(address));
  referralMessage.value = "";
  const body = `${plural(sent, "invitation")} sent via Gmail.`;
  addNotification({ severity: "success", title: "Referrals sent", body });
  // Two sent and one error read "2 sent (1 failed)".
  showStatus(`${sent} sent${first ? ` (${errors.length} failed)` : ""}`, "success");
}

function renderRecipients(): void {
  const chip = (address: string, index: number) =>
    h(
      "span",
      { class: "quib-chip", "data-key": address },
      h("span", { class: "quib-cut" }, address),
      button({ "aria-label": `Remove ${address}`, ...press("_removeReferralChip", index) }, "×"),
    );
  // The chips are all rebuilt at each change, which would drop the focus from a remove button,
  // hence the wrapper.
  keepingFocus(referralChips, () => setChildren(referralChips, ...recipients.map(chip)));
  referralSendBtn.disabled = isSending || recipients.length === 0;
  referralSendBtn.textContent = isSending ? "Sending…" : "Send Invitations";
}

function showStatus(text: string, outcome = ""): void {
  referralSendStatus.textContent = text;
  referralSendStatus.className = outcome;
}

function tellError(title: string, body: string): void {
  addNotification({ severity: "error", title, body });
}
