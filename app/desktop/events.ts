/**
 * Passes each emitted value to the listeners in the order they were added, and keeps no value.
 */
export interface Signal<T> {
  on(listener: (value: T) => void): void;
  emit(value: T): void;
}

export function createSignal<T = void>(): Signal<T> {
  const listeners: ((value: T) => void)[] = [];
  return {
    on: (listener) => void listeners.push(listener),
    emit: (value) => {
      for (const listener of listeners) listener(value);
    },
  };
}
