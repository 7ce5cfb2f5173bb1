/*
 * These tests mount a splitter beside its target in a 500px flex stage and drive it with stored
 * text, real mouse input and keys. They then compare the measured size, the callbacks and local
 * storage, which the stage clears after each test.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { h } from "../lib/dom.ts";
import { createSplitter, type SplitterConfig } from "./splitter.ts";
import { box, grab, stage } from "./testing.ts";

function splitter(config: SplitterConfig = {}) {
  const target = h("div", { style: "flex: none" });
  // Both callbacks write to one list, so the tests also check the order of sizes and collapse
  // changes.
  const told: unknown[] = [];
  const made = createSplitter({
    ...{ target, min: 160, max: 360, initial: 200, persistKey: "size" },
    onCommit: (size) => told.push(size),
    onCollapseChange: (collapsed) => told.push(collapsed),
    ...config,
  });
  const direction = config.orientation === "horizontal" ? "column" : "row";
  stage(`display: flex; flex-direction: ${direction}; height: 500px; margin: 30px`).append(
    target,
    made.el,
  );
  return { ...made, target, told };
}

const stored = () => localStorage.getItem("size");

// Stored text is cut to a whole number, then clamped: 100 becomes 160. Null limits fall back to
// 120 and 800, whose middle is 460. An initial 0 counts as a size.
test.each([
  ["240.9px", {}, 240],
  ["100", {}, 160],
  ["wide", {}, 200],
  ["", { initial: null, min: null, max: null }, 460],
  ["", { initial: 0, min: 0 }, 0],
])("with %j stored and %j it starts at %i", (text, config, size) => {
  localStorage.setItem("size", text);
  const { target, el } = splitter(config);
  expect([box(target).width, el.ariaValueNow, stored()]).toEqual([size, String(size), text]);
});

test("a drag sizes within the range, is stored at its end, and a double click undoes it", async () => {
  const { el, target, told } = splitter({ orientation: "horizontal" });
  const pointer = await grab(el);
  await pointer.moveBy(0, 300);
  expect([box(target).height, stored(), getComputedStyle(target).cursor]).toEqual([
    360,
    null,
    "row-resize",
  ]);
  // Offsets count from the press, so this gives 200 + 50 = 250, although the last move reached
  // 360.
  await pointer.moveBy(0, 50);
  await pointer.release();
  expect([told, stored(), getComputedStyle(target).cursor]).toEqual([[250], "250", "auto"]);
  await userEvent.dblClick(el);
  expect(stored()).toBe("200");
});

test("a collapse is told when the threshold is crossed, though the bar is hidden by it", async () => {
  const { el, told } = splitter({ collapseThreshold: 100 });
  const pointer = await grab(el);
  // From 200, these moves ask for 99, 50, 100 and 180. Exactly 100 is not below the threshold, so
  // it ends the collapse.
  for (const dx of [-101, -150, -100, -20]) await pointer.moveBy(dx);
  el.hidden = true;
  await pointer.moveBy(-120);
  await pointer.release();
  // The last move asks for 80 and collapses without resizing, so the release commits 180.
  expect(told).toEqual([true, false, true, 180]);
});

test("the arrow keys of its axis step it; a size that is set is stored, and not told", async () => {
  const { el, told, setSize } = splitter({ cssVar: "--size", cssVarScope: document.head });
  el.focus();
  // ArrowUp belongs to the other axis and changes nothing. The second shifted step would reach
  // 130, and is clamped to 160.
  await userEvent.keyboard("{ArrowRight}{ArrowUp}{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}");
  setSize(999);
  expect([told, stored(), document.head.style.getPropertyValue("--size")]).toEqual([
    [210, 170, 160],
    "360",
    "360px",
  ]);
});

test("an end in mid-drag frees the page and stores nothing", async () => {
  const { el, told, destroy } = splitter();
  const pointer = await grab(el);
  await pointer.moveBy(40);
  destroy();
  await pointer.release();
  expect([document.body.className.includes("dragging"), told, stored()]).toEqual([false, [], null]);
});
