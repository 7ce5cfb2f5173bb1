/**
 * Page tests share one browser. Each file therefore starts with empty storage, and each test without
 * the toasts, the overlays and the resting pointer of the one before it.
 */

import { beforeEach } from "vitest";
import { requestResult } from "#js/lib/idb.ts";
import { topOverlay } from "#js/lib/overlays.ts";
import { pointAt } from "#js/ui/testing.ts";

localStorage.clear();
const databases = await indexedDB.databases();
await Promise.all(databases.map(({ name = "" }) => requestResult(indexedDB.deleteDatabase(name))));

beforeEach(async () => {
  closeOverlays();
  document.getElementById("quib-toast-stack")?.remove();
  await pointAt(innerWidth - 1, innerHeight - 1);
});

/** Closes them with Escape, so that their owners clean up as they would for a user. */
function closeOverlays(): void {
  for (let overlay = topOverlay(); overlay; overlay = topOverlay()) {
    document.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", cancelable: true }));
    if (topOverlay() === overlay) {
      throw new Error(
        `An earlier test left an overlay that Escape cannot close: ${overlay.className}`,
      );
    }
  }
}
