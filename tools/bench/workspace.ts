/** The workspace over 100,000 stored rows. */

import { applyFilters, sortBy } from "../../app/app/workspace/js/actions/filters.ts";
import { boot } from "../../app/app/workspace/js/main.ts";
import { tableWrap, tbody } from "../../app/app/workspace/js/screen/table/table.ts";
import { state } from "../../app/app/workspace/js/state/state.ts";
import "../kit/page-look.ts";
import "../../app/app/workspace/css/workspace.css";
import { AN_INSTANT, type Figure } from "./figure.ts";
import { READING_ALL } from "./reading-all.ts";
import { atRest, painted, time } from "./time.ts";

/**
 * Must be in lower case, because it is looked for in the table's text after that has been lowered.
 */
const SEARCH = "starbucks";

export const figures: Figure[] = [
  {
    work: "workspace: open it over 100,000 stored rows",
    measure: () => time(openWorkspace),
    yardstick: READING_ALL,
    goal: 1.5,
    store: "large",
  },
  onOpenWorkspace(
    "workspace: a search, from the end of its pause to the painted table",
    1.5,
    async () => {
      state.search = SEARCH;
      const taken = await time(passAndPaint);
      // Guards against a fast time for a search that left no matching row in the table.
      if (!tbody.textContent?.toLowerCase().includes(SEARCH)) throw new Error("Nothing was found.");
      return taken;
    },
  ),
  onOpenWorkspace("workspace: a new sort order", 2.5, () =>
    time(() => {
      sortBy("amount");
      return painted();
    }),
  ),
  onOpenWorkspace("workspace: the next 50 rows", 0.5, async () => {
    const before = tbody.rows.length;
    const taken = await time(async () => {
      // Scrolling to the end is what asks for more rows. The count was read before, and the loop
      // ends at the first painted frame that finds it higher, so one added row is enough.
      tableWrap.scrollTop = tableWrap.scrollHeight;
      while (tbody.rows.length <= before) await painted();
    });
    return taken;
  }),
];

/** A response of the open workspace, measured against an instant. */
export function onOpenWorkspace(
  work: string,
  goal: number,
  measure: () => Promise<number>,
): Figure {
  return {
    work,
    // Each round opens the workspace and lets it come to rest first. Only the number that the
    // inner measure() returns is passed on, so the opening never counts towards the goal.
    async measure() {
      await openWorkspace();
      await atRest();
      return measure();
    },
    yardstick: AN_INSTANT,
    goal,
    store: "large",
  };
}

/** Resolves once the first rows have been painted. */
export async function openWorkspace(): Promise<void> {
  boot();
  while (tbody.rows.length === 0) await painted();
}

function passAndPaint(): Promise<void> {
  // The filters are applied directly, without the pause that follows typing.
  applyFilters();
  return painted();
}
