/** The controls for the direction and the source of the money, which stand in two menus. */

import { button, h } from "#js/lib/dom.ts";
import { type Direction, setTypeFilter } from "../../actions/quick-filters.ts";
import { press } from "../../kit/press.ts";
import { TYPE_GROUPS } from "../../model/type-groups.ts";
import { state } from "../../state/state.ts";

export interface QuickControls {
  direction: HTMLElement;
  /** One row for each group of transaction types. */
  sources: HTMLElement[];
  /** Draws the controls as `state` has the filters. */
  render(): void;
}

/** The prefix keeps the controls' ids apart from those of the other menu. */
export function createQuickControls(prefix: "" | "tbl_"): QuickControls {
  const directions = [
    directionButton(`${prefix}dir_all`, "all", "All"),
    directionButton(`${prefix}dir_debits`, "debit", "Debits"),
    directionButton(`${prefix}dir_credits`, "credit", "Credits"),
  ];
  const sources = TYPE_GROUPS.map(({ id, types, label }) => {
    const onchange = () => setTypeFilter(types.join(","), box.checked);
    const box = h("input", { id: prefix + id, type: "checkbox", onchange });
    return { types, box, row: h("label", { class: "quib-menu-row" }, box, label) };
  });

  return {
    direction: h(
      "div",
      { class: "quib-segments", role: "group", "aria-label": "Direction" },
      ...directions.map(({ el }) => el),
    ),
    sources: sources.map(({ row }) => row),
    render() {
      const { debits, credits, types: chosen } = state.filterState;
      const current = debits === credits ? "all" : debits ? "debit" : "credit";
      for (const { direction, el } of directions) {
        el.ariaPressed = String(el.classList.toggle("active", direction === current));
      }
      for (const { types, box } of sources) box.checked = types.every((type) => chosen.has(type));
    },
  };
}

function directionButton(id: string, direction: Direction, label: string) {
  return { direction, el: button({ id, ...press("setDirection", direction) }, label) };
}
