/** The Status, Assignee and Tags fields in the header of a dovet's reader, which save themselves. */

import { h } from "#js/lib/dom.ts";
import {
  type Control,
  field,
  reportFailedSave,
  textInput,
} from "../_shared/workbench/record-form.ts";
import { formatCommaList, parseCommaList } from "../_shared/workbench/records.ts";
import { assigneeInput } from "./editor.ts";
import type { DovetRow } from "./rows.ts";
import { statusSelect } from "./status.ts";

export type ReaderField = "status" | "assignee" | "tags";

/** Stores one field of the dovet. A rejection is reported to the user. */
export type SaveField = (name: ReaderField, value: DovetRow[ReaderField]) => Promise<void>;

export function createReaderFields(row: DovetRow, save: SaveField): HTMLElement {
  const status = statusSelect(row.status);
  const assignee = assigneeInput(row.assignee);
  const tags = textInput("tags", formatCommaList(row.tags), "comma-separated, no #");
  saveOn(["change", "blur"], status, () => save("status", status.value));
  saveOn(["blur"], assignee, () => save("assignee", assignee.value.trim()));
  saveOn(["blur"], tags, () => save("tags", parseCommaList(tags.value)));
  return h(
    "div",
    { class: "dovets__reader-fields" },
    field("Status", status),
    field("Assignee", assignee),
    field("Tags", tags),
  );
}

/** Saves if the control's value has changed. After a failure, the next event tries again. */
function saveOn(events: readonly string[], control: Control, save: () => Promise<void>): void {
  let submitted: string | undefined = control.value;

  async function submit(): Promise<void> {
    if (control.value === submitted) return;
    submitted = control.value;
    try {
      await save();
      control.ariaInvalid = null;
    } catch (error) {
      submitted = undefined;
      control.ariaInvalid = "true";
      reportFailedSave(error);
    }
  }

  for (const event of events) control.addEventListener(event, submit);
}
