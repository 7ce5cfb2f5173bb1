/** The dialog over the page that shows the screens of the expense sessions. */

import { button, h } from "#js/lib/dom.ts";
import { topOverlay } from "#js/lib/overlays.ts";
import { named } from "#js/ui/icon-btn.ts";
import { record } from "./action-log.ts";
import { createLayer, type Dismissal } from "./layer.ts";

/** The session whose steps are shown. It remains the current one while the overlay is closed. */
export const current: { sessionId?: string } = {};

export const sessionsBody = h("div", { id: "sessionsBody" });

const panel = h(
  "div",
  { class: "sessions", "aria-labelledby": "sessionsDlgTitle" },
  h(
    "header",
    {},
    h("h2", { id: "sessionsDlgTitle" }, "Expense Sessions"),
    button(
      {
        id: "sessionsCloseBtn",
        class: "quib-icon-btn",
        ...named("Close"),
        onclick: () => dismissSessions("close_button"),
      },
      "×",
    ),
  ),
  sessionsBody,
);

const sessionsOverlay = h(
  "div",
  { id: "sessionsOverlay", "data-testid": "sessions-overlay" },
  panel,
);

const layer = createLayer(sessionsOverlay, panel, dismissSessions);

/** Returns false while the overlay is closed or lies under another one. */
export function isSessionsOnTop(): boolean {
  return topOverlay() === panel;
}

export function showOverlay(): void {
  layer.open();
  const session_id = current.sessionId ?? "";
  record("SESSION_OPEN", { session_id, kind: "expense", scope: "desktop" });
}

/** The current session stays active. */
export function closeSessions(): void {
  if (!sessionsOverlay.isConnected) return;
  layer.close();
  recordClosed("", 0);
}

export function dismissSessions(reason: Dismissal | "close_button"): void {
  const session_id = current.sessionId ?? "";
  record("SESSION_DISMISSED", { session_id, reason, at_step: "", at_wizard: "" });
  closeSessions();
}

export function recordClosed(finalStep: string, actionsApplied: number): void {
  record("SESSION_CLOSED", {
    session_id: current.sessionId ?? "",
    final_step: finalStep,
    actions_applied: actionsApplied,
  });
}
