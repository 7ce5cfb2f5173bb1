/**
 * Sends counts of what is used to the product analytics: one request for each event, without amounts,
 * names or descriptions. Nothing is sent unless this build has the service and the user has opted in.
 */

import type { ActionEntry, ActionProps, actionLog } from "@quibra/actions";
import { MIXPANEL_TOKEN } from "@quibra/common/build-settings";
import { installId } from "#js/install-id.ts";
import { addressOf, isSetUp } from "#js/outside-services.ts";
import { serviceRunner } from "#js/service-runner.ts";
import { readPrivacy } from "#js/shared-prefs.ts";

type ActionLog = Pick<typeof actionLog, "subscribe" | "unsubscribe">;
/** A property that is undefined is left out. */
type Property = ActionProps[string] | undefined;

const MINUTE_MS = 60_000;

/** The actions that are sent, and how. All others are ignored. */
export const ANALYTICS_ALLOWLIST: Readonly<Record<string, (props: ActionProps) => void>> = {
  "app.open": ({ platform, app_version }) => send("app_opened", { platform, app_version }),
  "import.complete": ({ format, count, duplicates }) =>
    trackFileImported(format || "unknown", count || 0, duplicates || 0),
  "import.error": ({ format, error_type }) => trackImportError(format, error_type),
  "filter.applied": ({ filter_id, match_count }) => trackFilterUsed({ filter_id, match_count }),
  "bulk_edit.applied": ({ field, count }) => trackBulkEdit(field, count),
};

let openedAt: number | undefined;
let subscribedTo: ActionLog | undefined;

/** Replaces an earlier subscription. */
export function subscribeToActionLog(log: ActionLog): void {
  unsubscribeFromActionLog();
  log.subscribe(sendAction);
  subscribedTo = log;
}

export function unsubscribeFromActionLog(): void {
  subscribedTo?.unsubscribe(sendAction);
  subscribedTo = undefined;
}

/** Also starts the clock of `trackSessionDuration`. */
export function trackAppOpened(transaction_count: number, account_count: number): void {
  openedAt = Date.now();
  send("app_opened", { transaction_count, account_count });
}

export function trackSessionDuration(): void {
  const now = Date.now();
  send("session_duration", { minutes: Math.round((now - (openedAt ?? now)) / MINUTE_MS) });
}

/** `new_count` is by how many the accounts have grown. */
export function trackAccountAdded(new_count: number): void {
  send("account_added", { new_count });
}

export function trackCategoryChanged(): void {
  send("category_changed");
}

export function trackFileImported(format: Property, added: Property, skipped: Property): void {
  send("file_imported", { format, added, skipped });
}

export function trackFilterUsed(flags: Record<string, Property>): void {
  send("filter_used", flags);
}

export function trackBulkEdit(edit_type: Property, affected_count: Property): void {
  send("bulk_edit", { edit_type, affected_count });
}

export function trackImportError(format: Property, errorKind: Property): void {
  send("import_error", { format: format || "unknown", error_type: errorKind || "unknown" });
}

function sendAction({ type, props }: ActionEntry): void {
  ANALYTICS_ALLOWLIST[type]?.(props);
}

/**
 * Sends the event after the caller has gone on. An event is dropped while an earlier one of its name is
 * still being sent, so of the two "app_opened" at the start only the first goes out.
 */
function send(event: string, properties: Record<string, Property> = {}): void {
  if (!isSetUp("analytics") || !readPrivacy().analytics) return;
  const attempt = () => post(event, properties);
  queueMicrotask(() => void serviceRunner.run(`analytics-${event}`, attempt, { retry: true }));
}

async function post(event: string, properties: Record<string, Property>): Promise<void> {
  // The user may have opted out since the last attempt.
  if (!readPrivacy().analytics) return;
  const common = {
    token: MIXPANEL_TOKEN,
    distinct_id: installId(),
    time: Math.floor(Date.now() / 1000),
    platform: platform(),
  };
  const events = [{ event, properties: { ...common, ...properties } }];
  const response = await fetch(`${addressOf("analytics")}/track`, {
    method: "POST",
    headers: { "Content-Type": "application/x-www-form-urlencoded" },
    body: `data=${btoa(JSON.stringify(events))}`,
    // The last event is sent while the page goes away.
    keepalive: true,
  });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
}

function platform(): string {
  if (globalThis.quib) return "electron";
  return /iPhone|iPad/.test(navigator.userAgent) ? "iphone" : "web";
}
