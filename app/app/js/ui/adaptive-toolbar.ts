/**
 * Keeps a row of controls on one line. If they do not fit, controls marked
 * `data-toolbar-shrink="expandable"` collapse first. Then controls move into the overflow panel of
 * a "more" button, starting with the lowest `data-toolbar-priority`.
 */

import { h, stop } from "../lib/dom.ts";
import { hasFocusWithin, tabStops } from "../lib/focus.ts";
import { drawIcons } from "../lib/icons.ts";
import { addOverlay } from "../lib/overlays.ts";
import { MORE_PANEL, type Placement, placeBelow } from "../lib/popover.ts";
import { required } from "../lib/required.ts";
import { iconBtn } from "./icon-btn.ts";

export interface AdaptiveToolbarOptions {
  moreIcon?: string;
  moreTitle?: string;
  moreClass?: string;
  moreTestId?: string;
}

export interface AdaptiveToolbar {
  /** Schedules a new layout for the next frame. Repeated calls before then are merged. */
  refresh(): void;
  moreBtn: HTMLButtonElement;
  popover: HTMLElement;
  /** Removes the "more" button and its panel, including any controls that are in the panel. */
  destroy(): void;
}

/** The minimum margin, in pixels, that is reserved for the "more" button. */
const MORE_SPACING = 6;
const PLACEMENT: Placement = { align: "right", variables: "--more", margins: [4, 4] };

export function attachAdaptiveToolbar(
  container: HTMLElement | null,
  options: AdaptiveToolbarOptions = {},
): AdaptiveToolbar {
  required(container, "attachAdaptiveToolbar: container required");
  const { moreBtn, panel, closePanel } = createMore(options);
  const layOut = createLayout(container, moreBtn, panel);
  const observer = new ResizeObserver(refresh);
  let frame: number | undefined;
  let isDestroyed = false;

  container.append(moreBtn);
  document.body.append(panel);
  drawIcons(moreBtn);
  observer.observe(container);
  refresh();

  function refresh(): void {
    if (isDestroyed) return;
    frame ??= requestAnimationFrame(() => {
      frame = undefined;
      // Moving a control that is being pressed would swallow its click.
      if (panel.matches(":active")) return refresh();
      layOut();
      if (moreBtn.hidden) closePanel();
    });
  }

  return {
    refresh,
    moreBtn,
    popover: panel,
    destroy() {
      isDestroyed = true;
      cancelAnimationFrame(frame ?? 0);
      observer.disconnect();
      closePanel();
      moreBtn.remove();
      panel.remove();
    },
  };
}

/** Returns a function that recomputes the layout from the row's current width. */
function createLayout(row: HTMLElement, moreBtn: HTMLElement, panel: HTMLElement): () => void {
  let items: Element[] = [...row.children];
  /** Holds the original roles of the items in the panel, where they have the role "menuitem". */
  const ownRoles = new Map<Element, string | null>();

  function returnItems(): void {
    const present = [...row.children, ...panel.children].filter((item) => item !== moreBtn);
    items = [...new Set([...items.filter((item) => present.includes(item)), ...present])];
    // Only items that are out of place are moved, because a move cancels a click in progress.
    if (row.lastElementChild !== moreBtn) row.append(moreBtn);
    let next: Element = moreBtn;
    for (const item of items.toReversed()) {
      if (item.parentNode === panel) item.role = ownRoles.get(item) ?? null;
      if (item.nextElementSibling !== next) next.before(item);
      setCollapsed(item, false);
      next = item;
    }
    ownRoles.clear();
    moreBtn.hidden = true;
  }

  function makeRoom(): void {
    const available = row.clientWidth;
    // `clientWidth` is rounded, so an exact fit needs a pixel of tolerance.
    const fits = () => widthInUse(row, moreBtn) < available + 1;
    if (available === 0 || fits()) return;
    const leastFirst = items.toSorted((a, b) => priorityOf(a) - priorityOf(b));
    for (const item of leastFirst) if (!fits()) setCollapsed(item, true);
    if (fits()) return;
    moreBtn.hidden = false;
    for (const item of leastFirst) if (!fits()) spill(item);
  }

  function spill(item: Element): void {
    ownRoles.set(item, item.role);
    item.role = "menuitem";
    setCollapsed(item, false);
    panel.append(item);
  }

  return () => {
    const focused = document.activeElement;
    const hadFocus = hasFocusWithin(row) || hasFocusWithin(panel);
    returnItems();
    makeRoom();
    if (!(focused instanceof HTMLElement) || !hadFocus) return;
    // An element loses the focus when it is moved or hidden.
    (focused.checkVisibility() ? focused : tabStops(row).at(-1))?.focus({ preventScroll: true });
  };
}

/** Includes margins and gaps, or the last control would be clipped before anything overflows. */
function widthInUse(row: HTMLElement, moreBtn: HTMLElement): number {
  const shown = [...row.children].filter((item) => item.getClientRects().length > 0);
  const gap = Number.parseFloat(getComputedStyle(row).columnGap) || 0;
  const widths = shown.map((item) => {
    const { marginLeft, marginRight } = getComputedStyle(item);
    const margins = Number.parseFloat(marginLeft) + Number.parseFloat(marginRight);
    const spacing = item === moreBtn ? Math.max(margins, MORE_SPACING) : margins;
    return item.getBoundingClientRect().width + spacing + gap;
  });
  return widths.reduce((sum, width) => sum + width, -gap);
}

function priorityOf(item: Element): number {
  return Number.parseInt(item.getAttribute("data-toolbar-priority") ?? "", 10) || 0;
}

function setCollapsed(item: Element, collapsed: boolean): void {
  if (item.getAttribute("data-toolbar-shrink") !== "expandable") return;
  item.classList.toggle("is-collapsed", collapsed);
}

function createMore(options: AdaptiveToolbarOptions) {
  const { moreIcon = "more-horizontal", moreTitle = "More", moreTestId = "toolbar-more" } = options;
  const moreBtn = iconBtn(moreIcon, moreTitle, (event) => {
    stop(event);
    if (opening) closePanel();
    else openPanel();
  });
  if (options.moreClass) moreBtn.className = options.moreClass;
  Object.assign(moreBtn.dataset, { testid: moreTestId, adaptiveMore: "1" });
  moreBtn.hidden = true;
  moreBtn.ariaHasPopup = "menu";
  const panel = h("div", {
    class: `${MORE_PANEL} quib-popover`,
    role: "menu",
    "aria-label": moreTitle,
    "data-testid": "toolbar-more-panel",
  });
  let opening: AbortController | undefined;
  closePanel();

  function openPanel(): void {
    opening = new AbortController();
    const { signal } = opening;
    showOpen(true);
    placeBelow(panel, moreBtn, PLACEMENT);
    addOverlay({ el: panel, trigger: moreBtn, onTabOut: closePanel }, signal);
    document.addEventListener("click", closeIfOutside, { capture: true, signal });
    window.addEventListener("resize", closePanel, { signal });
  }

  function closeIfOutside({ target }: MouseEvent): void {
    // The panel is a popover itself, and any other that is open was opened from it.
    if (!(target instanceof Element) || target.closest(".quib-popover")) return;
    if (!moreBtn.contains(target)) closePanel();
  }

  function closePanel(): void {
    opening?.abort();
    opening = undefined;
    if (hasFocusWithin(panel)) moreBtn.focus();
    showOpen(false);
  }

  function showOpen(isOpen: boolean): void {
    panel.hidden = !isOpen;
    moreBtn.ariaExpanded = String(moreBtn.classList.toggle("is-active", isOpen));
  }

  return { moreBtn, panel, closePanel };
}
