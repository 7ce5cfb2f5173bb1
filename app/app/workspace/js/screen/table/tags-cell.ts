/** The tags in a row of the table, of which a dense table shows only the first ones. */

import { classes, h } from "#js/lib/dom.ts";
import { state, type ViewMode } from "../../state/state.ts";

const MOST_SHOWN: Record<ViewMode, number> = { 1: 3, 2: 5, 3: Number.POSITIVE_INFINITY };

/** An expanded row shows all its tags. Returns undefined if there are none. */
export function renderTagsCell(
  tags: readonly string[],
  expanded: boolean,
): HTMLElement | undefined {
  if (tags.length === 0) return undefined;
  const limit = expanded ? tags.length : MOST_SHOWN[state.viewMode];
  const rest = tags.length - limit;
  return h(
    "div",
    { class: classes("desc-tags", !expanded && state.viewMode === 1 && "one-line") },
    ...tags.slice(0, limit).map((tag) => h("span", { class: "row-tag" }, tag)),
    rest > 0 && h("span", { class: "row-tag more-tag", title: tags.join(", ") }, `+${rest}`),
  );
}
