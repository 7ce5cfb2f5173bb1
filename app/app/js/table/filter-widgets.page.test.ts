/*
 * Tests the chip bar, the text entry and the add-filter menu in a real browser, with real key
 * presses and clicks. Each widget test builds its own filter state, lets a widget change it or
 * changes it directly, and then compares the stored conditions and the visible elements with what
 * is expected. The chip texts are also checked without a widget, through the formatting function
 * alone.
 */
import { describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { all, click, fail, one, stage, texts, untilTheEnd } from "../ui/testing.ts";
import { createFilterBar, formatPredicateText } from "./filter-bar.ts";
import { createFilterMenu } from "./filter-menu.ts";
import { createFilterState, type FilterOp, type FilterState } from "./filter-state.ts";
import { createFilterTextEntry } from "./filter-text-entry.ts";

/**
 * The options of "level" mix a string and a number, so a test can tell 404 from "404". That
 * dimension has no label and therefore appears under its own name.
 */
const newFilter = () =>
  createFilterState({
    dims: {
      ts: { label: "When", type: "date", hidden: true },
      level: { type: "enum", options: ["INFO", 404] },
      amount: { label: "Amount", type: "number" },
      msg: { label: "Message", type: "string" },
    },
  });

/**
 * Keeps just the three fields a test can predict, and leaves out the id.
 */
const conditions = (state: FilterState) =>
  state.list().map(({ dim, op, value }) => [dim, op, value]);

describe("the chips", () => {
  test.each<[FilterOp, unknown, string]>([
    ["gte", 50, "n ≥ 50"],
    ["eq", null, "n ="],
    ["contains", "", 'n ∼ ""'],
    ["between", [10, 50], "n ∈ 10 – 50"],
    ["between", [1, 2, 3], "n ∈ 1,2,3"],
    ["in", ["a", 2, true], 'n in "a", 2, true'],
    ["nin", ["a", "b", "c", "d"], 'n not in "a", "b" +2'],
  ])("%s %j reads %s", (op, value, text) => {
    // The dimension's own formatter throws here, and the built-in text must appear regardless.
    // With four members, as in "nin", two are written out and the rest are counted as +2.
    expect(formatPredicateText({ dim: "n", op, value }, { formatValue: fail })).toBe(text);
  });

  test("a dimension may have its own words", () => {
    const dim = { label: "Amount", formatValue: (value: unknown) => `$${value}` };
    expect(formatPredicateText({ dim: "n", op: "lt", value: 5 }, dim)).toBe("Amount < $5");
  });

  test("follow the filter, and remove all but its locked conditions", async () => {
    const filterState = newFilter();
    filterState.addLocked({ dim: "level", op: "ne", value: "INFO" });
    const { el, destroy } = createFilterBar(stage(), { filterState, emptyText: "None" });
    for (const value of ["<b>", "b", "c"]) filterState.add({ dim: "msg", op: "eq", value });
    const chips = ['Message="<b>"×', 'Message="b"×', 'Message="c"×'];
    // The locked condition gets no chip. The last, empty text belongs to an element without words.
    expect(texts(":scope > *", el)).toEqual(["and", ...chips, ""]);

    one('[aria-label="Remove filter Message"]').focus();
    // The second Enter works only if removing the first chip moves the focus to the next chip's
    // remove button. With a single chip left, "and" and the trailing element are gone as well.
    await userEvent.keyboard("{Enter}{Enter}");
    expect(texts(":scope > *", el)).toEqual([chips[2]]);
    // Brings the bar back to two chips, so that there is a clear button to click.
    filterState.add({ dim: "amount", op: "gt", value: 1 });
    await click(".tv-fb-clear");
    // The one condition left after clearing is the locked one, which the bar does not count: it
    // shows its empty text.
    expect([el.textContent, filterState.list({ includeLocked: true }).length]).toEqual(["None", 1]);
    destroy();
    filterState.add({ dim: "amount", op: "gt", value: 1 });
    expect(el.textContent).toBe("None");
  });
});

test("typed conditions are added at Enter; what gives none flashes and stays", async () => {
  const filterState = newFilter();
  const { el, focus } = createFilterTextEntry(stage(), { filterState, defaultDim: "msg" });
  focus();
  // "level:info" finds the option "INFO" despite its case, and "bank" has no dimension, so it
  // searches "msg". The second entry names a dimension but no value, which gives no condition.
  await userEvent.keyboard("level:info bank{Enter}level:{Enter}");
  expect(conditions(filterState)).toEqual([
    ["level", "eq", "INFO"],
    ["msg", "contains", "bank"],
  ]);
  expect([el.value, el.matches(".tv-fte-error")]).toEqual(["level:", true]);
  await expect.poll(() => el.matches(".tv-fte-error")).toBe(false);
  await userEvent.keyboard("{Escape}");
  expect([el.value, el.matches(":focus"), filterState.list().length]).toEqual(["", false, 2]);
});

describe("the filter menu", () => {
  async function openMenu() {
    const filterState = newFilter();
    untilTheEnd(createFilterMenu(stage(), { filterState }));
    await click(".tv-fm-trigger");
    return filterState;
  }

  test("toggles options by the keyboard, and begins at the dimensions each time", async () => {
    const filterState = await openMenu();
    // The first Enter opens "level", the second turns on "INFO", and the third, one Tab further,
    // turns on 404.
    await userEvent.keyboard("{Tab}{Tab}{Enter}{Enter}{Tab}{Enter}");
    expect(conditions(filterState)).toEqual([
      ["level", "eq", "INFO"],
      ["level", "eq", 404],
    ]);
    await click(".tv-fm-row", "INFO");
    expect(texts("[data-active=true]")).toEqual(["404"]);
    // Escape must give the focus back to the trigger, or Enter would not open the menu again.
    await userEvent.keyboard("{Escape}{Enter}");
    expect(texts(".tv-fm-row")).toEqual(["Amountnum", "levellist", "Messagetext", "Whendate"]);
  });

  test.each([
    ["amount", " 50 ", ["amount", "gt", 50]],
    ["ts", "2026-04-17", ["ts", "gt", Date.UTC(2026, 3, 17)]],
    ["msg", "star", ["msg", "contains", "star"]],
  ])("takes a value for %s, and closes", async (dim, text, condition) => {
    const filterState = await openMenu();
    await click(`[data-dim=${dim}]`);
    // Nothing is clicked before typing, so choosing a dimension has to put the focus in its value
    // field. The spaces around 50 are dropped, and it is stored as a number.
    await userEvent.keyboard(`${text}{Enter}`);
    expect([conditions(filterState), one(".tv-fm-popup").hidden]).toEqual([[condition], true]);
  });

  test("marks a value that it cannot read, and not an empty one", async () => {
    const filterState = await openMenu();
    await click("[data-dim=amount]");
    // Enter on the empty field also leaves the menu open, since the next keys are typed into the
    // same field.
    await userEvent.keyboard("{Enter}");
    expect(all(".tv-fte-error")).toEqual([]);
    await userEvent.keyboard("abc");
    await click(".tv-fm-btn", "Apply");
    expect([all(".tv-fte-error").length, conditions(filterState)]).toEqual([1, []]);
    await click(".tv-fm-btn", "Cancel");
    expect(one(".tv-fm-popup").hidden).toBe(true);
  });
});
