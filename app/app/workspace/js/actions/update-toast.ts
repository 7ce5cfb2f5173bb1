/** The notice of a new build, which a reload of the page would bring. */

import { showToast } from "../kit/toasts.ts";

let shown: HTMLElement | undefined;

/** The toast stays until the user closes it, and a second call adds no other. */
export function _showSwUpdateToast(): void {
  if (shown?.isConnected) return;
  shown = showToast({
    severity: "info",
    glyph: "refresh-cw",
    title: "Update available",
    body: "A new version of Quib has been deployed.",
    action: { label: "Reload", run: () => location.reload() },
  });
}
