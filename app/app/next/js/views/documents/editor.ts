/** The form for one Document, and the writes behind its buttons. */

import { h } from "#js/lib/dom.ts";
import {
  archiveDocument,
  type Document,
  parseSourcePath,
  patchDocument,
  saveDocument,
  softDeleteDocument,
  unarchiveDocument,
} from "../../data/store-adapter.ts";
import {
  createRecordForm,
  type FormAction,
  field,
  type RecordForm,
  sideBySide,
  textInput,
} from "../_shared/workbench/record-form.ts";
import { formatCommaList, parseCommaList, stillStored } from "../_shared/workbench/records.ts";
import type { DocumentRow } from "./rows.ts";

export interface EditorOptions {
  /** The intent of a new Document, and of one that is saved without any. */
  defaultIntent: string;
  /** Called after each successful write. `next` is what should take this form's place. */
  onWritten(stored: Document, next: "preview" | "editor" | "nothing"): void;
  onClose(): void;
}

/** Without a row, the form creates a Document. */
export function createEditor(row: DocumentRow | undefined, options: EditorOptions): RecordForm {
  const { defaultIntent, onWritten } = options;
  const intent = textInput("intent", formatCommaList(row?.intent ?? [defaultIntent]));

  function actionsFor({ id, archivedAt }: DocumentRow): FormAction[] {
    const toggleArchived = archivedAt ? unarchiveDocument : archiveDocument;
    return [
      {
        label: archivedAt ? "Unarchive" : "Archive",
        run: async () => onWritten(await stillStored(toggleArchived(id)), "editor"),
      },
      {
        label: "Delete",
        isDanger: true,
        run: async () => onWritten(await stillStored(softDeleteDocument(id)), "nothing"),
      },
    ];
  }

  return createRecordForm({
    heading: row ? row.code : "New document",
    row,
    bodyLines: 16,
    middle: (tags) => [
      sideBySide(field("Intent", intent, "(comma-separated)"), tags),
      row?.storedPath ? sourceField(row.storedPath) : null,
    ],
    async save(edits, isEdited) {
      const fields: Partial<Document> = { ...edits };
      const intents = parseCommaList(intent.value);
      if (intents.length === 0) fields.intent = [defaultIntent];
      else if (isEdited(intent)) fields.intent = intents;
      // The file may have changed since the row was read, so only the edits are written.
      const saving = row ? patchDocument(row.id, fields) : saveDocument(fields);
      onWritten(await stillStored(saving), "preview");
    },
    actions: row ? actionsFor(row) : [],
    onClose: options.onClose,
  });
}

function sourceField(storedPath: string): HTMLElement {
  const warning = parseSourcePath(storedPath).isStale && "file moved or removed";
  const el = field("Source", h("code", {}, storedPath), warning);
  el.classList.add("documents__source");
  return el;
}
