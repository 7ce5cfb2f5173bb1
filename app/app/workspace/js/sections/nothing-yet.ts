import { type Child, h } from "#js/lib/dom.ts";
import { emptyState } from "#js/ui/controls.ts";

/** Fills a section that has nothing to show, and says what to do about it. */
export function nothingYet(title: string, text: string, sign?: Child): HTMLElement {
  return h(
    "div",
    { class: "ws-nothing" },
    sign,
    h("h2", { class: "empty-state__title" }, title),
    emptyState(text),
  );
}
