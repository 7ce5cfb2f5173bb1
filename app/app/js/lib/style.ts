import { h } from "./dom.ts";

/** Adds a style block to the page unless it has the one of that token, which is the block's id. */
export function addStyleOnce(token: string, css: string): void {
  const { head } = document;
  if (!head.children.namedItem(token)) head.append(h("style", { id: token }, css));
}
