/**
 * The panel that finds a text and replaces it, together with the merchants, categories and accounts of
 * the rows that have it. While it is open it takes the place of the charts, and the table shows only
 * what it finds.
 */

import type { BatchChanges, BatchSnapshot, TextReplacement } from "#js/batch-changes.ts";
import { textFinder } from "#js/batch-changes.ts";
import type { CategoryTreeNode } from "#js/classify/category-tree.ts";
import { button, h, setChildren } from "#js/lib/dom.ts";
import { hasFocusWithin, noteFocus } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { createPopover } from "#js/lib/popover.ts";
import { plural } from "#js/lib/text.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { named } from "#js/ui/icon-btn.ts";
import { showToast } from "#js/ui/toast.ts";
import { rowsOf, storeBatch } from "../actions/edits.ts";
import { fillInSteps } from "../kit/long-list.ts";
import { dropSecondClick } from "../kit/second-click.ts";
import type { RowTest } from "../model/pipeline.ts";
import type { WorkspaceRow } from "../model/rows.ts";
import { events } from "../state/events.ts";
import { checkBox, pressOnEnter, regainFocus, textField } from "./controls.ts";
import { tellFailure } from "./failures.ts";
import { categoryLabel, picker } from "./picker.ts";
import {
  ADDABLE_FIELDS,
  changesText,
  countChanges,
  type FieldKey,
  type Group,
  groupsOf,
  mappingChanges,
  type ReplacedField,
  type Replacement,
} from "./replacements.ts";
import type { EditReport } from "./reports.ts";

type Rows = readonly WorkspaceRow[];

/**
 * What the table lends the panel for one opening. Filtering and undo stay with the caller, and the
 * panel only asks for them here.
 */
interface Context {
  /** Called whenever the panel searches for something else, and when it closes. */
  applyFilters(): void;
  /**
   * Read again for each count and for an apply. foundRows() tests the result once more when there
   * is a search text.
   */
  getFiltered(): Rows;
  /**
   * Called once for an apply that goes through, and for a failed one if it has changed rows by
   * then. An exception thrown here is caught and logged, so it cannot turn a stored apply into a
   * failed one.
   */
  onApplied(report: EditReport): void;
}

/**
 * The state of one opening. Each opening makes a new object, so an apply that outlasts its panel
 * can tell by identity whether that panel is still the one shown.
 */
interface Use {
  /** How many rows there were when the panel opened. */
  total: number;
  tree: readonly CategoryTreeNode[];
  ctx: Context;
  /**
   * Changed in place by the controls. Code that awaits something has to copy it first, as apply()
   * does.
   */
  search: Required<TextReplacement>;
  /** The fields whose values are replaced, in the order in which they were added. */
  mappings: Map<FieldKey, Map<string, Replacement>>;
  /**
   * What an apply that failed later on has written, by field and row. Trying again leaves these rows
   * alone, or their text would be replaced twice.
   */
  written: Map<ReplacedField, Map<number, unknown>>;
  /**
   * Aborted on closing, which takes the Escape listener off the body.
   */
  life: AbortController;
  restoreFocus(): void;
}

/**
 * Copied at each opening, because search() assigns into the copy and would otherwise change the
 * starting values of the next opening.
 */
const NOTHING = { find: "", replace: "", caseSensitive: false, wholeWord: false };
const ROW_HEIGHT = 32;

/**
 * Undefined while the panel is closed. The controls live as long as the module, so their handlers
 * check this before they touch any state.
 */
let use: Use | undefined;
/** Closing the panel does not end an apply, and the next one has to wait for it. */
let isWriting = false;

const srFindInput = textField("srFindInput", "Search in description…", (find) => search({ find }));
const srReplaceInput = textField("srReplaceInput", "Replace with… (blank to remove)", (replace) => {
  if (!use) return;
  // Descriptions that a failed apply has written were made with the old replacement, so their
  // notes are dropped and the rows are open to the new one. The notes of the other fields do not
  // depend on this text and stay.
  use.search.replace = replace;
  use.written.delete("desc");
  showCounts();
});
const caseSensitive = checkBox("srCaseSensitive", "Case sensitive", (isOn) =>
  search({ caseSensitive: isOn }),
);
const wholeWord = checkBox("srWholeWord", "Whole word", (isOn) => search({ wholeWord: isOn }));
const srMatchCount = h("span", { id: "srMatchCount", role: "status" });
const sections = h("div", { class: "sr-sections" });

const srAddFieldBtn = button(
  { id: "srAddFieldBtn", class: "quib-btn quib-btn--ghost" },
  icon("plus"),
  "Add field",
);
const srAddFieldMenu = h("div", { id: "srAddFieldMenu", "aria-label": "Fields" });
const addFieldRow = h("div", { class: "sr-add" }, srAddFieldBtn);

const srApplyBtn = textButton("Apply", "primary", {
  id: "srApplyBtn",
  onclick: () => void apply(),
});
export const srPanel = h(
  "section",
  { id: "srPanel", "aria-labelledby": "srTitle", hidden: true, onkeydown: pressOnEnter },
  h(
    "header",
    {},
    h("h2", { id: "srTitle" }, "Search & Replace"),
    button(
      { id: "srClose", class: "quib-icon-btn", ...named("Close (Esc)"), onclick: close },
      icon("x"),
    ),
  ),
  h(
    "div",
    { class: "sr-search" },
    labelled("Find", srFindInput),
    labelled("Replace", srReplaceInput),
    h("div", { class: "tool-line" }, caseSensitive.el, wholeWord.el, srMatchCount),
  ),
  sections,
  addFieldRow,
  h(
    "footer",
    {},
    h("span", { class: "tool-note" }, "Changes are undoable."),
    textButton("Cancel", "ghost", { id: "srCancel", onclick: close }),
    srApplyBtn,
  ),
);

/**
 * Its rows are drawn at each opening, so it offers the fields that have no section at that moment.
 */
const addMenu = createPopover(srAddFieldMenu, {
  trigger: srAddFieldBtn,
  placement: { align: "left", variables: "--sr-add" },
  home: addFieldRow,
  onOpen: drawAddMenu,
  onClose: dropSecondClick,
});
srAddFieldBtn.addEventListener("click", () => addMenu.toggle(srAddFieldBtn));

export const SearchReplace = { open, close, isActive, getFilterPredicate };

function open(allData: Rows, tree: readonly CategoryTreeNode[], ctx: Context): void {
  if (use) return;
  const life = new AbortController();
  // Noted before the find field takes the focus, or closing would have nowhere to return it to.
  const restoreFocus = noteFocus();
  const { length: total } = allData;
  use = {
    total,
    tree,
    ctx,
    search: { ...NOTHING },
    mappings: new Map(),
    written: new Map(),
    life,
    restoreFocus,
  };
  // The controls are reused between openings. Setting their values by script fires no input or
  // change event, so this does not search. It only brings them in line with the empty search
  // above.
  for (const input of [srFindInput, srReplaceInput]) input.value = "";
  for (const { input } of [caseSensitive, wholeWord]) input.checked = false;
  srPanel.hidden = false;
  drawIcons(srPanel);
  drawSections();
  // The charts make room.
  events.emit("charts");
  // A hidden element cannot take the focus, so this has to come after the panel is shown.
  srFindInput.focus();
  // On the body, this comes after the field that an Escape was meant for, and before the table.
  document.body.addEventListener("keydown", closeOnEscape, { signal: life.signal });
}

function close(): void {
  if (!use) return;
  const { ctx, life, restoreFocus } = use;
  // Cleared before applyFilters() is called below, because getFilterPredicate() reads it and must
  // return undefined by then for the table to drop the panel's filter.
  use = undefined;
  life.abort();
  addMenu.close();
  // The body has the focus after an apply, which disables its button.
  if (hasFocusWithin(srPanel) || document.activeElement === document.body) restoreFocus();
  // Hidden only after the focus has been looked at, as a hidden panel cannot keep it and the check
  // above would go wrong.
  srPanel.hidden = true;
  sections.replaceChildren();
  dropSecondClick();
  ctx.applyFilters();
}

function isActive(): boolean {
  return use !== undefined;
}

function getFilterPredicate(): RowTest | undefined {
  // Undefined stands for no restriction, not for no rows.
  if (!use || use.search.find === "") return undefined;
  const current = use;
  const finds = textFinder(use.search);
  // Rows are also found by their raw text, although only the description is rewritten. The last
  // test keeps rows that a failed apply has done: with "foo" replaced by "bar", a row that now
  // reads "bar" no longer has the text, but must stay found so that its other fields can still be
  // written.
  return (row) => finds(row.desc) || finds(row.raw) || isWritten(current, row, "desc");
}

/** The table may show more than the panel finds, if something else has ended the panel's filter. */
function foundRows({ ctx }: Use): Rows {
  const finds = getFilterPredicate();
  return finds ? ctx.getFiltered().filter(finds) : ctx.getFiltered();
}

/** An undo makes this false again. */
function isWritten({ written }: Use, row: WorkspaceRow, field: ReplacedField): boolean {
  // The check with has() is needed besides the comparison. For a row without a note get() returns
  // undefined, which would equal a field that is itself undefined.
  const values = written.get(field);
  return values?.has(row.id) === true && values.get(row.id) === valueIn(row, field);
}

function valueIn(row: WorkspaceRow, field: ReplacedField): unknown {
  return field === "desc" ? row.desc : ADDABLE_FIELDS[field].read(row);
}

function closeOnEscape(event: KeyboardEvent): void {
  // A handler that has used the key before marks it with preventDefault(), and an Escape during
  // text composition belongs to the input method. In both cases the panel stays open.
  if (event.key !== "Escape" || event.defaultPrevented || event.isComposing) return;
  event.preventDefault();
  close();
}

function search(changes: Partial<TextReplacement>): void {
  if (!use) return;
  Object.assign(use.search, changes);
  // The order counts: the filter's test reads these notes, so they are cleared before the table is
  // filtered, and the sections are drawn from the filtered rows, so they come last.
  use.written.clear();
  use.ctx.applyFilters();
  drawSections();
}

/** Lists the values that the found rows have now. A replacement is forgotten with its value. */
function drawSections(): void {
  if (!use) return;
  const rows = foundRows(use);
  // Each field gets a new map with one entry per value found now. If "Cafe" was mapped to "Coffee"
  // and is still found, it keeps that, while a value that is new gets "". Setting an existing key
  // keeps its place, so the sections stay in order.
  const drawn = [...use.mappings].map(([field, earlier]) => {
    const groups = groupsOf(rows, field);
    const mappings = new Map(groups.map(({ value }) => [value, earlier.get(value) ?? ""]));
    use?.mappings.set(field, mappings);
    return fieldSection(field, groups, mappings);
  });
  setChildren(sections, ...drawn);
  drawIcons(sections);
  addFieldRow.hidden = fieldsToAdd().length === 0;
  showCounts(rows);
}

/**
 * Callers that have just computed the found rows pass them, which saves filtering again.
 */
function showCounts(rows = use && foundRows(use)): void {
  if (!use || !rows) return;
  const current = use;
  const { search, mappings, total } = current;
  const found = search.find === "" ? total : rows.length;
  srMatchCount.textContent = `${found} ${found === 1 ? "match" : "matches"}`;
  const count = countChanges(rows, search, mappings, (...each) => isWritten(current, ...each));
  srApplyBtn.textContent = count > 0 ? `Apply (${count})` : "Apply";
  // The button can be used at a count of 0 too, if the text would change and there are found rows.
  // It then reads plain "Apply".
  const isChange = count > 0 || (changesText(search) && rows.length > 0);
  // While an apply from an earlier opening is still writing, the button of a new panel stays
  // disabled.
  srApplyBtn.disabled = isWriting || !isChange;
}

function fieldSection(
  field: FieldKey,
  groups: readonly Group[],
  mappings: Map<string, Replacement>,
): HTMLElement {
  const { label } = ADDABLE_FIELDS[field];
  const list = h("ul", {});
  fillInSteps(list, groups, (group) => groupRow(field, group, mappings), {
    element: sections,
    rowHeight: ROW_HEIGHT,
  });
  // The replacements go with the field, so adding it again starts from empty ones. The pressed
  // button disappears in the redraw, hence the move of the focus.
  const remove = () => {
    use?.mappings.delete(field);
    drawSections();
    srFindInput.focus();
  };
  return h(
    "section",
    { "aria-label": label },
    h(
      "header",
      {},
      h("h3", { class: "quib-caption" }, label),
      button({ class: "quib-icon-btn", ...named("Remove field"), onclick: remove }, icon("x")),
    ),
    groups.length > 0 ? list : h("p", { class: "tool-note" }, "No matches to map."),
  );
}

function groupRow(
  field: FieldKey,
  { value, rows }: Group,
  mappings: Map<string, Replacement>,
): HTMLElement {
  // Only for display. The map is keyed by the real value, so rows with a blank value can be mapped
  // as well.
  const name = value || "(empty)";
  // Writes into the very map that drawSections() has stored in the state, so updating the counts
  // is enough. Redrawing the sections here would remove the input while the user types in it.
  const onReplace = (replacement: Replacement) => {
    mappings.set(value, replacement);
    showCounts();
  };
  // Categories and subcategories are picked from the known ones, the other fields take free text.
  // Both builders have the same parameters so that either can be called below.
  const control = field === "cat" || field === "sub" ? pickButton : replacementField;
  return h(
    "li",
    {},
    h("span", { class: "quib-cut", title: name }, name),
    h("span", { class: "sr-count" }, `(${rows.length})`),
    h("span", { "aria-hidden": "true" }, "→"),
    control(field, `Replace ${name}`, mappings.get(value) ?? "", onReplace),
  );
}

function replacementField(
  _field: FieldKey,
  label: string,
  replacement: Replacement,
  onReplace: (replacement: Replacement) => void,
): HTMLElement {
  const input = textField(null, "Replace with…", onReplace);
  input.value = textOfReplacement(replacement);
  input.ariaLabel = label;
  return input;
}

function pickButton(
  field: FieldKey,
  label: string,
  replacement: Replacement,
  onReplace: (replacement: Replacement) => void,
): HTMLElement {
  const trigger = button({ class: "quib-btn quib-cut", onclick: pick });
  show(replacement);

  // The choice is repeated in the label, because an aria-label replaces the button's text for
  // screen readers.
  function show(chosen: Replacement): void {
    trigger.textContent = textOfReplacement(chosen) || "Choose…";
    trigger.ariaLabel = `${label}: ${trigger.textContent}`;
  }

  function onSelect(chosen: Replacement): void {
    show(chosen);
    onReplace(chosen);
    srFindInput.focus();
  }

  function pick(): void {
    const tree = use?.tree ?? [];
    if (field === "cat") picker.open({ mode: "category", trigger, tree, onSelect });
    else {
      // A label that occurs under several categories is listed once. What is chosen is the bare
      // label, without the category it came from.
      const subs = new Set(tree.flatMap((cat) => cat.subs.map((sub) => sub.label)));
      const items = [...subs].sort();
      picker.open({ mode: "list", trigger, title: "Subcategory", items, onSelect });
    }
  }

  return trigger;
}

function textOfReplacement(replacement: Replacement): string {
  return typeof replacement === "string" ? replacement : categoryLabel(replacement);
}

function fieldsToAdd(): FieldKey[] {
  return (Object.keys(ADDABLE_FIELDS) as FieldKey[]).filter((field) => !use?.mappings.has(field));
}

function drawAddMenu(): void {
  const rows = fieldsToAdd().map((field) => {
    const add = () => {
      // An empty map is enough, since drawSections() fills it with the values found. A new key
      // goes to the end, so the new section is the last.
      use?.mappings.set(field, new Map());
      addMenu.close();
      drawSections();
      srFindInput.focus();
    };
    return button({ class: "quib-menu-row", onclick: add }, ADDABLE_FIELDS[field].label);
  });
  setChildren(srAddFieldMenu, ...rows);
}

/** The rows are those that were found at the press, whatever the user does while this writes. */
async function apply(): Promise<void> {
  const current = use;
  // The disabled state also reflects isWriting, so a second press does not start a second apply
  // beside the first.
  if (!current || srApplyBtn.disabled) return;
  const { ctx } = current;
  const text = { ...current.search };
  const fields = [...current.mappings].map(
    ([field, mappings]) => [field, new Map(mappings)] as const,
  );
  // Taken before the first write, because replacing the text can make a row drop out of the search
  // while its other fields are still to be written.
  const found = foundRows(current);
  // A set, so a row changed by several steps counts once: five rows with a new text and a new
  // category are reported as 5. The old values, in contrast, are collected from every step.
  const changed = new Set<number>();
  const oldValues: BatchSnapshot[] = [];
  const steps: { field: ReplacedField; ids: readonly number[] }[] = [];
  const write = async (field: ReplacedField, rows: Rows, changes: BatchChanges) => {
    // On a second try this leaves out the rows whose field still holds what the failed one wrote.
    // If none are left, the store is not called.
    const open = rows.filter((row) => !isWritten(current, row, field));
    if (open.length === 0) return;
    const result = await storeBatch(idsOf(open), changes, { fields: "all" });
    // Noted only after the store has answered, so a step that throws adds nothing here.
    steps.push({ field, ids: result.changed });
    for (const id of result.changed) changed.add(id);
    for (const snapshot of result.oldValues) oldValues.push(snapshot);
  };
  const report = () => {
    try {
      ctx.onApplied({ changed: [...changed], oldValues, descReplaceUsed: changesText(text) });
    } catch (error) {
      console.warn("[search-replace] onApplied callback failed:", error);
    }
  };

  // Set before the first await and shown at once, so there is no moment in which the button can be
  // pressed again.
  isWriting = true;
  showCounts();
  try {
    const finds = textFinder(text);
    // Rows found by their raw text alone are left out here, but still take part in the mappings
    // below.
    const described = changesText(text) ? found.filter(({ desc }) => finds(desc)) : [];
    await write("desc", described, { descReplace: text });
    for (const [field, mappings] of fields) {
      // A field can have other values by now, because an earlier step has changed them.
      for (const { value, rows } of groupsOf(asTheyAre(found), field)) {
        // The groups are formed once per field, before its first write. With A mapped to B and B
        // to C, a row that had A therefore ends at B and is not carried on to C.
        const changes = mappingChanges(field, mappings, value);
        if (changes) await write(field, rows, changes);
      }
    }
  } catch (error) {
    console.error("[search-replace] apply failed:", error);
    // The values are read after the last step that worked, because isWritten() will compare these
    // notes with what the rows hold then.
    const rows = loadedRows(changed);
    for (const { field, ids } of steps) {
      const values = current.written.get(field) ?? new Map<number, unknown>();
      for (const id of ids) {
        const row = rows.get(id);
        if (row) values.set(id, valueIn(row, field));
      }
      current.written.set(field, values);
    }
    // What has been written can be undone. The filter, which that ends, goes on with the panel.
    if (changed.size > 0) report();
    tellFailure("Search & Replace failed", error);
    // Reset before the sections are drawn, so that the button can be enabled again, and a disabled
    // button could not regain the focus.
    isWriting = false;
    use?.ctx.applyFilters();
    drawSections();
    regainFocus(srApplyBtn);
    return;
  }
  isWriting = false;
  report();
  showToast(`Updated ${plural(changed.size, "transaction")}`, { type: "success" });
  // Compared by identity: a panel that was closed and opened again during the writing is another
  // one and stays open with its own search.
  if (use === current) close();
  // The panel was opened anew meanwhile, and the report has ended its filter.
  else {
    use?.ctx.applyFilters();
    showCounts();
  }
}

function idsOf(rows: Rows): number[] {
  return rows.map(({ id }) => id);
}

/** Returns the loaded rows in place of these, which may have been edited or read again since. */
function asTheyAre(rows: Rows): Rows {
  const loaded = loadedRows(idsOf(rows));
  // Keeps the order of the given rows and drops those that are no longer loaded.
  return rows.flatMap(({ id }) => loaded.get(id) ?? []);
}

function loadedRows(ids: Iterable<number>): Map<number, WorkspaceRow> {
  return new Map(rowsOf(ids).map((row) => [row.id, row]));
}
