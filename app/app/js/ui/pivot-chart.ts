/**
 * A button that opens a breakdown of the caller's transactions, as bars or as donuts. Choosing a
 * group asks the caller for a filter.
 */

import { button, type Child, h, setChildren } from "../lib/dom.ts";
import { keepingFocus, moveFocus } from "../lib/focus.ts";
import { drawIcons, icon } from "../lib/icons.ts";
import { createPopover } from "../lib/popover.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import { iconBtn } from "./icon-btn.ts";
import {
  buildSections,
  buildSubRows,
  fmtCompact,
  isCredit,
  keysFor,
  type PivotTransaction,
} from "./pivot.ts";
import { type Breakdown, breakdownContent, type FilterRequest } from "./pivot-body.ts";
import style from "./pivot-chart.css?inline";

export type { FilterRequest } from "./pivot-body.ts";

export const _internals = { buildSections, buildSubRows, fmtCompact, isCredit, keysFor };

/**
 * The ids "merchant" and "tag" have their own grouping in `keysFor`. Any other id groups by
 * category.
 */
export interface PivotDim {
  id: string;
  label: string;
}

export interface EmptyState {
  icon?: string;
  title?: string;
  sub?: string;
}

export interface PivotChartOptions {
  dims?: readonly PivotDim[];
  initialDim?: string;
  /** Called on every render. If it is omitted, `txns` is used. */
  getTxns?(): readonly PivotTransaction[] | null | undefined;
  txns?: readonly PivotTransaction[];
  /** Returns a group's colour. A group without one is grey. */
  colorFor?(key: string, dim: string): string | undefined;
  /** Returns a file name under `iconBaseUrl`, without ".svg". For subcategories `dim` is "sub". */
  iconSlugFor?(key: string, dim: string): string | null | undefined;
  /**
   * The file name is appended directly, so this must end with a slash if it names a folder.
   */
  iconBaseUrl?: string;
  onFilterAdd?(request: FilterRequest): void;
  /**
   * Replaces the built-in texts entirely. If it returns undefined, the chart shows "No data" with
   * the "tag" icon.
   */
  emptyStateFor?(dim: string): EmptyState | undefined;
  /** How many rows a section shows before "Show N more…". */
  topN?: number;
  /** How many of the largest expenses show their subcategories while `subPivotDim` is active. */
  subPivotTopN?: number;
  subPivotDim?: string;
  /**
   * Only an explicit `false` keeps the popup open after a choice.
   */
  closeOnFilterAdd?: boolean;
  title?: string;
  variant?: "bar" | "pie";
  icon?: string;
  testid?: string;
}

export interface PivotChart {
  el: HTMLButtonElement;
  trigger: HTMLButtonElement;
  open(): void;
  close(): void;
  /** Re-renders the chart if it is open. Call it when the transactions change. */
  refresh(): void;
  setDim(id: string): void;
  getDim(): string;
  isOpen(): boolean;
  destroy(): void;
}

const DEFAULT_DIMS: readonly PivotDim[] = [
  { id: "category", label: "Categories" },
  { id: "merchant", label: "Merchants" },
  { id: "tag", label: "Tags" },
];

/**
 * A dimension that is not listed here uses the texts of `category`.
 */
const DEFAULT_EMPTY: Record<string, EmptyState> = {
  category: { icon: "tag", title: "No transactions", sub: "No spending data in the current view." },
  merchant: {
    icon: "building-2",
    title: "No merchants",
    sub: "No merchant activity in the current view.",
  },
  tag: { icon: "hash", title: "No tags", sub: "No tagged transactions in the current view." },
};

export function createPivotChart(
  host: Element | null,
  options: PivotChartOptions = {},
): PivotChart {
  required(host, "createPivotChart: host required");
  addStyleOnce("quib-pivot-chart-styles-v1", style);
  const title = options.title || "Spending breakdown";
  const dims = options.dims?.length ? options.dims : DEFAULT_DIMS;
  // The set and `dim` live as long as the chart, so closing the popup loses neither. The names
  // carry no dimension: income folded under categories is folded under merchants too.
  const toggled = new Set<string>();
  let dim = options.initialDim || (dims[0]?.id ?? "");

  // `popover` is declared further down, which works because the callback runs only on a click.
  const trigger = iconBtn(options.icon || "chart-bar-decreasing", title, () => popover.toggle());
  trigger.ariaHasPopup = "true";
  trigger.dataset.testid = options.testid || "pivot-chart-trigger";
  drawIcons(host.appendChild(trigger));

  const body = h("div", { class: "pc-body" });
  const popup = h("div", { class: "pc-popup", role: "dialog", "aria-label": title }, body);
  const popover = createPopover(popup, {
    trigger,
    placement: { align: "right", variables: "--pc" },
    onOpen: renderBody,
  });

  // Rebuilds the whole body from `dim`, `toggled` and the current transactions. Opening, folding,
  // switching the dimension and refreshing all end up here, so nothing has to be patched in place.
  function renderBody(): void {
    // If `getTxns` is given, `txns` is never read, and a null result counts as an empty list.
    const txns = (options.getTxns ? options.getTxns() : options.txns) ?? [];
    // With a single dimension there is nothing to switch, so no tabs are shown.
    const tabs = dims.length > 1 && tabStrip(dims, dim, setDim);
    const content = txns.length > 0 ? breakdownContent(txns, breakdown()) : [emptyState()];
    // The element that has the focus is replaced along with the rest. `keepingFocus` wraps the
    // change so that the focus can return to the element with the same `data-key`.
    keepingFocus(body, () => setChildren(body, tabs, ...content));
    drawIcons(body, 1.4);
  }

  function breakdown(): Breakdown {
    const { topN = 8, subPivotTopN = 3, subPivotDim = "category" } = options;
    const iconBaseUrl = options.iconBaseUrl || "data/icons/merchants/";
    return {
      dim,
      isPie: options.variant === "pie",
      topN,
      subPivots: dim === subPivotDim ? subPivotTopN : 0,
      // An empty string also falls back to grey.
      colorFor: (key, keyDim) => options.colorFor?.(key, keyDim) || "#6b6b78",
      iconFor(key, keyDim) {
        const slug = options.iconSlugFor?.(key, keyDim);
        return slug ? `${iconBaseUrl}${slug}.svg` : undefined;
      },
      toggled,
      onToggle(name) {
        // `delete` returns false if the name was absent, so this line flips it: the first call
        // adds the name and the second removes it.
        if (!toggled.delete(name)) toggled.add(name);
        renderBody();
      },
      onChoose(request) {
        // The caller handles the request while the popup is still open, and the popup closes
        // afterwards.
        options.onFilterAdd?.(request);
        if (options.closeOnFilterAdd !== false) popover.close();
      },
    };
  }

  function emptyState(): Child {
    const usual = DEFAULT_EMPTY[dim] ?? DEFAULT_EMPTY.category;
    const state = options.emptyStateFor ? options.emptyStateFor(dim) : usual;
    return h(
      "div",
      { class: "pc-empty" },
      h("div", { class: "pc-empty-icon" }, icon(state?.icon || "tag")),
      h("div", { class: "pc-empty-title" }, state?.title || "No data"),
      h("div", { class: "pc-empty-sub" }, state?.sub),
    );
  }

  // A closed chart needs no update, because opening it renders it anew.
  function refresh(): void {
    if (popover.isOpen()) renderBody();
  }

  // Ignores an id that is not among `dims`. On a closed chart the choice is kept and shows at the
  // next opening.
  function setDim(id: string): void {
    if (!dims.some((offered) => offered.id === id)) return;
    dim = id;
    refresh();
  }

  return {
    el: trigger,
    trigger,
    open: () => popover.open(),
    close: popover.close,
    refresh,
    setDim,
    getDim: () => dim,
    isOpen: popover.isOpen,
    destroy() {
      popover.destroy();
      trigger.remove();
    },
  };
}

/**
 * Builds the tabs, with the id as `data-key` so that the focus stays on the chosen tab after the
 * render.
 */
function tabStrip(dims: readonly PivotDim[], active: string, onChoose: (id: string) => void): Node {
  const tabs = dims.map(({ id, label }) => {
    const state = { role: "tab", "data-dim": id, "aria-selected": String(id === active) };
    // Pressing the active tab does nothing, which avoids a needless render.
    const onclick = () => id !== active && onChoose(id);
    return button({ class: "pc-dim-tab", "data-key": id, ...state, onclick }, label);
  });
  // Arrow keys only move the focus between the tabs. Enter or a click makes the choice.
  const onkeydown = (event: KeyboardEvent) => void moveFocus(event, tabs, "row");
  return h("div", { class: "pc-dim-tabs quib-segments", role: "tablist", onkeydown }, ...tabs);
}
