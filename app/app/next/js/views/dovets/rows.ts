/** Turns stored dovets into the rows of the list, and defines how they are counted and filtered. */

import { textOf } from "#js/lib/records.ts";
import type { FilterDims } from "#js/table/predicates.ts";
import type { Dovet } from "../../data/store-adapter.ts";
import { commonFieldsOf, textDim, type WorkbenchRow } from "../_shared/workbench/records.ts";

export interface DovetRow extends WorkbenchRow {
  /** The id from the earlier tracker if the dovet has one, and otherwise its code. */
  shownCode: string;
  /** This is "" if the dovet has none. Such a dovet is shown as open, but not counted as open. */
  status: string;
  assignee: string;
  deletedAt?: string;
}

export const STATUS_LABEL: ReadonlyMap<string, string> = new Map([
  ["open", "Open"],
  ["in_progress", "In progress"],
  ["waiting", "Waiting"],
  ["needs_review", "Review"],
  ["done", "Done"],
  ["archived", "Archived"],
]);

export const STATUSES = [...STATUS_LABEL.keys()];

export const ACTIVE_STATUSES = ["open", "in_progress", "waiting", "needs_review"];

export function toDovetRow(stored: Dovet): DovetRow {
  return {
    ...stored,
    ...commonFieldsOf(stored),
    shownCode: textOf(stored.legacyId) || textOf(stored.code),
    status: textOf(stored.status),
    assignee: textOf(stored.assignee),
  };
}

export function shownStatus({ status }: DovetRow): string {
  return status || "open";
}

/** `getLoaded` returns all dovets, including the deleted ones. */
export function dovetDims(getLoaded: () => readonly DovetRow[]): FilterDims<DovetRow> {
  const choice = { type: "enum", picker: "enum" } as const;
  const assignees = () =>
    [...new Set(getLoaded().map(({ assignee }) => assignee))]
      .filter(Boolean)
      .sort((a, b) => a.localeCompare(b));
  return {
    title: textDim("Title", "type", (row) => row.title),
    code: textDim("MintId", "hash", (row) => row.shownCode),
    body: textDim("Body", "align-left", (row) => row.body),
    status: {
      ...choice,
      label: "Status",
      icon: "circle-dot",
      options: STATUSES,
      accessor: shownStatus,
    },
    assignee: { ...choice, label: "Assignee", icon: "user", options: assignees },
    tag: textDim("Tag", "tag", (row) => row.tags.join(" ")),
  };
}
