/** The two buttons that step through the pages of the table. */

import { button, h } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { lastPage } from "../../actions/table-view.ts";
import { press } from "../../kit/press.ts";
import { state } from "../../state/state.ts";

const actPrev = pageButton("actPrev", "Previous page", "chevron-left", "goPrevPage");
const actNext = pageButton("actNext", "Next page", "chevron-right", "goNextPage");

/** For the toolbar. It is hidden while the table is one long list. */
export const pager = h(
  "div",
  { class: "ws-pager", role: "group", "aria-label": "Pages" },
  actPrev,
  actNext,
);

export function renderPager(): void {
  pager.hidden = state.virtualScroll;
  actPrev.disabled = state.page <= 0;
  actNext.disabled = state.page >= lastPage();
}

function pageButton(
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
