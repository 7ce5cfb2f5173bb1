import { h } from "./dom.ts";

/** Adds a style element with the id `token`, unless the page already has one. */
export function addStyleOnce(token: string, css: string): void {
  const { head } = document;
  if (!head.children.namedItem(token)) head.append(h("style", { id: token }, css));
}
