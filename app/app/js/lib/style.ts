import { h } from "./dom.ts";

/** Adds a style block to the page unless it has the one of that token, which is the block's id. */
export function addStyleOnce(token: string, css: string): void {
  if (!document.getElementById(token)) document.head.append(h("style", { id: token }, css));
}
