/**
 * The dialog that offers examples for the model one by one. The next one is shown at once, while the
 * last is being sent.
 */

import { messageOf } from "@quibra/common";
import { button, type Child, h, setChildren } from "#js/lib/dom.ts";
import { hasFocusWithin } from "#js/lib/focus.ts";
import { plural } from "#js/lib/text.ts";
import { addressOf, isSetUp } from "#js/outside-services.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { named } from "#js/ui/icon-btn.ts";
import { showToast } from "#js/ui/toast.ts";
import { createOverlay } from "../../kit/overlay.ts";
import { dropSecondClick } from "../../kit/second-click.ts";
import { pressOnEnter } from "../controls.ts";
import { allowanceText, countSubmission, DAILY_LIMIT, getDailyCount } from "./allowance.ts";
import { getTrainingCandidates } from "./candidates.ts";
import { noticeOf } from "./notice.ts";
import { markQueued } from "./sent-log.ts";
import { settle, submitBatch, type TrainingCandidate } from "./service.ts";

/**
 * The state of one opening of the dialog. `index` is the card on show, and it may run past the
 * end, which means that no example is left.
 */
interface Use {
  candidates: readonly TrainingCandidate[];
  index: number;
  /** How many were sent since the dialog opened. */
  sent: number;
}

/**
 * Each opening puts a new object here instead of resetting the old one, so that a slow load can
 * tell by identity whether it still belongs to the dialog on show.
 */
let use: Use = { candidates: [], index: 0, sent: 0 };

const trainingCard = h("div", { id: "trainingCard", "aria-live": "polite" });
const trainingStatus = h("p", { id: "trainingStatus", class: "tool-note", role: "status" });
const trainingNav = h(
  "div",
  { id: "trainingNav", hidden: true },
  textButton("Skip", undefined, { onclick: trainingSkip }),
  textButton("Send", "primary", {
    disabled: !isSetUp("training"),
    onclick: () => {
      // The second half of a double click would send the next example, which nobody has read.
      dropSecondClick();
      void trainingSend();
    },
    onkeydown: ignoreRepeats,
  }),
);
const closeButton = button(
  { class: "quib-icon-btn", onclick: closeTrainingModal, ...named("Close") },
  "×",
);
const panel = h(
  "div",
  { class: "trn-modal", "aria-labelledby": "trainingTitle", onkeydown: pressOnEnter },
  h("header", {}, h("h2", { id: "trainingTitle" }, "AI Training"), closeButton),
  noticeOf(
    "Help to train the model that sorts payments. Send gives Quibra’s maker this example and an anonymous id.",
  ),
  trainingCard,
  h("footer", {}, trainingStatus, trainingNav),
);

export const trainingOverlay = h("div", { id: "trainingOverlay" }, panel);

const overlay = createOverlay(trainingOverlay, panel);

export const Training = { openTrainingModal, closeTrainingModal, trainingSkip, trainingSend };

async function openTrainingModal(): Promise<void> {
  const current: Use = { candidates: [], index: 0, sent: 0 };
  use = current;
  overlay.open();
  showText("Loading transactions…");
  // Asking for the count also starts a new day at 0. At the limit the rows are not even read, and
  // the list stays empty.
  if (getDailyCount() >= DAILY_LIMIT) {
    return showText(`You've reached today's limit (${DAILY_LIMIT}). Come back tomorrow!`);
  }
  try {
    const candidates = await getTrainingCandidates();
    // The dialog was opened again meanwhile, and lists them anew.
    if (use !== current) return;
    current.candidates = candidates;
    if (candidates.length > 0) showCard();
    else showText("No training candidates found. Import more transactions first.");
  } catch (error) {
    // A failure of an earlier opening must not overwrite what the present one shows.
    if (use === current) showText(`Error loading transactions: ${messageOf(error)}`);
  }
}

/**
 * Leaves `use` as it is, so a load that is still running fills the closed dialog. The next opening
 * starts afresh.
 */
function closeTrainingModal(): void {
  overlay.close();
}

/**
 * Uses up no allowance and notes nothing, so a skipped example can be offered again at the next
 * opening.
 */
function trainingSkip(): void {
  use.index += 1;
  showCard();
}

/** Rejects if this build has no training service. */
async function trainingSend(): Promise<void> {
  const card = use.candidates[use.index];
  if (!card) return;
  // Throws where the service is not set up. It has to come before the steps below, or an example
  // that cannot be sent would be noted and counted.
  addressOf("training");
  if (getDailyCount() >= DAILY_LIMIT) {
    return showText(`Daily limit reached (${DAILY_LIMIT}). Come back tomorrow!`);
  }
  // From reading the card to moving the index nothing is awaited, so a second call already finds
  // the next card.
  const queued = markQueued([card]);
  use.index += 1;
  // Nothing was queued because the example is in the log already. It costs no allowance and does
  // not count as sent.
  if (queued.length === 0) {
    showToast("Already submitted — skipping", { type: "info", duration: 2000 });
    return showCard();
  }
  // Must come before `showCard`, which prints the allowance. With 2 sent before, the count becomes
  // 3 and the status says "47 submissions left today".
  countSubmission();
  use.sent += 1;
  showCard();
  showToast("Queued — sending in the background…", { type: "info", duration: 2500 });
  // Not awaited, so the user can go on with the next card while this one is under way.
  void settle(queued, submitBatch(queued), {
    text: () => "Transaction sent — thanks!",
    duration: 3000,
  });
}

/**
 * Draws the card at `index`, or a closing message once the index has passed the last one. An
 * example without category, subcategory or type shows a dash there.
 */
function showCard(): void {
  const { candidates, index, sent } = use;
  const card = candidates[index];
  if (!card) {
    const contributed = `Done! You contributed ${plural(sent, "transaction")} today — thank you!`;
    const nothing = "All caught up. No more transactions to review right now.";
    showText(sent > 0 ? contributed : nothing);
    return;
  }
  const { raw_anonymized, cat, sub, type, amount_sign, tags } = card;
  const chips = tags.map((tag) => h("span", { class: "quib-chip" }, tag));
  const chipList = h("p", { class: "trn-chips" }, ...chips);
  const none = h("p", { class: "trn-none" }, "none");
  draw(
    fact("Anonymized description", h("p", { class: "trn-text" }, raw_anonymized)),
    h(
      "div",
      { class: "trn-facts" },
      fact("Category", cat || "—"),
      fact("Subcategory", sub || "—"),
      fact("Type", type || "—"),
      fact("Direction", amount_sign),
    ),
    fact("Tags", tags.length > 0 ? chipList : none),
  );
  trainingNav.hidden = false;
  // The index starts at 0, so the second of five cards reads "2 of 5".
  trainingStatus.textContent = `${index + 1} of ${candidates.length} · ${allowanceText()}`;
}

/** Shows a message in place of a card. */
function showText(text: string): void {
  // Hiding the buttons would drop the focus from the one just pressed, so it moves to the close
  // button first.
  if (hasFocusWithin(trainingNav)) closeButton.focus();
  trainingNav.hidden = true;
  trainingStatus.textContent = "";
  draw(h("p", { class: "trn-message" }, text));
}

function draw(...content: Child[]): void {
  setChildren(trainingCard, ...content);
  // The container outlives its content and would keep the scroll position of the last card.
  trainingCard.scrollTop = 0;
}

function fact(label: string, value: string | HTMLElement): HTMLElement {
  return labelled(label, typeof value === "string" ? h("p", {}, value) : value);
}

/** A key that is held down would send examples that nobody has read. */
function ignoreRepeats(event: KeyboardEvent): void {
  // The first press goes through. For a repeat, the default is the button's click, and stopping
  // the event keeps it from the key handler of the panel.
  if (!event.repeat) return;
  event.preventDefault();
  event.stopPropagation();
}
