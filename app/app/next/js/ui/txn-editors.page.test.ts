/*
 * Runs the two editors of a transaction through their labelled fields, as a user would. The dialog
 * is tested together with the store, so its results are read back from the database; the row
 * editor is tested through its `onSave` and `onCancel` callbacks alone. Both suites start from
 * `ROW` and share the rules for names and amounts: what is trimmed, what is refused, and what an
 * emptied field means.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { withFields } from "#js/lib/records.ts";
import { resolveMerchantName } from "#js/merchant-icons.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { importTransactions } from "#js/store.ts";
import {
  all,
  click,
  expectGone,
  frames,
  loggedErrors,
  one,
  stage,
  texts,
  untilTheEnd,
} from "#js/ui/testing.ts";
import { listTransactions, type Transaction } from "../data/store-adapter.ts";
import { openEditTxnModal } from "./edit-txn-modal.ts";
import { buildTxnRowExpander, type RowExpanderOptions } from "./txn-row-expander.ts";

/**
 * The notes hold a line break, which must survive a save that leaves them untouched.
 */
const ROW: Transaction = { id: 1, ...sampleRow({ notes: "Two\nlines", desc: "Cafe" }) };

const field = (name: string) => page.getByLabelText(name, { exact: true });
const category = () => one(".txn-form__category");

/** Types key by key, because a browser may filter keys that it would accept as a whole value. */
async function typeAmount(keys: string): Promise<void> {
  await field("Amount").clear();
  await userEvent.keyboard(keys);
}

describe("the dialog", () => {
  beforeEach(async () => {
    // A fresh database lets `ROW.id` find the stored row and keeps one test's saves out of the
    // next.
    await deleteDatabase();
    await importTransactions([ROW]);
  });

  test("stores what was typed, removes what was emptied, and never the date", async () => {
    const onSaved = vi.fn();
    untilTheEnd(openEditTxnModal(ROW, { onSaved }));
    await field("Merchant").fill("  <Corner> Cafe ");
    // Emptying means something different for each: the date stays as it was, the amount becomes 0,
    // and the account is removed.
    for (const name of ["Date", "Amount", "Account"]) await field(name).clear();
    await userEvent.fill(one("textarea"), " kept ");
    await field("Flag for review").click();
    await userEvent.click(category());
    // The first match is the category's own row, so choosing it also clears the subcategory.
    await userEvent.keyboard("pets{Enter}");
    expect(category().textContent).toBe("Pets▾");
    await click(".modal button", "Save");
    await expectGone(".modal");

    const saved = { id: 1, raw: "<Corner> Cafe", desc: "<Corner> Cafe", date: ROW.date, amount: 0 };
    const whole = { ...saved, cat: "Pets", notes: " kept ", needsReview: true };
    const [stored] = await listTransactions();
    // `toStrictEqual` would notice a key that is present but undefined, so `sub` and `account`
    // must really be gone from what `onSaved` gets.
    expect(onSaved.mock.calls).toStrictEqual([[whole]]);
    // The stored row is compared more loosely, since the store adds stamps of its own.
    expect([stored, stored?.sub, stored?.account]).toMatchObject([whole, undefined, undefined]);
  });

  test("refuses an amount that it cannot read, and saves once that is corrected", async () => {
    untilTheEnd(openEditTxnModal(ROW));
    // The dialog focuses its first field in an animation frame. Without this wait that could take
    // the focus from the amount in the middle of the typing.
    await frames();
    await typeAmount("31.50-");
    await click(".modal button", "Save");
    await expect.element(field("Amount")).toHaveFocus();
    await expect.element(field("Amount")).toBeInvalid();
    await expect.element(field("Amount")).toHaveAccessibleDescription(/like -31\.50/);
    // The refused save must not have reached the store.
    expect(await listTransactions()).toMatchObject([{ amount: ROW.amount }]);

    await typeAmount("-31.50");
    await expect.element(field("Amount")).toBeValid();
    await click(".modal button", "Save");
    await expectGone(".modal");
    expect(await listTransactions()).toMatchObject([{ amount: -31.5, desc: "Cafe" }]);
  });

  test("keeps the input after a failure, and after an Escape or a press that was the picker's", async () => {
    stage();
    const errors = loggedErrors();
    const alert = vi.spyOn(window, "alert").mockImplementation(() => {});
    // No row with this id is stored, so the update fails.
    untilTheEnd(openEditTxnModal({ ...ROW, id: 9 }));
    await field("Merchant").fill("Typed");
    await userEvent.click(category());
    await userEvent.keyboard("{Escape}");
    await userEvent.click(category());
    // The picker is the topmost overlay when the press begins, so the press closes the picker and
    // leaves the dialog open.
    await userEvent.click(one(".modal-backdrop"), { position: { x: 4, y: 4 } });
    await click(".modal button", "Save");
    await expect.poll(() => alert.mock.calls).toEqual([["Save failed: Transaction 9 not found"]]);
    await expect.element(field("Merchant")).toHaveValue("Typed");
    expect([errors, all(".cat-picker")]).toEqual([["[edit-txn] save failed"], []]);
  });
});

describe("the row editor", () => {
  // Waits until the name has the focus, so that a test can type at once. Options given by a test
  // come last and may replace the two callbacks.
  async function open(row = ROW, options: RowExpanderOptions = {}) {
    const [onSave, onCancel] = [vi.fn(), vi.fn()];
    stage("width: 900px").append(buildTxnRowExpander(row, { onSave, onCancel, ...options }));
    await expect.element(field("Merchant / Description")).toHaveFocus();
    return { saves: onSave.mock.calls, cancels: onCancel.mock.calls };
  }

  test.each(["{Enter}", "{Control>}{Enter}{/Control}"])(
    "%s saves every field, once",
    async (keys) => {
      const { saves } = await open();
      // The name is selected when the editor opens, so typing replaces it without clearing it
      // first.
      await userEvent.keyboard("Replaced");
      await field("Amount").fill("-1.234");
      await field("Subcategory").fill("Tea ");
      expect(category().textContent).toBe("Dining › Tea ▾");
      await userEvent.keyboard(keys);
      const { date, account, cat, notes } = ROW;
      const changed = { raw: "Replaced", desc: "Replaced", amount: -1.234, sub: "Tea" };
      // One entry in `saves` shows that a key press does not save twice. The subcategory has lost
      // its trailing space and the amount has kept its third decimal.
      expect(saves).toEqual([[{ date, account, cat, notes, needsReview: false, ...changed }]]);
    },
  );

  // `{End}` with a space adds nothing but a blank, and `{Backspace}` empties the selected name.
  // Neither counts as a new name, so both shown names stay.
  test.each([
    ["Corner Tea", ["Corner Tea", "Corner Tea"]],
    ["{End} ", ["Cafe", "Old Cafe"]],
    ["{Backspace}", ["Cafe", "Old Cafe"]],
  ])("only a new name replaces the names that the list shows: %j", async (keys, names) => {
    const row = { ...ROW, raw: " CAFE\n12", parsed: { merchant: "Old Cafe", purpose: "kept" } };
    const { saves } = await open(row);
    await userEvent.keyboard(`${keys}{Enter}`);
    // Lays the patch over the row, as the dialog does for `onSaved`, to see which name the list
    // would then show.
    const saved = withFields<Transaction>(row, saves[0]?.[0]);
    expect([saved.desc, resolveMerchantName(saved)]).toEqual(names);
    // A new merchant must not cost the row the other parsed fields.
    expect(saved.parsed?.purpose).toBe("kept");
  });

  test("saves an amount as it was meant, or refuses it", async () => {
    const { saves } = await open();
    // A lone comma is a decimal sign before two digits, as in "-31,50", but "1,234" could be read
    // two ways and is refused. The minus before the dollar sign is the typographic one, and
    // "3l.50" contains a letter. An empty field is not an error but 0.
    const cases = [
      ["31.50-", "refused"],
      ["-31,50", -31.5],
      ["(31.50)", "refused"],
      ["−$1,234.50", -1234.5],
      ["1,234", "refused"],
      [" +.5 ", 0.5],
      ["1.234,50", "refused"],
      ["3l.50", "refused"],
      ["-", "refused"],
      ["", 0],
    ] as const;
    const results = [];
    for (const [text] of cases) {
      await typeAmount(`${text}{Enter}`);
      // Taking the entry out leaves `saves` empty for the next case, so a refusal finds nothing
      // there. An amount of 0 is kept, because `??` replaces only null and undefined.
      results.push([text, saves.pop()?.[0].amount ?? "refused"]);
      // The message must be there exactly when the amount is refused, so it also has to go again
      // after a good one.
      expect(page.getByRole("alert").query() !== null).toBe(results.at(-1)?.[1] === "refused");
    }
    expect(results).toEqual(cases);
  });

  test("the wheel leaves the amount alone, and the arrow keys step it by a cent", async () => {
    await open({ ...ROW, amount: -0.07 });
    // Chromium steps a number field only where something listens to the wheel.
    const onWheel = vi.fn();
    one("form").addEventListener("wheel", onWheel);
    await field("Amount").click();
    await userEvent.wheel(field("Amount"), { delta: { y: 120 } });
    // Waits for the wheel event to arrive, and then some frames more; otherwise the value would be
    // read before it had a chance to change.
    await expect.poll(() => onWheel.mock.calls).not.toEqual([]);
    await frames();
    const amount = field("Amount").element() as HTMLInputElement;
    expect(amount.value).toBe("-0.07");
    // From -0.07 to -0.06, to -0.05 and back to -0.06.
    await userEvent.keyboard("{ArrowUp}{ArrowUp}{ArrowDown}");
    expect(amount.value).toBe("-0.06");
  });

  test("Escape leaves the field first, closes a picker first, and cancels from anywhere else", async () => {
    const { cancels } = await open();
    // The focus is still in the name, so this Escape only leaves the field and the next one
    // cancels.
    await userEvent.keyboard("{Escape}");
    expect(cancels).toHaveLength(0);
    await userEvent.keyboard("{Escape}");
    expect(cancels).toHaveLength(1);
    await userEvent.click(category());
    // This one belongs to the open picker, so the count of cancels stays at 1.
    await userEvent.keyboard("{Escape}");
    expect(cancels).toHaveLength(1);
    await userEvent.keyboard("{Escape}");
    expect(cancels).toHaveLength(2);
  });

  test("lists the row's own fields in one column, without those that say nothing", async () => {
    // `desc` repeats the raw text and `cat` is empty, so neither is listed, while an amount of 0
    // is.
    const row = { ...ROW, desc: "CAFE", cat: "", amount: 0, tags: ["a", "b"], importedAt: "then" };
    await open(row);
    // The values line up behind the longest name: "importedAt:" and a space make 12 characters,
    // and "raw:" is filled up to the same width.
    expect(texts("pre")[1]?.split("\n")).toEqual([
      "raw:        CAFE",
      "account:    Visa",
      "amount:     0",
      "date:       2026-03-02",
      "id:         1",
      "importedAt: then",
      "tags:       a, b",
    ]);
    expect([category().textContent, one(".quib-chip").textContent]).toEqual([
      "Uncategorized▾",
      "Credit",
    ]);
  });

  const cycle: Record<string, unknown> = {};
  // `JSON.stringify` throws on an object that contains itself, so the editor needs another way to
  // show this one.
  cycle.self = cycle;

  test.each([
    [undefined, "(no diagnostics — model never ran on this row)"],
    [{ error: "No model" }, "error: No model"],
    [{ conf: 1 }, '{\n  "conf": 1\n}'],
    [cycle, "[object Object]"],
  ])("shows diagnostics, case %#", async (diagnostics, text) => {
    await open(ROW, { getDiagnostics: () => diagnostics });
    // The first `pre` holds the diagnostics, the second the row's fields.
    expect(texts("pre")[0]).toBe(text);
  });
});
