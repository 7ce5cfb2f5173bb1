import { h } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { emptyState } from "#js/ui/controls.ts";
import type { ViewContext } from "../../view.ts";
import { nextStep } from "./stored-list.ts";

/** Fills the body of a view that has no transactions to show, and offers to import some. */
export function showNothingYet(
  body: HTMLElement,
  ctx: ViewContext,
  { title, text }: { title: string; text: string },
): void {
  const state = emptyState(text, nextStep(ctx, false));
  state.prepend(h("h2", { class: "empty-state__title" }, title));
  state.dataset.key = "empty";
  keepingFocus(body, () => body.replaceChildren(state));
}
