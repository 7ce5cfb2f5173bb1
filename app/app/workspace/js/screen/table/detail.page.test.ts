/*
 * Opens rows with presses in a real browser and reads the outcome back from the page, from the
 * shared `state` and from mocks. Before each test two rows are drawn afresh: row 2 with awkward
 * text, a zero and tags, and row 1 with next to nothing set, so that filled and empty fields can
 * be compared. Some tests skip the table and build a card or the details directly. The test that
 * swaps the methods of the detail editor puts them back at its end, because that object is shared.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { oddRows } from "#js/odd-rows.ts";
import { all, box, click, one, texts } from "#js/ui/testing.ts";
import { similarCounts } from "../../model/insights.ts";
import { events } from "../../state/events.ts";
import { initSections } from "../../state/sections.ts";
import { row, showRows, state } from "../../testing.ts";
import { DetailEdit } from "../../tools/detail-edit.ts";
import { cardDetail } from "./card-detail.ts";
import { detailRow } from "./detail.ts";

/**
 * Holds both kinds of quotes, an ampersand, a tag and, since `\\` in a template is one character,
 * a single backslash before the 1. Text like this breaks as soon as it is pasted into markup, an
 * attribute or a selector.
 */
const ODD = `O'Brien "&" <b>\\1`;

beforeEach(async () => {
  localStorage.setItem("quib.section", "transactions");
  state._activeFilters = [];
  const parsed = { merchant: ODD, purpose: `a\nb ${ODD}` };
  // The balance of 0 is falsy but stored, so it has to be shown as "0", while row 1 has no balance
  // and shows "".
  const fields = { balance: 0, type: "ZELLE_OUT", tags: [ODD, "plain"], parsed };
  await showRows([row(2, fields), row(1)]);
  initSections();
});

const field = (name: string) => one<HTMLInputElement>(`.detail-input[data-field="${name}"]`);

/**
 * Hovers over the field before it presses the button. The label is matched by its beginning only,
 * so a label may go on after the title.
 */
async function pressAction(name: string, title: string): Promise<void> {
  const group = field(name).closest(".detail-field");
  await userEvent.hover(group as HTMLElement);
  await userEvent.click(group?.querySelector(`[aria-label^="${title}"]`) as HTMLElement);
}

test("one row at a time is open, with its fields as they are stored", async () => {
  await click('tr[data-id="2"] .date-cell');
  expect([field("balance").value, ...texts(".detail-picker-btn")]).toEqual(["0", ODD]);
  // Opening row 1 has to close row 2, so one detail row remains. The next press on the same row
  // closes it and leaves `expandedRow` undefined.
  await click('tr[data-id="1"] .date-cell');
  expect([all(".detail-row").length, field("balance").value]).toEqual([1, ""]);
  await click('tr[data-id="1"] .date-cell');
  expect([all(".detail-row").length, state.expandedRow]).toEqual([0, undefined]);
});

test("a tag with quotes, markup and backslashes is removed by its button", async () => {
  await click('tr[data-id="2"] .date-cell');
  await click(`.detail-tags .tag-remove`);
  expect(state.ALL_DATA.map(({ tags }) => tags)).toEqual([["plain"], []]);
});

test("a field is found and copied exactly, line breaks included", async () => {
  const write = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  await click('tr[data-id="2"] .date-cell');
  await pressAction("purpose", "Copy");
  await pressAction("balance", "Copy");
  await pressAction("referenceId", "Copy");
  // Three presses make two calls: the empty reference is not copied, but the balance of 0 is, as
  // the text "0".
  expect(write.mock.calls).toEqual([[`a\nb ${ODD}`], ["0"]]);
  await pressAction("purpose", "Find like this");
  expect(state.filtered.map(({ id }) => id)).toEqual([2]);
});

test("the fields hand the detail editor their values and keys", async () => {
  const editor = {
    onInputBlur: vi.fn(),
    onInputKeydown: vi.fn(),
    openMerchantPicker: vi.fn(),
    showAddMerchant: vi.fn((id: number) => {
      // The mock has to reveal the form itself, because the steps below click into its input and
      // type there.
      one(`#de-add-merchant-${id}`).hidden = false;
    }),
    cancelAddMerchant: vi.fn(),
    confirmAddMerchant: vi.fn(),
    prewarmMerchants: vi.fn(),
  } satisfies Partial<typeof DetailEdit>;
  // The copy is taken before the mocks go in. The object is changed in place, since the modules
  // that import it hold the same object.
  const own = { ...DetailEdit };
  Object.assign(DetailEdit, editor);
  onTestFinished(() => void Object.assign(DetailEdit, own));

  await click('tr[data-id="2"] .date-cell');
  expect(editor.prewarmMerchants).toHaveBeenCalledOnce();
  await pressAction("account", "Edit");
  await userEvent.keyboard("New{Enter}");
  expect(field("account").value).toBe("New");
  expect(editor.onInputKeydown).toHaveBeenLastCalledWith(expect.anything(), 2, "account");
  field("account").blur();
  expect(editor.onInputBlur).toHaveBeenCalledWith(expect.anything(), 2, "account");

  const write = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  await pressAction("account", "Copy");
  // The mocked handlers store nothing, so the new text can only come from the field itself and not
  // from the row.
  expect(write).toHaveBeenCalledWith("New");

  const picker = one("#de-merchant-trigger-2");
  await userEvent.hover(picker);
  await click('.detail-field-merchant [aria-label^="Edit"]');
  expect(editor.openMerchantPicker).toHaveBeenCalledWith(2, picker);
  await click('[aria-label="Add new merchant"]');
  await click("#de-add-merchant-input-2");
  // These keys also mean something to the table: j moves its cursor and Escape closes the details.
  // Typed in the form, they must stay there, so row 2 is still open at the end.
  await userEvent.keyboard("j{Enter}{Escape}");
  expect(editor.confirmAddMerchant).toHaveBeenCalledWith(2);
  expect(editor.cancelAddMerchant).toHaveBeenCalledWith(2);
  expect(state.expandedRow).toBe(2);
});

test("a card shows its technical fields on request", async () => {
  const [first] = state.ALL_DATA;
  if (!first) throw new Error("There is no row");
  const card = cardDetail(first);
  // The card has to be in the page, since an element outside it has no layout and cannot be seen
  // or clicked.
  document.body.append(card);
  onTestFinished(() => card.remove());
  const technical = one(".detail-technical");
  expect(technical.checkVisibility()).toBe(false);
  await click(".detail-tech-toggle", "Show details");
  expect(box(technical).height).toBeGreaterThan(0);
  expect(texts(".tx-detail-value", technical)).toEqual(["Zelle", "+$0.00"]);
  await click(".detail-tech-toggle", "Hide details");
  expect(technical.checkVisibility()).toBe(false);
});

test("how regularly a payment comes is added to its row once it is known", async () => {
  await showRows([row(2, { desc: "Gym", amount: -9 }), row(1, { desc: "Gym", amount: -9 })]);
  const info = { groupKey: "", frequency: "weekly", intervalDays: 7, occurrences: 2 } as const;
  // Only row 2 gets an entry, so only its summary may gain the word "Weekly" when the event is
  // emitted.
  state.RECURRING_MAP = new Map([[2, { ...info, firstSeen: "", lastSeen: "", totalSpent: 18 }]]);
  events.emit("recurring");
  // Both rows are in the group: two payments of 9 make 18.
  const line = "2 transactions over 0 days Σ −$18";
  // Sorting puts the shorter text before the longer one that starts with it, whichever row is
  // drawn first.
  expect(texts(".desc-summary").sort()).toEqual([line, `${line} · Weekly`]);
});

test("rows with fields of any kind have details, a card and counts, all as text", async () => {
  await showRows(oddRows());
  const drawn = state.ALL_DATA.map((each) => [detailRow(each), cardDetail(each)]);
  // Text that was taken for markup would turn up here as an element with the class `injected`.
  expect(drawn.flat().flatMap((el) => [...el.querySelectorAll(".injected")])).toEqual([]);
  for (const each of state.ALL_DATA) {
    const { exact, within10 } = similarCounts(each, state.ALL_DATA);
    expect([exact > 0, within10 > 0]).toEqual([true, true]);
  }
});
