/*
 * Checks the composer's text area in a real browser: which keys send, that composing blocks
 * sending, and how the height follows the text. `mountField` gives the tests a focused field and a
 * spy for sending.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { createGrowingField, type GrowingFieldOptions } from "./growing-field.ts";
import { stage } from "./testing.ts";

function mountField(sendKey: GrowingFieldOptions["sendKey"] = "enter") {
  const onSend = vi.fn();
  const options = { label: "Message", placeholder: "", maxHeight: 100, sendKey, onSend };
  const field = stage().appendChild(createGrowingField(options));
  field.focus();
  return { field, onSend };
}

test.each([
  ["enter", "{Enter}", true],
  ["enter", "{Control>}{Enter}{/Control}", true],
  ["enter", "{Shift>}{Enter}{/Shift}", false],
  ["mod+enter", "{Enter}", false],
  ["mod+enter", "{Meta>}{Enter}{/Meta}", true],
] as const)("with the send key %s, %s sends: %s", async (sendKey, keys, sends) => {
  const { field, onSend } = mountField(sendKey);
  await userEvent.keyboard(keys);
  // Sending cancels the key's default action, so the value stays empty; otherwise the key reaches
  // the field as one new line.
  expect([onSend.mock.calls.length, field.value]).toEqual(sends ? [1, ""] : [0, "\n"]);
});

test("Enter sends nothing while a character is being composed", () => {
  const { field, onSend } = mountField();
  field.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", isComposing: true }));
  expect(onSend).not.toHaveBeenCalled();
});

test("it grows with its lines up to its limit, and shrinks again", () => {
  const { field } = mountField();
  // Reading `offsetHeight` forces a layout, so each text is measured before the next replaces it.
  const heights = ["", "a\nb", "a\n".repeat(20), ""].map((text) => {
    field.value = text;
    return field.offsetHeight;
  });
  expect(heights).toEqual([28, 47, 100, 28]);
});
