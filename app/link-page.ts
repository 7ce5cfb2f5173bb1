/**
 * The page of the frame in which a bank is linked. It runs the bank-data aggregator's script, which
 * must reach neither the user's records nor the bridge.
 */

import { createHash } from "node:crypto";
import { LINK_ORIGIN } from "@quibra/common";
import { PLAID_LINK_SCRIPT_URL, PLAID_URL } from "@quibra/common/build-settings";
import runLinkFrame from "@quibra/common/link-frame-script?script";
import type { FramedPage } from "./desktop/types.ts";

/** Only `parentOrigin` may show the page. */
export function createLinkPage(parentOrigin: string): FramedPage {
  const options = JSON.stringify({ parentOrigin, library: PLAID_LINK_SCRIPT_URL });
  const script = `(${runLinkFrame})(${options});`;
  const digest = createHash("sha256").update(script).digest("base64");
  const aggregator = aggregatorSources();
  const policy = [
    `default-src ${aggregator}`,
    `script-src 'sha256-${digest}' ${aggregator}`,
    `style-src 'unsafe-inline' ${aggregator}`,
    `img-src data: ${aggregator}`,
    "object-src 'none'",
    "base-uri 'none'",
    `form-action ${aggregator}`,
    `frame-ancestors ${parentOrigin}`,
  ].join("; ");
  const page = `<!doctype html><meta charset="utf-8"><title>Bank Connect</title><script>${script}</script>`;
  return {
    origin: LINK_ORIGIN,
    answer: {
      status: 200,
      headers: {
        "Content-Type": "text/html; charset=utf-8",
        "Content-Security-Policy": policy,
        "X-Content-Type-Options": "nosniff",
        "Referrer-Policy": "no-referrer",
        "Cache-Control": "no-store",
      },
      body: Buffer.from(page),
    },
  };
}

/** Returns the origins of the aggregator, with its subdomains. A build without it has none. */
function aggregatorSources(): string {
  if (!URL.canParse(PLAID_URL) || !URL.canParse(PLAID_LINK_SCRIPT_URL)) return "";
  const { origin, protocol, host } = new URL(PLAID_URL);
  return [origin, `${protocol}//*.${host}`, new URL(PLAID_LINK_SCRIPT_URL).origin].join(" ");
}
