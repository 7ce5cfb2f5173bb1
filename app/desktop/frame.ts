/** The host's end of what the window does around the page: its menu, its dialogs, links that lead away. */

import { readFileSync } from "node:fs";
import watchFrame from "./page/frame.ts?script";
import type { FrameCalls, FrameMessage, FrameOptions } from "./page/messages.ts";
import type { PageTarget } from "./page-target.ts";
import type { WindowOptions } from "./types.ts";

/** Its calls reject when there is no document, or when it goes before it has answered. */
export interface Frame {
  call<K extends keyof FrameCalls>(
    name: K,
    ...args: Parameters<FrameCalls[K]>
  ): Promise<Awaited<ReturnType<FrameCalls[K]>>>;
  /** The same for an answer that stays in the page; gives its handle there. */
  callForObject<K extends keyof FrameCalls>(
    name: K,
    ...args: Parameters<FrameCalls[K]>
  ): Promise<string>;
}

/** The page's scripts see neither this world nor what is in it. */
const WORLD = "quibra";
const BINDING = "tellHost";
const RECEIVER = "frame";

export async function attachFrame(
  { devTools }: PageTarget,
  options: Pick<WindowOptions, "icon" | "background" | "developerMode">,
  onMessage: (message: FrameMessage) => void,
): Promise<Frame> {
  const frameOptions: FrameOptions = {
    binding: BINDING,
    receiver: RECEIVER,
    isMac: process.platform === "darwin",
    developerMode: options.developerMode,
    icon: `data:image/png;base64,${readFileSync(options.icon, "base64")}`,
    background: options.background,
  };
  let contextId: number | undefined;

  devTools.on("Runtime.bindingCalled", ({ name, payload, executionContextId }) => {
    if (name !== BINDING) return;
    contextId = executionContextId;
    onMessage(JSON.parse(payload));
  });
  await Promise.all([
    devTools.send("Runtime.addBinding", { name: BINDING, executionContextName: WORLD }),
    devTools.send("Page.addScriptToEvaluateOnNewDocument", {
      worldName: WORLD,
      source: `(${watchFrame})(${JSON.stringify(frameOptions)});`,
    }),
  ]);

  async function evaluate(name: string, args: unknown[], returnByValue: boolean) {
    if (contextId === undefined) throw new Error("The window shows no page yet");
    const { result, exceptionDetails } = await devTools.send("Runtime.evaluate", {
      contextId,
      expression: `${RECEIVER}.${name}(...${JSON.stringify(args)})`,
      awaitPromise: true,
      returnByValue,
      // A page may open a file dialog for a user's press only.
      userGesture: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description);
    return result;
  }

  return {
    call: async (name, ...args) => (await evaluate(name, args, true)).value,
    callForObject: async (name, ...args) => (await evaluate(name, args, false)).objectId ?? "",
  };
}
