/** Shows one site in the page, answered by the host, and nothing else. */

import type { Protocol } from "devtools-protocol";
import type { PageTarget } from "./page-target.ts";
import type { FramedPage, LoadFailure, PageAnswer } from "./types.ts";

export interface Site {
  origin: string;
  /**
   * Gets the path without the query: for "/a?b=1" it is asked for "/a".
   */
  answer(path: string): Promise<PageAnswer>;
  framedPage?: FramedPage;
  /** Gets the address when the page tries to lead the window elsewhere. */
  openExternal(url: string): void;
  onLoadFailed(failure: LoadFailure): void;
}

/**
 * Resolves once requests are being intercepted, not when a page has loaded, so await it before
 * navigating.
 */
export async function serveSite(page: PageTarget, site: Site): Promise<void> {
  const { devTools } = page;
  const { framedPage } = site;

  // Each paused request hangs until it is fulfilled, failed or continued, so every branch has to
  // end in one of these.
  async function respond(paused: Protocol.Fetch.RequestPausedEvent): Promise<void> {
    const { requestId, frameId, resourceType, request } = paused;
    const url = new URL(request.url);
    // Frames inside the page load documents too; only the top frame's id equals that of the page.
    const takesWindow = resourceType === "Document" && frameId === page.id;
    if (url.origin === site.origin) {
      const answer = await site.answer(url.pathname);
      // A 404 for the window's document is reported, one for an image is not. Either way the page
      // still receives the answer.
      if (takesWindow && answer.status >= 400) {
        site.onLoadFailed({ code: answer.status, description: request.url });
      }
      await fulfil(requestId, answer);
    } else if (takesWindow) {
      site.openExternal(request.url);
      // Aborting the navigation leaves the current document in the window.
      await devTools.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
    } else if (url.origin === framedPage?.origin) {
      const isDocument = resourceType === "Document" && url.pathname === "/";
      await fulfil(requestId, isDocument ? framedPage.answer : MISSING);
    } else {
      await devTools.send("Fetch.continueRequest", { requestId });
    }
  }

  async function fulfil(requestId: string, { status, headers, body }: PageAnswer): Promise<void> {
    await devTools.send("Fetch.fulfillRequest", {
      requestId,
      responseCode: status,
      responseHeaders: Object.entries(headers).map(([name, value]) => ({ name, value })),
      body: Buffer.from(body).toString("base64"),
    });
  }

  // Listens before interception is enabled, so that no paused request is missed.
  devTools.on("Fetch.requestPaused", (paused) => {
    respond(paused)
      .catch(() =>
        devTools.send("Fetch.failRequest", { requestId: paused.requestId, errorReason: "Failed" }),
      )
      .catch(() => {
        // The document that asked has gone.
      });
  });
  const origins = [site.origin, ...(framedPage ? [framedPage.origin] : [])];
  await devTools.send("Fetch.enable", {
    patterns: [
      ...origins.map((origin) => ({ urlPattern: `${origin}/*` })),
      { urlPattern: "*", resourceType: "Document" },
    ],
  });
}

/**
 * Answers whatever the framed origin is asked for besides its document at "/".
 */
const MISSING: PageAnswer = { status: 404, headers: {}, body: new Uint8Array() };
