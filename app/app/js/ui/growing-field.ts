/** The text area of a message composer. It starts one line high and grows with its text. */

import { classes, h } from "../lib/dom.ts";
import { addStyleOnce } from "../lib/style.ts";
import style from "./growing-field.css?inline";

export interface GrowingFieldOptions {
  /** The field's accessible name. */
  label: string;
  placeholder: string;
  className?: string;
  /** The height in pixels from which the field scrolls instead of growing. */
  maxHeight: number;
  /**
   * With "enter", Enter sends and Shift+Enter starts a new line. With "mod+enter", Command+Enter or
   * Ctrl+Enter sends and Enter starts a new line.
   */
  sendKey: "enter" | "mod+enter";
  onSend(): void;
  onInput?(): void;
}

/**
 * Returns a plain text area, which the caller mounts inside a frame of its own. The style sheet
 * sizes it, so its height also follows a `value` that is set by code.
 */
export function createGrowingField(options: GrowingFieldOptions): HTMLTextAreaElement {
  addStyleOnce("ui-growing-field-styles-v1", style);
  const field = h("textarea", {
    class: classes("growing-field", options.className),
    rows: 1,
    placeholder: options.placeholder,
    "aria-label": options.label,
    oninput: () => options.onInput?.(),
    onkeydown(event) {
      if (!isSendKey(event, options.sendKey)) return;
      event.preventDefault();
      options.onSend();
    },
  });
  field.style.maxHeight = `${options.maxHeight}px`;
  return field;
}

function isSendKey(event: KeyboardEvent, sendKey: GrowingFieldOptions["sendKey"]): boolean {
  // While an input method is composing a character, Enter only confirms that character.
  if (event.key !== "Enter" || event.isComposing) return false;
  return sendKey === "enter" ? !event.shiftKey : event.metaKey || event.ctrlKey;
}
