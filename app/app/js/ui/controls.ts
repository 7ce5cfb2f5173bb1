/** The buttons and labelled fields that the shell's dialogs and views are made of. */

import { button, type Child, classes, h, type Props } from "../lib/dom.ts";

/** Filled with the accent, or without a surface. */
export type ButtonVariant = "primary" | "ghost";

export function textButton(
  label: string,
  variant: ButtonVariant | undefined,
  props: Props,
): HTMLButtonElement {
  return button({ class: classes("quib-btn", variant && `quib-btn--${variant}`), ...props }, label);
}

/** A control, or something to read, under its name. */
export function labelled(label: string, content: HTMLElement, className?: string): HTMLElement {
  const name = h("span", { class: "form-field__label" }, label);
  const tag = "labels" in content ? "label" : "div";
  return h(tag, { class: classes("form-field", className) }, name, content);
}

/** Where there is nothing to show: why, and what can be done about it. */
export function emptyState(text: string, ...steps: Child[]): HTMLElement {
  const row = h("div", { class: "empty-state__steps" }, ...steps);
  return h("div", { class: "empty-state" }, h("p", {}, text), row);
}
