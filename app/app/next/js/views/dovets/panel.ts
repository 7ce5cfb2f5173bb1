/** The detail panel beside the dovets table. It is hidden, or shows a stored or a new dovet. */

import { h, setChildren } from "#js/lib/dom.ts";
import { hasFocusWithin, keepingFocus } from "#js/lib/focus.ts";
import type { RecordForm } from "../_shared/workbench/record-form.ts";
import { createEditor } from "./editor.ts";
import { type DovetRow, toDovetRow } from "./rows.ts";

export interface PanelOptions {
  /** Called with the id of the dovet that the panel shows now, if any. */
  onSelect(id: string | undefined): void;
  /** Called when the control that had the focus has gone. */
  onFocusLost(): void;
  onWritten(id: string): void;
}

export interface Panel {
  el: HTMLElement;
  renderDetail(row: DovetRow): void;
  /** Shows the form for a new dovet and focuses it. */
  startNew(): void;
  /** Draws the selected dovet again from `visible`, or hides the panel if it is not there. */
  update(visible: readonly DovetRow[]): void;
  selected(): DovetRow | undefined;
  hasInput(): boolean;
}

export function createPanel(options: PanelOptions): Panel {
  const el = h("div", { class: "dovets__panel", hidden: true });
  let selected: DovetRow | undefined;
  let editor: RecordForm | undefined;

  function show(row?: DovetRow, form?: RecordForm): void {
    const hadFocus = hasFocusWithin(el);
    [selected, editor] = [row, form];
    el.hidden = !form;
    keepingFocus(el, () => setChildren(el, form?.el));
    options.onSelect(row?.id);
    if (hadFocus && !hasFocusWithin(el)) options.onFocusLost();
  }

  function renderDetail(row?: DovetRow): void {
    const form: RecordForm = createEditor(row, {
      onClose: () => show(),
      onWritten(stored, next) {
        // The user may have moved on while the write was waiting.
        if (editor === form) {
          if (next === "editor") renderDetail(toDovetRow(stored));
          else show();
        }
        options.onWritten(stored.id);
      },
    });
    show(row, form);
  }

  return {
    el,
    renderDetail,
    startNew() {
      renderDetail();
      editor?.focus();
    },
    update(visible) {
      if (!selected) return;
      const row = visible.find(({ id }) => id === selected?.id);
      if (row) renderDetail(row);
      else show();
    },
    selected: () => selected,
    hasInput: () => editor?.hasInput() ?? false,
  };
}
