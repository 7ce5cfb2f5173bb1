/** A modal message with one button. */

import { element } from "./element.ts";
import type { MessageView } from "./messages.ts";

/** Shows it in `place`; resolves when the user has dismissed it. */
export function showMessage(place: HTMLElement, view: MessageView): Promise<void> {
  const button = element("button", {}, view.button);
  const box = element(
    "dialog",
    { "aria-label": view.title },
    element("h1", {}, view.message),
    element("p", {}, view.detail),
    element("footer", {}, button),
  );
  place.append(box);
  box.showModal();
  return new Promise((resolve) => {
    button.addEventListener("click", () => box.close());
    box.addEventListener("close", () => {
      box.remove();
      resolve();
    });
  });
}
