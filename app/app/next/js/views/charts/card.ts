/*
 * Builds the titled section that frames a chart, with the heading placed before its content.
 */
import { type Child, h } from "#js/lib/dom.ts";

/** `name` becomes a modifier class. */
export function card(name: string, title: string, ...content: Child[]): HTMLElement {
  const heading = h("h2", { class: "charts-card__title" }, title);
  return h("section", { class: `charts-card charts-card--${name}` }, heading, ...content);
}
