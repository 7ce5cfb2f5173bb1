/**
 * The dialog in which the bank-data aggregator asks for the user's bank. Its script runs in a frame of
 * another origin, where it reaches neither the records nor the bridge.
 */

import { isRecord, LINK_ORIGIN, type LinkMessage, type LinkRequest } from "@quibra/common";
import { button, h } from "#js/lib/dom.ts";
import { textOf } from "#js/lib/records.ts";
import { named } from "#js/ui/icon-btn.ts";
import { createOverlay } from "../kit/overlay.ts";

type Outcome = Exclude<LinkMessage, { type: "ready" }>;

const LEFT: Outcome = { type: "exit", error: null, metadata: null };

const frameHost = h("div", { class: "bc-frame" });
const closeButton = button(
  { class: "quib-icon-btn", onclick: () => overlay.close(), ...named("Close") },
  "×",
);
const panel = h(
  "div",
  { class: "bc-dialog", "aria-labelledby": "bankLinkTitle" },
  h("header", {}, h("h2", { id: "bankLinkTitle" }, "Connect Bank"), closeButton),
  frameHost,
  // Tab comes here from the frame's last control, and would leave the dialog otherwise.
  h("span", { tabindex: 0, onfocus: passFocusOn }),
);
export const bankLinkOverlay = h("div", { id: "bankLinkOverlay" }, panel);

let settle: (outcome: Outcome) => void = () => {};

/** Whoever closes the dialog has left it without linking a bank. */
const overlay = createOverlay(bankLinkOverlay, panel, () => {
  settle(LEFT);
});

/**
 * Resolves when the callback that was called has ended. Rejects if the aggregator's script does not
 * start.
 */
export async function openPlaidLink(
  linkToken: string,
  onSuccess: (publicToken: string, metadata: unknown) => unknown,
  onExit: (error: unknown, metadata: unknown) => unknown,
): Promise<void> {
  const outcome = await askInFrame({ token: linkToken });
  if (outcome.type === "failed") throw new Error(outcome.message);
  if (outcome.type === "success") await onSuccess(outcome.publicToken, outcome.metadata);
  else await onExit(outcome.error, outcome.metadata);
}

async function askInFrame(request: LinkRequest): Promise<Outcome> {
  const frame = h("iframe", {
    title: "Connect Bank",
    sandbox: "allow-scripts allow-same-origin allow-forms allow-popups",
    src: `${LINK_ORIGIN}/`,
  });
  const listening = new AbortController();
  const outcome = new Promise<Outcome>((resolve) => {
    settle = resolve;
  });
  const hear = ({ origin, source, data }: MessageEvent<unknown>) => {
    if (origin !== LINK_ORIGIN || source !== frame.contentWindow) return;
    const message = parseMessage(data);
    if (message?.type === "ready") frame.contentWindow?.postMessage(request, LINK_ORIGIN);
    else if (message) settle(message);
  };
  window.addEventListener("message", hear, { signal: listening.signal });
  frameHost.replaceChildren(frame);
  overlay.open();
  try {
    return await outcome;
  } finally {
    listening.abort();
    frame.remove();
    overlay.close();
  }
}

/** Closes the circle in which Tab goes through the dialog, in both directions. */
function passFocusOn({ relatedTarget }: FocusEvent): void {
  const frame = frameHost.querySelector("iframe");
  (relatedTarget === panel && frame ? frame : closeButton).focus();
}

/** The aggregator's script can send anything. */
function parseMessage(data: unknown): LinkMessage | undefined {
  if (!isRecord(data)) return undefined;
  const { type, message, publicToken, error, metadata } = data;
  if (type === "ready") return { type };
  if (type === "failed") return { type, message: textOf(message) };
  if (type === "exit") return { type, error, metadata };
  if (type === "success" && typeof publicToken === "string") return { type, publicToken, metadata };
  return undefined;
}
