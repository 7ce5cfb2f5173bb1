/** The pane under the documents table. It shows a placeholder, a preview or the editor. */

import { h, setChildren } from "#js/lib/dom.ts";
import { hasFocusWithin, keepingFocus } from "#js/lib/focus.ts";
import { emptyState, textButton } from "#js/ui/controls.ts";
import { createMdViewer } from "#js/ui/md-viewer/md-viewer.ts";
import { recordHeading } from "../_shared/workbench/reader.ts";
import type { RecordForm } from "../_shared/workbench/record-form.ts";
import { createEditor } from "./editor.ts";
import { type DocumentRow, toDocumentRow } from "./rows.ts";

export interface PaneOptions {
  defaultIntent(): string;
  /** Called with the id of the Document that the pane shows now, if any. */
  onSelect(id: string | undefined): void;
  /** Called when the control that had the focus has gone. */
  onFocusLost(): void;
  onOpen(row: DocumentRow): void;
  onWritten(): void;
}

export interface Pane {
  el: HTMLElement;
  preview(row: DocumentRow): void;
  /** Opens the editor and focuses it. Without a row, it is for a new Document. */
  edit(row?: DocumentRow): void;
  /** Draws the selected Document again from `visible`, or clears the pane if it is not there. */
  update(visible: readonly DocumentRow[]): void;
  selectedId(): string | undefined;
  /** Returns the editor while it is open. */
  editor(): RecordForm | undefined;
  destroy(): void;
}

const SHOWN_FIELDS = ["code", "title", "body"] as const;

export function createPane(options: PaneOptions): Pane {
  const header = h("div", { class: "record-header" });
  const previewEl = h("div", { class: "documents__preview" }, header);
  const viewer = createMdViewer(previewEl, { emptyText: "Empty document." });
  const placeholder = emptyState("Select a document to preview.");
  const el = h("div", { class: "documents__pane" }, placeholder);
  let selected: DocumentRow | undefined;
  let editor: RecordForm | undefined;

  function show(row: DocumentRow | undefined, form?: RecordForm): void {
    const hadFocus = hasFocusWithin(el);
    const content = form?.el ?? (row ? previewEl : placeholder);
    [selected, editor] = [row, form];
    keepingFocus(el, () => el.replaceChildren(content));
    options.onSelect(row?.id);
    if (hadFocus && !hasFocusWithin(el)) options.onFocusLost();
  }

  function preview(row: DocumentRow): void {
    show(row);
    setChildren(
      header,
      ...recordHeading(row),
      textButton("Open", undefined, {
        "data-tip": "Open full-screen (Enter)",
        onclick: () => options.onOpen(selected ?? row),
      }),
      textButton("Edit", undefined, { onclick: () => edit(selected) }),
    );
    viewer.setContent(row.body);
  }

  function showEditor(row: DocumentRow | undefined): void {
    const form: RecordForm = createEditor(row, {
      defaultIntent: options.defaultIntent(),
      onClose: () => (row ? preview(row) : show(undefined)),
      onWritten(stored, next) {
        // The user may have moved on while the write was waiting.
        if (editor === form) {
          if (next === "preview") preview(toDocumentRow(stored));
          else if (next === "editor") showEditor(toDocumentRow(stored));
          else show(undefined);
        }
        options.onWritten();
      },
    });
    show(row, form);
  }

  function edit(row?: DocumentRow): void {
    showEditor(row);
    editor?.focus();
  }

  function update(visible: readonly DocumentRow[]): void {
    if (!selected) return;
    const row = visible.find(({ id }) => id === selected?.id);
    if (!row) show(undefined);
    else if (editor) showEditor(row);
    // Drawing the same text again would scroll the preview back to its top.
    else if (SHOWN_FIELDS.every((name) => row[name] === selected?.[name])) selected = row;
    else preview(row);
  }

  return {
    el,
    preview,
    edit,
    update,
    selectedId: () => selected?.id,
    editor: () => editor,
    destroy: viewer.destroy,
  };
}
