/** What the page writes to its console, what it throws, and what the browser says about it. */

import type { Protocol } from "devtools-protocol";
import type { DevTools } from "./devtools.ts";
import type { ConsoleMessage, ConsoleSeverity } from "./types.ts";

/**
 * Console call types and log levels share this table; a name missing here, such as `table`,
 * becomes "log".
 */
const SEVERITIES: Partial<Record<string, ConsoleSeverity>> = {
  debug: "debug",
  verbose: "debug",
  info: "info",
  warning: "warning",
  error: "error",
  assert: "error",
};

export async function followConsole(
  devTools: DevTools,
  onMessage: (message: ConsoleMessage) => void,
): Promise<void> {
  devTools.on("Runtime.consoleAPICalled", ({ type, args, stackTrace }) => {
    const caller = stackTrace?.callFrames[0];
    // The protocol counts lines from 0 and the message from 1; with no caller, -1 + 1 gives 0.
    onMessage({
      severity: SEVERITIES[type] ?? "log",
      text: args.map(textOf).join(" "),
      source: caller?.url ?? "",
      line: (caller?.lineNumber ?? -1) + 1,
    });
  });
  devTools.on("Runtime.exceptionThrown", ({ exceptionDetails }) => {
    const { exception, text, url = "", lineNumber } = exceptionDetails;
    // A thrown Error's description includes its stack; a thrown string has none, so the general
    // text serves.
    const message = exception?.description ?? text;
    onMessage({ severity: "error", text: message, source: url, line: lineNumber + 1 });
  });
  devTools.on("Log.entryAdded", ({ entry }) => {
    const { level, text, url = "", lineNumber = -1 } = entry;
    onMessage({ severity: SEVERITIES[level] ?? "log", text, source: url, line: lineNumber + 1 });
  });
  // Comes after the listeners, because enabling makes the browser send the entries it has
  // collected so far.
  await devTools.send("Log.enable");
}

/** Records show their first fields, as the browser's own console line does. */
function textOf(value: Protocol.Runtime.RemoteObject): string {
  if (value.type === "string") return value.value;
  // An error is left to its description below, which holds the stack.
  if (value.preview && value.subtype !== "error") {
    const { properties, overflow } = value.preview;
    const shown = properties.map(({ name, value: text }) => `${name}: ${text}`);
    return `{${[...shown, ...(overflow ? ["…"] : [])].join(", ")}}`;
  }
  // `undefined` and booleans have no description, so their text is made from the value.
  return value.description ?? String(value.value);
}
