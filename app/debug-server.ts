/**
 * The developer API, in developer mode only: the log, a script run in the page, and a probe of the
 * page's database, over HTTP. It can read all of the user's records, so no web page may reach it.
 */

import { createHash, timingSafeEqual } from "node:crypto";
import { createServer, type IncomingMessage, type Server } from "node:http";
import { json } from "node:stream/consumers";
import { isRecord, messageOf } from "@quibra/common";
import type { DesktopWindow } from "./desktop/types.ts";
import { readLog, tailOf } from "./lib/log-tail.ts";
import { orFailure } from "./lib/or-failure.ts";
import { createLogger } from "./logger.ts";

type Page = Pick<DesktopWindow, "evaluate">;
type Answer = [status: number, body?: object];

const EVAL_TIMEOUT_MS = 10_000;
const PROBE_TIMEOUT_MS = 5_000;
const DEFAULT_LINES = 200;
const MAX_LINES = 5_000;

const LOOPBACK_CALLERS = ["127.0.0.1", "::1", "::ffff:127.0.0.1"];
const LOOPBACK_HOST = /^(127\.0\.0\.1|localhost|\[::1\])(:\d+)?$/i;

const NO_WINDOW: Answer = [503, { error: "No active renderer window" }];

/** Opening a database that is not there would make an empty one, which the page could not upgrade rightly. */
const COUNT_TRANSACTIONS = `(async () => {
  const databases = await indexedDB.databases();
  if (!databases.some(({ name }) => name === "quib")) throw new Error("There is no database yet");
  const resultOf = (request) => new Promise((resolve, reject) => {
    request.onupgradeneeded = () => request.transaction.abort();
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });
  const db = await resultOf(indexedDB.open("quib"));
  try {
    return await resultOf(db.transaction("transactions").objectStore("transactions").count());
  } finally {
    db.close();
  }
})()`;

const log = createLogger("DebugAPI");

let server: Server | undefined;

/** Where the port can't be had, the log says so and the host goes on without the API. */
export function startDebugServer(getMainWindow: () => Page | undefined, port: number): void {
  const secret = process.env.QUIBRA_DEBUG_LAN_SECRET;
  const bindHost = secret ? "0.0.0.0" : "127.0.0.1";
  const own = createServer(async (request, response) => {
    const [status, body] = turnAway(request, secret) ?? (await route(request, getMainWindow));
    response.writeHead(status, { "Content-Type": "application/json" });
    response.end(JSON.stringify(body));
  });

  function fail(error: unknown): void {
    if (server === own) server = undefined;
    if (isRecord(error) && error.code === "EADDRINUSE") {
      log.warn(
        `Debug API port ${port} already in use — debug API not started. Kill the process holding port ${port} and restart.`,
      );
    } else log.warn("Debug API failed to start", { error: messageOf(error) });
  }

  server = own;
  try {
    own.on("error", fail).listen(port, bindHost, () => {
      const lanNote = secret ? " (LAN-accessible, token required)" : "";
      log.info(`Debug API listening on http://${bindHost}:${port}${lanNote}`);
    });
  } catch (error) {
    // A number that is no port is refused at once.
    fail(error);
  }
}

export const isDebugServerRunning = (): boolean => server?.listening ?? false;

export function stopDebugServer(): void {
  if (!server) return;
  server.close().closeAllConnections();
  server = undefined;
  log.info("Debug API stopped");
}

/** The answer to a request that is not to be served. */
function turnAway(request: IncomingMessage, secret: string | undefined): Answer | undefined {
  const { origin, host = "", "x-debug-token": token } = request.headers;
  if (origin !== undefined) return [403, { error: "Requests from web pages are not served" }];
  if (request.method === "OPTIONS") return [204];
  if (secret && typeof token === "string" && isSameText(token, secret)) return undefined;
  if (!LOOPBACK_CALLERS.includes(request.socket.remoteAddress ?? "")) {
    return [401, { error: "Missing or invalid X-Debug-Token" }];
  }
  // A site whose name was pointed at this machine sends no Origin to itself, but it names itself here.
  if (LOOPBACK_HOST.test(host)) return undefined;
  return [403, { error: "Requests for other hosts than this machine are not served" }];
}

/** Takes the same time however much of a guess is right. */
function isSameText(a: string, b: string): boolean {
  const digest = (text: string) => createHash("sha256").update(text).digest();
  return timingSafeEqual(digest(a), digest(b));
}

async function route(request: IncomingMessage, getPage: () => Page | undefined): Promise<Answer> {
  const [path, ...query] = (request.url ?? "").split("?");
  const page = getPage();
  switch (`${request.method} ${path}`) {
    case "GET /logs": {
      const body = await orFailure(() => findEntries(new URLSearchParams(query.join("?"))));
      return ["error" in body ? 500 : 200, body];
    }
    case "POST /eval":
      return page ? evaluate(request, page) : NO_WINDOW;
    case "GET /idb-health":
      return page ? [200, await probeStore(page)] : NO_WINDOW;
    default:
      return [404, { error: "Not found. Endpoints: GET /logs, GET /idb-health, POST /eval" }];
  }
}

function findEntries(query: URLSearchParams) {
  const asked = Number.parseInt(query.get("lines") ?? "", 10);
  const count = asked >= 1 ? Math.min(asked, MAX_LINES) : DEFAULT_LINES;
  const level = query.get("level")?.toUpperCase();
  const scope = query.get("scope");

  const { lines = [], path } = readLog();
  const all = lines.map(parseEntry).filter(isRecord);
  const kept = all
    .filter((entry) => !level || entry.level === level)
    .filter((entry) => !scope || String(entry.scope ?? "").includes(scope));
  return { entries: tailOf(kept, count), total: all.length, filtered: kept.length, path };
}

/** A line may be torn by a crash. */
function parseEntry(line: string): unknown {
  try {
    return JSON.parse(line);
  } catch {
    return undefined;
  }
}

async function evaluate(request: IncomingMessage, page: Page): Promise<Answer> {
  const body = await json(request).catch(() => undefined);
  if (body === undefined) return [400, { error: "Invalid JSON body" }];
  const code = isRecord(body) ? body.code : undefined;
  if (typeof code !== "string" || !code.trim()) {
    return [400, { error: 'Missing "code" field (string)' }];
  }
  const outcome = orFailure(async () => ({
    result: await page.evaluate(code, { userGesture: true }),
  }));
  return [200, await within(EVAL_TIMEOUT_MS, outcome, { error: "Eval timed out (10s)" })];
}

function probeStore(page: Page): Promise<object> {
  const start = Date.now();
  const failure = (error: string, elapsed_ms: number) => ({
    ok: false,
    txCount: null,
    elapsed_ms,
    error,
  });
  const report = page.evaluate(COUNT_TRANSACTIONS).then(
    (txCount) => ({ ok: true, txCount, elapsed_ms: Date.now() - start }),
    (error) => failure(messageOf(error), Date.now() - start),
  );
  const tooLate = `Health check timed out after ${PROBE_TIMEOUT_MS} ms: the store does not answer`;
  return within(PROBE_TIMEOUT_MS, report, failure(tooLate, PROBE_TIMEOUT_MS));
}

/** The work's outcome, or `otherwise` when it takes too long. The work goes on then. */
function within(ms: number, work: Promise<object>, otherwise: object): Promise<object> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, ms, otherwise).unref();
    void work.then(resolve).finally(() => clearTimeout(timer));
  });
}
