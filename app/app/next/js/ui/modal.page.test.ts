/*
 * Checks how dialogs share one window: who has the focus, which of several takes an Escape or a
 * press, and which lies on top. Failing callbacks are used on purpose, because closing and actions
 * must both survive them.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { button, h } from "#js/lib/dom.ts";
import {
  all,
  click,
  fail,
  grab,
  loggedErrors,
  one,
  stage,
  texts,
  untilTheEnd,
} from "#js/ui/testing.ts";
import { type ModalOptions, openModal } from "./modal.ts";

const open = (options: ModalOptions) => untilTheEnd(openModal(options));
const titles = () => texts(".modal__title");
/**
 * The corner lies outside the panel, so the press lands on the backdrop itself.
 */
const pressBackdrop = (backdrop: Element) =>
  userEvent.click(backdrop, { position: { x: 4, y: 4 } });

test("takes the focus, and when it closes tidies up once and gives the focus back", async () => {
  const opener = stage().appendChild(button({}, "Open"));
  opener.focus();
  // `cleanup` throws, and `onClose` must be called all the same.
  const [cleanup, onClose] = [vi.fn(fail), vi.fn()];
  const { close } = open({ title: "<b> & co", content: () => ({ cleanup }), onClose });
  expect([titles(), all(".modal__footer")]).toEqual([["<b> & co"], []]);
  await expect.element(one(".modal__close")).toHaveFocus();
  await userEvent.keyboard("{Enter}");
  // Enter has already closed it through the focused close button, so this second call must do
  // nothing.
  close();
  expect([titles(), cleanup.mock.calls.length, onClose.mock.calls.length]).toEqual([[], 1, 1]);
  expect(document.activeElement).toBe(opener);
});

test("Escape and the backdrop close the topmost dialog alone, where it lets them", async () => {
  open({ title: "A" });
  const firm = open({ title: "B", closeOnEscape: false, closeOnBackdrop: false });
  const pressed = open({ title: "C" });
  open({ title: "D" });
  // Escape closes D and the press closes C. B then refuses both ways, and must not pass them on to
  // A.
  await userEvent.keyboard("{Escape}");
  await pressBackdrop(pressed.backdrop);
  await pressBackdrop(firm.backdrop);
  await userEvent.keyboard("{Escape}");
  expect(titles()).toEqual(["A", "B"]);
});

test("a new dialog lies on top, however many lower ones have closed", () => {
  const lower = [open({}), open({})];
  open({ title: "Old" });
  // Old was given layer 1020. With one dialog left the count alone would give 1010, which would
  // put New beneath it.
  for (const { close } of lower) close();
  const { backdrop } = open({ title: "New" });
  expect(document.elementFromPoint(4, 4)).toBe(backdrop);
});

test("it stays when a selection of text ends beside it, and when an action fails", async () => {
  stage();
  const errors = loggedErrors();
  const field = h("input", { value: "Typed" });
  open({ title: "A", content: field, actions: [{ label: "Go", onClick: async () => fail() }] });
  const pointer = await grab(field);
  // The press begins in the field and ends on the backdrop, where the browser reports a click that
  // was not meant to close anything.
  await pointer.moveBy(0, -200);
  await pointer.release();
  await click(".modal button", "Go");
  expect([titles(), errors]).toEqual([["A"], ["[modal] action error"]]);
});
