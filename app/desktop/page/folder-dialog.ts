/** The dialog that chooses a folder. The host reads the disk; each folder shown is one question to the user. */

import { element } from "./element.ts";
import type { FolderStep, FolderView } from "./messages.ts";

/** Shows a folder in `place`, in the stead of the one before; resolves to what the user does. */
export function askFolder(place: HTMLElement, view: FolderView): Promise<FolderStep> {
  const list = element("ul", {});
  const newName = element("input", { placeholder: "New folder", "aria-label": "New folder" });
  const form = element("form", {}, newName);
  const cancel = element("button", {}, "Cancel");
  const choose = element("button", { autofocus: "" }, "Choose");
  const box = element(
    "dialog",
    { "aria-label": view.title },
    element("h1", {}, view.title),
    element("p", {}, view.path),
    list,
    element("footer", {}, form, cancel, choose),
  );
  place.replaceChildren(box);
  box.showModal();

  return new Promise((resolve) => {
    for (const name of view.folders) {
      const button = element("button", {}, name === ".." ? "↑ Parent folder" : name);
      button.addEventListener("click", () => resolve({ type: "open", name }));
      list.append(element("li", {}, button));
    }
    form.addEventListener("submit", (event) => {
      event.preventDefault();
      if (newName.value.trim()) resolve({ type: "create", name: newName.value.trim() });
    });
    choose.addEventListener("click", () => {
      box.remove();
      resolve({ type: "choose" });
    });
    cancel.addEventListener("click", () => box.close());
    // Escape closes it too.
    box.addEventListener("close", () => {
      box.remove();
      resolve({ type: "cancel" });
    });
  });
}
