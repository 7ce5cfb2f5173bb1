/** The bar that floats over a table while rows are selected: how many, and what to do with them. */

import { h } from "#js/lib/dom.ts";
import { addStyleOnce } from "#js/lib/style.ts";
import { type ButtonVariant, textButton } from "#js/ui/controls.ts";
import style from "./bulk-action-bar.css?inline";

export interface BulkAction<Key> {
  id: string;
  label: string;
  variant?: ButtonVariant;
  /** Gets its button, to open a picker at. */
  onClick(keys: readonly Key[], button: HTMLButtonElement): void;
}

export interface BulkActionBar<Key> {
  el: HTMLElement;
  /** The bar only shows the selection. An empty one hides it. */
  setSelection(keys: Iterable<Key>): void;
  destroy(): void;
}

/** The host must be positioned: the bar stands against its bottom edge. */
export function createBulkActionBar<Key>(
  host: HTMLElement,
  { actions = [] }: { actions?: readonly BulkAction<Key>[] } = {},
): BulkActionBar<Key> {
  addStyleOnce("quib-bulk-action-bar-styles-v1", style);
  let selected: readonly Key[] = [];

  const count = h("span", { class: "bulk-bar__count", role: "status" }, "0 selected");
  const buttons = actions.map(({ id, label, variant, onClick }) => {
    const own = textButton(label, variant, { "data-id": id });
    // A second click is the rest of a slow double click on a row, or would do the same again.
    own.addEventListener("click", ({ detail }) => detail > 1 || onClick(selected, own));
    return own;
  });
  const props = {
    class: "bulk-bar island",
    role: "group",
    "aria-label": "Selection",
    hidden: true,
  };
  const el = host.appendChild(h("div", props, count, ...buttons));

  return {
    el,
    setSelection(keys) {
      selected = [...keys];
      el.hidden = selected.length === 0;
      if (!el.hidden) count.textContent = `${selected.length} selected`;
    },
    destroy: () => el.remove(),
  };
}
