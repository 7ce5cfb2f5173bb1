/**
 * The toolbar above a table. Statistics are on the left. On the right are the caller's controls,
 * the filter's chips and buttons, and the pager, which overflow into a panel if space runs out.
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
  /** Both callbacks receive the clicked button, so that they can open a menu under it. */
  onAddFilter?(button: HTMLButtonElement, filterState: FilterState<Row>): void;
  onOpenHistory?(button: HTMLButtonElement, filterState: FilterState<Row>): void;
  /** An element to use for the statistics instead of a new one. */
  statsMount?: HTMLElement;
}

export interface TableToolbar {
  el: HTMLElement;
  statsEl: HTMLElement;
  /** The caller mounts its own controls here and must destroy them itself. */
  trailingEl: HTMLElement;
  pagerEl: HTMLElement;
  /** A string is inserted as HTML, so it must never come from a statement or a note. */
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

  // Waiting a frame includes the buttons that the caller is about to add. This callback runs before
  // the first layout, which may move some of them into the overflow panel.
  const drawing = requestAnimationFrame(() => drawIcons(cluster));
  const bar = createFilterBar(chips, { filterState, showMode: false });
  const adaptive = attachAdaptiveToolbar(cluster, {
    moreIcon: "more-vertical",
    moreTitle: "More actions",
    moreTestId: "tv-toolbar-more",
  });
  const unsubscribe = filterState.on("change", markChips);
  markChips();

  // Observing the cluster alone is not enough. Once controls have overflowed, it does not grow with
  // the toolbar, and once it is full, it does not grow with its controls.
  const sizeObserver = new ResizeObserver(measure);
  const slotObserver = new MutationObserver(measure);
  sizeObserver.observe(el);
  for (const slot of [statsEl, trailingEl, pagerEl]) {
    sizeObserver.observe(slot);
    slotObserver.observe(slot, { childList: true });
  }

  function measure(changes: { target: Node }[]): void {
    // The statistics only fill the leftover space, so their changes need no new layout.
    if (changes.some(({ target }) => target !== statsEl)) adaptive.refresh();
    // Clipped statistics become focusable, so that the arrow keys can scroll them.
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

/** Controls with a higher priority move into the overflow panel later. */
function withPriority(control: HTMLElement, priority: number): HTMLElement {
  control.dataset.toolbarPriority = String(priority);
  return control;
}
