/** A typed event emitter that calls its listeners synchronously. */

import { attempt } from "./attempt.ts";

/** Maps each event's name to the arguments that its listeners receive. */
type EventMap<Events> = { [E in keyof Events]: unknown[] };

export interface Emitter<Events extends EventMap<Events>> {
  /** Adds a listener and returns a function that removes it. Adding it twice has no effect. */
  on<E extends keyof Events>(event: E, listener: (...args: Events[E]) => void): () => void;
  /**
   * Calls the listeners synchronously, in the order they were added. A listener that is removed
   * during the emit is skipped; one that is added during it is called.
   */
  emit<E extends keyof Events>(event: E, ...args: Events[E]): void;
  /** Removes the listeners of all events. */
  clear(): void;
}

/**
 * If a listener throws, the other listeners still run. The error is logged under `tag` and the
 * event's name, or as "[tag] failure" if `failure` is given.
 */
export function createEmitter<Events extends EventMap<Events>>(
  tag: string,
  failure?: string,
): Emitter<Events> {
  const listeners: { [E in keyof Events]?: Set<(...args: Events[E]) => void> } = {};

  return {
    on(event, listener) {
      const subscribed = listeners[event] ?? new Set();
      listeners[event] = subscribed.add(listener);
      return () => void subscribed.delete(listener);
    },
    emit(event, ...args) {
      const report = failure ? `[${tag}] ${failure}` : `[${tag} ${String(event)}]`;
      for (const listener of listeners[event] ?? []) attempt(() => listener(...args), report);
    },
    clear() {
      for (const event in listeners) listeners[event]?.clear();
    },
  };
}
