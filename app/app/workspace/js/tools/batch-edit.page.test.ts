/*
 * Drives the batch edit dialog through real keys and clicks, then compares the toasts, the rows in
 * `state` and the stored rows. Before each test the same three rows are stored and shown and the
 * selection is emptied, because the tests share one page and one dialog. Most expectations are
 * polled, since Apply writes asynchronously and the dialog closes only after the write.
 */
import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { importText } from "#js/import/import-text.ts";
import { restoreBackup } from "#js/import/restore.ts";
import { MARKUP, oddRows } from "#js/odd-rows.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { failWrites, recordsIn } from "#js/store/test-database.ts";
import {
  all,
  click,
  loggedErrors,
  one,
  seriousAxeFindings,
  shownToasts,
  texts,
} from "#js/ui/testing.ts";
import { _undoStack } from "../actions/history.ts";
import { loadData } from "../actions/load.ts";
import { clearSelection, selectAll, toggleSelection } from "../actions/selection.ts";
import { undoAction } from "../actions/undo.ts";
import { state } from "../testing.ts";
import { BatchEdit } from "./batch-edit.ts";
import { _openBatchEditModal } from "./openers.ts";
import { showStored, storedRows } from "./testing.ts";

/**
 * Fields left out here come from `sampleRow`. The first test relies on that: its total of -$9.00
 * needs -4.5 from the second row too.
 */
const ROWS = [
  { raw: "SQ *CAFE 12", desc: "Cafe (12)", tags: ["b", "a"], amount: -4.5 },
  { raw: "SQ *CAFE 13", desc: "cafe (12) and (12)", tags: ["a"], date: "2026-03-05" },
  { raw: "RENT", desc: "Rent", amount: 2, date: "2026-03-09" },
].map(sampleRow);

beforeEach(async () => {
  await showStored(ROWS);
  clearSelection();
});

const press = (keys: string) => userEvent.keyboard(keys);
/**
 * Finds a choice by its value in the whole dialog. `none` occurs in both groups of choices, so it
 * names no single one.
 */
const choose = (value: string) => userEvent.click(one(`#beditOverlay [value=${value}]`));
const type = (id: string, text: string) => userEvent.fill(one(`#${id}`), text);
const isOpen = () => one("#beditOverlay").checkVisibility();
const canApply = () => !one<HTMLButtonElement>("#beditApplyBtn").disabled;

test("a selection is edited with the keyboard alone, and the edit can be undone", async () => {
  const before = state.ALL_DATA;
  const toasts = shownToasts();
  // Selects the two cafe rows. Rent stays out, and the edit must leave it as it is.
  await press("jxjx");
  await press("e");
  expect(document.activeElement).toBe(one("#beditCatEnable"));
  expect(one("#beditSummary").textContent).toBe(
    "2 selected · -$9.00 total · 2026-03-02 → 2026-03-05",
  );
  expect(await seriousAxeFindings()).toEqual([]);
  // Ticks "Change to" while no category is chosen. That alone is no change, so Apply stays
  // disabled.
  await press(" ");
  expect(canApply()).toBe(false);
  await press("{Tab}{Enter}{ArrowDown}{ArrowDown}{Enter}");
  expect(one("#beditCatTrigger").textContent).toBe("Groceries › Specialty/Organic");
  // The arrows move from "No change" to "Find and replace". The find text is taken literally,
  // brackets included, while `$&` in the replacement stands for what was found: `(12)` becomes
  // `(12)!`, at each place in the description.
  await press("{Tab}{ArrowRight}{ArrowRight}{Tab}(12){Tab}$&!{Tab}");
  expect(one("#beditMatchCount").textContent).toBe("Will change 2 of 2 selected");
  one("#beditTagAddInput").focus();
  // A typed tag counts also without Enter.
  await press(" Home  Office {Enter}home-office{Enter}a{Enter}work{Tab}{Tab}{Tab}{Enter}");
  expect(texts("#beditTagsAddChips .quib-cut")).toEqual(["home-office", "a"]);
  // The second `home-office` was dropped as a duplicate, and `work` has no chip yet because Enter
  // was not pressed. The three tabs pass the two chips' remove buttons and reach `a`, the first
  // tag on offer.
  expect(texts("#beditTagsRemovePool [aria-pressed=true]")).toEqual(["a"]);
  one("#beditApplyBtn").focus();
  await press("{Enter}");
  await expect.poll(isOpen).toBe(false);
  expect(toasts).toEqual(["Updated 2 transactions"]);
  const labels = { cat: "Groceries", sub: "Specialty/Organic" };
  // The tag `a` was staged both to be added and to be removed, and removal wins. `work` is added
  // although it was only typed.
  expect(state.ALL_DATA).toMatchObject([
    { cat: "Dining", desc: "Rent" },
    { ...labels, desc: "cafe (12)! and (12)!", tags: ["home-office", "work"] },
    { ...labels, desc: "Cafe (12)!", tags: ["b", "home-office", "work"] },
  ]);
  expect(await storedRows()).toEqual(state.ALL_DATA);
  await undoAction();
  expect(state.ALL_DATA).toEqual(before);
  expect(await storedRows()).toEqual(before);
});

test("a replacement becomes a rule only if it can match future statements", async () => {
  selectAll();
  _openBatchEditModal();
  await choose("replace");
  const rule = one<HTMLInputElement>("#beditPromoteRule");
  const note = () => one("#beditPromoteRuleLabel").title;
  expect([rule.disabled, note()]).toEqual([true, "Enter find text above first."]);
  await type("beditFindInput", "CAFE");
  expect(note()).toContain("(2 rows match raw)");
  // Ticked first, so that the loop can show that an unusable find text also takes the tick away.
  await userEvent.click(rule);
  // `(12)` is in the descriptions but not in the raw texts. A space counts as no find text. The
  // full stop would match any character as a pattern, but as plain text it is in no raw text.
  for (const [text, reason] of [
    ["(12)", "Disabled"],
    [" ", "Enter find text"],
    [".", "Disabled"],
  ] as const) {
    await type("beditFindInput", text);
    expect([rule.checked, rule.disabled, note()]).toEqual([
      false,
      true,
      expect.stringContaining(reason),
    ]);
  }
  await type("beditFindInput", "Cafe");
  // The raw texts have `CAFE`, so `Cafe` matches them only while case is ignored.
  await userEvent.click(one("#beditCaseSensitive"));
  expect(rule.disabled).toBe(true);
  await userEvent.click(one("#beditCaseSensitive"));
  await userEvent.click(rule);
  await type("beditReplaceInput", "The Cafe");
  await type("beditTagAddInput", "food");
  await press("{Enter}");
  await click("#beditApplyBtn");
  await expect.poll(isOpen).toBe(false);
  // No category was staged, but the saved rule must still name one.
  expect(await recordsIn("rules")).toMatchObject([
    { pattern: "Cafe", cat: "Dining", sub: "Coffee", tags: ["food"], desc: "The Cafe" },
  ]);

  // A new statement line, not one of the edited rows, shows that the stored rule works on import.
  await importText("Date,Description,Amount\n2026-04-01,SQ *CAFE 14,-3.00", "Visa");
  expect((await recordsIn("transactions")).at(-1)).toMatchObject({
    raw: "SQ *CAFE 14",
    desc: "The Cafe",
    sub: "Coffee",
    tags: expect.arrayContaining(["food"]),
  });
});

test("a failed write changes nothing and keeps the form, and a second press does not count", async () => {
  const errors = loggedErrors();
  const toasts = shownToasts();
  toggleSelection(1);
  _openBatchEditModal();
  await choose("replace");
  await type("beditFindInput", "Cafe");
  // The replacement contains the find text, so a double apply would show: a second pass would turn
  // `Cafe Cafe (12)` into a text with four of them.
  await type("beditReplaceInput", "Cafe Cafe");
  const repair = failWrites("transactions");
  await click("#beditApplyBtn");
  await expect.poll(() => toasts).toEqual(["Batch edit failed: The disk is broken"]);
  repair();
  expect(errors).toEqual(["[batch-edit] batchUpdate failed:"]);
  expect([await storedRows(), isOpen(), canApply()]).toEqual([state.ALL_DATA, true, true]);
  // Apply is disabled during the write, which can cost it the focus, so the dialog has to give it
  // back.
  expect(document.activeElement).toBe(one("#beditApplyBtn"));

  // A reload must not part the edit from what is shown.
  void loadData();
  // Both presses come before the first write can end, so the second meets an apply that is still
  // under way.
  for (let press = 0; press < 2; press += 1) one("#beditApplyBtn").click();
  await expect.poll(isOpen).toBe(false);
  expect((await recordsIn("transactions"))[0]).toMatchObject({ desc: "Cafe Cafe (12)" });
  // Polled because the reload started above ends in its own time.
  await expect.poll(storedRows).toEqual(state.ALL_DATA);
});

test("odd rows can be edited, and an edit that changes nothing is told", async () => {
  await restoreBackup({ transactions: oddRows() });
  await loadData();
  const toasts = shownToasts();
  selectAll();
  _openBatchEditModal();
  expect(one("#beditSummary").textContent).not.toContain("NaN");
  expect(texts("#beditTagsRemovePool button")).toEqual(["work"]);
  await choose("flag");
  await click("#beditApplyBtn");
  const count = oddRows().length;
  // Flagging is a staged change even if no row comes out different. Apply therefore runs, and the
  // toast counts all rows as unchanged.
  await expect.poll(() => toasts).toEqual([`Updated 0 transactions (${count} unchanged)`]);
  // Even an edit without effect leaves an undo entry, with no ids in it.
  expect(_undoStack.at(-1)).toMatchObject({ type: "BULK_EDIT", snapshot: { txIds: [] } });

  selectAll();
  _openBatchEditModal();
  await choose("set");
  await type("beditMerchantInput", ` ${MARKUP} `);
  await type("beditTagAddInput", MARKUP);
  await press("{Enter}");
  await click("#beditApplyBtn");
  await expect.poll(isOpen).toBe(false);
  // The markup has to appear as text. An element of this class would mean that it was parsed as
  // HTML.
  expect(all(".injected")).toEqual([]);
  expect(state.ALL_DATA.every(({ parsed }) => parsed?.merchant === MARKUP)).toBe(true);
  expect(await storedRows()).toMatchObject(state.ALL_DATA);
});

test("what is staged is forgotten when the dialog closes", async () => {
  toggleSelection(1);
  _openBatchEditModal();
  await choose("set");
  // Spaces alone are no merchant, so there is nothing to apply.
  await type("beditMerchantInput", "  ");
  expect(canApply()).toBe(false);
  await choose("clear");
  expect(canApply()).toBe(true);
  await press("{Escape}");
  _openBatchEditModal();
  // One choice stays checked in each of the two groups, and the checkboxes are all off again.
  expect([canApply(), all("#beditOverlay :checked").length]).toEqual([false, 2]);
  BatchEdit.close();
  expect(isOpen()).toBe(false);
});
