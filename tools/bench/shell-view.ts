/** Mounts a view of the shell in the bench page, with the style sheets that it has in the window. */

import { h } from "#js/lib/dom.ts";
import "../kit/page-look.ts";
import "../../app/app/next/css/shell.css";
import type { ViewContext } from "../../app/app/next/js/view.ts";

/** Resolves with the view's host once an element that matches `selector` has been painted. */
export async function showView(
  mount: (host: HTMLElement, ctx: ViewContext) => unknown,
  selector: string,
): Promise<HTMLElement> {
  const host = document.body.appendChild(h("div", { style: "height: 100%" }));
  await mount(host, { params: {}, navigate() {} });
  // A view that is complete as soon as it is mounted still needs a frame to be painted.
  do await new Promise(requestAnimationFrame);
  while (!host.querySelector(selector));
  await new Promise((resolve) => setTimeout(resolve));
  return host;
}
