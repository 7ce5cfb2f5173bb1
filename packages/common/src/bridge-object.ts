/** Builds the page's bridge object on top of a connection to the host. */

import {
  BRIDGE,
  type BridgeMember,
  type BridgeTable,
  HELPER_KIND,
  isMember,
  type QuibBridge,
} from "./bridge.ts";
import type { HostEvent, HostMessage, PageMessage } from "./bridge-messages.ts";

/** A connection to the host that carries text both ways, in order. */
export interface Port {
  post(text: string): void;
  onText(listener: (text: string) => void): void;
}

interface Waiting {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

export function createBridge(
  port: Port,
  values: Record<string, unknown>,
  onCallbackFailure: (error: unknown) => void,
): QuibBridge {
  const waiting = new Map<number, Waiting>();
  const callbacks = new Map<string, ((payload: unknown) => void)[]>();
  let lastId = 0;

  const post = (message: PageMessage) => port.post(JSON.stringify(message));

  function ask(kind: string, args: unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      lastId += 1;
      waiting.set(lastId, { resolve, reject });
      post({ type: "request", id: lastId, kind, args });
    });
  }

  function register(kind: string, callback: (payload: unknown) => void): void {
    const registered = callbacks.get(kind);
    if (registered) registered.push(callback);
    else {
      callbacks.set(kind, [callback]);
      post({ type: "listening", kind });
    }
  }

  function memberFor(kind: string, member: BridgeMember): unknown {
    switch (member.kind) {
      case "request":
        return (...args: unknown[]) => ask(kind, args);
      case "helper": {
        const { method, fields } = member;
        return (...args: unknown[]) => {
          const params = fields ? record(fields, args) : (args[0] ?? {});
          return ask(HELPER_KIND, [{ method, params }]);
        };
      }
      case "oneWay":
        return (...args: unknown[]) =>
          post({ type: "oneWay", kind, payload: record(member.fields, args) });
      case "event":
        return (callback: (payload: unknown) => void) => register(kind, callback);
      case "value":
        return values[kind];
    }
  }

  function build(table: BridgeTable, prefix: string): Record<string, unknown> {
    return Object.fromEntries(
      Object.entries(table).map(([name, entry]) => [
        name,
        isMember(entry) ? memberFor(prefix + name, entry) : build(entry, `${prefix}${name}.`),
      ]),
    );
  }

  function receive(message: HostMessage): void {
    if (message.type === "event") {
      for (const callback of callbacks.get(message.kind) ?? []) {
        try {
          callback(message.payload);
        } catch (error) {
          onCallbackFailure(error);
        }
      }
      return;
    }
    const caller = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.type === "answer") caller?.resolve(message.value);
    else caller?.reject(new Error(message.message));
  }

  port.onText((text) => {
    const sent: HostMessage | HostEvent[] = JSON.parse(text);
    for (const message of [sent].flat()) receive(message);
  });

  return build(BRIDGE, "") as QuibBridge;
}

function record(fields: string[], args: unknown[]): Record<string, unknown> {
  return Object.fromEntries(fields.map((field, index) => [field, args[index]]));
}
