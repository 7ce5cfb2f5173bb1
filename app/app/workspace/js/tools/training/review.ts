/**
 * The dialog in which the user looks over the selected payments and corrects their labels, before all
 * of them are given to the model's training. It changes no stored payment.
 */

import type { CategoryTreeNode } from "#js/classify/category-tree.ts";
import { button, h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { fieldOf } from "#js/lib/records.ts";
import { plural } from "#js/lib/text.ts";
import { addressOf, isSetUp } from "#js/outside-services.ts";
import { rawOf, tagsOf } from "#js/row-fields.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { named } from "#js/ui/icon-btn.ts";
import { showToast } from "#js/ui/toast.ts";
import { createOverlay } from "../../kit/overlay.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { pressOnEnter, textField } from "../controls.ts";
import { merchantForms, merchantNames, pickMerchant } from "../merchants.ts";
import { picker } from "../picker.ts";
import { allowanceText } from "./allowance.ts";
import { getUserNames } from "./candidates.ts";
import { noticeOf } from "./notice.ts";
import { categoryText, onEnter, type ReviewCard, reviewCard } from "./review-card.ts";
import {
  COMMENT_LIMIT,
  complete,
  exampleOf,
  previewOf,
  type ReviewReplacement,
  type ReviewRow,
  reviewRow,
  wordsIn,
} from "./review-rows.ts";
import { markQueued } from "./sent-log.ts";
import { settle, submitReviewBatch } from "./service.ts";

/**
 * State of one opening. A row and its card share one index in rows and cards, and the handlers
 * find both by it, so rows must keep its order while the dialog is open.
 */
interface Use {
  rows: readonly ReviewRow[];
  /** The cards that are drawn so far. More follow as the user scrolls. */
  cards: ReviewCard[];
  tree: readonly CategoryTreeNode[];
  userNames: readonly string[];
  replacements: readonly ReviewReplacement[];
  /**
   * Taken from the rows once at opening, as the words that the search field can complete to.
   */
  words: readonly string[];
  knownTags: readonly string[];
}

const KNOWN_TAGS =
  "income interest cc-payment housing loan transfer check atm-withdrawal atm-deposit tax person-payment zelle venmo p2p-transfer apple-cash needs-merchant restaurant groceries coffee shopping subscription entertainment".split(
    " ",
  );

const CARDS_AT_ONCE = 40;
const ACTIVE_MS = 800;

/**
 * The state while the dialog is closed. Its cards array is shared between closings and stays
 * empty, because drawMore has no rows here to make cards from.
 */
const NOTHING: Use = {
  rows: [],
  cards: [],
  tree: [],
  userNames: [],
  replacements: [],
  words: [],
  knownTags: [],
};

let use = NOTHING;
/** Counts the openings, because only the newest may show its rows. */
let openings = 0;
/** It stays set while a request runs, also after the dialog has closed. */
let isSubmitting = false;
/** What Tab would complete the search text to. */
let suggestion: string | undefined;

const forms = merchantForms("trl");

const trlSrSearch = textField("trlSrSearch", "Find in all texts…", _onSrSearchInput);
trlSrSearch.addEventListener("keydown", _onSrSearchKeydown);
// The span around the input in searchBox carries this class instead, so that the input and its
// match count sit in one field.
trlSrSearch.classList.remove("quib-field");
const trlSrGhost = h("span", { id: "trlSrGhost", "aria-hidden": "true" });
const trlSrMatches = h("span", { id: "trlSrMatches", class: "tool-note", role: "status" });
const trlSrReplace = textField("trlSrReplace", "Replace with… (blank to remove)", () => {});
const trlSrList = h("ul", { id: "trlSrList" });
const removePii = textButton("Remove personal data", undefined, { onclick: _removePIIAll });
removePii.classList.add("trl-pii-btn");
const trlCards = h("div", { id: "trlCards", onscroll: drawMoreNearEnd });
const trlStatus = h("p", { id: "trlStatus", class: "tool-note", role: "status" });

const searchBox = h(
  "label",
  { class: "form-field" },
  h("span", { class: "form-field__label" }, "Find"),
  h(
    "span",
    { class: "quib-field" },
    h("span", { class: "trl-search" }, trlSrGhost, trlSrSearch),
    trlSrMatches,
  ),
);

const panel = h(
  "div",
  { class: "trl-review", "aria-labelledby": "trlTitle", onkeydown: pressOnEnter },
  h(
    "header",
    {},
    h("h2", { id: "trlTitle" }, "Train AI"),
    button({ class: "quib-icon-btn", onclick: close, ...named("Close") }, "×"),
  ),
  noticeOf(
    "Submit gives Quibra’s maker the anonymized texts, the labels before and after your corrections, your comments and an anonymous id.",
  ),
  h(
    "div",
    { class: "trl-tools", onkeydown: addOnEnter },
    searchBox,
    labelled("Replace", trlSrReplace),
    textButton("Add", undefined, { onclick: _addSrExpr }),
    removePii,
    trlSrList,
  ),
  trlCards,
  h(
    "footer",
    {},
    trlStatus,
    textButton("Submit", "primary", {
      disabled: !isSetUp("training"),
      // Without a training service submit would reject, and the button is disabled in just that
      // case.
      onclick: () => void submit(),
    }),
  ),
);

export const trlOverlay = h("div", { id: "trlOverlay" }, panel);

/**
 * The cleanup empties use, so whatever is still needed from the rows must be read before closing.
 * The listener is only removed if the function and the capture flag are the same as when it was
 * added.
 */
const overlay = createOverlay(trlOverlay, panel, () => {
  window.removeEventListener("keydown", cancelFormOnEscape, true);
  picker.close();
  use = NOTHING;
  trlCards.replaceChildren();
  trlSrList.replaceChildren();
});

/**
 * Also handed to each card as its handlers, which call back with the card's index. It reads forms
 * while the module loads, so forms has to be created above it.
 */
export const TrainingReview = {
  open,
  close,
  submit,
  _openCatPicker,
  _openMerchantPicker,
  _toggleTag,
  _addTagFromInput,
  _showAddMerchant: forms.show,
  _confirmAddMerchant,
  _cancelAddMerchant: forms.hide,
  _onType,
  _onComment,
  _onSrSearchInput,
  _onSrSearchKeydown,
  _addSrExpr,
  _removeSrExpr,
  _removePIIAll,
};

/** Shows a card for each selected row. Without one, the dialog stays closed. */
async function open(
  selectedIds: ReadonlySet<number>,
  allData: readonly WorkspaceRow[],
  tree: readonly CategoryTreeNode[] = [],
): Promise<void> {
  openings += 1;
  const opening = openings;
  const selected = allData.filter(({ id }) => selectedIds.has(id));
  const [userNames] = await Promise.all([getUserNames(allData), merchantNames()]);
  // If a second call comes while the first one waits, openings is 2 and the first, which holds 1,
  // stops here. A call without matching rows raises the count too, and so cancels an older one
  // that still waits.
  if (opening !== openings || selected.length === 0) return;
  // Must come before use is assigned, because the cleanup of closing would replace the new state
  // with NOTHING.
  overlay.close();
  const rows = selected.map(reviewRow);
  const knownTags = [...new Set([...KNOWN_TAGS, ...selected.flatMap(tagsOf)])];
  knownTags.sort(new Intl.Collator().compare);
  const words = wordsIn(rows);
  use = { rows, cards: [], tree, userNames, replacements: [], words, knownTags };
  // No card exists yet, so this only fills anonPreview in the rows. It has to precede drawMore,
  // which makes the cards from them.
  computePreviews();
  overlay.open();
  // On the window, this runs before the dialog's own listener, which would close the dialog.
  window.addEventListener("keydown", cancelFormOnEscape, true);
  drawMore();
  trlCards.scrollTop = 0;
  trlStatus.textContent = `${plural(rows.length, "transaction")} · ${allowanceText()}`;
  // The search field keeps its text when the dialog closes, so the match count and the suggestion
  // are worked out again for the new rows.
  _onSrSearchInput();
}

function close(): void {
  overlay.close();
}

/** Rejects if this build has no training service. */
async function submit(): Promise<void> {
  if (isSubmitting || use.rows.length === 0) return;
  // Throws without the service. It stands before markQueued, since otherwise examples would be
  // logged as queued although no request follows.
  addressOf("training");
  const examples = use.rows.map(exampleOf);
  // Leaves out examples that are queued or sent already, and repeats within the selection. With 4
  // examples of which 1 is known, 3 are queued and the toast adds "(1 already sent)".
  const queued = markQueued(examples);
  const known = examples.length - queued.length;
  if (queued.length === 0) {
    const text = `All ${plural(known, "transaction")} already submitted`;
    showToast(text, { type: "info", duration: 3000 });
    return;
  }
  // Set only after the early returns, so that a submission with nothing new does not block the
  // next one.
  isSubmitting = true;
  const rest = known > 0 ? ` (${known} already sent)` : "";
  const text = `Queued ${plural(queued.length, "transaction")}${rest} — sending in the background…`;
  showToast(text, { type: "info", duration: 3000 });
  // Closing empties use. The examples were built above and no longer depend on it.
  close();
  // Not awaited, so submit resolves while the request still runs. A failed request is handled
  // inside settle, and the flag is cleared after either outcome.
  void settle(queued, submitReviewBatch(queued), {
    text: (answer) => thanksFor(answer, queued.length),
    duration: 4000,
  }).finally(() => {
    isSubmitting = false;
  });
}

function thanksFor(answer: unknown, count: number): string {
  // Falls back if the answer lacks the figure or has no number there. For 4 queued examples, an
  // empty answer reads as 4 sent, while inserted 1 and skipped 3 read as "Sent 1 transaction (3
  // server-side duplicates)".
  const figure = (name: string, otherwise: number) => {
    const value = fieldOf(answer, name);
    return typeof value === "number" ? value : otherwise;
  };
  const skipped = figure("skipped", 0);
  const rest = skipped > 0 ? ` (${skipped} server-side duplicates)` : "";
  return `Sent ${plural(figure("inserted", count), "transaction")}${rest} — thank you!`;
}

function _openCatPicker(index: number, trigger: HTMLElement): void {
  const row = use.rows[index];
  if (!row) return;
  const { cat, sub } = row;
  picker.open({
    mode: "category",
    trigger,
    tree: use.tree,
    current: { cat, sub },
    onSelect(labels) {
      // Has to happen before the next line, which builds the trigger's text from the row's new
      // labels.
      Object.assign(row, labels);
      trigger.textContent = categoryText(row);
    },
  });
}

function _openMerchantPicker(index: number, trigger: HTMLElement): void {
  const row = use.rows[index];
  if (!row) return;
  void pickMerchant(trigger, row.merchant, (name) => {
    row.merchant = name;
  });
}

async function _confirmAddMerchant(index: number): Promise<void> {
  // Looked up before the wait, so that the name goes to the row the user was editing, even if
  // another opening has replaced use meanwhile.
  const row = use.rows[index];
  const added = await forms.submit(index);
  if (!row || !added) return;
  if (added.error) console.warn("[training-review] Failed to add merchant:", added.error);
  // The name is kept for this row even if adding the merchant reported an error, which is only
  // logged.
  row.merchant = added.name;
  // The dialog may show other rows by now.
  if (use.rows[index] === row) forms.showMerchant(index, added.name);
}

/**
 * Acts only if the focus is inside the form for a new merchant. Any other Escape is left to the
 * dialog, and one pressed during text composition is left to the input method.
 */
function cancelFormOnEscape(event: KeyboardEvent): void {
  const { key, target, isComposing } = event;
  if (key !== "Escape" || isComposing || !(target instanceof HTMLElement)) return;
  const card = target.closest(".trl-add") && target.closest<HTMLElement>(".trl-card");
  if (!card) return;
  // The event still travels on to the dialog's listener, now marked as handled.
  event.preventDefault();
  forms.hide(Number(card.dataset.index));
}

function _toggleTag(index: number, tag: string): void {
  const row = use.rows[index];
  if (!row) return;
  // If filtering shortens the list, the tag was there and is now gone; otherwise it is appended.
  // From ["work"], toggling "work" gives [] and toggling "x" gives ["work", "x"]. The array is
  // replaced, not changed in place.
  const others = row.tags.filter((each) => each !== tag);
  row.tags = others.length < row.tags.length ? others : [...others, tag];
  use.cards[index]?.drawTags();
}

function _addTagFromInput(index: number): void {
  const input = use.cards[index]?.tagInput;
  if (!input) return;
  const tag = input.value.trim();
  input.value = "";
  // A tag that is already there must not reach _toggleTag, which would remove it. The comparison
  // respects case, so "Work" can stand beside "work".
  if (tag !== "" && !use.rows[index]?.tags.includes(tag)) _toggleTag(index, tag);
}

function _onType(index: number, type: string): void {
  const row = use.rows[index];
  if (row) row.type = type;
}

function _onComment(index: number, comment: string): void {
  const row = use.rows[index];
  if (!row) return;
  // The row holds the cut text, whatever length the caller passes, and the counter is drawn from
  // it afterwards.
  row.comment = comment.slice(0, COMMENT_LIMIT);
  use.cards[index]?.drawCommentLength();
}

function _onSrSearchInput(): void {
  const { value } = trlSrSearch;
  const completed = complete(value, use.words);
  suggestion = completed.suggestion;
  // Skips as many letters of the suggestion as are typed of the last word. For "ca" and the
  // suggestion "CAFE" the rest is "FE", and the ghost reads "caFE" with the typed part as typed.
  const rest = suggestion?.slice(value.length - completed.before.length);
  setChildren(trlSrGhost, ...(rest ? [h("span", {}, value), rest] : []));
  const found = value.toLowerCase();
  // Counts in the original texts of all rows, also those without a card yet. Every text includes
  // the empty string, which is why the next line shows nothing for an empty search.
  const count = use.rows.filter(({ tx }) => rawOf(tx).toLowerCase().includes(found)).length;
  trlSrMatches.textContent = value && `${count} ${count === 1 ? "match" : "matches"}`;
}

function _onSrSearchKeydown(event: KeyboardEvent): void {
  if (event.key !== "Tab" || event.shiftKey || !suggestion) return;
  event.preventDefault();
  // An empty word list is enough here, since only the part before the last word is needed. The
  // suggestion replaces the typed letters together with their case: "ca" becomes "CAFE".
  trlSrSearch.value = complete(trlSrSearch.value, []).before + suggestion;
  _onSrSearchInput();
}

function addOnEnter(event: KeyboardEvent): void {
  // Enter on a button in this area keeps its own meaning, such as removing a replacement.
  if (event.target instanceof HTMLInputElement) onEnter(event, _addSrExpr);
}

function _addSrExpr(): void {
  // An empty search is ignored, but an empty replacement is valid and removes the found text.
  const [search, replace] = [trlSrSearch.value.trim(), trlSrReplace.value.trim()];
  if (search === "") return;
  trlSrSearch.value = "";
  trlSrReplace.value = "";
  // Setting a value from code fires no input event, so the ghost and the match count are refreshed
  // by hand.
  _onSrSearchInput();
  setReplacements([...use.replacements, { search, replace }]);
  trlSrSearch.focus();
}

function _removeSrExpr(index: number): void {
  setReplacements(use.replacements.toSpliced(index, 1));
  // The button that was pressed has gone with the last item, so the focus needs another place.
  if (use.replacements.length === 0) trlSrSearch.focus();
}

function setReplacements(replacements: readonly ReviewReplacement[]): void {
  // The spread keeps the same rows and cards arrays, so cards already drawn stay in step.
  use = { ...use, replacements };
  const items = replacements.map(({ search, replace }, index) => {
    const props = { title: "Remove", "aria-label": `Remove ${search}` };
    const remove = button({ ...props, onclick: () => _removeSrExpr(index) }, "✕");
    const text = h("span", { class: "quib-cut" }, `${search} → ${replace}`);
    return h("li", { class: "quib-chip", "data-key": index }, text, remove);
  });
  keepingFocus(trlSrList, () => setChildren(trlSrList, ...items));
  computePreviews();
}

function _removePIIAll(): void {
  for (const row of use.rows) {
    row.redactionFlags = { pii: true, ids: true, date: false, amount: false };
  }
  computePreviews();
  removePii.classList.add("active");
  setTimeout(() => removePii.classList.remove("active"), ACTIVE_MS);
}

/**
 * Goes through all rows, because submit also sends those whose card was never drawn. Only existing
 * cards have something to redraw.
 */
function computePreviews(): void {
  const { rows, cards, userNames, replacements } = use;
  for (const row of rows) row.anonPreview = previewOf(row, userNames, replacements);
  for (const card of cards) card.drawPreview();
}

/** A selection can have far more rows than the page can hold cards. */
function drawMore(): void {
  // With 100 rows, successive calls draw 40, 40 and 20 cards, and further calls add none. Adding
  // drawn to the index keeps each card's index equal to that of its row.
  const { rows, cards, knownTags } = use;
  const drawn = cards.length;
  const more = rows
    .slice(drawn, drawn + CARDS_AT_ONCE)
    .map((row, index) => reviewCard(row, drawn + index, knownTags, TrainingReview));
  cards.push(...more);
  trlCards.append(...more.map(({ el }) => el));
}

function drawMoreNearEnd(): void {
  const { scrollTop, clientHeight, scrollHeight } = trlCards;
  // Draws once less than two heights of the pane remain below the visible part. With a pane of 500
  // and a content of 4000, that is beyond a scrollTop of 2500.
  if (scrollTop + 3 * clientHeight > scrollHeight) drawMore();
}
