/**
 * Passes the user's actions, such as a finished import, to whoever subscribes. The last actions are
 * kept in memory; nothing is stored, and nothing leaves the page from here.
 */

import { ActionType } from "./action-types.ts";

export type ActionProps = Readonly<Record<string, string | number | boolean>>;

export interface ActionEntry {
  /** One of the values of `ActionType`. */
  readonly type: string;
  readonly props: ActionProps;
  /** In milliseconds since 1970. */
  readonly ts: number;
}

export type ActionSink = (entry: ActionEntry) => void;

export interface ActionLogger {
  info(text: string): void;
  warn(text: string): void;
}

const RING_SIZE = 500;
const TYPES: ReadonlySet<string> = new Set(Object.values(ActionType));

const ring: ActionEntry[] = [];
const sinks = new Set<ActionSink>();
let logger: ActionLogger | undefined;

export const actionLog = {
  /** Calls every subscriber before it returns. A type that is not in `ActionType` is ignored. */
  record(type: string, props: ActionProps = {}): void {
    if (!TYPES.has(type)) {
      logger?.warn(`[action] unknown type: ${type}`);
      return;
    }
    const entry = Object.freeze({ type, props: Object.freeze({ ...props }), ts: Date.now() });
    logger?.info(describe(entry));
    ring.push(entry);
    if (ring.length > RING_SIZE) ring.shift();
    // A subscriber may replace its own subscription, which would call it again for this entry.
    for (const sink of [...sinks]) {
      try {
        sink(entry);
      } catch {
        // One broken subscriber must not stop the others, nor the action that is recorded.
      }
    }
  },

  subscribe(sink: ActionSink): void {
    sinks.add(sink);
  },

  unsubscribe(sink: ActionSink): void {
    sinks.delete(sink);
  },

  /** Returns the last 500 actions, newest last. */
  recent(): ActionEntry[] {
    return [...ring];
  },

  /** Forgets the actions, the subscribers and the logger. */
  clear(): void {
    ring.length = 0;
    sinks.clear();
    logger = undefined;
  },

  /** Sets where each action, and each unknown type, is written as a line of text. */
  setLogger(textLogger: ActionLogger): void {
    logger = textLogger;
  },
};

function describe({ type, props }: ActionEntry): string {
  const pairs = Object.entries(props).map(([key, value]) => `${key}=${value}`);
  return ["[action]", type, ...pairs].join(" ");
}
