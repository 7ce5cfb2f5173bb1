/*
 * Sends real HTTP requests to the debug server on a free local port and checks who is let in and
 * what each endpoint answers. The renderer is replaced by `page`, whose `evaluate` is a mock, and
 * `hasWindow` decides whether the server finds a page at all. `start` has to come before `call`,
 * which uses the port it has chosen. The server and the stubbed environment outlive a single call,
 * so both are cleared after each test.
 */
import { subscribe, unsubscribe } from "node:diagnostics_channel";
import { type OutgoingHttpHeaders, request } from "node:http";
import { createServer } from "node:net";
import { text } from "node:stream/consumers";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { startDebugServer, stopDebugServer } from "./debug-server.ts";
import { emptyHome, freePort, inData, listen, logged, put } from "./testing.ts";

const SECRET = crypto.randomUUID();

const page = { evaluate: vi.fn() };
let hasWindow: boolean;
let port: number;

beforeEach(() => {
  emptyHome();
  page.evaluate.mockReset();
  hasWindow = true;
});
afterEach(() => {
  stopDebugServer();
  vi.useRealTimers();
  vi.unstubAllEnvs();
});

async function start(): Promise<void> {
  port = await freePort();
  // The page is looked up through a function, so a test can take the window away while the server
  // runs.
  startDebugServer(() => (hasWindow ? page : undefined), port);
  // The one log entry, written when listening has begun or failed, is the sign that calls can
  // follow.
  await expect.poll(() => logged("DebugAPI")).toHaveLength(1);
}

function call(line: string, body = "", headers: OutgoingHttpHeaders = {}) {
  const [method, path] = line.split(" ");
  return new Promise<[number | undefined, unknown]>((resolve, reject) => {
    // `agent: false` opens a new connection for each call, so no earlier socket is used again.
    const options = { host: "127.0.0.1", port, method, path, headers, agent: false };
    request(options, async (response) => {
      // An empty body is read as `null`, which is what the 204 row expects.
      resolve([response.statusCode, JSON.parse((await text(response)) || "null")]);
    })
      .on("error", reject)
      .end(body);
  });
}

function pretendCallsComeFrom(address: string): void {
  // The own property hides the getter that `remoteAddress` has on the socket's prototype.
  const disguise = (message: unknown) =>
    Object.defineProperty((message as { socket: object }).socket, "remoteAddress", {
      value: address,
    });
  // Node publishes each new server connection on this channel, so the address is changed before
  // the request is handled. The channel serves the whole process, hence the unsubscribing at the
  // end of the test.
  subscribe("net.server.socket", disguise);
  onTestFinished(() => void unsubscribe("net.server.socket", disguise));
}

// Without `from`, the call comes from this machine and needs no token, but a foreign host name or
// any origin gives 403. From elsewhere a missing or wrong token gives 401. An origin is refused
// even with the right token.
test.each([
  { caller: "a terminal", headers: {}, status: 200 },
  { caller: "a terminal, by name", headers: { host: "localhost:5302" }, status: 200 },
  { caller: "a web page", headers: { origin: "null" }, status: 403 },
  { caller: "a site pointed here", headers: { host: "localhost.evil.example" }, status: 403 },
  {
    caller: "the same, guessing",
    headers: { host: "a.example", "x-debug-token": "" },
    status: 403,
  },
  { caller: "another machine", from: "192.0.2.7", headers: {}, status: 401 },
  { caller: "one that guesses", from: "192.0.2.7", headers: { "x-debug-token": "a" }, status: 401 },
  {
    caller: "one with the token",
    from: "192.0.2.7",
    headers: { host: "laptop", "x-debug-token": SECRET },
    status: 200,
  },
  { caller: "a page with it", headers: { origin: "null", "x-debug-token": SECRET }, status: 403 },
])("$caller gets $status", async ({ from, headers, status }) => {
  vi.stubEnv("QUIBRA_DEBUG_LAN_SECRET", SECRET);
  await start();
  if (from) pretendCallsComeFrom(from);
  expect((await call("POST /eval", '{"code":"1"}', headers))[0]).toBe(status);
  // A refusal has to come before the code reaches the page, not just change the status.
  expect(page.evaluate).toHaveBeenCalledTimes(status === 200 ? 1 : 0);
});

test("without a secret it listens to this machine only, and an empty token opens nothing", async () => {
  vi.stubEnv("QUIBRA_DEBUG_LAN_SECRET", "");
  await start();
  expect(logged("DebugAPI")[0]?.msg).toBe(`Debug API listening on http://127.0.0.1:${port}`);
  expect((await call("GET /logs", "", { host: "evil.example", "x-debug-token": "" }))[0]).toBe(403);
});

// The last row has the page return `undefined`, which JSON leaves out, so the answer is an empty
// object.
test.each([
  ["OPTIONS /any", "", 204, null],
  ["GET /logs/", "", 404, { error: expect.stringContaining("Not found. Endpoints:") }],
  ["GET /eval", "", 404, expect.anything()],
  ["GET //", "", 404, expect.anything()],
  ["POST /eval", "{torn", 400, { error: "Invalid JSON body" }],
  ["POST /eval", "null", 400, { error: 'Missing "code" field (string)' }],
  ["POST /eval", '{"code":" "}', 400, { error: 'Missing "code" field (string)' }],
  ["POST /eval?x=1", '{"code":"undefined"}', 200, {}],
])("%s with %j answers %i", async (line, body, status, answer) => {
  await start();
  expect(await call(line, body)).toEqual([status, answer]);
});

test("gives the log's last entries, filtered", async () => {
  await start();
  // Odd numbers are warnings, and only the first ten entries have a scope.
  const entry = (n: number) =>
    JSON.stringify({ n, level: n % 2 ? "WARN" : "INFO", scope: n < 10 ? "Host:a" : undefined });
  const lines = Array.from({ length: 6000 }, (_, n) => entry(n));
  const path = put(inData("quibra.log"), ["{torn", "null", ...lines].join("\n"));
  const ask = async (query: string) => (await call(`GET /logs?${query}`))[1];

  // `2x` is read as 2. Entries 1, 3, 5, 7 and 9 pass both filters, which makes five, and the last
  // two are returned. The torn line and the `null` are not in the total.
  expect(await ask("lines=2x&level=warn&scope=Host")).toMatchObject({
    entries: [{ n: 7 }, { n: 9 }],
    total: 6000,
    filtered: 5,
    path,
  });
  // The scope is compared with regard to case, unlike the level above.
  expect(await ask("scope=host")).toMatchObject({ filtered: 0 });
  // A negative number falls back to 200 entries, and a large one is cut to 5000.
  expect(await ask("lines=-5")).toHaveProperty("entries.length", 200);
  expect(await ask("lines=9999")).toHaveProperty("entries.length", 5000);
});

test.each([
  ["POST /eval", '{"code":"1"}', 10_000, { error: "Eval timed out (10s)" }],
  ["GET /idb-health", "", 5_000, { ok: false, txCount: null, elapsed_ms: 5_000 }],
])("%s answers where the page does not, and where there is none", async (line, body, ms, late) => {
  await start();
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  page.evaluate.mockImplementation(() => {
    // The clock moves only after `evaluate` has returned its promise, so the time limit is running
    // by then even if it is set after the call. `setImmediate` is not faked.
    setImmediate(() => vi.advanceTimersByTime(ms));
    return new Promise(() => {});
  });
  // A page that does not answer in time still gives status 200, with the failure in the body; 503
  // is kept for a missing window.
  expect(await call(line, body)).toMatchObject([200, late]);
  hasWindow = false;
  expect(await call(line, body)).toEqual([503, { error: "No active renderer window" }]);
});

test("a port that is taken, or is none, is a warning", async () => {
  const taken = await listen(createServer());
  // 99,999 is above the highest port, 65,535, and the other is in use. Neither may throw, as the
  // application has to go on without the debug server.
  for (const wanted of [99_999, taken]) startDebugServer(() => page, wanted);
  await expect.poll(() => logged("DebugAPI")).toHaveLength(2);
  stopDebugServer();
  expect(logged("DebugAPI")).toMatchObject([
    { level: "WARN", msg: "Debug API failed to start" },
    { level: "WARN", msg: expect.stringContaining(`port ${taken} already in use`) },
  ]);
});
