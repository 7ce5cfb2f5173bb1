/**
 * The page's end of the bridge: publishes `quib` before the page's own scripts
 * run. The host sends this module into the page as text.
 */

import { createBridge, type Port } from "./bridge-object.ts";

export default function publishBridge(port: Port, values: Record<string, unknown>): void {
  Object.assign(globalThis, { quib: createBridge(port, values, reportError) });
  markRoot();
}

/** Adds the classes that let style sheets distinguish the desktop window from a browser tab. */
function markRoot(): void {
  const mark = () => document.documentElement?.classList.add("desktop-host", "desktop-app");
  if (document.documentElement) mark();
  else {
    // The document is still empty; mark its root element as soon as there is one, before it paints.
    const observer = new MutationObserver(() => {
      if (!document.documentElement) return;
      observer.disconnect();
      mark();
    });
    observer.observe(document, { childList: true });
  }
}
