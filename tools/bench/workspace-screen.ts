/** What the user opens and presses in the workspace, with 100,000 rows, its sidebar and its charts. */

import { setPivotDim } from "../../app/app/workspace/js/actions/charts.ts";
import { applyFilters } from "../../app/app/workspace/js/actions/filters.ts";
import { Filters } from "../../app/app/workspace/js/actions/filters-facade.ts";
import { selectAll } from "../../app/app/workspace/js/actions/selection.ts";
import { toggleSidebar } from "../../app/app/workspace/js/actions/sidebar.ts";
import { _openRowFindMenu } from "../../app/app/workspace/js/screen/menus/find-menu.ts";
import { openCmdPalette } from "../../app/app/workspace/js/screen/palette.ts";
import { toggleExpand } from "../../app/app/workspace/js/screen/table/detail.ts";
import { tbody } from "../../app/app/workspace/js/screen/table/elements.ts";
import { addRowActions } from "../../app/app/workspace/js/screen/table/row.ts";
import { state } from "../../app/app/workspace/js/state/state.ts";
import type { Figure } from "./figure.ts";
import { atRest, painted, time } from "./time.ts";
import { onOpenWorkspace } from "./workspace.ts";

export const figures: Figure[] = [
  response("open a row's details", 1, ".detail-row", () => toggleExpand(firstRow().id)),
  response("open a row's find menu", 1, "#rowFindMenu :is(button, [role=menuitem])", () => {
    // The row's actions are added before its menu is opened, and both steps count towards the
    // time.
    addRowActions(firstRow().el);
    _openRowFindMenu(firstRow().id);
  }),
  response("select all rows", 1, ".row-selected", selectAll),
  response("open the palette", 1, "#cmdOverlay.open", openCmdPalette),
  response("a search", 2, "#tbody tr", () => {
    // The term is set in the state directly, so the time starts with the filtering and includes no
    // typing.
    state.search = "starbucks";
    applyFilters();
  }),
  response("a press on a category", 2, "#tbody tr", () => Filters.addCategory("Dining")),
  response("the breakdown by merchant", 2, "#pivotContent *", () => setPivotDim("merchant")),
];

/** Measures to the painted page, on which the selector must then find something. */
function response(work: string, goal: number, selector: string, act: () => unknown): Figure {
  // This function runs once the workspace is open and at rest. What it does before time() prepares
  // the screen and isn't measured.
  const figure = onOpenWorkspace(`workspace screen: ${work}`, goal, async () => {
    toggleSidebar();
    // The breakdown is opened beforehand only for a selector such as "#pivotContent *"; "#tbody
    // tr" skips the press.
    if (selector.startsWith("#pivot")) document.getElementById("pivotBtn")?.click();
    await atRest();
    // The result of act() is dropped, so a promise from it isn't awaited: the time ends with the
    // next painted frame.
    const taken = await time(() => {
      act();
      return painted();
    });
    // The check follows the measurement and adds nothing to it. It looks at the first match only,
    // and throws both when there is none and when that one is hidden.
    if (!document.querySelector(selector)?.checkVisibility()) throw new Error("It is not shown.");
    return taken;
  });
  // Most of a round is spent on opening the page.
  return { ...figure, rounds: 3 };
}

/**
 * Called from within act(), so it finds the row that is first at that moment, after the sidebar
 * has been toggled. The id is turned from the attribute's text into a number.
 */
function firstRow(): { el: HTMLElement; id: number } {
  const [el] = tbody.rows;
  if (!el) throw new Error("There is no row.");
  return { el, id: Number(el.dataset.id) };
}
