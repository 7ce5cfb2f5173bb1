import { chmodSync, mkdirSync } from "node:fs";
import { homedir } from "node:os";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { createSyncHelper, type SyncHelper } from "./sync-helper.ts";
import { collect, emptyHome, inHome, logged, put, startScriptedHost } from "./testing.ts";

/** Stands in for the helper, and does what the methods say. Its "Ready" comes in two pieces. */
const STAND_IN = `#!${process.execPath}
const { rmSync } = require("node:fs");
const inPieces = (stream, bytes, at) =>
  stream.write(bytes.slice(0, at), () => setTimeout(() => stream.write(bytes.slice(at)), 30));
process.chdir(process.env.HOME + "/Library/Application Support/quibra");
rmSync("quib.sock", { force: true });
require("node:net").createServer((socket) => {
  require("node:readline").createInterface(socket).on("line", (line) => {
    const { id, method, params } = JSON.parse(line);
    const answer = JSON.stringify({ id, method, params }) + "\\n";
    if (method === "exit") process.exit(params.code);
    if (method === "stay") process.on("SIGTERM", () => {});
    if (method === "say") socket.write(params.text);
    else if (method === "cut") inPieces(socket, Buffer.from(answer), answer.indexOf("€") + 1);
    else socket.write(answer);
    if (method === "ping") socket.write('{"event":"changed"}\\n');
  }).on("error", () => {});
}).listen("quib.sock", () => inPieces(process.stdout, "[QuibSync] Ready\\n", 13));
`;

const MAC = {
  platform: "darwin",
  folder: inHome("Quibra"),
  paths: { home: homedir(), userData: "" },
} as const;
const BINARY = inHome("Quibra/resources/QuibSync");

const messages = () => logged("QuibSync").map(({ msg }) => String(msg));
/**
 * Taken while the module loads, before `beforeEach` puts the fake in its place.
 */
const realTimeout = setTimeout;

/** Waits without moving the test's clock, as `expect.poll` would. */
async function until(isSo: () => unknown): Promise<void> {
  while (!isSo()) await new Promise((resolve) => realTimeout(resolve, 5));
}

function isAlive(pid: number | null): boolean {
  try {
    // Signal 0 only asks whether the process exists. Without a pid, NaN makes the call throw,
    // which counts as not alive.
    return process.kill(pid ?? Number.NaN, 0);
  } catch {
    return false;
  }
}

beforeEach(() => {
  emptyHome();
  mkdirSync(inHome("Library/Application Support/quibra"), { recursive: true });
  // The client runs the file directly, so it needs the right to execute besides its "#!" line.
  chmodSync(put(BINARY, STAND_IN), 0o755);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
});
afterEach(() => void vi.useRealTimers());

async function start() {
  const helper = createSyncHelper(MAC);
  const events = collect(helper.start);
  onTestFinished(helper.stop);
  await until(helper.isReady);
  return { helper, events };
}

async function makeExit(helper: SyncHelper, code: number): Promise<void> {
  helper.request("exit", { code }).catch(() => {});
  // The pid goes and the restart is planned in the same exit handler, so the timer is already set
  // when this returns.
  await until(() => helper.getPid() === null);
}

test("the page's calls reach the helper, its events reach the page, and it ends with the host", async () => {
  const { quib, host } = await startScriptedHost({ platform: "darwin", folder: MAC.folder });
  const events = collect(quib.onSyncEvent);
  await until(() => messages().includes("Connected to QuibSync socket"));
  expect(await quib.sessions.get("a")).toEqual({
    id: 1,
    method: "sessions.get",
    params: { uuid: "a" },
  });
  await quib.ping();
  // The event is written after the answer and may arrive later.
  await until(() => events.length > 0);
  expect(events).toEqual([{ event: "changed" }]);

  const { syncPid, ...status } = await quib.status();
  expect(status).toMatchObject({ syncAvailable: true, syncConnected: true });
  expect(isAlive(syncPid)).toBe(true);
  await host.quit();
  await until(() => !isAlive(syncPid));
});

test("answers find their requests in any order and any pieces; an event answers none", async () => {
  const { helper, events } = await start();
  // "say" sends back only the given text, so this request, with id 1, gets no answer of its own.
  const unanswered = helper.request("say", { text: "" }).catch((error) => error.message);
  // The event carries the id of the waiting request but must not settle it. The broken line is
  // logged, null is passed over, and the second answer to 2 finds nobody waiting.
  const lines = ['{"event":"changed","id":1}', "{torn", "", "null", '{"id":2,"ok":1}', '{"id":2}'];
  expect(await helper.request("say", { text: `${lines.join("\n")}\n` })).toEqual({ id: 2, ok: 1 });
  // The sign takes three bytes in UTF-8 and the cut falls after the first, so the reader has to
  // hold an unfinished character between chunks.
  expect(await helper.request("cut", { sign: "€" })).toHaveProperty("params.sign", "€");
  expect(events).toEqual([{ event: "changed", id: 1 }]);
  expect(messages().filter((text) => text === "Bad JSON from QuibSync")).toHaveLength(1);
  vi.advanceTimersByTime(10_000);
  expect(await unanswered).toBe("QuibSync timeout: say");
});

test("a helper that crashes is started again five times, ever later", async () => {
  const { helper } = await start();
  // The delay doubles from two seconds; the fifth would be 32,000 ms and is capped at 30,000.
  // Becoming ready does not set the count back, so these crashes add up.
  for (const delay of [2_000, 4_000, 8_000, 16_000, 30_000]) {
    await makeExit(helper, 1);
    await expect(helper.request("ping")).rejects.toThrow("QuibSync not connected");
    vi.advanceTimersByTime(delay - 1);
    expect(helper.getPid()).toBeNull();
    vi.advanceTimersByTime(1);
    await until(helper.isReady);
  }
  await makeExit(helper, 1);
  // After the sixth crash no restart is planned, so running every timer starts nothing.
  vi.runAllTimers();
  expect(helper.getPid()).toBeNull();
  expect(messages()).toContain("QuibSync crashed 5 times — giving up");
});

test.each([
  ["ends by itself", 0, false],
  ["is stopped while it waits for its restart", 1, true],
])("a helper that %s stays off", async (_, code, isStopped) => {
  const { helper } = await start();
  await makeExit(helper, code);
  if (isStopped) helper.stop();
  vi.runAllTimers();
  expect(helper.getPid()).toBeNull();
});

test("stopping fails what waits, and a helper that ignores its end is killed after three seconds", async () => {
  const { helper } = await start();
  // The answer comes after the script has begun to ignore SIGTERM, so waiting for it rules out a
  // stop that comes too early.
  await helper.request("stay");
  // Kept now, because the client forgets the process as soon as it is stopped, while the process
  // lives on.
  const pid = helper.getPid();
  const waiting = helper.request("say", { text: "" });
  helper.stop();
  await expect(waiting).rejects.toThrow("QuibSync stopped");
  expect(helper.getPid()).toBeNull();
  vi.advanceTimersByTime(2_999);
  expect(messages().join()).not.toContain("SIGKILL");
  vi.advanceTimersByTime(1);
  await until(() => !isAlive(pid));
  expect(messages()).toContain("QuibSync did not exit after SIGTERM, sending SIGKILL");
});

test("a helper that can't be run leaves the host running", async () => {
  // The file is still found but can't be executed, so the failure comes from starting it. The
  // child then has no pid, and `stop` has to cope with that.
  chmodSync(BINARY, 0o644);
  const helper = createSyncHelper(MAC);
  helper.start();
  await until(() => messages().includes("QuibSync failed to run"));
  expect(helper.getPid()).toBeNull();
  helper.stop();
});
