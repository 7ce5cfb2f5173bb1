/** The documents that the page loads one after another, each with a line of its own to the host. */

import { randomUUID } from "node:crypto";
import openPort from "./page/port.ts?script";
import type { PageTarget } from "./page-target.ts";
import type { PagePort } from "./types.ts";

/** The browser hangs on messages of over 100 MB, and a statement or a backup may be larger. */
const PIECE = 16_000_000;

/**
 * Runs `script` in every document of `origin` that the window's top frame loads,
 * and hands its port to `onDocument`.
 */
export async function followDocuments(
  page: PageTarget,
  origin: string,
  script: string,
  onDocument: (port: PagePort) => void,
): Promise<void> {
  const binding = `quibra-${randomUUID()}`;
  const receiver = `quibra-${randomUUID()}`;
  let current: { context: number; receive(text: string): void } | undefined;

  page.devTools.on("Runtime.executionContextCreated", ({ context }) => {
    const { isDefault, frameId } = context.auxData ?? {};
    if (!isDefault || frameId !== page.id) return;
    current = undefined;
    if (context.origin !== origin) return;
    const port = createPort(context.id);
    current = { context: context.id, receive: port.receive };
    onDocument(port);
  });
  page.devTools.on("Runtime.bindingCalled", ({ name, executionContextId, payload }) => {
    // Only the top frame's own document may speak, whatever else got hold of the function.
    if (name === binding && executionContextId === current?.context) current.receive(payload);
  });

  function createPort(context: number): PagePort & { receive(text: string): void } {
    let receive: (text: string) => void = () => {};
    return {
      async post(text) {
        const calls: Promise<unknown>[] = [];
        for (let start = 0; start === 0 || start < text.length; start += PIECE) {
          const piece = text.slice(start, start + PIECE);
          const isLast = start + PIECE >= text.length;
          const call = page.devTools.send("Runtime.callFunctionOn", {
            executionContextId: context,
            functionDeclaration: "(name, piece, isLast) => globalThis[name](piece, isLast)",
            arguments: [{ value: receiver }, { value: piece }, { value: isLast }],
          });
          calls.push(call);
        }
        // A call fails when the document has gone, and with it whoever waited for this.
        await Promise.allSettled(calls);
      },
      onText(listener) {
        receive = listener;
      },
      receive: (text) => receive(text),
    };
  }

  const options = JSON.stringify({ binding, receiver, origin });
  await Promise.all([
    page.devTools.send("Runtime.addBinding", { name: binding }),
    page.devTools.send("Page.addScriptToEvaluateOnNewDocument", {
      source: `{
        const port = (${openPort})(${options});
        if (port) (${script})(port);
      }`,
    }),
    page.devTools.send("Runtime.enable"),
  ]);
}
