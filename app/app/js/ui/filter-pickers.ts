/** The pickers of the add-filter menu: one for each kind of dimension. */

import { button, classes, h, setChildren } from "../lib/dom.ts";
import { icon } from "../lib/icons.ts";
import { listOf } from "../lib/lists.ts";
import { alphabetical } from "../lib/text.ts";
import type { CategoryBranch, Condition, DimInfo, PickerKind } from "../table/predicates.ts";

export interface Picker {
  body: HTMLElement[];
  /** The element that gets the focus when the picker is shown. */
  field?: HTMLElement;
  /** Returns the conditions that the user has picked, or undefined if there is nothing to apply. */
  conditions(negated: boolean): Condition[] | undefined;
}

export interface PickerContext {
  name: string;
  dim: DimInfo;
  catTree?: readonly CategoryBranch[];
  allTags?: readonly string[];
}

const KINDS: Record<string, PickerKind> = {
  "cat-tree": "category",
  "tag-list": "tag",
  enum: "enum",
  number: "amount",
};

/**
 * An explicit `picker` wins over the one implied by `type`, and an unknown or missing type gives
 * the text picker. A dimension with type "number" and no `picker` gives "amount".
 */
export function pickerForDim({ picker, type }: DimInfo): PickerKind {
  return picker ?? KINDS[type ?? ""] ?? "text";
}

/** Creates the dimension's picker. Falls back to the text picker if a list would be empty. */
export function createPicker(context: PickerContext): Picker {
  // There is no entry for "text": that kind yields undefined below, just like a picker without
  // choices, and both end at `textPicker`.
  const pickers: Record<string, (context: PickerContext) => Picker | undefined> = {
    category: categoryPicker,
    tag: tagPicker,
    enum: enumPicker,
    amount: amountPicker,
  };
  return pickers[pickerForDim(context.dim)]?.(context) ?? textPicker(context);
}

function categoryPicker({ name, dim, catTree }: PickerContext): Picker | undefined {
  const tree = [catTree, dim.tree].find((candidate) => candidate?.length);
  if (!tree) return undefined;
  // The choices are built once, outside the search callback. Rebuilding them for a new query would
  // create other objects, and the ticked ones would no longer be found by identity.
  const branches = tree.map(({ label, color, subs }) => ({
    category: { value: label, label, color },
    subs: listOf(subs).map(({ label }): Choice => ({ value: label, label, isSub: true })),
  }));
  const { body, ticked } = checkList("Search categories…", (matches) =>
    branches.flatMap(({ category, subs }) => {
      // A matching category brings along all its subs, while a matching sub brings its category as
      // context. With Food holding Groceries and Dining, the query "foo" lists all three and "din"
      // lists Food and Dining.
      if (matches(category.label)) return [category, ...subs];
      const found = subs.filter(({ label }) => matches(label));
      return found.length > 0 ? [category, ...found] : [];
    }),
  );
  return {
    body,
    conditions(negated) {
      // Ticking a category does not tick its subs, so the two groups are split here and go to
      // different dimensions: categories to `name`, subs to `dim.subDim`.
      const categories = [...ticked].filter(({ isSub }) => !isSub);
      const subs = [...ticked].filter(({ isSub }) => isSub);
      if (ticked.size === 0) return undefined;
      return [
        ...(among(name, categories, negated) ?? []),
        ...((dim.subDim && among(dim.subDim, subs, negated)) || []),
      ];
    },
  };
}

function tagPicker({ name, dim, allTags }: PickerContext): Picker | undefined {
  const tags = allTags?.length
    ? allTags
    : Array.isArray(dim.options)
      ? dim.options.map(String)
      : [];
  if (tags.length === 0) return undefined;
  const choices = alphabetical(new Set(tags), String).map((tag) => ({
    value: tag,
    label: `#${tag}`,
  }));
  const { body, ticked } = checkList("Search tags…", (matches) =>
    choices.filter(({ value }) => matches(value)),
  );
  return { body, conditions: (negated) => among(name, [...ticked], negated) };
}

function enumPicker({ name, dim: { options } }: PickerContext): Picker | undefined {
  const values = listOf(typeof options === "function" ? options() : options);
  if (values.length === 0) return undefined;
  // The set removes duplicates by value and type, so 1 and "1" stay two choices with the same
  // label.
  const choices = [...new Set(values)].map((value) => ({ value, label: String(value) }));
  const { body, ticked } = checkList(undefined, () => choices);
  return { body, conditions: (negated) => among(name, [...ticked], negated) };
}

/**
 * Puts all the values in one condition: ticking A and B gives "in" with [A, B], or "nin" with the
 * same list when negated. Returning undefined for no choices keeps an empty list from becoming a
 * condition.
 */
function among(dim: string, choices: Choice[], negated: boolean): Condition[] | undefined {
  const value = choices.map((choice) => choice.value);
  return value.length > 0 ? [{ dim, op: negated ? "nin" : "in", value }] : undefined;
}

/** One row of a check list. Choices are compared by identity, so labels may repeat. */
interface Choice {
  /**
   * The value keeps its original type, because a number turned into a string would match no row.
   */
  value: unknown;
  label: string;
  color?: string;
  isSub?: boolean;
}

/**
 * Builds a check list, with a search field if `placeholder` is given. `ticked` keeps the order in
 * which rows were ticked.
 */
function checkList(
  placeholder: string | undefined,
  choicesFor: (matches: (text: string) => boolean) => Choice[],
): { body: HTMLElement[]; ticked: ReadonlySet<Choice> } {
  // Ticks are kept here and not in the rows, which are thrown away at every search. A ticked
  // choice that the query hides therefore still counts in the conditions.
  const ticked = new Set<Choice>();
  const list = h("div", { class: "afm-list" });
  const search = textInput(placeholder);
  search.addEventListener("input", render);
  // The first render must follow the declarations of `list` and `search`, which it reads.
  render();

  function render(): void {
    const query = search.value.trim().toLowerCase();
    const choices = choicesFor((text) => text.toLowerCase().includes(query));
    list.replaceChildren(...choices.map((choice) => checkRow(choice, ticked)));
  }

  const field = h("div", { class: "afm-search quib-field" }, icon("search"), search);
  // `ticked` is the live set, not a copy, so the pickers see later ticks.
  return { body: placeholder ? [field, list] : [list], ticked };
}

function checkRow(choice: Choice, ticked: Set<Choice>): HTMLElement {
  const box = h("input", { type: "checkbox", checked: ticked.has(choice) });
  const swatch = choice.color ? h("span", { class: "afm-cat-swatch" }) : undefined;
  swatch?.style.setProperty("--swatch-color", choice.color ?? "");
  const kind = choice.isSub ? "afm-subitem" : "afm-item";
  const row = h(
    "label",
    { class: classes(kind, "quib-menu-row", box.checked && "is-selected") },
    box,
    swatch,
    h("span", { class: "quib-cut" }, choice.label),
  );
  box.addEventListener("change", () => {
    // With a second argument, `toggle` returns the state it was given, so the row's class and the
    // set change together.
    if (row.classList.toggle("is-selected", box.checked)) ticked.add(choice);
    else ticked.delete(choice);
  });
  return row;
}

function textPicker({ name }: PickerContext): Picker {
  const tokens = new Set<string>();
  const chips = h("div", { class: "afm-text-chips" });
  const field = textInput("Type and press Enter…", "afm-text-area quib-field");
  field.addEventListener("keydown", (event) => {
    // Enter pressed while an input method is composing confirms the character, so it must not add
    // a token.
    if (event.isComposing || (event.key !== "Enter" && event.key !== ",")) return;
    // This comes before the blank check, so that a typed comma is kept out of the field even when
    // there is nothing to add. Typing " rent" and a comma adds "rent".
    event.preventDefault();
    if (!field.value.trim()) return;
    tokens.add(field.value.trim());
    field.value = "";
    render();
  });

  function render(): void {
    chips.replaceChildren(...[...tokens].map(chip));
  }

  function chip(token: string): HTMLElement {
    const onclick = () => {
      tokens.delete(token);
      // The focus moves first, because rendering removes the button that was clicked and the focus
      // would be lost with it.
      field.focus();
      render();
    };
    const remove = button({ "aria-label": `Remove ${token}`, onclick }, "×");
    const text = h("span", { class: "quib-cut" }, token);
    return h("span", { class: "afm-text-chip quib-chip" }, text, remove);
  }

  return {
    body: [field, chips],
    field,
    conditions(negated) {
      if (tokens.size === 0) return undefined;
      return [...tokens].map((value) => ({ dim: name, op: negated ? "ne" : "contains", value }));
    },
  };
}

function textInput(placeholder: string | undefined, className?: string): HTMLInputElement {
  const names = { placeholder, "aria-label": placeholder };
  return h("input", { type: "text", class: className, autocomplete: "off", ...names });
}

const AMOUNT_OPS = [
  ["gt", "> greater than"],
  ["lt", "< less than"],
  ["eq", "= equal to"],
  ["between", "↔ between"],
] as const;

type AmountOp = (typeof AMOUNT_OPS)[number][0];

/** Accepts no negative amounts, so a dimension of signed amounts must filter on absolute values. */
function amountPicker({ name }: PickerContext): Picker {
  const operators = h("div");
  const inputs = h("div", { class: "afm-amt-inputs" });
  let op: AmountOp = "gt";
  let fields: HTMLInputElement[] = [];
  // Fills `fields` before the returned object reads `fields[0]`. The focus call inside has no
  // effect yet, as the inputs are not mounted in the page.
  choose(op);

  function choose(chosen: AmountOp): void {
    op = chosen;
    // The buttons read `op` to mark the active one, so it must be set before they are rebuilt. The
    // inputs are new too, so amounts typed earlier are dropped.
    operators.replaceChildren(...AMOUNT_OPS.map(operatorButton));
    const names = op === "between" ? ["From amount", "To amount"] : ["Amount"];
    fields = names.map((label, index) => amountInput(`afm-amt-${index + 1}`, label));
    const [first, second] = fields.map((input) =>
      h(
        "label",
        { class: "afm-amt-input-row quib-field" },
        h("span", { class: "afm-amt-sym" }, "$"),
        input,
      ),
    );
    setChildren(inputs, first, second && h("span", { class: "afm-amt-to" }, "–"), second);
    fields[0]?.focus();
  }

  function operatorButton([own, label]: (typeof AMOUNT_OPS)[number]): HTMLElement {
    const names = classes("afm-amt-op quib-menu-row", own === op && "is-active");
    const onclick = () => choose(own);
    return button({ class: names, "aria-pressed": String(own === op), onclick }, label);
  }

  return {
    body: [operators, inputs],
    field: fields[0],
    conditions() {
      // Sorting lets the user enter a range in either order: from 50 to 20 becomes [20, 50]. The
      // comparison function is needed, as the default sort compares numbers as text.
      const amounts = fields.map((input) => input.valueAsNumber).sort((a, b) => a - b);
      // An empty field gives NaN, so a range with one field filled in yields no conditions. Zero
      // is accepted.
      if (!amounts.every((amount) => Number.isFinite(amount) && amount >= 0)) return undefined;
      return [{ dim: name, op, value: op === "between" ? amounts : amounts[0] }];
    },
  };
}

function amountInput(id: string, label: string): HTMLInputElement {
  return h("input", {
    id,
    type: "number",
    min: 0,
    step: 0.01,
    placeholder: "Amount",
    "aria-label": label,
  });
}
