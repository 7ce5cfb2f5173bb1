/**
 * The overflow menu of the mobile layout: a sheet at the bottom of the window with the totals, the
 * pages, the history and the toolbar's panels.
 */

import { button, h, stop } from "#js/lib/dom.ts";
import { hasFocusWithin } from "#js/lib/focus.ts";
import { icon } from "#js/lib/icons.ts";
import { addOverlay } from "#js/lib/overlays.ts";
import { _redoStack, _undoStack } from "../../actions/history.ts";
import { lastPage } from "../../actions/table-view.ts";
import { closeAllDropdowns } from "../../kit/dropdown.ts";
import { press } from "../../kit/press.ts";
import { totalsOf } from "../../model/totals.ts";
import { state } from "../../state/state.ts";

/** A press that opens the menu must not close it again. */
const STAYS_OPEN_MS = 50;

/** For the top bar. It is shown only in the mobile layout. */
export const mobileOverflowBtn = button(
  {
    id: "mobileOverflowBtn",
    class: "toolbar-icon-btn",
    "aria-label": "More",
    "aria-expanded": "false",
  },
  icon("more-horizontal"),
);

const mmCount = h("span", { id: "mmCount" });
const mmSpent = h("span", { id: "mmSpent", class: "mm-stat-n debit" });
const mmIncome = h("span", { id: "mmIncome", class: "mm-stat-n credit" });
const mmNet = h("span", { id: "mmNet" });
const mmPageInfo = h("span", { id: "mmPageInfo", "aria-live": "polite" });
const mmPrev = arrowButton("mmPrev", "Previous page", "chevron-left", "goPrevPage");
const mmNext = arrowButton("mmNext", "Next page", "chevron-right", "goNextPage");
const mmUndo = menuRow("Undo", "undo-2", { id: "mmUndo", ...press("undoAction") });
const mmRedo = menuRow("Redo", "redo-2", { id: "mmRedo", ...press("redoAction") });

export const mobileMenuPanel = h(
  "div",
  {
    id: "mobileMenuPanel",
    class: "quib-popover",
    role: "dialog",
    "aria-label": "More",
    tabindex: -1,
  },
  h(
    "div",
    { class: "mm-stats" },
    stat(mmCount, "transactions"),
    stat(mmSpent, "spent"),
    stat(mmIncome, "income"),
    stat(mmNet, "net"),
  ),
  h("div", { class: "mm-pages" }, mmPrev, mmPageInfo, mmNext),
  h("div", { class: "mm-history" }, mmUndo, mmRedo),
  panelRow("Date range", "calendar", "datePanel", "dateBtn"),
  panelRow("Accounts", "landmark", "acctPanel", "acctBtn"),
  panelRow("Quick filters", "sliders-horizontal", "fltPanel", "fltBtn"),
  panelRow("Add filter", "list-filter", "tblFltTypeMenu", "tblFltBtn"),
  panelRow("Notifications", "bell", "notifPanel", "notifBtn"),
  menuRow("Commands", "command", { ...press("openCmdPalette"), onclick: () => close() }),
);
export const mobileMenuBackdrop = h("div", { id: "mobileMenuBackdrop", class: "mobile-backdrop" });

/**
 * Also tells whether the menu is open: it is set in open and undefined otherwise. Its signal ends
 * the overlay registration when the menu closes.
 */
let opening: AbortController | undefined;
/**
 * In the time of performance.now, which closeMobileMenu compares with.
 */
let openedAt = 0;

/** Called once. */
export function wireMobileMenu(): void {
  mobileOverflowBtn.addEventListener("click", (event) => {
    stop(event);
    // Goes through closeMobileMenu, so a second click within the 50 ms after opening leaves the
    // menu open.
    if (opening) closeMobileMenu();
    else open();
  });
}

/**
 * Unlike the button, this closes the menu at once, however recently it was opened.
 */
export function toggleMobileMenu(): void {
  if (opening) close();
  else open();
}

/** Does nothing right after the menu was opened. */
export function closeMobileMenu(): void {
  // Opened at 1000 ms, a call at 1030 is ignored and one at 1050 closes. If the menu is not open,
  // close changes nothing that shows.
  if (performance.now() - openedAt >= STAYS_OPEN_MS) close();
}

/** Draws the menu as the shown rows and the history are. */
export function renderMobileMenu(): void {
  const { filtered, page, pageSize } = state;
  // The totals cover all filtered rows, not only those on the current page.
  const { spent, received } = totalsOf(filtered).summary;
  // Both parts are positive sums. With 12,600 spent and 1,499 received the net is -11,101, shown
  // as "-$11K" in the debit style. The sign is written separately, so inThousands gets the
  // absolute value; a net of zero counts as "+".
  const net = received - spent;
  mmCount.textContent = grouped(filtered.length);
  mmSpent.textContent = `-${inThousands(spent)}`;
  mmIncome.textContent = `+${inThousands(received)}`;
  mmNet.textContent = `${net >= 0 ? "+" : "-"}${inThousands(Math.abs(net))}`;
  mmNet.className = `mm-stat-n ${net >= 0 ? "credit" : "debit"}`;

  // With 60 rows and 25 to a page, page 2 would end at 75, so the end is cut to 60 and the text
  // reads "51–60 of 60".
  const last = Math.min((page + 1) * pageSize, filtered.length);
  mmPageInfo.textContent =
    filtered.length > 0
      ? `${page * pageSize + 1}–${last} of ${grouped(filtered.length)}`
      : "No data";
  mmPrev.disabled = page <= 0;
  mmNext.disabled = page >= lastPage();
  for (const [row, stack] of [
    [mmUndo, _undoStack],
    [mmRedo, _redoStack],
  ] as const) {
    // With a second argument, toggle returns whether the class is now present, so the class and
    // the disabled property cannot disagree.
    row.disabled = row.classList.toggle("disabled", stack.length === 0);
  }
}

/** The menu follows what changes while it is open. */
export function refreshMobileMenu(): void {
  if (opening) renderMobileMenu();
}

/**
 * Toolbar dropdowns close first, so the menu does not open beside one. The panel is shown before
 * it takes the focus, because a hidden element cannot be focused. The overlay gets close itself,
 * so Escape and a press outside do not wait for the 50 ms.
 */
function open(): void {
  closeAllDropdowns();
  opening = new AbortController();
  openedAt = performance.now();
  showOpen(true);
  renderMobileMenu();
  const overlay = { el: mobileMenuPanel, trigger: mobileOverflowBtn };
  addOverlay({ ...overlay, onEscape: close, onOutsidePress: close }, opening.signal);
  mobileMenuPanel.focus({ preventScroll: true });
}

function close(): void {
  // Ends the registration made in open. When the menu is already closed there is no controller and
  // nothing to abort.
  opening?.abort();
  opening = undefined;
  // Checked before the panel is hidden, since hiding it would lose the focus. If the focus is
  // elsewhere, it stays there.
  if (hasFocusWithin(mobileMenuPanel)) mobileOverflowBtn.focus({ preventScroll: true });
  showOpen(false);
}

/**
 * Panel, button and backdrop must change together, and aria-expanded tells assistive technology
 * the same as the class tells the styles.
 */
function showOpen(isOpen: boolean): void {
  for (const el of [mobileMenuPanel, mobileOverflowBtn, mobileMenuBackdrop]) {
    el.classList.toggle("open", isOpen);
  }
  mobileOverflowBtn.ariaExpanded = String(isOpen);
}

/**
 * The fixed locale gives 1,234 for 1234 whatever language the browser uses.
 */
function grouped(count: number): string {
  return count.toLocaleString("en-US");
}

/**
 * Rounds to whole thousands: 12,600 gives "$13K", 1,499 gives "$1K", and anything under 500 gives
 * "$0K". Callers put the sign in front.
 */
function inThousands(amount: number): string {
  return `$${Math.round(amount / 1000)}K`;
}

function stat(figure: HTMLElement, label: string): HTMLElement {
  return h("div", { class: "mm-stat" }, figure, h("span", { class: "mm-stat-l" }, label));
}

function arrowButton(
  id: string,
  label: string,
  glyph: string,
  name: "goPrevPage" | "goNextPage",
): HTMLButtonElement {
  return button(
    { id, class: "toolbar-icon-btn", "aria-label": label, ...press(name) },
    icon(glyph),
  );
}

/**
 * Both ids reach openMobilePanel as plain strings. The panel id has to be that of a registered
 * dropdown or of an element in the page, or nothing opens.
 */
function panelRow(label: string, glyph: string, panelId: string, btnId: string): HTMLElement {
  return menuRow(label, glyph, press("openMobilePanel", panelId, btnId));
}

function menuRow(label: string, glyph: string, props: ReturnType<typeof press>): HTMLButtonElement {
  return button({ class: "quib-menu-row", ...props }, icon(glyph), label);
}
