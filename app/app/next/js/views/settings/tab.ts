/** The contract between the Settings view and its tabs, and two helpers that the tabs share. */

import { failureText } from "#js/import/failure-text.ts";

export interface Tab {
  id: string;
  label: string;
  icon: string;
  /**
   * Fills the empty panel. `rerender` draws the tab again from scratch, and keeps the focus on the
   * control with the same `data-key`. `signal` aborts when the panel is next emptied.
   */
  render(panel: HTMLElement, rerender: () => void, signal: AbortSignal): void;
}

/** Calls back after a delay, unless the tab is gone by then. */
export function after(ms: number, signal: AbortSignal, callback: () => void): void {
  if (signal.aborted) return;
  const timer = setTimeout(callback, ms);
  signal.addEventListener("abort", () => clearTimeout(timer));
}

/** Logs a failure and shows it in a message box, after the words in `what`. */
export function reportFailure(what: string, error: unknown): void {
  console.error(`[settings] ${what}`, error);
  alert(`${what}: ${failureText(error)}`);
}
