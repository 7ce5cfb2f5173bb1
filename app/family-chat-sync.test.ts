import { execFileSync } from "node:child_process";
import { appendFileSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { dirname, join } from "node:path";
import type { FamilyChatEnvelope } from "@quibra/common";
import { beforeEach, expect, test } from "vitest";
import { FAMILY_CHAT_DIR } from "./family-chat-sync.ts";
import { collect, emptyHome, put, startScriptedHost } from "./testing.ts";

const PARENT = dirname(FAMILY_CHAT_DIR);
const inFolder = (name: string) => join(FAMILY_CHAT_DIR, name);
const record = (id: string, lastModifiedBy = "dev") => ({ id, updatedAt: "1", lastModifiedBy });
const line = (id: string) => `${JSON.stringify(record(id))}\n`;

beforeEach(emptyHome);

async function start() {
  mkdirSync(PARENT, { recursive: true });
  const started = await startScriptedHost();
  const envelopes = collect<FamilyChatEnvelope>(started.quib.onFamilyChatPeer);
  const forwarded = () =>
    envelopes.map(({ kind, payload }) => `${kind} ${JSON.stringify(Object(payload).id)}`);
  const push = (kind: string, payload: unknown) =>
    started.quib.familyChatPush({ kind, payload } as FamilyChatEnvelope);
  return { ...started, push, forwarded };
}

test("an own append is not echoed, but is forwarded once after a restart", async () => {
  const first = await start();
  for (const kind of ["member", "thread", "message"]) {
    expect(await first.push(kind, record("own"))).toBe(true);
  }
  expect(readdirSync(FAMILY_CHAT_DIR)).toEqual([
    "members.ndjson",
    "msg-dev.ndjson",
    "threads.ndjson",
  ]);
  appendFileSync(inFolder("members.ndjson"), line("peer") + line("peer"));
  await expect.poll(first.forwarded).toEqual(['member "peer"']);

  await first.host.quit();
  const { forwarded } = await start();
  await expect
    .poll(() => forwarded().sort())
    .toEqual(['member "own"', 'member "peer"', 'message "own"', 'thread "own"']);
});

test("what is no record is skipped, and a half-written last line comes when it is whole", async () => {
  for (const name of ["members 2.ndjson", ".msg-a.ndjson", "old/threads.ndjson"]) {
    put(inFolder(name), line("elsewhere"));
  }
  // Nobody writes into it, so reading it would never end.
  execFileSync("mkfifo", [inFolder("msg-a-pipe.ndjson")]);
  const junk = [
    "{broken",
    "  ",
    "5\nnull\n[1]",
    JSON.stringify({ id: "huge", text: "x".repeat(3_000_000) }),
    `{"id":"deep","x":${"[".repeat(50_000)}${"]".repeat(50_000)}}`,
  ];
  const lines = [`\uFEFF${line("a").trim()}\r`, ...junk, '{"id":{"toString":1}}', '{"id":"la'];
  const path = put(inFolder("msg-peer.ndjson"), lines.join("\n"));
  const { forwarded } = await start();
  await expect.poll(forwarded).toEqual(['message "a"', 'message {"toString":1}']);
  appendFileSync(path, 'te"}\n');
  await expect.poll(() => forwarded().slice(2)).toEqual(['message "late"']);
});

test("a record after an append that broke off gets a line of its own", async () => {
  const path = put(inFolder("threads.ndjson"), '{"id":"ha');
  const { push } = await start();
  await push("thread", record("a"));
  await push("thread", record("b"));
  expect(readFileSync(path, "utf8")).toBe(`{"id":"ha\n${line("a")}${line("b")}`);
});

test("a push that cannot be written, or that no peer would read, is refused", async () => {
  const { push } = await start();
  mkdirSync(inFolder("members.ndjson"));
  const refused: [string, unknown][] = [
    ["member", record("a")],
    ["thread", "text"],
    ["thread", record("x".repeat(2_000_000))],
    ["message", { id: "a" }],
    ["message", record("a", "/../../outside")],
    ["message", record("a", "\\..\\..\\outside")],
  ];
  for (const [kind, payload] of refused) expect(await push(kind, payload)).toBe(false);
  await expect(push("photo", record("a"))).rejects.toThrow('unknown kind "photo"');
  expect(readdirSync(PARENT, { recursive: true })).toHaveLength(2);
});

test("the exchange folder is made again, but never its parent", async () => {
  const { push } = await start();
  rmSync(FAMILY_CHAT_DIR, { recursive: true });
  expect(await push("thread", record("a"))).toBe(true);
  rmSync(PARENT, { recursive: true });
  expect(await push("thread", record("b"))).toBe(false);
  expect(existsSync(PARENT)).toBe(false);
});

test("the host starts without the transport if the exchange folder cannot be made", async () => {
  put(FAMILY_CHAT_DIR, "a file is in the way");
  const { push } = await start();
  await expect(push("thread", record("a"))).rejects.toThrow("No handler");
});
