/** The buttons, labelled fields and empty states that dialogs and views are made of. */

import { button, type Child, classes, h, type Props } from "../lib/dom.ts";
import { addStyleOnce } from "../lib/style.ts";
import style from "./controls.css?inline";

/** A primary button is filled with the accent colour, and a ghost button has no background. */
export type ButtonVariant = "primary" | "ghost";

export function textButton(
  label: string,
  variant: ButtonVariant | undefined,
  props: Props,
): HTMLButtonElement {
  return button({ class: classes("quib-btn", variant && `quib-btn--${variant}`), ...props }, label);
}

/** Puts a label above a control or a read-only value. */
export function labelled(label: string, content: HTMLElement, className?: string): HTMLElement {
  addStyle();
  const name = h("span", { class: "form-field__label" }, label);
  const tag = "labels" in content ? "label" : "div";
  return h(tag, { class: classes("form-field", className) }, name, content);
}

/** Says why there is nothing to show, and offers the next steps. */
export function emptyState(text: string, ...steps: Child[]): HTMLElement {
  addStyle();
  const row = h("div", { class: "empty-state__steps" }, ...steps);
  return h("div", { class: "empty-state" }, h("p", {}, text), row);
}

function addStyle(): void {
  addStyleOnce("quib-controls-styles-v1", style);
}
