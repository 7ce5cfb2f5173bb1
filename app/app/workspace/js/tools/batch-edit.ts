/** The dialog that changes all selected rows in one step. */

import type { CategoryTreeNode } from "#js/classify/category-tree.ts";
import type { Rule } from "#js/classify/rules.ts";
import { button, h, setChildren } from "#js/lib/dom.ts";
import { createPopover } from "#js/lib/popover.ts";
import { plural } from "#js/lib/text.ts";
import { tagsOf } from "#js/row-fields.ts";
import { addRule, type BatchResult } from "#js/store.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { named } from "#js/ui/icon-btn.ts";
import { showToast } from "#js/ui/toast.ts";
import { tagFrom } from "../actions/bulk.ts";
import { storeBatch } from "../actions/edits.ts";
import { createOverlay } from "../kit/overlay.ts";
import { keepTabStop, wireRowKeys } from "../kit/row-keys.ts";
import { dropSecondClick } from "../kit/second-click.ts";
import type { WorkspaceRow } from "../model/rows.ts";
import {
  type BatchEditStage,
  changesOf,
  countMatches,
  countRuleMatches,
  NOTHING_STAGED,
  ruleOf,
  selectionSummary,
} from "./batch-stage.ts";
import { checkBox, pressOnEnter, regainFocus, segments, textField } from "./controls.ts";
import { tellFailure } from "./failures.ts";
import { categoryLabel, categoryRows, labelsOf } from "./picker.ts";
import type { BatchEditReport } from "./reports.ts";

/**
 * Gets the report after the batch, and the rule if there is one, have been written. An error
 * thrown here is only logged.
 */
interface Context {
  onApplied(report: BatchEditReport): void;
}

/**
 * One opening of the dialog. Each opening makes a new object, so `apply` can tell by identity
 * whether the dialog still shows what it was started for.
 */
interface Use {
  ids: readonly number[];
  /** The selected rows, as they were when the dialog opened. */
  rows: readonly WorkspaceRow[];
  tree: readonly CategoryTreeNode[];
  ctx: Context;
  /**
   * Replaced by a new object at each change and not altered in place, since an opening starts from
   * the shared `NOTHING_STAGED`.
   */
  stage: BatchEditStage;
}

/**
 * Undefined while the dialog is closed. `stage`, `preview` and `apply` then return at once.
 */
let use: Use | undefined;
/** Closing the dialog does not end an apply, and the next one has to wait for it. */
let isWriting = false;

const beditSummary = h("p", { id: "beditSummary" });

const catEnable = checkBox("beditCatEnable", "Change to", (catMode) => stage({ catMode }));
const beditCatTrigger = button({ id: "beditCatTrigger", class: "quib-btn" });
const beditCatDropdown = h("div", {
  id: "beditCatDropdown",
  "aria-label": "Categories",
  onkeydown: pressOnEnter,
  // One handler on the container serves all rows, because the rows are replaced each time the list
  // opens.
  onclick({ target }) {
    const row = target instanceof Element && target.closest<HTMLElement>("[data-key]");
    if (!row) return;
    // Picking a category also turns the change on, so the user need not tick the box as well.
    stage({ ...labelsOf(row), catMode: true });
    categoryList.close();
  },
});
const categoryLine = h("div", { class: "tool-line" }, catEnable.el, beditCatTrigger);

const beditMerchantInput = textField("beditMerchantInput", "", (merchant) => stage({ merchant }));
const beditMerchantSetBlock = h(
  "div",
  { id: "beditMerchantSetBlock" },
  labelled("Merchant", beditMerchantInput),
);

const beditFindInput = textField("beditFindInput", "", (descFind) => stage({ descFind }));
const beditReplaceInput = textField("beditReplaceInput", "Blank to remove", (descReplace) =>
  stage({ descReplace }),
);
const caseSensitive = checkBox("beditCaseSensitive", "Case sensitive", (descCase) =>
  stage({ descCase }),
);
const beditMatchCount = h("p", { id: "beditMatchCount", class: "tool-note", role: "status" });
const rule = checkBox("beditPromoteRule", "Save as a rule for future imports", (promoteRule) =>
  stage({ promoteRule }),
);
rule.el.id = "beditPromoteRuleLabel";
const ruleNote = h("p", { id: "beditRuleNote", class: "tool-note" });
// Lets a screen reader tell why the box is disabled.
rule.input.setAttribute("aria-describedby", ruleNote.id);
const beditMerchantReplaceBlock = h(
  "div",
  { id: "beditMerchantReplaceBlock" },
  h(
    "div",
    { class: "tool-pair" },
    labelled("Find in description", beditFindInput),
    labelled("Replace with", beditReplaceInput),
  ),
  h("div", { class: "tool-line" }, caseSensitive.el, beditMatchCount),
  rule.el,
  ruleNote,
);

/**
 * Typing does not alter the stage. It only checks Apply again, which reads the field through
 * `stagedNow`.
 */
const beditTagAddInput = textField("beditTagAddInput", "Type a tag and press Enter", showApply);
beditTagAddInput.addEventListener("keydown", addTagOnEnter);
const beditTagsAddChips = h("div", { id: "beditTagsAddChips", class: "tool-chips" });
const beditTagsRemovePool = h("div", {
  id: "beditTagsRemovePool",
  class: "tool-chips",
  role: "group",
  "aria-label": "Tags to remove",
});

const beditClose = button({ id: "beditClose", class: "quib-icon-btn", ...named("Close") }, "×");
const beditCancel = textButton("Cancel", "ghost", { id: "beditCancel" });
const beditApplyBtn = textButton("Apply", "primary", {
  id: "beditApplyBtn",
  // The promise can be dropped because `apply` handles failures of the write, the rule and the
  // callback itself.
  onclick: () => void apply(),
});

const section = (title: string, ...content: Node[]) =>
  h("section", {}, h("h3", { class: "quib-caption" }, title), ...content);

const form = h(
  "form",
  { class: "bedit", "aria-labelledby": "beditTitle", onkeydown: pressOnEnter },
  h("header", {}, h("h2", { id: "beditTitle" }, "Edit transactions"), beditClose, beditSummary),
  h(
    "div",
    { class: "bedit-body" },
    section("Category", categoryLine),
    section(
      "Merchant and description",
      segments(
        "beditMerchantMode",
        "Merchant and description",
        { none: "No change", set: "Set merchant", replace: "Find and replace" },
        (merchantMode) => stage({ merchantMode }),
      ),
      beditMerchantSetBlock,
      beditMerchantReplaceBlock,
    ),
    section(
      "Tags",
      labelled("Add", beditTagAddInput),
      beditTagsAddChips,
      labelled("Remove", beditTagsRemovePool),
    ),
    section(
      "Review",
      segments(
        "beditReview",
        "Review",
        { none: "No change", clear: "Mark reviewed", flag: "Flag for review" },
        (reviewMode) => stage({ reviewMode }),
      ),
    ),
  ),
  h("footer", {}, beditCancel, beditApplyBtn),
);

export const beditOverlay = h("div", { id: "beditOverlay" }, form);

/**
 * Closing ends the use, so a handler that still runs afterwards changes nothing.
 */
const overlay = createOverlay(beditOverlay, form, () => {
  categoryList.close();
  use = undefined;
});
for (const control of [beditClose, beditCancel]) control.addEventListener("click", overlay.close);

const categoryList = createPopover(beditCatDropdown, {
  trigger: beditCatTrigger,
  placement: { align: "left", variables: "--bedit" },
  home: categoryLine,
  onOpen: drawCategories,
  onClose() {
    beditCatDropdown.classList.remove("open");
    dropSecondClick();
  },
});
wireRowKeys(beditCatDropdown);
beditCatTrigger.addEventListener("click", () => {
  categoryList.toggle(beditCatTrigger);
  // The rows are drawn while the list opens, so the one that holds the tab stop can be looked up
  // only after the toggle.
  beditCatDropdown.querySelector<HTMLElement>("[tabindex='0']")?.focus();
});

export const BatchEdit = { open, close: overlay.close };

/** Opens the dialog for these rows, with nothing staged. */
function open(
  selected: Iterable<number>,
  allData: readonly WorkspaceRow[],
  tree: readonly CategoryTreeNode[],
  ctx: Context,
): void {
  // Drops repeated ids, which would otherwise count twice in the toast at the end.
  const ids = new Set(selected);
  if (ids.size === 0) return;
  // The rows keep the order of `allData`. An id without a row there is still handed to the write,
  // but has no part in the summary or the match counts.
  const rows = allData.filter(({ id }) => ids.has(id));
  use = { ids: [...ids], rows, tree, ctx, stage: NOTHING_STAGED };
  // A reset by code puts the fields back without calling their input handlers, so the stage has to
  // be emptied separately, as above.
  form.reset();
  beditSummary.textContent = selectionSummary(rows);
  // Drawn once for each opening. `preview` leaves these buttons alone, so each keeps its own
  // pressed state.
  drawTagsToRemove(rows);
  preview();
  overlay.open();
  // Comes after the opening because a hidden control cannot take the focus.
  catEnable.input.focus();
}

/**
 * The way for the controls to change the stage: what they pass is merged over it, and the whole
 * preview is drawn again.
 */
function stage(changes: Partial<BatchEditStage>): void {
  if (!use) return;
  use.stage = { ...use.stage, ...changes };
  preview();
}

/** Shows what is staged, and what it would do. */
function preview(): void {
  if (!use) return;
  const { rows } = use;
  const ruleMatches = countRuleMatches(use.stage, rows);
  // Covers both a missing find text (undefined) and one without a match (0). It has to come before
  // the stage is read below, or the box would be drawn with the old tick. A later find text that
  // matches does not bring the tick back.
  if (!ruleMatches) use.stage = { ...use.stage, promoteRule: false };
  const { catMode, merchantMode, promoteRule, tagsAdd } = use.stage;

  catEnable.input.checked = catMode;
  beditCatTrigger.textContent = categoryLabel(use.stage) || "Choose category…";
  beditMerchantSetBlock.hidden = merchantMode !== "set";
  beditMerchantReplaceBlock.hidden = merchantMode !== "replace";

  const matches = countMatches(use.stage, rows);
  // Undefined leaves the line empty, while 0 is a result worth showing: with two rows it reads
  // "Will change 0 of 2 selected".
  beditMatchCount.textContent =
    matches === undefined ? "" : `Will change ${matches} of ${rows.length} selected`;
  beditMatchCount.classList.toggle("bedit-match-empty", matches === 0);
  rule.input.disabled = !ruleMatches;
  rule.input.checked = promoteRule;
  rule.el.title = ruleText(ruleMatches);
  ruleNote.textContent = rule.el.title;

  setChildren(beditTagsAddChips, ...tagsAdd.map(tagToAdd));
  showApply();
}

function showApply(): void {
  if (!use) return;
  // Asks for the resulting changes and not for the ticked controls, since a ticked control may
  // still lack its value, such as "Change to" without a category.
  beditApplyBtn.disabled = isWriting || Object.keys(changesOf(stagedNow(use))).length === 0;
}

function ruleText(matches: number | undefined): string {
  if (matches === undefined) return "Enter find text above first.";
  if (matches === 0) {
    return "Disabled — the find text isn’t present in the raw (source) description of any selected row, so a rule wouldn’t match future imports.";
  }
  return `Will also save a rule so future imports of this merchant get normalized (${plural(matches, "row")} match raw).`;
}

function tagToAdd(tag: string): HTMLElement {
  const onclick = () => {
    // Once the dialog is closed this passes undefined, which does no harm because `stage` returns
    // before merging it.
    stage({ tagsAdd: use?.stage.tagsAdd.filter((each) => each !== tag) });
    // The redraw has removed the button that was pressed, so the focus needs a new place.
    beditTagAddInput.focus();
  };
  const remove = button({ title: "Remove", "aria-label": `Remove ${tag}`, onclick }, "×");
  return h("span", { class: "quib-chip" }, h("span", { class: "quib-cut" }, tag), remove);
}

function addTagOnEnter(event: KeyboardEvent): void {
  // While text is being composed with an input method, Enter confirms the composition and must not
  // add a tag.
  if (!use || event.key !== "Enter" || event.isComposing) return;
  event.preventDefault();
  // The tag has to be read before the field is cleared, or it would be lost.
  const { tagsAdd } = stagedNow(use);
  beditTagAddInput.value = "";
  stage({ tagsAdd });
}

/** Returns what Apply would do. A tag that was typed counts also without Enter. */
function stagedNow({ stage }: Use): BatchEditStage {
  // Adds the typed tag to a copy and leaves the stage itself alone. With `a` staged, typing ` Home
  // Office ` gives `a` and `home-office`. An empty field or a tag that is already staged gives the
  // stage unchanged.
  const tag = tagFrom(beditTagAddInput.value);
  if (tag === "" || stage.tagsAdd.includes(tag)) return stage;
  return { ...stage, tagsAdd: [...stage.tagsAdd, tag] };
}

/** Offers the tags that the rows have. */
function drawTagsToRemove(rows: readonly WorkspaceRow[]): void {
  const tags = [...new Set(rows.flatMap(tagsOf))].sort(new Intl.Collator().compare);
  const chips = tags.map((tag) => {
    const toggle = () => {
      const picked = new Set(use?.stage.tagsRemove);
      // `delete` tells whether the tag was there, so one line switches it: from a and b, pressing
      // a leaves b, and pressing it again adds a back.
      if (!picked.delete(tag)) picked.add(tag);
      chip.ariaPressed = String(picked.has(tag));
      stage({ tagsRemove: [...picked] });
    };
    const chip = button({ class: "tool-tag", "aria-pressed": "false", onclick: toggle }, tag);
    return chip;
  });
  setChildren(beditTagsRemovePool, ...(chips.length > 0 ? chips : ["No tags on the selection."]));
}

function drawCategories(): void {
  const rows = categoryRows(use?.tree ?? []);
  // Takes all rows out of the tab order first, so that the list can have a single tab stop and the
  // arrow keys do the rest.
  for (const row of rows) row.tabIndex = -1;
  beditCatDropdown.replaceChildren(...rows);
  beditCatDropdown.classList.add("open");
  keepTabStop(beditCatDropdown);
}

async function apply(): Promise<void> {
  // Kept for the whole run, because `use` is cleared or replaced if the user closes or reopens the
  // dialog during the write.
  const current = use;
  if (!current || isWriting) return;
  const { ids, rows, ctx } = current;
  // The stage, the changes and the rule are all worked out before the first wait. What the user
  // alters in the form later has no effect on this run.
  const staged = stagedNow(current);
  const changes = changesOf(staged);
  const newRule = ruleOf(staged, rows);
  // Set before the preview, which then disables Apply.
  isWriting = true;
  preview();
  let result: BatchResult;
  try {
    result = await storeBatch(ids, changes);
  } catch (error) {
    console.error("[batch-edit] batchUpdate failed:", error);
    tellFailure("Batch edit failed", error);
    // The order matters: Apply is enabled again only by a preview that finds the flag down, and a
    // disabled button cannot take the focus. The stage is kept, so the user can try again.
    isWriting = false;
    preview();
    regainFocus(beditApplyBtn);
    return;
  }
  // Runs only once the batch is stored, so a failed batch leaves no rule. The flag is still up,
  // and the next apply waits for the rule too.
  if (newRule) await saveRule(newRule);
  isWriting = false;
  // The rows are already stored at this point, so a failing callback must not keep the user from
  // seeing the success.
  try {
    ctx.onApplied({ ...result, changes, descReplaceUsed: "descReplace" in changes });
  } catch (error) {
    console.warn("[batch-edit] onApplied callback failed:", error);
  }
  const count = result.changed.length;
  // With 5 ids and 3 changed rows this adds " (2 unchanged)". If all were changed it adds nothing.
  const rest = count < ids.length ? ` (${ids.length - count} unchanged)` : "";
  showToast(`Updated ${plural(count, "transaction")}${rest}`, { type: "success" });
  // The user may have closed the dialog meanwhile, and opened it for other rows.
  if (use === current) overlay.close();
  else preview();
}

/** The batch stays applied if this fails. */
async function saveRule(newRule: Rule): Promise<void> {
  // Catches the error here so that `apply` goes on to its report and toast.
  try {
    await addRule(newRule);
  } catch (error) {
    console.warn("[batch-edit] Rule promotion failed:", error);
    tellFailure("Rule not saved", error);
  }
}
