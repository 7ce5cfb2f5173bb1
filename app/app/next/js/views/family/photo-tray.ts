/** The photos that are staged for the next message, shown as chips in the composer. */

import { button, h } from "#js/lib/dom.ts";
import { showFailure } from "./failure.ts";

export interface StagedPhoto {
  blob: Blob;
  name: string;
}

export interface PhotoTrayOptions {
  onChange(): void;
  /** Called when the user has removed a chip, whose button had the focus. */
  onRemoved(): void;
}

export interface PhotoTray {
  el: HTMLElement;
  /** The hidden file input, which the caller must mount. */
  chooser: HTMLInputElement;
  choose(): void;
  /** Returns the photos in the order in which they were staged. */
  photos(): StagedPhoto[];
  remove(photos: readonly StagedPhoto[]): void;
}

export function createPhotoTray({ onChange, onRemoved }: PhotoTrayOptions): PhotoTray {
  /** Each staged photo with its chip. */
  const pendingAttachments = new Map<StagedPhoto, HTMLElement>();
  const el = h("div", { class: "family-composer__attachments", hidden: true });
  const chooser = h("input", { type: "file", accept: "image/*", multiple: true, hidden: true });
  chooser.addEventListener("change", stageChosen);

  async function stageChosen(): Promise<void> {
    const files = [...(chooser.files ?? [])];
    // Otherwise choosing the same file again would raise no event.
    chooser.value = "";
    for (const file of files) {
      try {
        stage({ blob: file, name: file.name }, await readDataUrl(file));
      } catch (error) {
        showFailure(`attach ${file.name}`, error);
      }
    }
  }

  function stage(photo: StagedPhoto, dataUrl: string): void {
    const chip = renderChip(photo.name, dataUrl, () => {
      remove([photo]);
      onRemoved();
    });
    pendingAttachments.set(photo, el.appendChild(chip));
    changed();
  }

  function remove(photos: readonly StagedPhoto[]): void {
    for (const photo of photos) {
      pendingAttachments.get(photo)?.remove();
      pendingAttachments.delete(photo);
    }
    changed();
  }

  function changed(): void {
    el.hidden = pendingAttachments.size === 0;
    onChange();
  }

  return {
    el,
    chooser,
    choose: () => chooser.click(),
    photos: () => [...pendingAttachments.keys()],
    remove,
  };
}

function renderChip(name: string, dataUrl: string, onRemove: () => void): HTMLElement {
  const thumb = h("img", { class: "family-attachment-chip__thumb", alt: "", src: dataUrl });
  // A file that is no picture shows as its name alone.
  thumb.addEventListener("error", () => thumb.remove());
  const cancel = { class: "family-attachment-chip__cancel", "aria-label": "Remove" };
  return h(
    "div",
    { class: "family-attachment-chip" },
    thumb,
    h("span", { class: "quib-cut" }, name),
    button({ ...cancel, onclick: onRemove }, "×"),
  );
}

function readDataUrl(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}
