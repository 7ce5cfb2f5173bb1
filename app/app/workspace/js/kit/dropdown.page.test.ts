/*
 * Drives dropdowns with real clicks and keys, since opening, closing and focus depend on the
 * document's own listeners. Each test builds its dropdowns with the same helper, and they share
 * the page-wide registry, through which opening one closes the others.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { button, h } from "#js/lib/dom.ts";
import { stage } from "#js/ui/testing.ts";
import { closeAllDropdowns, DropdownButton, type DropdownOptions } from "./dropdown.ts";

function addDropdown(host: HTMLElement, name: string, options: Partial<DropdownOptions> = {}) {
  const btnEl = button({}, name);
  const panelEl = h("div", {}, button({}, `in ${name}`));
  const beside = h("span", {}, `beside ${name}`);
  const wrapEl = host.appendChild(h("div", {}, btnEl, beside, panelEl));
  const dropdown = DropdownButton({ wrapEl, btnEl, panelEl, ...options });
  // Without this, the dropdown would stay in the registry and reach into the next test.
  onTestFinished(dropdown.destroy);
  return { ...dropdown, beside };
}

test("one dropdown is open at a time, until a press outside it", async () => {
  const host = stage("display: flex; gap: 100px");
  const outside = host.appendChild(h("p", {}, "the page"));
  const onClose = vi.fn();
  const first = addDropdown(host, "first", { onClose });
  const second = addDropdown(host, "second");
  const open = () => [first, second].map((dropdown) => dropdown.isOpen());

  await userEvent.click(first.btnEl);
  expect(open()).toEqual([true, false]);
  expect([first.btnEl, first.panelEl].every((el) => el.matches(".open"))).toBe(true);
  // The open panel lies in the body, outside the wrapper, so a press in either place has to count
  // as inside.
  for (const inside of [first.panelEl, first.beside]) await userEvent.click(inside);
  expect(open()).toEqual([true, false]);

  await userEvent.click(second.btnEl);
  expect([open(), onClose.mock.calls.length]).toEqual([[false, true], 1]);
  await userEvent.click(outside);
  expect(open()).toEqual([false, false]);
});

test("Escape closes the panel and gives the focus back, and a panel may refuse to open", async () => {
  const host = stage("display: flex; gap: 100px");
  const dropdown = addDropdown(host, "accounts");
  // By the time `onOpen` runs, the dropdown already counts as open, so closing all of them closes
  // this one too.
  const empty = addDropdown(host, "undo", { onOpen: () => closeAllDropdowns() });

  dropdown.btnEl.focus();
  // Tab must lead into the panel, although it lies at the end of the body and the other dropdown's
  // button comes before it.
  await userEvent.keyboard("{Enter}{Tab}");
  expect(document.activeElement?.textContent).toBe("in accounts");
  await userEvent.keyboard("{Escape}");
  expect([dropdown.isOpen(), document.activeElement]).toEqual([false, dropdown.btnEl]);
  expect(dropdown.wrapEl.contains(dropdown.panelEl)).toBe(true);

  await userEvent.click(empty.btnEl);
  expect([empty.isOpen(), empty.panelEl.checkVisibility()]).toEqual([false, false]);
});
