/** Fits the expanded sidebar to its widest label and figure, and collapses it for lack of room. */

import { CAT_TREE } from "#js/classify/category-tree.ts";
import { clamp } from "#js/lib/clamp.ts";
import { remember } from "#js/lib/remember.ts";
import { showSidebar } from "../../actions/sidebar.ts";
import { fmtCompact } from "../../model/formats.ts";
import { buildCatStats, type Total, totalsOf } from "../../model/totals.ts";
import { state } from "../../state/state.ts";
import { setWidth, storedWidth } from "./layout.ts";

/**
 * The canvas knows nothing of the page's styles, so these fonts have to agree with those of the
 * sidebar's rows, or the width comes out wrong.
 */
const FAMILY = "-apple-system, BlinkMacSystemFont, sans-serif";
const LABEL_FONT = `500 13px ${FAMILY}`;
const FIGURE_FONT = `10px ${FAMILY}`;
const TAG_FONT = `11.5px ${FAMILY}`;

/** The parts of a row beside its label and figures, with the sidebar's own spacing. */
const CATEGORY_ROW = 32 + 46;
const SUBCATEGORY_ROW = 32 + 48;
const TAG_ROW = 32 + 16;

/** Between an amount and its count. */
const FIGURE_GAP = 4;

const LEAST_WIDTH = 180;
const MOST_WIDTH = 520;
const LEAST_CONTENT_WIDTH = 480;

/** The width decides only if the user has not collapsed the sidebar. */
export function fitSidebar(): void {
  if (state.isMobile || state.ALL_DATA.length === 0) return;
  if (!state.sidebarVisible && !state._sidebarAutoHidden) return;
  const width = clamp(idealWidth(), LEAST_WIDTH, MOST_WIDTH);
  // Judged by the fitted width: 300 pixels need a window of at least 780.
  const hasRoom = width + LEAST_CONTENT_WIDTH <= window.innerWidth;
  if (hasRoom !== state.sidebarVisible) showSidebar(hasRoom);
  // Marks a sidebar that was hidden for lack of room, so that a later call may show it again.
  state._sidebarAutoHidden = !hasRoom;
  // A stored width takes precedence over the fitted one.
  if (hasRoom) setWidth(storedWidth() ?? `${width}px`);
}

function idealWidth(): number {
  const canvas = document.createElement("canvas").getContext("2d");
  if (!canvas) return LEAST_WIDTH;
  const measureIn = (font: string) =>
    remember((text: string) => {
      // Set for each measurement, as several fonts share one canvas.
      canvas.font = font;
      return canvas.measureText(text).width;
    });
  const figureText = measureIn(FIGURE_FONT);
  const figureWidth = ({ total, count }: Total) =>
    figureText(fmtCompact(total)) + FIGURE_GAP + figureText(`(${count})`);

  const stats = [...buildCatStats(state.filtered).values()];
  const { tags } = totalsOf(state.filtered);
  // The widest label and the widest figure may come from different rows, so their sum has room for
  // every pairing.
  const label = largest(
    CAT_TREE.flatMap((node) => [node, ...node.subs]),
    (each) => measureIn(LABEL_FONT)(each.label),
  );
  const figure = largest(
    [...stats, ...stats.flatMap(({ subs }) => [...subs.values()])],
    figureWidth,
  );
  // With a label of 120 and a figure of 50, a category needs 78 + 170 = 248 and a subcategory 80 +
  // 170 = 250. Without tags the last sum is just the 48 of the row.
  const needs = [
    CATEGORY_ROW + label + figure,
    SUBCATEGORY_ROW + label + figure,
    TAG_ROW + largest(tags.keys(), measureIn(TAG_FONT)) + largest(tags.values(), figureWidth),
  ];
  // Never below 1, so a page that is zoomed out does not narrow the sidebar.
  const zoom = Math.max(1, window.visualViewport?.scale ?? 1);
  return Math.ceil((Math.max(...needs) + figureText("   ")) * zoom);
}

function largest<Item>(items: Iterable<Item>, sizeOf: (item: Item) => number): number {
  // Also the result for no items at all.
  let most = 0;
  for (const item of items) most = Math.max(most, sizeOf(item));
  return most;
}
