/*
 * Opens context menus in a browser page and checks where they stand, how the keys move through
 * them and what closes them. `openMenu` records chosen rows and the closing in one list, `told`,
 * so the tests can compare their order as well as their number.
 */
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { h } from "../lib/dom.ts";
import { type ContextMenuItem, openContextMenu } from "./context-menu.ts";
import {
  all,
  box,
  click,
  fail,
  loggedErrors,
  one,
  pointAt,
  stage,
  texts,
  untilTheEnd,
} from "./testing.ts";

function openMenu(x = 300, y = 300, extra: ContextMenuItem[] = []) {
  const told: string[] = [];
  const row = (label: string, disabled = false) => ({
    label,
    disabled,
    onClick: () => told.push(label),
  });
  // The disabled row comes first and a divider stands in the middle, so the arrow keys have
  // something to skip at the edge and between rows.
  const items = [row("off", true), row("a"), { divider: true }, row("b"), ...extra];
  const menu = openContextMenu({ x, y, items, onClose: () => told.push("closed") });
  return { ...untilTheEnd(menu), told };
}

test("stands at the point, or as near to it as the window allows", () => {
  // A coordinate that is not a number counts as 0.
  openMenu(100, Number.NaN);
  expect(box(one(".ui-ctx"))).toMatchObject({ left: 100, top: 0 });
  openMenu(990, 690);
  expect(box(one(".ui-ctx"))).toMatchObject({ right: 996, bottom: 696 });
});

test("the keys go round the rows that can be chosen, and it closes before one acts", async () => {
  // Keeps the pointer away from the menu, so that only the keys decide which row is focused.
  await pointAt(0, 0);
  const { told } = openMenu();
  const visited = [];
  // Enter does nothing while no row is focused. The first ArrowUp starts at the last row, "b", the
  // next skips the divider to "a", and the third skips "off" and wraps round to "b". ArrowDown
  // then wraps to "a".
  for (const key of ["{Enter}", "{ArrowUp}", "{ArrowUp}", "{ArrowUp}", "{ArrowDown}"]) {
    await userEvent.keyboard(key);
    visited.push(texts(".is-focused").join());
  }
  await userEvent.keyboard(" ");
  expect([visited, told]).toEqual([
    ["", "b", "a", "b", "a"],
    ["closed", "a"],
  ]);
});

test("a disabled row does nothing, and one that fails is logged", async () => {
  stage();
  const errors = loggedErrors();
  const { told } = openMenu(300, 300, [{ label: "bad", onClick: fail }]);
  // `force` sends the click without waiting for the row to become enabled.
  await userEvent.click(one(".is-disabled"), { force: true });
  await userEvent.keyboard("{Enter}");
  expect(told).toEqual([]);
  await click(".ui-ctx__item", "bad");
  // The menu closes before the row acts, so "closed" is recorded even though the action throws.
  expect([told, errors]).toEqual([["closed"], ["[context-menu] onClick threw"]]);
});

test.each<[string, () => unknown]>([
  ["Escape", () => userEvent.keyboard("{Escape}")],
  ["a press outside", () => userEvent.click(stage("height: 20px"))],
  ["the focus elsewhere", () => stage().appendChild(h("input")).focus()],
  ["the wheel", () => userEvent.wheel(one(".ui-ctx"), { delta: { y: 20 } })],
  ["a resize", () => window.dispatchEvent(new Event("resize"))],
  ["another application", () => window.dispatchEvent(new Event("blur"))],
  ["another menu", () => openMenu().close()],
])("%s closes it, once", async (_, act) => {
  const { told, close } = openMenu();
  await act();
  await expect.poll(() => all(".ui-ctx")).toEqual([]);
  // Closing a menu that is already closed must not report it again. The second menu in the last
  // case has its own `told`, so its closing is not counted here.
  close();
  expect(told).toEqual(["closed"]);
});
