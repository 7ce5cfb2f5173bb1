/** Small controls that the tools' forms share. */

import { h } from "#js/lib/dom.ts";

/**
 * A keydown listener for an element around buttons that can close it. It presses the button at once.
 * Otherwise the rest of the key press would go on to the button that gets the focus back.
 */
export function pressOnEnter(event: KeyboardEvent): void {
  if (event.key !== "Enter" || !(event.target instanceof HTMLButtonElement)) return;
  event.preventDefault();
  event.target.click();
}

/** A button loses the focus while it is disabled. This gives it back, unless it is elsewhere by now. */
export function regainFocus(control: HTMLButtonElement): void {
  if (document.activeElement === document.body) control.focus();
}

export function checkBox(
  id: string,
  label: string,
  onChange: (isChecked: boolean) => void,
): { input: HTMLInputElement; el: HTMLElement } {
  const input = h("input", { id, type: "checkbox", onchange: () => onChange(input.checked) });
  return { input, el: h("label", { class: "tool-check" }, input, label) };
}

/** Returns a text field without the browser's suggestions and corrections. */
export function textField(
  id: string | null,
  placeholder: string,
  onText: (text: string) => void,
): HTMLInputElement {
  const plain = { type: "text", autocomplete: "off", spellcheck: "false" };
  const props = { id, class: "quib-field", placeholder, ...plain };
  const input = h("input", { ...props, oninput: () => onText(input.value) });
  return input;
}

/** Returns a row of radio buttons, of which the first is chosen. `options` maps values to labels. */
export function segments<Value extends string>(
  name: string,
  label: string,
  options: Readonly<Record<Value, string>>,
  onChange: (value: Value) => void,
): HTMLElement {
  const values = Object.keys(options) as Value[];
  const items = values.map((value, index) => {
    const props = { type: "radio", name, value, checked: index === 0 };
    const input = h("input", { ...props, onchange: () => onChange(value) });
    return h("label", {}, input, options[value]);
  });
  const props = { class: "quib-segments tool-segments", role: "radiogroup", "aria-label": label };
  return h("div", props, ...items);
}
