/** Shows one site in the page, answered by the host, and nothing else. */

import type { Protocol } from "devtools-protocol";
import type { PageTarget } from "./page-target.ts";
import type { LoadFailure, PageAnswer } from "./types.ts";

export interface Site {
  origin: string;
  answer(path: string): Promise<PageAnswer>;
  /** Gets the address when the page tries to lead the window elsewhere. */
  openExternal(url: string): void;
  onLoadFailed(failure: LoadFailure): void;
}

export async function serveSite(page: PageTarget, site: Site): Promise<void> {
  const { devTools } = page;

  async function respond(paused: Protocol.Fetch.RequestPausedEvent): Promise<void> {
    const { requestId, frameId, resourceType, request } = paused;
    const url = new URL(request.url);
    const takesWindow = resourceType === "Document" && frameId === page.id;
    if (url.origin === site.origin) {
      const { status, headers, body } = await site.answer(url.pathname);
      if (takesWindow && status >= 400) {
        site.onLoadFailed({ code: status, description: request.url });
      }
      await devTools.send("Fetch.fulfillRequest", {
        requestId,
        responseCode: status,
        responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
        body: Buffer.from(body).toString("base64"),
      });
    } else if (takesWindow) {
      site.openExternal(request.url);
      await devTools.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
    } else {
      await devTools.send("Fetch.continueRequest", { requestId });
    }
  }

  devTools.on("Fetch.requestPaused", (paused) => {
    respond(paused)
      .catch(() =>
        devTools.send("Fetch.failRequest", { requestId: paused.requestId, errorReason: "Failed" }),
      )
      .catch(() => {
        // The document that asked has gone.
      });
  });
  await devTools.send("Fetch.enable", {
    patterns: [{ urlPattern: `${site.origin}/*` }, { urlPattern: "*", resourceType: "Document" }],
  });
}
