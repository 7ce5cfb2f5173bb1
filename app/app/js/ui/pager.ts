/**
 * Two buttons that step through the pages of a list. The caller changes the page in `onPrev` and
 * `onNext`, then calls `setState`.
 */

import { h } from "../lib/dom.ts";
import { drawIcons } from "../lib/icons.ts";
import { required } from "../lib/required.ts";
import { addStyleOnce } from "../lib/style.ts";
import { iconBtn } from "./icon-btn.ts";
import style from "./pager.css?inline";

export interface PagerState {
  /** The zero-based index of the current page. */
  page: number;
  totalPages: number;
  /** The text between the buttons, such as "1–25 of 1,203". */
  info?: string;
}

export interface PagerOptions {
  onPrev?(): void;
  onNext?(): void;
  initialState?: Partial<PagerState>;
}

export interface Pager {
  el: HTMLElement;
  setState(partial: Partial<PagerState>): void;
  destroy(): void;
}

export function createPager(host: Element | null, options: PagerOptions = {}): Pager {
  required(host, "createPager: host required");
  addStyleOnce("ui-pager-styles-v3", style);

  const previous = iconBtn("chevron-left", "Previous Page", () => options.onPrev?.());
  const next = iconBtn("chevron-right", "Next Page", () => options.onNext?.());
  const text = h("span", {
    class: "tv-pager__info quib-cut",
    "data-testid": "pager-info",
    "aria-live": "polite",
  });
  previous.dataset.testid = "pager-prev";
  next.dataset.testid = "pager-next";
  const el = host.appendChild(h("div", { class: "tv-pager", tabindex: -1 }, previous, text, next));
  let state: PagerState = { page: 0, totalPages: 1 };
  setState(options.initialState ?? {});
  drawIcons(el);

  function setState(partial: Partial<PagerState>): void {
    state = { ...state, ...partial };
    const focused = document.activeElement;
    previous.disabled = state.page <= 0;
    next.disabled = state.page >= state.totalPages - 1;
    text.textContent = state.info ?? "";
    el.classList.toggle("is-hidden", state.totalPages <= 1);
    // On the first or last page the pressed button becomes disabled and would lose the focus.
    if ([previous, next].some((button) => button === focused && button.disabled)) el.focus();
  }

  return { el, setState, destroy: () => el.remove() };
}
