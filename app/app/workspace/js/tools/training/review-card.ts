/** The card of one payment in the training review. */

import { parseDate } from "#js/lib/days.ts";
import { button, classes, h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { textOf } from "#js/lib/records.ts";
import { amountOf, hasAmount, rawOf } from "#js/row-fields.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { fmtDay } from "../../model/formats.ts";
import type { WorkspaceRow } from "../../model/rows.ts";
import { NO_MERCHANT } from "../merchants.ts";
import { categoryLabel } from "../picker.ts";
import { COMMENT_LIMIT, confidenceText, type ReviewRow } from "./review-rows.ts";

/** Each gets the card's place in the list. */
export interface CardActions {
  _openCatPicker(index: number, trigger: HTMLElement): void;
  _openMerchantPicker(index: number, trigger: HTMLElement): void;
  _toggleTag(index: number, tag: string): void;
  _addTagFromInput(index: number): void;
  _showAddMerchant(index: number): void;
  _confirmAddMerchant(index: number): unknown;
  _onType(index: number, type: string): void;
  _onComment(index: number, comment: string): void;
}

/**
 * The card's element and the means to redraw parts of it. The card does not watch its row, so
 * whoever changes the row must call the matching method.
 */
export interface ReviewCard {
  el: HTMLElement;
  /**
   * Exposed because `_addTagFromInput` gets only the index and not the typed text.
   */
  tagInput: HTMLInputElement;
  /** These show what the row has now. */
  drawTags(): void;
  drawPreview(): void;
  drawCommentLength(): void;
}

/**
 * Suggestions for the type field. They are split at spaces, so no value may contain one.
 */
const TYPES =
  "PAYMENT INCOME INTEREST CC_PAYMENT ATM CHECK ZELLE_OUT ZELLE_IN VENMO_OUT VENMO_IN PAYPAL_MERCHANT PAYPAL_PERSON PAYPAL_UNKNOWN TRANSFER APPLE_CASH WIRE UNKNOWN".split(
    " ",
  );

/** `knownTags` are offered as suggestions. */
export function reviewCard(
  row: ReviewRow,
  index: number,
  knownTags: readonly string[],
  actions: CardActions,
): ReviewCard {
  // Makes ids unique among the cards: "anon" on the first card gives "trl-anon-0". The index is
  // fixed when the card is built, so a row must keep its place while its card is in use.
  const idOf = (name: string) => `trl-${name}-${index}`;

  const catTrigger = button(
    {
      id: idOf("cat-trigger"),
      class: "quib-btn quib-cut",
      // `catTrigger` may be named inside its own definition because this runs only on a click,
      // when the constant has its value.
      onclick: () => actions._openCatPicker(index, catTrigger),
    },
    categoryText(row),
  );

  const chips = h("span", { class: "trl-chips" });
  const tagOptions = h("datalist", { id: idOf("tagopts") });
  const tagInput = h("input", {
    id: idOf("taginput"),
    type: "text",
    list: tagOptions.id,
    placeholder: "+ tag",
    "aria-label": "Add a tag",
    autocomplete: "off",
    spellcheck: "false",
    "data-key": "",
    // Covers leaving the field with a tag typed in it, while Enter adds the tag without leaving.
    onchange: () => actions._addTagFromInput(index),
    onkeydown: (event) => onEnter(event, () => actions._addTagFromInput(index)),
  });
  const tags = h("div", { id: idOf("tags"), class: "trl-tags" }, chips, tagInput, tagOptions);

  const typeOptions = h("datalist", { id: idOf("typeopts") }, ...TYPES.map(optionOf));
  // The list only suggests. Any other text can be typed too, and reaches `_onType` as it stands.
  const type = h("input", {
    id: idOf("type"),
    class: "quib-field",
    type: "text",
    value: row.type,
    list: typeOptions.id,
    autocomplete: "off",
    spellcheck: "false",
    onchange: () => actions._onType(index, type.value),
  });

  const preview = h("p", { id: idOf("anon"), class: "trn-text" });
  // The browser stops typing at the limit, but a value that a script sets is not cut.
  const comment = h("textarea", {
    id: idOf("comment"),
    class: "quib-field",
    rows: 2,
    maxlength: COMMENT_LIMIT,
    placeholder: "Optional comment…",
    "aria-label": "Comment",
    oninput: () => actions._onComment(index, comment.value),
  });
  const length = h("span", { id: idOf("chars"), class: "tool-note" });

  // The methods read `row` anew at each call. Changes must therefore be made on this same object,
  // since a new one in its place would not be seen.
  const card: ReviewCard = {
    el: h(
      "article",
      {
        class: "trl-card",
        "data-index": index,
        "aria-label": textOf(row.tx.desc) || `Transaction ${index + 1}`,
      },
      factsOf(row.tx),
      h(
        "div",
        { class: "trl-labels" },
        group("Category / Subcategory", catTrigger),
        labelled("Tags", tags),
        group("Merchant", ...merchantControls(idOf, index, actions)),
        labelled("Type", type),
        typeOptions,
      ),
      h(
        "div",
        { class: "trl-texts" },
        labelled("Original", h("p", { class: "trn-text" }, rawOf(row.tx))),
        labelled("Anonymized", preview),
        comment,
        length,
      ),
    ),
    tagInput,
    drawTags() {
      const chipOf = (tag: string) => {
        const remove = () => actions._toggleTag(index, tag);
        const props = { title: "Remove", "aria-label": `Remove ${tag}`, onclick: remove };
        const name = h("span", { class: "quib-cut" }, tag);
        return h("span", { class: "quib-chip", "data-key": tag }, name, button(props, "×"));
      };
      // New chips replace all the old ones, including the one whose remove button was just
      // pressed, so the focus needs keeping.
      keepingFocus(tags, () => setChildren(chips, ...row.tags.map(chipOf)));
      // Tags that the row has are not offered again. The comparison is exact, so "Food" is still
      // offered beside "food".
      const others = knownTags.filter((tag) => !row.tags.includes(tag));
      setChildren(tagOptions, ...others.map(optionOf));
    },
    drawPreview() {
      preview.textContent = row.anonPreview;
    },
    drawCommentLength() {
      length.textContent = `${row.comment.length}/${COMMENT_LIMIT}`;
    },
  };
  // Fills the card for the first time. `reviewRow` starts with an empty preview, so a card built
  // before the preview is worked out shows none until `drawPreview` is called again.
  card.drawTags();
  card.drawPreview();
  card.drawCommentLength();
  return card;
}

/**
 * A row whose label is empty gets the prompt, so that the button is never blank.
 */
export function categoryText(row: ReviewRow): string {
  return categoryLabel(row) || "Category…";
}

/**
 * Shows the payment as it is stored. It reads `tx` and not the labels of the row, so edits in the
 * review do not change it.
 */
function factsOf(tx: WorkspaceRow): HTMLElement {
  const day = parseDate(tx.date);
  const amount = amountOf(tx);
  // The sign is taken apart from the figure to stand before the dollar sign: -12.5 gives "-$12.50"
  // and 3 gives "+$3.00". Zero counts as positive.
  const figure = `${amount < 0 ? "-" : "+"}$${Math.abs(amount).toFixed(2)}`;
  const source = textOf(tx.source) || "unknown";
  return h(
    "header",
    {},
    h("span", { class: "trl-date" }, day ? fmtDay(day) : "—"),
    h("strong", { class: "quib-cut" }, textOf(tx.desc)),
    h(
      "span",
      { class: classes("amount-cell", amount < 0 ? "neg" : "pos") },
      hasAmount(tx) ? figure : "—",
    ),
    h("span", { class: "trl-source", "data-source": source, title: "Labelled by" }, source),
    h("span", { class: "tool-note", title: "Confidence" }, confidenceText(tx)),
  );
}

/**
 * Returns the picker's button, the "+" button and a form for a new name, which starts hidden. The
 * button starts with the text for no merchant, as `reviewRow` leaves the merchant empty.
 */
function merchantControls(
  idOf: (name: string) => string,
  index: number,
  actions: CardActions,
): HTMLElement[] {
  const trigger = button(
    {
      id: idOf("merchant-trigger"),
      class: "quib-btn quib-cut",
      onclick: () => actions._openMerchantPicker(index, trigger),
    },
    NO_MERCHANT,
  );
  // Shared by Enter and the "Add" button. The action may return anything, such as a promise, and
  // the result is dropped.
  const confirm = () => void actions._confirmAddMerchant(index);
  const input = h("input", {
    id: idOf("add-merchant-input"),
    class: "quib-field",
    type: "text",
    placeholder: "New merchant name…",
    "aria-label": "New merchant name",
    autocomplete: "off",
    onkeydown: (event) => onEnter(event, confirm),
  });
  const add = { title: "Add new merchant", "aria-label": "Add new merchant" };
  return [
    trigger,
    button({ class: "quib-btn", onclick: () => actions._showAddMerchant(index), ...add }, "+"),
    h(
      "div",
      { id: idOf("add-merchant"), class: "trl-add", hidden: true },
      input,
      textButton("Add", undefined, { onclick: confirm }),
    ),
  ];
}

/** The buttons keep their own names, which are the chosen values. */
function group(label: string, ...controls: HTMLElement[]): HTMLElement {
  const props = { class: "trl-group", role: "group", "aria-label": label };
  return labelled(label, h("div", props, ...controls));
}

function optionOf(value: string): HTMLElement {
  return h("option", { value });
}

/**
 * Runs `act` on Enter and stops what the browser would do with the key. Enter during composition,
 * as in typing Japanese, only accepts the proposed characters and is left alone.
 */
export function onEnter(event: KeyboardEvent, act: () => void): void {
  if (event.key !== "Enter" || event.isComposing) return;
  event.preventDefault();
  act();
}
