import { h } from "./dom.ts";

/** The browser starts to read the address some time after the click. */
const RELEASE_AFTER_MS = 1000;

/** Hands the file to the browser to save in the user's download folder. */
export function offerDownload(fileName: string, file: Blob): void {
  const href = URL.createObjectURL(file);
  h("a", { href, download: fileName }).click();
  setTimeout(() => URL.revokeObjectURL(href), RELEASE_AFTER_MS);
}
