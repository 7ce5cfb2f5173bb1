/** The short confirmation of an action, with a button that undoes it. */

import { _dismissToast, showToast } from "../kit/toasts.ts";
import { events } from "../state/events.ts";
import { undoAction } from "./undo.ts";

const SHOWN_MS = 4000;

let endLast = () => {};

/**
 * Call this after `recordAction`: the button undoes the newest entry, so the toast ends as soon as
 * the history changes.
 */
export function _showActionToast(message: string): void {
  endLast();
  const action = { label: "Undo", run: () => void undoAction() };
  const toast = showToast({ title: message, action, duration: SHOWN_MS });
  const forget = events.on("history", () => endLast());
  endLast = () => {
    forget();
    _dismissToast(toast);
  };
}
