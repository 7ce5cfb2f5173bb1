/**
 * Audits the page's network traffic. Each request made with `fetch` is counted towards the action that
 * was the last to open a window. When the window closes, it is stored, and the log gets a warning for
 * each host that no service of this build has, and for an unusual amount of sent data. No request is
 * blocked, delayed or changed. Scripts and frames are not seen.
 */

import type { ActionEntry, ActionType, actionLog } from "@quibra/actions";
import { createLogger } from "@quibra/logger";
import { attempt } from "#js/lib/attempt.ts";
import { randomUuid } from "#js/lib/uuid.ts";
import { serviceHosts } from "#js/outside-services.ts";
import {
  type ActionWindow,
  type CallRecord,
  clearWindows,
  pruneWindows,
  storeWindow,
  type Violation,
} from "#js/privacy-gate-store.ts";

type ActionLog = Pick<typeof actionLog, "subscribe" | "unsubscribe">;
type ActionName = (typeof ActionType)[keyof typeof ActionType];
type Timer = ReturnType<typeof setTimeout>;

interface OpenWindow {
  trigger: string;
  startedAt: string;
  calls: CallRecord[];
  maxTimer: Timer;
  idleTimer?: Timer;
}

/** These actions open a window. */
const NET_ACTION_TYPES: ReadonlySet<string> = new Set<ActionName>([
  "app.open",
  "import.started",
  "bank_link.started",
  "bank_link.complete",
  "bank_sync.started",
  "bank_sync.complete",
]);
/** What closes the window of an action. All other windows close by time. */
const COMPLETION_MAP: Readonly<Record<string, ActionName | undefined>> = {
  "import.started": "import.complete",
  "bank_link.started": "bank_link.complete",
  "bank_sync.started": "bank_sync.complete",
};

/** Requests to these hosts and their subdomains are expected. */
const DEFAULT_ALLOWLIST = serviceHosts();

/** How many bytes the requests of a window may send before it is reported. */
const SOFT_CAPS: Readonly<Record<string, number | undefined>> = {
  "app.open": 128 * 1024,
  "import.started": 10 * 1024 * 1024,
  "bank_sync.complete": 5 * 1024 * 1024,
};
const SOFT_CAP_DEFAULT = 512 * 1024;

const IDLE_CLOSE_MS = 2_000;
const MAX_WINDOW_MS = 30_000;

/** Requests to this machine are not recorded. */
const LOOPBACK = ["localhost", "127.0.0.1", "[::1]"];
const UNKNOWN_HOST = "(unknown)";
/** The trigger of the window for requests that belong to no action. */
const UNATTRIBUTED = "unattributed";

const log = createLogger("privacy-gate");

/** In the order of their opening. */
const openWindows = new Set<OpenWindow>();
/** The window that requests belong to. */
let current: OpenWindow | undefined;
/** Present once the audit has started. */
let stop: (() => void) | undefined;

/** Starts the audit. Later calls do nothing. */
export function initPrivacyGate(
  actions: ActionLog,
  { APP_QUIT, APP_BACKGROUND }: typeof ActionType,
): void {
  if (stop) return;
  const unwrapped = globalThis.fetch;
  // `fetch` fails unless it is called on the window.
  const call = unwrapped.bind(globalThis);
  globalThis.fetch = (...request) => audit(call, ...request);

  const follow = ({ type }: ActionEntry) => {
    if (NET_ACTION_TYPES.has(type)) current = openWindow(type);
    const completed = [...openWindows].find(({ trigger }) => COMPLETION_MAP[trigger] === type);
    if (completed) closeWindow(completed);
    if (type === APP_QUIT || type === APP_BACKGROUND) openWindows.forEach(closeWindow);
  };
  actions.subscribe(follow);
  stop = () => {
    globalThis.fetch = unwrapped;
    actions.unsubscribe(follow);
  };
  void pruneWindows();
}

/** Ends the audit. `initPrivacyGate` can start it again. */
export function _unwrapFetch(): void {
  stop?.();
  stop = undefined;
}

/** Forgets the open windows and deletes the stored ones. */
export async function reset(): Promise<void> {
  openWindows.forEach(discard);
  current = undefined;
  await clearWindows();
}

async function audit(
  call: typeof fetch,
  ...[input, options]: Parameters<typeof fetch>
): Promise<Response> {
  const start = performance.now();
  const request = input instanceof Request ? input : undefined;
  const address = request?.url ?? String(input);
  const url = attempt(() => new URL(address));
  if (url && LOOPBACK.includes(url.hostname)) return call(input, options);

  const isOwn = !url?.hostname || url.hostname === location.hostname;
  const sent = {
    hostname: isOwn ? UNKNOWN_HOST : url.hostname,
    endpoint: url?.pathname ?? address,
    method: (options?.method ?? request?.method ?? "GET").toUpperCase(),
    bytes_out: sizeOf(options?.body),
  };
  let response: Response | undefined;
  try {
    response = await call(input, options);
    return response;
  } finally {
    recordCall({
      ...sent,
      bytes_in: Number.parseInt(response?.headers.get("Content-Length") ?? "", 10) || 0,
      status: response ? "ok" : "error",
      http_status: response?.status ?? null,
      timestamp: new Date().toISOString(),
      duration_ms: Math.round(performance.now() - start),
    });
  }
}

/** Returns 0 for a body that is neither text nor bytes. */
function sizeOf(body: unknown): number {
  if (typeof body === "string") return new TextEncoder().encode(body).length;
  return body instanceof ArrayBuffer || ArrayBuffer.isView(body) ? body.byteLength : 0;
}

/** A request belongs to the window that is the current one when it ends. */
function recordCall(call: Omit<CallRecord, "id">): void {
  let receiver = current;
  if (receiver) {
    closeWhenIdle(receiver);
  } else {
    const { hostname, endpoint, method } = call;
    log.warn("privacy.orphaned-call", { hostname, endpoint, method });
    receiver = [...openWindows].find(({ trigger }) => trigger === UNATTRIBUTED);
    receiver ??= openWindow(UNATTRIBUTED);
  }
  receiver.calls.push({ id: receiver.calls.length, ...call });
}

function openWindow(trigger: string): OpenWindow {
  const opened: OpenWindow = {
    trigger,
    startedAt: new Date().toISOString(),
    calls: [],
    maxTimer: setTimeout(() => closeWindow(opened), MAX_WINDOW_MS),
  };
  openWindows.add(opened);
  closeWhenIdle(opened);
  return opened;
}

/** Starts the time anew. */
function closeWhenIdle(window: OpenWindow): void {
  clearTimeout(window.idleTimer);
  window.idleTimer = setTimeout(() => closeWindow(window), IDLE_CLOSE_MS);
}

function closeWindow(closed: OpenWindow): void {
  discard(closed);
  if (closed === current) current = [...openWindows].at(-1);
  const { trigger, startedAt, calls } = closed;
  const violations = findViolations(trigger, calls);
  for (const violation of violations) log.warn("privacy.violation", { trigger, ...violation });
  const record: ActionWindow = {
    window_id: randomUuid(),
    trigger_action: trigger,
    started_at: startedAt,
    closed_at: new Date().toISOString(),
    calls,
    os_delta: null,
    bytes_in_total: total(calls, "bytes_in"),
    bytes_out_total: total(calls, "bytes_out"),
    violations,
  };
  void storeWindow(record);
}

function discard(window: OpenWindow): void {
  clearTimeout(window.idleTimer);
  clearTimeout(window.maxTimer);
  openWindows.delete(window);
}

function findViolations(trigger: string, calls: readonly CallRecord[]): Violation[] {
  const hosts = new Set(calls.map(({ hostname }) => hostname));
  const violations = [...hosts].filter(isUnexpected).map((host): Violation => {
    const itsCalls = calls.filter(({ hostname }) => hostname === host);
    const bytes_total = total(itsCalls, "bytes_in") + total(itsCalls, "bytes_out");
    return { kind: "unexpected_host", host, call_count: itsCalls.length, bytes_total };
  });
  const bytes_out = total(calls, "bytes_out");
  const soft_cap = SOFT_CAPS[trigger] ?? SOFT_CAP_DEFAULT;
  if (bytes_out > soft_cap) violations.push({ kind: "excessive", bytes_out, soft_cap });
  return violations;
}

function isUnexpected(host: string): boolean {
  const isExpected = DEFAULT_ALLOWLIST.some((known) => `.${host}`.endsWith(`.${known}`));
  return host !== UNKNOWN_HOST && !isExpected;
}

function total(calls: readonly CallRecord[], size: "bytes_in" | "bytes_out"): number {
  return calls.reduce((sum, call) => sum + call[size], 0);
}
