/** The browser's one page: the target that shows the application. */

import type { DevTools } from "./devtools.ts";

export interface PageTarget {
  id: string;
  /** Commands and events of the page itself. */
  devTools: DevTools;
}

/**
 * Attaches to the window's page. Any further page that the browser opens (a
 * window by its own shortcut, a file dropped beside the page) is closed again;
 * where it was a link, `openExternal` gets the address.
 */
export async function attachPage(
  browser: DevTools,
  startPage: string,
  openExternal: (url: string) => void,
  onClosed: () => void,
): Promise<PageTarget> {
  let id: string | undefined;
  const found = new Promise<string>((resolve) => {
    browser.on("Target.targetCreated", ({ targetInfo: { type, url, targetId } }) => {
      if (type !== "page" || url.startsWith("devtools:")) return;
      if (id === undefined && url === startPage) {
        id = targetId;
        resolve(targetId);
        return;
      }
      if (url) openExternal(url);
      browser.send("Target.closeTarget", { targetId }).catch(() => {});
    });
  });
  browser.on("Target.targetDestroyed", ({ targetId }) => {
    if (targetId === id) onClosed();
  });
  await browser.send("Target.setDiscoverTargets", { discover: true });
  const targetId = await found;
  const { sessionId } = await browser.send("Target.attachToTarget", { targetId, flatten: true });
  const devTools = browser.session(sessionId);
  // A page that asks for a window of its own gives the address here, not with the new target.
  devTools.on("Page.windowOpen", ({ url }) => openExternal(url));
  return { id: targetId, devTools };
}
