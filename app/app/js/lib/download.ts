import { h } from "./dom.ts";

/** The browser starts to read the address some time after the click. */
const RELEASE_AFTER_MS = 1000;

/** Hands the text to the browser as a file to save in the user's download folder. */
export function offerDownload(fileName: string, text: string, type: string): void {
  const href = URL.createObjectURL(new Blob([text], { type }));
  h("a", { href, download: fileName }).click();
  setTimeout(() => URL.revokeObjectURL(href), RELEASE_AFTER_MS);
}
