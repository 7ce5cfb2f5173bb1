/*
 * Opens menus in elements that already have a place on the page, and checks what closing does to
 * the element, the focus and the order of the callbacks.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { button, h } from "#js/lib/dom.ts";
import { one, stage } from "#js/ui/testing.ts";
import { openMenuAt } from "./menu.ts";

test("an entry runs once the menu is closed and the focus is back in its place", async () => {
  const opener = button({}, "Open");
  const el = h("div", { id: "resting" });
  stage().append(opener, el, h("p"));
  opener.focus();
  const calls: unknown[] = [];
  const onPress = () => calls.push([document.activeElement, el.nextElementSibling?.tagName]);
  const onClose = () => calls.push("closed");
  openMenuAt(
    10,
    10,
    [{ label: "First", onPress: vi.fn() }, "separator", { label: "<b>", onPress }],
    {
      el,
      onClose,
    },
  );
  // The separator is not among the items that the arrow keys visit, so the second press reaches
  // the last entry.
  await userEvent.keyboard("{ArrowDown}{ArrowDown}{Enter}");
  expect(calls).toEqual([[opener, "P"], "closed"]);
  expect([el.className, el.childNodes.length]).toEqual(["ws-menu quib-popover", 0]);
});

test("a menu whose place was redrawn meanwhile is gone once it closes", async () => {
  const el = h("div", { id: "lent" });
  const place = h("div", {}, el);
  stage().append(place);
  openMenuAt(10, 10, [{ label: "Stays", staysOpen: true, onPress: () => {} }], { el });
  await userEvent.click(one("#lent button"));
  expect(el.checkVisibility()).toBe(true);
  // This removes the placeholder that marks where the element belongs. Closing then puts the
  // element back into a detached tree, so it leaves the page.
  place.replaceChildren();
  await userEvent.keyboard("{Escape}");
  expect(el.isConnected).toBe(false);
});
