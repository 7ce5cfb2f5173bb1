/** Keeps the user from changing records that are about to be replaced. */

import { h } from "#js/lib/dom.ts";
import { noteFocus } from "#js/lib/focus.ts";

/** Covers the page with the message until the work has ended. */
export async function whileBusy<T>(message: string, work: () => Promise<T>): Promise<T> {
  const props = { class: "busy-cover island", closedby: "none", "aria-label": message };
  const cover = h("dialog", props, message);
  cover.addEventListener("cancel", (event) => event.preventDefault());
  document.body.append(cover);
  cover.showModal();
  try {
    return await work();
  } finally {
    cover.remove();
  }
}

/** Disables the button and says why. Returns the function that ends this. */
export function showLoading(button: HTMLButtonElement): () => void {
  const refocus = noteFocus();
  const content = [...button.childNodes];
  button.disabled = true;
  button.textContent = "Loading…";
  return () => {
    button.disabled = false;
    button.replaceChildren(...content);
    refocus();
  };
}
