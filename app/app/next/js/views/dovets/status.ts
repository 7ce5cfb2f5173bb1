/** Draws a dovet's status: as a pill, as a choice, and as the counts above the table. */

import { h } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { controlProps } from "../_shared/workbench/record-form.ts";
import { ACTIVE_STATUSES, type DovetRow, STATUS_LABEL } from "./rows.ts";

const COUNTS: readonly { icon: string; tip: string; statuses?: readonly string[] }[] = [
  { icon: "hash", tip: "Dovets shown" },
  {
    icon: "circle-dot",
    tip: "Active (open / in progress / waiting / review)",
    statuses: ACTIVE_STATUSES,
  },
  { icon: "loader", tip: "In progress", statuses: ["in_progress"] },
  { icon: "circle-help", tip: "Needs review", statuses: ["needs_review"] },
  { icon: "check", tip: "Done", statuses: ["done"] },
];

/** An unknown status shows its own text in a neutral pill. */
export function statusPill(status: string): HTMLElement {
  const label = STATUS_LABEL.get(status) ?? status;
  return h("span", { class: "dovet-pill", "data-status": status }, label);
}

/** An unknown status leaves the first choice, "Open", selected. */
export function statusSelect(status: string | undefined): HTMLSelectElement {
  const choices = [...STATUS_LABEL].map(([value, label]) =>
    h("option", { value, selected: value === status }, label),
  );
  return h("select", controlProps("status"), ...choices);
}

export function renderStats(rows: readonly DovetRow[]): HTMLElement {
  const counts = COUNTS.map(({ icon: glyph, tip, statuses }) => {
    const { length } = statuses ? rows.filter(({ status }) => statuses.includes(status)) : rows;
    const props = { role: "img", "aria-label": `${tip}: ${length}`, "data-tip": tip };
    return h("span", { class: "record-count", ...props }, icon(glyph), h("b", {}, length));
  });
  const el = h("div", { class: "dovets__stats" }, ...counts);
  drawIcons(el);
  return el;
}
