/** The sections, cards and rows that a page of settings is made of. */

import { type Child, classes, h, type Props } from "../lib/dom.ts";
import { addStyleOnce } from "../lib/style.ts";
import { textButton } from "./controls.ts";
import style from "./settings-rows.css?inline";

interface Row {
  label: string;
  desc: Child;
  /** The id of the row's control. */
  id: string;
}

interface SelectRow<Value> extends Row {
  value: Value;
  options: readonly (readonly [value: Value, label: string])[];
  onChange(value: Value): void;
}

interface ToggleRow extends Row {
  checked: boolean;
  disabled?: boolean;
  onChange(on: boolean): void;
}

interface ActionRow extends Row {
  actionLabel: string;
  danger?: boolean;
  /** Without it the button is disabled. */
  onClick: (() => void) | undefined;
}

/** `beside` is a control that stands at the end of the heading's line. */
export function section(
  { title, intro, beside }: { title: string; intro?: Child; beside?: Child },
  ...content: Child[]
): HTMLElement {
  addStyleOnce("quib-settings-rows-styles-v1", style);
  return h(
    "section",
    { class: "settings__section" },
    h("div", { class: "settings__heading" }, h("h2", {}, title), beside),
    intro && h("p", { class: "settings__intro" }, intro),
    ...content,
  );
}

export function card(...content: Child[]): HTMLElement {
  return h("div", { class: "settings__card" }, ...content);
}

/** A muted paragraph inside a card. */
export function note(text: string): HTMLElement {
  return h("p", { class: "settings__note" }, text);
}

export function rowSelect<Value extends string>(fields: SelectRow<Value>): HTMLElement {
  const { value, options, onChange } = fields;
  const select = h(
    "select",
    { class: "quib-field", ...controlProps(fields) },
    ...options.map(([each, label]) =>
      h("option", { value: each, selected: each === value }, label),
    ),
  );
  select.addEventListener("change", () => onChange(select.value as Value));
  return row(fields, select);
}

export function rowToggle(fields: ToggleRow): HTMLElement {
  const { checked, disabled, onChange } = fields;
  return row(fields, toggle({ ...controlProps(fields), disabled }, checked, onChange));
}

export function rowAction(fields: ActionRow): HTMLElement {
  const { id, actionLabel, danger, onClick } = fields;
  const control = textButton(actionLabel, undefined, {
    id,
    class: classes("quib-btn", danger && "settings__danger"),
    "aria-describedby": `${id}-label ${id}-desc`,
    disabled: !onClick,
    onclick: onClick,
  });
  return row(fields, control);
}

/** The label and its description on the left, and the control on the right. */
export function row({ id, label, desc }: Row, control: HTMLElement): HTMLElement {
  const info = h(
    "div",
    { class: "settings__info" },
    h("div", { class: "settings__label", id: `${id}-label` }, label),
    h("div", { class: "settings__desc", id: `${id}-desc` }, desc),
  );
  return h("div", { class: "settings__row", "data-key": id }, info, control);
}

/** A check box that is drawn as a sliding switch. */
export function toggle(props: Props, checked: boolean, onChange: (on: boolean) => void) {
  return checkBox({ class: "settings__switch", role: "switch", ...props }, checked, onChange);
}

export function checkBox(props: Props, checked: boolean, onChange: (on: boolean) => void) {
  const box = h("input", { type: "checkbox", checked, ...props });
  box.addEventListener("change", () => onChange(box.checked));
  return box;
}

function controlProps({ id }: Row): Props {
  return { id, "aria-labelledby": `${id}-label`, "aria-describedby": `${id}-desc` };
}
