/*
 * Lays real elements out in a browser at chosen widths and checks which controls stay in the line,
 * which spill into the panel behind the more button, and what the pager offers. `row` builds a
 * small line of items with known sizes, while `toolbarAt` assembles a whole toolbar with filter
 * state, pager and date picker. Layout follows a change with a delay, so the tests wait for frames
 * or poll before they read positions. The last group mounts a pager on its own.
 */
import { describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { h } from "../lib/dom.ts";
import { createFilterState } from "../table/filter-state.ts";
import { attachAdaptiveToolbar } from "./adaptive-toolbar.ts";
import { openAddFilterMenu } from "./add-filter-menu.ts";
import { createDateRangePicker } from "./date-picker.ts";
import { createPager } from "./pager.ts";
import { createTableToolbar } from "./table-toolbar.ts";
import {
  all,
  box,
  click,
  frames,
  grab,
  one,
  pointAt,
  stage,
  texts,
  untilTheEnd,
} from "./testing.ts";

describe("a row that adapts", () => {
  /** Creates four items 100px wide, of which "c" can shrink to 20px. The more button takes 36px. */
  function row() {
    const item = (name: string, priority: string | null, shrink?: string) =>
      h("p", { "data-toolbar-priority": priority, "data-toolbar-shrink": shrink }, name);
    const el = h("div", { class: "row", style: "display: flex" });
    // The priorities decide who leaves first: b has none and d has no number, so they go before c
    // with 5, and a with 12 goes last.
    el.append(item("a", "12px"), item("b", null), item("c", "5", "expandable"), item("d", "x"));
    stage().append(
      h("style", {}, ".row p { flex: none; width: 100px; &.is-collapsed { width: 20px } }"),
      el,
    );
    const toolbar = untilTheEnd(attachAdaptiveToolbar(el));
    // Sets the row's width, lets the layout settle and returns three texts: what is left in the
    // row, what is in the panel, and which items are collapsed.
    const at = async (width: number) => {
      el.style.width = `${width}px`;
      await frames();
      return [el.textContent, toolbar.popover.textContent, texts(".is-collapsed").join("")];
    };
    return { ...toolbar, el, at };
  }

  // At 256 the row just holds a, the collapsed c, d and the more button: 100 + 20 + 100 + 36. One
  // pixel less costs d its place. At 155 even a, the collapsed c and the button are too wide with
  // 156, so c goes too. A width of 0 spills nothing.
  test.each([
    [400, "abcd", "", ""],
    [399, "abcd", "", "c"],
    [256, "acd", "b", "c"],
    [255, "ac", "bd", "c"],
    [155, "a", "bdc", ""],
    [40, "", "bdca", ""],
    [0, "abcd", "", ""],
  ])("at %i it shows %j and spills %j, with %j collapsed", async (width, ...layout) => {
    const { at, moreBtn } = row();
    // Everything spills first, so the wider cases also show that items return from the panel to
    // their old places.
    await at(40);
    expect([await at(width), moreBtn.hidden]).toEqual([layout, layout[1] === ""]);
  });

  test("an item that comes later is the last, and one that went stays away", async () => {
    const { el, at, moreBtn } = row();
    await at(155);
    // The new item lands behind the more button, which then has to move to the end again. b is
    // removed while it sits in the panel, and must not be put back when the row has room for
    // everything at 500.
    el.append(h("p", {}, "e"));
    one("p", "b").remove();
    expect([await at(500), el.lastElementChild]).toEqual([["acde", "", ""], moreBtn]);
  });

  test("the panel opens under its button, and a click outside or a resize closes it", async () => {
    const { at, moreBtn, popover } = row();
    await at(256);
    await userEvent.click(moreBtn);
    await click("p", "b");
    expect(box(popover)).toMatchObject({ right: box(moreBtn).right, top: box(moreBtn).bottom + 6 });
    await click("p", "a");
    expect(popover.hidden).toBe(true);
    await userEvent.click(moreBtn);
    window.dispatchEvent(new Event("resize"));
    expect([popover.hidden, moreBtn.matches(".is-active")]).toEqual([true, false]);
    await userEvent.click(moreBtn);
    // At 400 the panel has nothing left to show. When b spills again at 256, the panel must not
    // reappear by itself.
    await at(400);
    await at(256);
    expect(popover.hidden).toBe(true);
  });
});

describe("a table's toolbar", () => {
  async function toolbarAt(width: number) {
    // The pager shows its text under the pointer, so the pointer has to start away from the
    // toolbar.
    await pointAt(0, 600);
    const host = stage(`width: ${width}px; margin-left: 300px`);
    const filterState = createFilterState({ dims: { text: {} } });
    const toolbar = createTableToolbar(host, {
      filterState,
      onAddFilter: (button) => untilTheEnd(openAddFilterMenu(button, { filterState })),
    });
    const turned: string[] = [];
    // Pages count from 0, so page 1 of 3 is the middle one and both buttons work.
    const pager = createPager(toolbar.pagerEl, {
      initialState: { page: 1, totalPages: 3, info: "26–50 of 1,203" },
      onPrev: () => turned.push("back"),
      onNext: () => turned.push("on"),
    });
    await frames();
    const dates = untilTheEnd(createDateRangePicker(toolbar.trailingEl));
    await frames();
    return { ...untilTheEnd(toolbar), host, filterState, dates, pager, turned };
  }

  const spilled = () => all(".quib-toolbar-more-panel > *").map((el) => el.dataset.toolbarPriority);
  const more = () => one("[data-testid=tv-toolbar-more]");

  test("at no width is a control cut off, and they spill and return in their order", async () => {
    const { host, filterState } = await toolbarAt(600);
    filterState.add({ dim: "text", op: "eq", value: "x" });
    // The set keeps each distinct spill once, in order of first appearance, so widths with the
    // same result add nothing. The return to 600 at the end brings the controls back into the line
    // for the check of their order.
    const seen = new Set<string>();
    for (const width of [320, 301, 290, 270, 250, 230, 200, 110, 100, 60, 600]) {
      host.style.width = `${width}px`;
      await frames();
      const shown = all(".tv-toolbar__cluster > *").filter((el) => el.checkVisibility());
      expect(Math.max(...shown.map((el) => box(el).right))).toBeLessThanOrEqual(box(host).right);
      seen.add(spilled().join());
    }
    expect([...seen]).toEqual(["", "20,40", "20,40,60", "20,40,60,70", "20,40,60,70,100"]);
    // The order in the line differs from the order of spilling: 70 stands second but is the fourth
    // to go.
    const priorities = all(".tv-toolbar__cluster > *").map((el) => el.dataset.toolbarPriority);
    expect(priorities).toEqual(["20", "70", "60", "40", "100", undefined]);
  });

  test("the chips take room only for a condition that is visible", async () => {
    const { filterState } = await toolbarAt(200);
    // A locked condition shows no chip, so everything still fits at 200. The same condition added
    // normally makes the chips visible, and they are then what spills.
    filterState.addLocked({ dim: "text", op: "eq", value: "x" });
    await frames();
    expect([one(".tv-toolbar__chips").checkVisibility(), spilled()]).toEqual([false, []]);
    filterState.add({ dim: "text", op: "eq", value: "x" });
    await expect.poll(spilled).toContain("70");
  });

  test("a popover that is opened from the panel lies over it, and stays where it is", async () => {
    const { dates, refreshLayout } = await toolbarAt(120);
    await userEvent.click(more());
    await userEvent.click(dates.trigger);
    await click(".quib-dp-month", "Mar");
    const popup = one(".quib-dp-popup");
    const { x, y } = box(popup);
    // The topmost element just inside the popup's corner must belong to the popup, although the
    // panel is still open too.
    expect(document.elementFromPoint(x + 10, y + 10)?.closest(".quib-popover")).toBe(popup);
    expect(one(".quib-toolbar-more-panel").hidden).toBe(false);

    // A resize closes the panel and repositions the popover.
    window.dispatchEvent(new Event("resize"));
    // By now the trigger is out of sight along with the panel, so it no longer gives a usable
    // position. The popup must keep its place instead of following it.
    window.dispatchEvent(new Event("resize"));
    refreshLayout();
    await frames();
    expect([dates.trigger.checkVisibility(), box(popup).x, box(popup).y]).toEqual([false, x, y]);
  });

  test("the keyboard alone adds a filter from the panel, and finds its way back", async () => {
    const { filterState, host } = await toolbarAt(120);
    more().focus();
    await userEvent.keyboard(
      "{Enter}{Tab}{Tab}{Tab}{Enter}{Tab}{Enter}tea{Enter}{Tab}{Tab}{Enter}",
    );
    await frames();
    expect(filterState.list()).toMatchObject([{ value: "tea" }]);
    expect(document.activeElement?.ariaLabel).toBe("Add Filter");
    // This button comes after the toolbar in the document. Tabbing on from the panel has to reach
    // it, and the panel closes once the focus is gone.
    const after = host.appendChild(h("button", {}, "After"));
    await userEvent.keyboard("{Tab}{Tab}");
    expect([after.matches(":focus"), one(".quib-toolbar-more-panel").hidden]).toEqual([true, true]);
  });

  test("a control that grows in a full line makes others spill", async () => {
    const { pager, filterState } = await toolbarAt(250);
    // With a single page the pager leaves enough room for the three chips. The toolbar stays 250px
    // wide throughout, so only the pager's own growth can trigger the new layout.
    pager.setState({ totalPages: 1 });
    for (const value of ["one", "two", "three"]) filterState.add({ dim: "text", op: "eq", value });
    await frames();
    expect(spilled()).toEqual([]);
    pager.setState({ totalPages: 3 });
    await expect.poll(spilled).toContain("40");
  });

  test("the pager's buttons stay under the pointer when its text shows", async () => {
    const { turned } = await toolbarAt(200);
    const { x, y } = box(one("[data-testid=pager-prev]"));
    // Hovering reveals the text. If that pushed the button aside, a click at the same spot would
    // miss it, so its x is compared before and after.
    await pointAt(x + 12, y + 12);
    await expect.poll(() => getComputedStyle(one(".tv-pager__info")).opacity).toBe("1");
    expect(box(one("[data-testid=pager-prev]")).x).toBe(x);
    await click("[data-testid=pager-prev]");
    expect(turned).toEqual(["back"]);
  });

  test("measuring between a press in the panel and its release costs no click", async () => {
    const { dates, refreshLayout } = await toolbarAt(120);
    await userEvent.click(more());
    // A browser makes a click from a press and a release on the same element. Moving the trigger
    // out of the panel and back in between would lose that click, so measuring has to leave a
    // pressed control alone.
    const pointer = await grab(dates.trigger);
    refreshLayout();
    await frames();
    await pointer.release();
    expect(dates.trigger.ariaExpanded).toBe("true");
  });

  test("takes figures as markup or a node, and leaves nothing behind", async () => {
    const { statsEl, setStats, refreshLayout, destroy } = await toolbarAt(120);
    setStats("<b>5</b>");
    expect(texts("b", statsEl)).toEqual(["5"]);
    // 0 is falsy but still refused; null is the value that empties the element.
    expect(() => setStats(0 as never)).toThrow("setStats: expected string or Node");
    setStats(null);
    expect(statsEl.innerHTML).toBe("");
    // A layout requested just before `destroy` must not bring the toolbar or its panel back in a
    // later frame.
    refreshLayout();
    destroy();
    await frames();
    expect(all(".tv-toolbar, .quib-toolbar-more-panel")).toEqual([]);
  });
});

describe("the pager", () => {
  const enabled = () => all(".tv-pager button:enabled").map((button) => button.dataset.testid);

  // A pager without state has nowhere to go and hides. A page past the end, such as 7 of 3, still
  // offers the way back.
  test.each([
    [{}, [], false],
    [{ totalPages: 3 }, ["pager-next"], true],
    [{ page: 7, totalPages: 3 }, ["pager-prev"], true],
  ])("at %j it offers %j", (initialState, buttons, isShown) => {
    const { el } = createPager(stage(), { initialState });
    expect([enabled(), el.checkVisibility()]).toEqual([buttons, isShown]);
  });

  test("shows its text while it has the focus, which it keeps at the last page", async () => {
    await pointAt(0, 600);
    const onPrev = vi.fn();
    const pager = createPager(stage(), {
      initialState: { totalPages: 2, info: "1–25 of 50" },
      // Counted from 0, page 1 of 2 is the last page, so this disables the next button while it
      // has the focus.
      onNext: () => pager.setState({ page: 1 }),
      onPrev,
    });
    const opacity = () => getComputedStyle(one(".tv-pager__info", "1–25 of 50")).opacity;
    expect(opacity()).toBe("0");
    // After a key press the browser treats the scripted focus below as keyboard focus, for which
    // `:focus-visible` matches.
    await userEvent.keyboard("{Shift}");
    one("[data-testid=pager-next]").focus();
    // The first Enter reaches the last page. The second must do nothing: the focus stays in the
    // pager but does not jump to the previous button, which takes a Tab to reach.
    await userEvent.keyboard("{Enter}{Enter}");
    await expect.poll(opacity).toBe("1");
    expect([onPrev.mock.calls, enabled()]).toEqual([[], ["pager-prev"]]);
    await userEvent.keyboard("{Tab}{Enter}");
    expect(onPrev.mock.calls).toEqual([[]]);
  });
});
