/*
 * Mounts the top bar in a real page and checks its islands, window dragging, refusals and buttons.
 * `render` writes an island's id and slot into it, so a slot's text tells what was rendered where.
 * Failing callbacks are passed in on purpose, to show that one broken island or icon hook does not
 * stop the bar from being built.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { all, box, fail, loggedErrors, stage, texts } from "./testing.ts";
import { createTopBar, createTopBarButton, type RenderIsland } from "./top-bar.ts";

const render: RenderIsland = (el, { id, slot }) => el.append(`${id}@${slot}`);

test("islands stand in their slots, and can be added, filled and removed", () => {
  const errors = loggedErrors();
  const slots = {
    right: [{ id: 0, render }],
    left: [
      { id: "a", render },
      { id: "bad", render: fail },
    ],
  };
  const bar = createTopBar(stage(), { slots, onIconsReady: fail });
  // Removing an island frees its id, so "a" can be added again in another slot. Filling the
  // unknown id "none" is silently ignored.
  bar.removeIsland("a");
  bar.addIsland("center", { id: "a", render });
  bar.setIslandContent("bad", "<b>good</b>");
  bar.setIslandContent("none", "x");
  expect(texts(".ui-topbar__slot")).toEqual(["good", "a@center", "0@right"]);
  expect([box(bar.getIsland("0") as Element).right, errors]).toEqual([
    588,
    ["ui-topbar render error"],
  ]);
});

test("a drag on its empty parts moves the window, and one on an island does not", () => {
  // A window that fills the screen is not dragged. A width of 0 rules that out whatever the size
  // of the test browser.
  vi.stubGlobal("outerWidth", 0);
  onTestFinished(() => void vi.unstubAllGlobals());
  const moveTo = vi.spyOn(window, "moveTo").mockImplementation(() => {});
  const { el, getIsland } = createTopBar(stage(), {
    draggable: true,
    slots: { left: [{ id: "a" }] },
  });
  const drag = (target: Element) => {
    const at = (type: string, x: number, y: number) =>
      new PointerEvent(type, { screenX: x, screenY: y, bubbles: true });
    target.dispatchEvent(at("pointerdown", 200, 10));
    // The bar listens for these two on the window, so they are dispatched there and not on the
    // target. The release ends the listening.
    for (const event of [at("pointermove", 230, 15), at("pointerup", 230, 15)])
      dispatchEvent(event);
  };
  drag(getIsland("a") as Element);
  expect(moveTo).not.toHaveBeenCalled();
  drag(el);
  // The window moves as far as the pointer did: 230 - 200 = 30 across and 15 - 10 = 5 down.
  expect(moveTo.mock.calls).toEqual([[screenX + 30, screenY + 5]]);
});

test("refuses an id twice, and a slot that it does not have", () => {
  const host = stage();
  const twice = { left: [{ id: "a" }], right: [{ id: "a" }] };
  // Ids must be unique across all slots. The error comes before the bar is appended, so the host
  // stays empty.
  expect(() => createTopBar(host, { slots: twice })).toThrow('ui-topbar: duplicate island id "a"');
  expect(host.children).toHaveLength(0);
  const { addIsland } = createTopBar(host, { slots: { left: [{ id: "a" }] } });
  expect(() => addIsland("right", { id: "a" })).toThrow('ui-topbar: island id "a" already exists');
  expect(() => addIsland("middle" as never, { id: "b" })).toThrow(
    'ui-topbar: invalid slot "middle"',
  );
  // The index in the message is the number of islands in the bar, which is still 1 because the
  // refused ones were not added.
  expect(() => addIsland("left", {} as never)).toThrow("Island at index 1 missing id");
});

test("a button is round, named by its label alone, and half its size from the next", async () => {
  const onClick = vi.fn();
  const first = createTopBarButton({ icon: "x", label: "Label", kbd: "⌘K", onClick });
  const second = createTopBarButton({ icon: "<svg></svg>", title: "Title" });
  stage("display: flex").append(first, second);
  await userEvent.click(first);
  expect([first.ariaLabel, { ...first.dataset }]).toEqual([
    "Label",
    { tip: "Label", tipKbd: "⌘K" },
  ]);
  // A title gives only the tooltip; without a label the button gets no accessible name from it.
  expect([second.ariaLabel, second.dataset.tip, all("svg", second).length]).toEqual([
    null,
    "Title",
    1,
  ]);
  expect([box(first).width, box(second).left - box(first).right]).toEqual([24, 12]);
  expect(onClick).toHaveBeenCalledOnce();
});
