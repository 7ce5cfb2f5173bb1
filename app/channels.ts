/** The host's end of the bridge: answers the page's requests and sends it events. */

import {
  BRIDGE,
  bridgeMembers,
  type Events,
  HELPER_KIND,
  type HelperCall,
  type HostMessage,
  messageOf,
  type OneWays,
  type PageMessage,
  type Requests,
} from "@quibra/common";
import type { DesktopWindow, PagePort } from "./desktop/types.ts";
import { createEventFeed } from "./event-feed.ts";
import { createLogger } from "./logger.ts";

/** The requests that the host handles: those in the bridge's table, and two that it omits. */
export type Handlers = Requests & {
  /** All calls to the native sync helper arrive through this one handler. */
  [HELPER_KIND]: (call: HelperCall) => unknown;
  networkSample: () => null;
};

export type SendEvent = <K extends keyof Events>(kind: K, payload: Events[K]) => void;

export interface Channels {
  /** Registers the handler for one kind of request. If it throws, the page's call rejects. */
  handle<K extends keyof Handlers>(kind: K, handler: Handlers[K]): void;
  /** Registers the listener for one kind of one-way message. If it throws, the error is logged. */
  on<K extends keyof OneWays>(kind: K, listener: (payload: OneWays[K]) => unknown): void;
  /** Serves every document that the window loads. Returns a function that sends events to it. */
  connect(window: DesktopWindow): SendEvent;
}

/**
 * Maps a kind of event to the queue in which it waits until the page listens for it. Events that
 * are neither queued nor bulk are dropped while nobody listens.
 */
const QUEUES = new Map(
  [...bridgeMembers(BRIDGE)].flatMap(({ path, member }) =>
    member.kind === "event" && member.queue ? [[path, member.queue]] : [],
  ),
);

const BULK_KINDS = [...bridgeMembers(BRIDGE)].flatMap(({ path, member }) =>
  member.kind === "event" && member.isBulk ? [path] : [],
);

const log = createLogger("Host");

export function createChannels(): Channels {
  const handlers = new Map<string, (...args: never[]) => unknown>();
  const listeners = new Map<string, (payload: never) => unknown>();

  function register<T>(into: Map<string, T>, kind: string, fn: T): void {
    if (into.has(kind)) throw new Error(`The channel ${kind} is registered already`);
    into.set(kind, fn);
  }

  async function answer(message: PageMessage & { type: "request" }): Promise<HostMessage> {
    const { id, kind, args } = message;
    try {
      const handler = handlers.get(kind);
      if (!handler) throw new Error(`No handler for ${kind}`);
      return { type: "answer", id, value: await handler(...(args as never[])) };
    } catch (error) {
      return { type: "failure", id, message: messageOf(error) };
    }
  }

  async function hear({ kind, payload }: PageMessage & { type: "oneWay" }): Promise<void> {
    try {
      await listeners.get(kind)?.(payload as never);
    } catch (error) {
      log.error("ipc.message.failed", { kind, error: messageOf(error) });
    }
  }

  return {
    handle: (kind, handler) => register(handlers, kind, handler),
    on: (kind, listener) => register(listeners, kind, listener),
    connect(window) {
      let port: PagePort | undefined;
      let listening = new Set<string>();
      const waiting = new Map<string, { kind: string; payload: unknown }[]>();
      const feeds = new Map(BULK_KINDS.map((kind) => [kind, createEventFeed()]));

      const post = (message: HostMessage, to = port) => void to?.post(JSON.stringify(message));

      /** Sends each queue's events in order, and stops at the first that has no listener yet. */
      function deliver(): void {
        for (const events of waiting.values()) {
          const blocked = events.findIndex(({ kind }) => !listening.has(kind));
          for (const event of events.splice(0, blocked < 0 ? events.length : blocked)) {
            post({ type: "event", ...event });
          }
        }
      }

      async function receive(message: PageMessage, from: PagePort): Promise<void> {
        if (message.type === "request") post(await answer(message), from);
        else if (message.type === "oneWay") await hear(message);
        else {
          listening.add(message.kind);
          feeds.get(message.kind)?.deliverTo(from);
          deliver();
        }
      }

      window.onDocument((next) => {
        port = next;
        listening = new Set();
        for (const feed of feeds.values()) feed.deliverTo(undefined);
        next.onText((text) => void receive(JSON.parse(text), next));
      });

      return (kind, payload) => {
        if (window.isDestroyed()) return;
        const queue = QUEUES.get(kind);
        const feed = feeds.get(kind);
        if (feed) feed.push({ type: "event", kind, payload });
        else if (queue) {
          if (!waiting.has(queue)) waiting.set(queue, []);
          waiting.get(queue)?.push({ kind, payload });
          deliver();
        } else if (listening.has(kind)) post({ type: "event", kind, payload });
      };
    },
  };
}
