/** A file that is dropped anywhere on the window goes to the Import view, to be looked at first. */

let take: ((file: File) => void) | undefined;
/** Dropped on another view, and waiting for the Import view to be mounted. */
let waiting: File | undefined;

export function wireFileDrop(openImport: () => void): void {
  // Left to itself, the browser would show the file in the application's place.
  window.addEventListener("dragover", (event) => {
    if (event.dataTransfer?.types.includes("Files")) event.preventDefault();
  });
  window.addEventListener("drop", (event) => {
    const [file] = event.dataTransfer?.files ?? [];
    if (!file || event.defaultPrevented) return;
    event.preventDefault();
    if (take) return take(file);
    waiting = file;
    openImport();
  });
}

/** Hands over the first file of each drop, beginning with one that waits. Gives the way to stop. */
export function takeDroppedFiles(taker: (file: File) => void): () => void {
  take = taker;
  if (waiting) taker(waiting);
  waiting = undefined;
  return () => {
    take = undefined;
  };
}
