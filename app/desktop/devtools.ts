/** A client for the browser's DevTools protocol over the two pipes of its process. */

import type { Readable, Writable } from "node:stream";
import type { ProtocolMapping } from "devtools-protocol/types/protocol-mapping.js";

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

export interface DevTools {
  send<M extends keyof Commands>(
    method: M,
    params?: Commands[M]["paramsType"][0],
  ): Promise<Commands[M]["returnType"]>;
  on<E extends keyof Events>(event: E, listener: (params: Events[E][0]) => void): void;
  /** The same for one attached target of the browser. */
  session(id: string): DevTools;
}

/** Commands reject with this once the browser has closed its end of the pipe. */
export class BrowserClosedError extends Error {
  constructor() {
    super("The browser has closed");
  }
}

interface Reply {
  id?: number;
  result?: unknown;
  error?: { message: string };
  method?: string;
  params?: unknown;
  sessionId?: string;
}

/** Messages are JSON texts, each ended by a NUL byte. */
export function connectDevTools(input: Writable, output: Readable): DevTools {
  const waiting = new Map<number, { resolve(value: never): void; reject(error: Error): void }>();
  const listeners = new Map<string, ((params: never) => void)[]>();
  let lastId = 0;
  let closed = false;
  let unread: Buffer[] = [];

  function receive(message: Reply): void {
    if (message.id === undefined) {
      const key = `${message.sessionId ?? ""} ${message.method}`;
      for (const listener of listeners.get(key) ?? []) listener(message.params as never);
      return;
    }
    const caller = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.error) caller?.reject(new Error(message.error.message));
    else caller?.resolve(message.result as never);
  }

  output.on("data", (chunk: Buffer) => {
    let rest = chunk;
    for (let end = rest.indexOf(0); end >= 0; end = rest.indexOf(0)) {
      const text = Buffer.concat([...unread, rest.subarray(0, end)]).toString("utf8");
      unread = [];
      rest = rest.subarray(end + 1);
      receive(JSON.parse(text));
    }
    if (rest.length > 0) unread.push(rest);
  });
  output.on("close", () => {
    closed = true;
    for (const caller of waiting.values()) caller.reject(new BrowserClosedError());
    waiting.clear();
  });
  // A write to a browser that has just gone fails here; its callers are told by the close above.
  input.on("error", () => {});
  output.on("error", () => {});

  const clientFor = (sessionId?: string): DevTools => ({
    send(method, params = {}) {
      return new Promise((resolve, reject) => {
        if (closed) {
          reject(new BrowserClosedError());
          return;
        }
        lastId += 1;
        waiting.set(lastId, { resolve, reject });
        input.write(`${JSON.stringify({ id: lastId, method, params, sessionId })}\0`);
      });
    },
    on(event, listener) {
      const key = `${sessionId ?? ""} ${event}`;
      listeners.set(key, [...(listeners.get(key) ?? []), listener]);
    },
    session: clientFor,
  });
  return clientFor();
}
