/** What surrounds the views: a bar that names the current one, and the links to all of them. */

import { h } from "../../js/lib/dom.ts";
import { drawIcons, icon } from "../../js/lib/icons.ts";

export interface Section {
  id: string;
  label: string;
  icon?: string;
}

const crumb = h("h1", { id: "crumb-text", class: "crumb" });
const links = new Map<string, HTMLAnchorElement>();

export function mountTopBar(): void {
  document.getElementById("top-mount")?.append(crumb);
}

export function mountSidebar(sections: readonly Section[]): void {
  for (const { id, label, icon: glyph } of sections) {
    links.set(id, h("a", { class: "nav-link", href: `#/${id}` }, glyph && icon(glyph), label));
  }
  const nav = h("nav", { "aria-label": "Main navigation" }, ...links.values());
  document.getElementById("nav-mount")?.append(nav);
  drawIcons(nav);
}

/** Marks the section without navigating; an id without a link leaves the mark where it was. */
export function markSection(id: string): void {
  if (!links.has(id)) return;
  for (const [section, link] of links) {
    if (section === id) link.setAttribute("aria-current", "page");
    else link.removeAttribute("aria-current");
  }
}

export function setCrumb(text: string): void {
  crumb.textContent = text;
}
