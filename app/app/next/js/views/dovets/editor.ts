/** The form in the detail panel of a dovet, and the writes behind its buttons. */

import { type Dovet, patchDovet, saveDovet, softDeleteDovet } from "../../data/store-adapter.ts";
import {
  createRecordForm,
  type FormAction,
  field,
  type RecordForm,
  sideBySide,
  textInput,
} from "../_shared/workbench/record-form.ts";
import { stillStored } from "../_shared/workbench/records.ts";
import { type DovetRow, STATUS_LABEL } from "./rows.ts";
import { statusSelect } from "./status.ts";

export interface EditorOptions {
  /** Called after each successful write. `next` is what should take this form's place. */
  onWritten(stored: Dovet, next: "editor" | "nothing"): void;
  onClose(): void;
}

/** Without a row, the form creates a dovet. */
export function createEditor(row: DovetRow | undefined, options: EditorOptions): RecordForm {
  const { onWritten } = options;
  const status = statusSelect(row?.status);
  const assignee = assigneeInput(row?.assignee);

  function actionFor({ id, deletedAt }: DovetRow): FormAction {
    const write = () =>
      deletedAt ? patchDovet(id, { deletedAt: undefined }) : softDeleteDovet(id);
    return {
      label: deletedAt ? "Restore" : "Delete",
      isDanger: !deletedAt,
      run: async () => onWritten(await stillStored(write()), "nothing"),
    };
  }

  return createRecordForm({
    heading: row ? row.shownCode : "New dovet",
    row,
    bodyLines: 12,
    middle: (tags) => [sideBySide(field("Status", status), field("Assignee", assignee)), tags],
    async save(edits, isEdited) {
      const fields: Partial<Dovet> = { ...edits };
      // The form shows an unknown status as "Open", and saving makes that true.
      if (isEdited(status) || !STATUS_LABEL.has(row?.status ?? "")) fields.status = status.value;
      if (isEdited(assignee)) fields.assignee = assignee.value.trim();
      onWritten(await stillStored(row ? patchDovet(row.id, fields) : saveDovet(fields)), "editor");
    },
    actions: row ? [actionFor(row)] : [],
    onClose: options.onClose,
  });
}

export function assigneeInput(assignee: string | undefined): HTMLInputElement {
  return textInput("assignee", assignee, "e.g. Alex, Sam");
}
