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

/**
 * Holds the controls of one dovet whose save is pending or has failed. They are shown again when
 * the reader is reopened, because the stored dovet does not have their text.
 */
export type UnsavedFields = Map<ReaderField, Control>;

export function createReaderFields(
  row: DovetRow,
  save: SaveField,
  unsaved: UnsavedFields,
): HTMLElement {
  const status = statusSelect(row.status);
  const assignee = assigneeInput(row.assignee);
  const tags = textInput("tags", formatCommaList(row.tags), "comma-separated, no #");
  saveOn(["change", "blur"], "status", status, (text) => text);
  saveOn(["blur"], "assignee", assignee, (text) => text.trim());
  saveOn(["blur"], "tags", tags, parseCommaList);
  return h(
    "div",
    { class: "dovets__reader-fields" },
    field("Status", unsaved.get("status") ?? status),
    field("Assignee", unsaved.get("assignee") ?? assignee),
    field("Tags", unsaved.get("tags") ?? tags),
  );

  /** Saves if the control's value has changed. After a failure, the next event tries again. */
  function saveOn(
    events: readonly string[],
    name: ReaderField,
    control: Control,
    parse: (text: string) => DovetRow[ReaderField],
  ): void {
    let submitted: string | undefined = control.value;

    async function submit(): Promise<void> {
      const text = control.value;
      if (text === submitted) return;
      submitted = text;
      unsaved.set(name, control);
      try {
        await save(name, parse(text));
        control.ariaInvalid = null;
        if (submitted === text) unsaved.delete(name);
      } catch (error) {
        submitted = undefined;
        control.ariaInvalid = "true";
        reportFailedSave(error);
      }
    }

    for (const event of events) control.addEventListener(event, submit);
  }
}
