import { beforeEach, describe, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { sampleRow } from "../../../js/store/sample-rows.ts";
import { deleteDatabase } from "../../../js/store/test-database.ts";
import { importTransactions } from "../../../js/store.ts";
import {
  all,
  click,
  expectGone,
  loggedErrors,
  one,
  stage,
  texts,
  untilTheEnd,
} from "../../../js/ui/testing.ts";
import { listTransactions, type Transaction } from "../data/store-adapter.ts";
import { openEditTxnModal } from "./edit-txn-modal.ts";
import { buildTxnRowExpander, type RowExpanderOptions } from "./txn-row-expander.ts";

const ROW: Transaction = { id: 1, ...sampleRow({ notes: "Two\nlines", desc: "Cafe" }) };

const field = (name: string) => page.getByLabelText(name, { exact: true });
const category = () => one(".txn-form__category");

describe("the dialog", () => {
  beforeEach(async () => {
    await deleteDatabase();
    await importTransactions([ROW]);
  });

  test("stores what was typed, removes what was emptied, and never the date", async () => {
    const onSaved = vi.fn();
    untilTheEnd(openEditTxnModal(ROW, { onSaved }));
    await field("Merchant").fill("  <Corner> Cafe ");
    for (const name of ["Date", "Amount", "Account"]) await field(name).clear();
    await userEvent.fill(one("textarea"), " kept ");
    await field("Flag for review").click();
    await userEvent.click(category());
    await userEvent.keyboard("pets{Enter}");
    expect(category().textContent).toBe("Pets▾");
    await click(".modal button", "Save");
    await expectGone(".modal");

    const saved = { id: 1, raw: "<Corner> Cafe", date: ROW.date, amount: 0, desc: "Cafe" };
    const whole = { ...saved, cat: "Pets", notes: " kept ", needsReview: true };
    const [stored] = await listTransactions();
    expect(onSaved.mock.calls).toStrictEqual([[whole]]);
    expect([stored, stored?.sub, stored?.account]).toMatchObject([whole, undefined, undefined]);
  });

  test("keeps the input after a failure, and after an Escape or a press that was the picker's", async () => {
    stage();
    const errors = loggedErrors();
    const alert = vi.spyOn(window, "alert").mockImplementation(() => {});
    untilTheEnd(openEditTxnModal({ ...ROW, id: 9 }));
    await field("Merchant").fill("Typed");
    await userEvent.click(category());
    await userEvent.keyboard("{Escape}");
    await userEvent.click(category());
    await userEvent.click(one(".modal-backdrop"), { position: { x: 4, y: 4 } });
    await click(".modal button", "Save");
    await expect.poll(() => alert.mock.calls).toEqual([["Save failed: Transaction 9 not found"]]);
    await expect.element(field("Merchant")).toHaveValue("Typed");
    expect([errors, all(".cat-picker")]).toEqual([["[edit-txn] save failed"], []]);
  });
});

describe("the row editor", () => {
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
      await userEvent.keyboard("Replaced");
      await field("Amount").fill("-1.234");
      await field("Subcategory").fill("Tea ");
      expect(category().textContent).toBe("Dining › Tea ▾");
      await userEvent.keyboard(keys);
      const { date, account, cat, notes } = ROW;
      const changed = { raw: "Replaced", amount: -1.234, sub: "Tea", needsReview: false };
      expect(saves).toEqual([[{ date, account, cat, notes, ...changed }]]);
    },
  );

  test("Escape leaves the field first, closes a picker first, and cancels from anywhere else", async () => {
    const { cancels } = await open();
    await userEvent.keyboard("{Escape}");
    expect(cancels).toHaveLength(0);
    await userEvent.keyboard("{Escape}");
    expect(cancels).toHaveLength(1);
    await userEvent.click(category());
    await userEvent.keyboard("{Escape}");
    expect(cancels).toHaveLength(1);
    await userEvent.keyboard("{Escape}");
    expect(cancels).toHaveLength(2);
  });

  test("lists the row's own fields in one column, without those that say nothing", async () => {
    const row = { ...ROW, desc: "CAFE", cat: "", amount: 0, tags: ["a", "b"], importedAt: "then" };
    await open(row);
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
  cycle.self = cycle;

  test.each([
    [undefined, "(no diagnostics — model never ran on this row)"],
    [{ error: "No model" }, "error: No model"],
    [{ conf: 1 }, '{\n  "conf": 1\n}'],
    [cycle, "[object Object]"],
  ])("shows diagnostics, case %#", async (diagnostics, text) => {
    await open(ROW, { getDiagnostics: () => diagnostics });
    expect(texts("pre")[0]).toBe(text);
  });
});
