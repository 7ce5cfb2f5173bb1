/** Holds the way to open a thread from a notification. Nothing raises notifications yet. */

type Navigator = (threadId: string) => void;

let navigate: Navigator | undefined;

export function setNavigator(fn: Navigator): void {
  navigate = fn;
}

export function openThread(threadId: string): void {
  navigate?.(threadId);
}
