/** The form in which a Document or a dovet is created and edited. */

import { failureText } from "#js/import/failure-text.ts";
import { shortDate } from "#js/lib/days.ts";
import { type Child, classes, h } from "#js/lib/dom.ts";
import { drawIcons } from "#js/lib/icons.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { showToast } from "#js/ui/toast.ts";
import { formatCommaList, parseCommaList, type WorkbenchRow } from "./records.ts";

export type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** Every field for a new record. For a stored one, only the fields that the user has changed. */
export type CommonEdits = Partial<Pick<WorkbenchRow, "title" | "tags" | "body">>;

export interface FormAction {
  label: string;
  isDanger?: boolean;
  /** Writes to the store. The form reports a rejection and keeps its input. */
  run(): Promise<void>;
}

export interface RecordFormOptions {
  heading: string;
  /** The stored record, or undefined for a new one. */
  row: WorkbenchRow | undefined;
  bodyLines: number;
  /** Lays out what stands between Title and Body, including the given Tags field. */
  middle(tags: HTMLElement): Child[];
  /** Like an action's `run`. `isEdited` tells which of the caller's own controls to store. */
  save(edits: CommonEdits, isEdited: (control: Control) => boolean): Promise<void>;
  /** The buttons after "Save". */
  actions: readonly FormAction[];
  onClose(): void;
}

export interface RecordForm {
  el: HTMLElement;
  /** Returns whether any field differs from what the form started with. */
  hasInput(): boolean;
  focus(): void;
}

export function createRecordForm(options: RecordFormOptions): RecordForm {
  const { row, heading } = options;
  const title = textInput("title", row?.title);
  const tags = textInput("tags", formatCommaList(row?.tags ?? []));
  const body = h("textarea", { ...controlProps("body"), rows: options.bodyLines }, row?.body);
  const submit = textButton(row ? "Save" : "Create", "primary", {
    type: "submit",
    "data-key": "save",
  });
  // This button appears where "Edit" was, so it ignores the second half of a double click.
  const close = iconBtn("x", "Close", ({ detail }) => detail < 2 && options.onClose());
  close.addEventListener("mousedown", (event) => event.detail > 1 && event.preventDefault());
  const el = h(
    "form",
    { class: "record-form", "aria-label": heading, autocomplete: "off", onsubmit },
    h(
      "div",
      { class: "record-header" },
      h("h2", { class: classes("quib-cut", row && "record-code") }, heading),
      close,
    ),
    h(
      "div",
      { class: "record-form__fields" },
      field("Title", title),
      ...options.middle(field("Tags", tags, "(comma-separated, no #)")),
      field("Body", body, "(markdown)"),
    ),
    h(
      "div",
      { class: "record-form__footer" },
      submit,
      ...options.actions.map(actionButton),
      row && h("span", { class: "record-muted quib-cut" }, `Updated ${shortDate(row.updatedAt)}`),
    ),
  );
  drawIcons(close);

  // The values are read back from the controls, because those normalize line breaks.
  const controls = [...el.querySelectorAll<Control>("input, select, textarea")];
  const initial = new Map(controls.map((control) => [control, control.value]));
  const isChanged = (control: Control) => control.value !== initial.get(control);
  const isEdited = (control: Control) => !row || isChanged(control);

  function onsubmit(event: Event): void {
    event.preventDefault();
    if (title.value.trim() === "") {
      title.focus();
      return;
    }
    const edits = {
      ...(isEdited(title) && { title: title.value.trim() }),
      ...(isEdited(tags) && { tags: parseCommaList(tags.value) }),
      ...(isEdited(body) && { body: body.value }),
    };
    void write(submit, () => options.save(edits, isEdited));
  }

  function actionButton({ label, isDanger, run }: FormAction, index: number): HTMLElement {
    const onclick = () => void write(button, run);
    const button = textButton(label, undefined, { onclick, "data-key": `action-${index}` });
    button.classList.toggle("record-form__danger", Boolean(isDanger));
    return button;
  }

  /** A write can wait a long time behind an import, so the form is locked until it ends. */
  async function write(pressed: HTMLElement, run: () => Promise<void>): Promise<void> {
    if (el.ariaBusy) return;
    setBusy(pressed, true);
    await run().catch(reportFailedSave);
    setBusy(pressed, false);
  }

  /** Disabling the buttons and text fields would take the focus from them. */
  function setBusy(pressed: HTMLElement, isBusy: boolean): void {
    el.ariaBusy = isBusy ? "true" : null;
    pressed.classList.toggle("is-working", isBusy);
    for (const button of el.querySelectorAll(".quib-btn")) button.ariaDisabled = el.ariaBusy;
    for (const control of controls) {
      if (control instanceof HTMLSelectElement) control.disabled = isBusy;
      else control.readOnly = isBusy;
    }
  }

  return { el, hasInput: () => controls.some(isChanged), focus: () => title.focus() };
}

export function reportFailedSave(error: unknown): void {
  console.error("[workbench] save failed", error);
  showToast(`Save failed: ${failureText(error)}`, { type: "error" });
}

export function textInput(name: string, value = "", placeholder?: string): HTMLInputElement {
  return h("input", { ...controlProps(name), type: "text", value, placeholder });
}

/** `data-key` lets the focus stay on a control when its form is drawn again. */
export function controlProps(name: string) {
  return { class: "quib-field", name, "data-key": name };
}

/** Puts a label, and a hint after it, above the content. */
export function field(label: string, content: HTMLElement, hint?: string | false): HTMLElement {
  const el = labelled(label, content);
  if (hint) el.firstElementChild?.append(" ", h("span", { class: "record-form__hint" }, hint));
  return el;
}

export function sideBySide(...fields: HTMLElement[]): HTMLElement {
  return h("div", { class: "record-form__pair" }, ...fields);
}
