/** What the page records about its own life in the action log. */

import { ActionType, actionLog } from "@quibra/actions";
import { trackSessionDuration } from "./analytics.ts";
import { appVersion } from "./app-version.ts";

const MINUTE_MS = 60_000;

/**
 * Taken once, when the module is loaded, so showing the page again does not restart the session's
 * length.
 */
const openedAt = Date.now();

export function recordAppOpen(): void {
  const platform = globalThis.quib ? "electron" : "web";
  actionLog.record(ActionType.APP_OPEN, { platform, app_version: appVersion() });
}

export function watchLeaving(): void {
  document.addEventListener("visibilitychange", () => {
    if (document.visibilityState === "hidden") {
      // Hiding the page counts as a quit, so one page can record several, each with the minutes
      // since loading.
      recordAppQuit();
      actionLog.record(ActionType.APP_BACKGROUND);
    } else {
      actionLog.record(ActionType.APP_FOCUS);
    }
  });
  window.addEventListener("beforeunload", recordAppQuit);
}

function recordAppQuit(): void {
  trackSessionDuration();
  // Rounds to the nearest minute: 89 seconds give 1, 90 give 2, and less than 30 give 0.
  const session_duration_minutes = Math.round((Date.now() - openedAt) / MINUTE_MS);
  actionLog.record(ActionType.APP_QUIT, { session_duration_minutes });
}
