/** Named events of one owner, delivered at once to whoever subscribed. */

import { attempt } from "./attempt.ts";

/** Events by name, each with the arguments its listeners get. */
type EventMap<Events> = { [E in keyof Events]: unknown[] };

export interface Emitter<Events extends EventMap<Events>> {
  /** Subscribes and returns the way to unsubscribe. The same function is kept once per event. */
  on<E extends keyof Events>(event: E, listener: (...args: Events[E]) => void): () => void;
  /**
   * Calls the listeners at once, in the order they subscribed. One that is removed
   * before its turn is not called; one that is added meanwhile is.
   */
  emit<E extends keyof Events>(event: E, ...args: Events[E]): void;
  /** Drops every listener. */
  clear(): void;
}

/** `tag` names the owner in the log when a listener fails; the other listeners still run. */
export function createEmitter<Events extends EventMap<Events>>(tag: string): Emitter<Events> {
  const listeners: { [E in keyof Events]?: Set<(...args: Events[E]) => void> } = {};

  return {
    on(event, listener) {
      const subscribed = listeners[event] ?? new Set();
      listeners[event] = subscribed.add(listener);
      return () => void subscribed.delete(listener);
    },
    emit(event, ...args) {
      for (const listener of listeners[event] ?? []) {
        attempt(() => listener(...args), `[${tag} ${String(event)}]`);
      }
    },
    clear() {
      for (const event in listeners) listeners[event]?.clear();
    },
  };
}
