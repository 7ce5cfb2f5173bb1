/**
 * The line above a table: figures at the left; at the right the caller's controls, the filter's
 * chips and buttons, and the pager, which spill into a panel where the line is too short.
 */

import { h } from "../lib/dom.ts";
import { drawIcons } from "../lib/icons.ts";
import { isPresent } from "../lib/records.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import { createFilterBar } from "../table/filter-bar.ts";
import type { FilterState } from "../table/filter-state.ts";
import { attachAdaptiveToolbar } from "./adaptive-toolbar.ts";
import { iconBtn } from "./icon-btn.ts";
import { fillSlot } from "./slot.ts";
import style from "./table-toolbar.css?inline";

export { iconBtn } from "./icon-btn.ts";

export interface TableToolbarOptions<Row> {
  filterState: FilterState<Row>;
  /** Each gets its button, to open a menu under. */
  onAddFilter?(button: HTMLButtonElement, filterState: FilterState<Row>): void;
  onOpenHistory?(button: HTMLButtonElement, filterState: FilterState<Row>): void;
  /** An element of the caller's, to be the place of the figures. */
  statsMount?: HTMLElement;
}

export interface TableToolbar {
  el: HTMLElement;
  statsEl: HTMLElement;
  /** For the caller's controls, which the caller destroys as well. */
  trailingEl: HTMLElement;
  pagerEl: HTMLElement;
  /** A text is markup here, so it must never come from a statement or a note. */
  setStats(content?: string | Node | null): void;
  refreshLayout(): void;
  destroy(): void;
}

export function createTableToolbar<Row>(
  host: Element | null,
  options: TableToolbarOptions<Row>,
): TableToolbar {
  required(host, "createTableToolbar: host required");
  required(options?.filterState, "createTableToolbar: filterState required");
  addStyleOnce("ui-table-toolbar-styles-v3", style);
  const { filterState, onAddFilter, onOpenHistory, statsMount: statsEl = h("div") } = options;

  const trailingEl = h("div", { class: "tv-toolbar__trailing" });
  const chips = h("div", { class: "tv-toolbar__chips" });
  const pagerEl = h("div", { class: "tv-toolbar__pager" });
  const add = iconBtn("list-filter", "Add Filter", (_, own) => onAddFilter?.(own, filterState));
  const history = iconBtn("clock", "Filter History", (_, own) => onOpenHistory?.(own, filterState));
  const cluster = h(
    "div",
    { class: "tv-toolbar__cluster" },
    withPriority(trailingEl, 20),
    withPriority(chips, 70),
    withPriority(add, 60),
    withPriority(history, 40),
    withPriority(pagerEl, 100),
  );
  statsEl.classList.add("tv-toolbar__stats");
  const el = host.appendChild(h("div", { class: "tv-toolbar" }, statsEl, cluster));

  // With the buttons that the caller adds meanwhile, and before any of them is spilled.
  const drawing = requestAnimationFrame(() => drawIcons(cluster));
  const bar = createFilterBar(chips, { filterState, showMode: false });
  const adaptive = attachAdaptiveToolbar(cluster, {
    moreIcon: "more-vertical",
    moreTitle: "More actions",
    moreTestId: "tv-toolbar-more",
  });
  const unsubscribe = filterState.on("change", markChips);
  markChips();

  // The cluster's own size tells too little: once it has spilled it stays as it is when the line
  // grows, and once it is full, when a control does.
  const sizeObserver = new ResizeObserver(measure);
  const slotObserver = new MutationObserver(measure);
  sizeObserver.observe(el);
  for (const slot of [statsEl, trailingEl, pagerEl]) {
    sizeObserver.observe(slot);
    slotObserver.observe(slot, { childList: true });
  }

  function measure(changes: { target: Node }[]): void {
    // The figures take what the controls leave, so they change nothing for those.
    if (changes.some(({ target }) => target !== statsEl)) adaptive.refresh();
    // Figures that are cut off are scrolled to with the arrow keys.
    requestAnimationFrame(() => {
      statsEl.tabIndex = statsEl.scrollWidth > statsEl.clientWidth ? 0 : -1;
    });
  }

  function markChips(): void {
    chips.classList.toggle("is-empty", filterState.list().length === 0);
    adaptive.refresh();
  }

  return {
    el,
    statsEl,
    trailingEl,
    pagerEl,
    setStats(content) {
      const isUsable =
        !isPresent(content) || typeof content === "string" || content instanceof Node;
      required(isUsable, "setStats: expected string or Node");
      fillSlot(statsEl, content);
    },
    refreshLayout: adaptive.refresh,
    destroy() {
      cancelAnimationFrame(drawing);
      slotObserver.disconnect();
      sizeObserver.disconnect();
      adaptive.destroy();
      unsubscribe();
      bar.destroy();
      el.remove();
    },
  };
}

/** The higher it is, the later the control spills. */
function withPriority(control: HTMLElement, priority: number): HTMLElement {
  control.dataset.toolbarPriority = String(priority);
  return control;
}
