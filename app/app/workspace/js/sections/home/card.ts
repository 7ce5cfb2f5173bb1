/** The frame of Home's cards. */

import { button, type Child, h } from "#js/lib/dom.ts";
import { setSection } from "../../state/sections.ts";

/** `tool` stands opposite the title. */
export function card(testId: string, title: string, tool: Child, ...content: Child[]): HTMLElement {
  const head = h("div", { class: "hw-head" }, h("h2", {}, title), tool);
  return h("div", { class: "hw-card", "data-testid": testId }, head, ...content);
}

/** The card's largest figure, with what is said of it. */
export function hero(figure: string, note: Child): HTMLElement {
  return h("p", { class: "hw-hero" }, h("span", { class: "hw-figure" }, figure), note);
}

export function emptyLine(text: string): HTMLElement {
  return h("p", { class: "hw-note" }, text);
}

export function linkTo(section: string, text: string): HTMLElement {
  const props = { class: "hw-link", "data-key": `all-${section}` };
  return button({ ...props, onclick: () => setSection(section) }, text);
}
