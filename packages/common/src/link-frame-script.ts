/** The script of the frame in which a bank is linked. The host puts it into the frame's page as text. */

import type { LinkMessage } from "./link-frame.ts";

export interface LinkFrameOptions {
  /** The origin of the page that shows the frame. */
  parentOrigin: string;
  /** The address of the aggregator's script. */
  library: string;
}

/** What the aggregator's script defines. */
interface Plaid {
  create(options: {
    token: string;
    onSuccess(publicToken: string, metadata: unknown): void;
    onExit(error: unknown, metadata: unknown): void;
  }): { open(): void };
}

export default function runLinkFrame({ parentOrigin, library }: LinkFrameOptions): void {
  const tell = (message: LinkMessage) => parent.postMessage(message, parentOrigin);
  let isAsked = false;

  window.addEventListener("message", ({ origin, source, data }) => {
    if (origin !== parentOrigin || source !== parent || isAsked) return;
    if (typeof data?.token !== "string") return;
    isAsked = true;
    const script = document.createElement("script");
    script.onerror = () => tell({ type: "failed", message: "Failed to load Plaid Link SDK" });
    script.onload = () => open(data.token);
    script.src = library;
    document.head.append(script);
  });
  tell({ type: "ready" });

  function open(token: string): void {
    try {
      const { Plaid } = globalThis as unknown as { Plaid: Plaid };
      const dialog = Plaid.create({
        token,
        onSuccess: (publicToken, metadata) =>
          tell({ type: "success", publicToken, metadata: plain(metadata) }),
        onExit: (error, metadata) =>
          tell({ type: "exit", error: plain(error), metadata: plain(metadata) }),
      });
      dialog.open();
    } catch (error) {
      tell({ type: "failed", message: String(error) });
    }
  }
}

/** Functions and the like cannot be sent in a message. */
function plain(value: unknown): unknown {
  return JSON.parse(JSON.stringify(value ?? null));
}
