/** Random batch edits and replacements, each taken back and done again. */

import { expect, test } from "vitest";
import { below, seeded } from "#js/lib/random.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { all, one } from "#js/ui/testing.ts";
import { _undoStack } from "../actions/history.ts";
import { clearSelection, toggleSelection } from "../actions/selection.ts";
import { redoAction, undoAction } from "../actions/undo.ts";
import { state } from "../testing.ts";
import { BatchEdit } from "./batch-edit.ts";
import { _openBatchEditModal, _openSearchReplace } from "./openers.ts";
import { SearchReplace } from "./search-replace.ts";
import { showStored, storedRows } from "./testing.ts";

const ROUNDS = 25;

/**
 * The fixed seed makes each run draw the same rows and edits. One draw more or less anywhere
 * shifts all that follow it.
 */
const random = seeded(28);
const chance = (percent: number) => below(random, 100) < percent;
/**
 * The list must not be empty, since the cast would hide an undefined item.
 */
const pick = <Item>(items: readonly Item[]) => items[below(random, items.length)] as Item;

/**
 * These include characters with a meaning in regular expressions, "$&", which `String.replace`
 * reads as the matched text, variants in case and accent, and empty or blank text.
 */
const WORDS = ["cafe", "Cafe", "a.b", "(12)", "$&", "café", "X", "", " ", "the"];
const words = () => `${pick(WORDS)} ${pick(WORDS)}${pick(WORDS)}`;
const ROWS = Array.from({ length: 30 }, () =>
  sampleRow({
    raw: words(),
    desc: words(),
    tags: chance(50) ? ["a", "b"] : [],
    parsed: { merchant: pick(WORDS) },
    sub: pick(["", "Coffee"]),
    account: pick(["Visa", "Amex"]),
  }),
);

/**
 * Sets the value without typing. The event does not bubble, so a listener for it has to sit on the
 * field itself.
 */
function fill(field: string | HTMLElement, text: string): void {
  const input = typeof field === "string" ? one(field) : field;
  Object.assign(input, { value: text }).dispatchEvent(new Event("input"));
}

/** Opens the batch editor over some of the rows, and fills its form. */
function stageBatch(): void {
  // A selection left from the last round would turn some of the toggles below into removals.
  clearSelection();
  for (const { id } of state.ALL_DATA) if (chance(40)) toggleSelection(id);
  _openBatchEditModal();
  if (chance(40)) {
    one("#beditCatTrigger").click();
    pick(all("#beditCatDropdown [data-key]")).click();
  }
  for (const name of ["beditMerchantMode", "beditReview"]) {
    pick(all(`#beditOverlay [name=${name}]`)).click();
  }
  fill("#beditMerchantInput", words());
  fill("#beditFindInput", pick(WORDS));
  fill("#beditReplaceInput", pick(WORDS));
  if (chance(50)) one("#beditCaseSensitive").click();
  if (chance(40)) {
    fill("#beditTagAddInput", pick(["a", "New Tag"]));
    one("#beditTagAddInput").dispatchEvent(new KeyboardEvent("keydown", { key: "Enter" }));
  }
  for (const tag of all("#beditTagsRemovePool button")) if (chance(30)) tag.click();
}

function stageReplacements(): void {
  _openSearchReplace();
  for (const option of all("#srPanel [type=checkbox]")) if (chance(40)) option.click();
  fill("#srFindInput", pick(WORDS));
  fill("#srReplaceInput", pick(WORDS));
  // Stops by chance, or when the button is hidden because all four fields have been added.
  while (chance(60) && one("#srAddFieldBtn").checkVisibility()) {
    one("#srAddFieldBtn").click();
    pick(all("#srAddFieldMenu button")).click();
  }
  for (const input of all("#srPanel li input")) if (chance(40)) fill(input, words());
  for (const button of all("#srPanel li button")) {
    // Skips about 60 percent of the buttons. The others open the picker, where a random row is
    // chosen.
    if (chance(60)) continue;
    button.click();
    pick(all("#quibPicker [data-key]")).click();
  }
}

test("the loaded rows are the stored ones after every edit, after its undo and its redo", async () => {
  await showStored(ROWS);
  let edits = 0;
  for (let round = 0; round < ROUNDS; round += 1) {
    const [tool, stage, apply] = chance(50)
      ? [BatchEdit, stageBatch, "#beditApplyBtn"]
      : [SearchReplace, stageReplacements, "#srApplyBtn"];
    const before = state.ALL_DATA;
    const entries = _undoStack.length;
    stage();
    const button = one<HTMLButtonElement>(apply);
    // The drawn form may have nothing to apply. Such a round ends here and does not count as an
    // edit.
    if (button.disabled) {
      tool.close();
      continue;
    }
    button.click();
    // Applying is asynchronous, so the test waits for the new undo entry and then for the tool to
    // disappear before it reads the rows.
    await expect.poll(() => _undoStack.length).toBe(entries + 1);
    await expect.poll(() => button.checkVisibility()).toBe(false);
    const after = state.ALL_DATA;
    // Counts the round if at least one row is now a different object, since an applied edit may
    // still leave the rows as they were.
    edits += Number(after.some((row, index) => row !== before[index]));
    expect(await storedRows()).toEqual(after);
    await undoAction();
    expect([state.ALL_DATA, await storedRows()]).toEqual([before, before]);
    // Redo leaves the edit in place, so the next round starts from the changed rows.
    await redoAction();
    expect([state.ALL_DATA, await storedRows()]).toEqual([after, after]);
  }
  // Requires at least 13 real edits in the 25 rounds, so that the test cannot pass on forms that
  // change nothing.
  expect(edits).toBeGreaterThan(ROUNDS / 2);
});
