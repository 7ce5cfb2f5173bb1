/*
 * Runs the log viewer in a browser page, over a fake host and without one. A test puts readLogs on
 * globalThis.quib or leaves it out, opens the viewer and reads the outcome from the DOM. The
 * viewer keeps its state in its module, so it is closed and the host taken away after each test.
 */
import type { LogReadResult } from "@quibra/common";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { appendLog, clearLogs } from "#js/store/log-store.ts";
import { getDB } from "#js/store.ts";
import { all, click, fail, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { showRows } from "../testing.ts";
import { _clearLogsAndRefresh, _exportLogs, closeLogViewer, openLogViewer } from "./log-viewer.ts";

/**
 * Without data the key is missing from the line, since JSON.stringify leaves out undefined.
 */
const entry = (level: string, msg: string, data?: unknown) =>
  JSON.stringify({ ts: "2026-05-04T10:11:12.345Z", level, scope: "store", msg, data });

/**
 * The second line counts as WARN despite its INFO, because of the scope in its data. The last is
 * no JSON, so it becomes an INFO message without a time.
 */
const LINES = [
  entry("INFO", "started"),
  entry("INFO", "<b>slow</b>", { scope: "Renderer:WARN" }),
  entry("ERROR", "broken", { rows: 3 }),
  "plain text",
];

const messages = () => texts(".log-msg");
const body = () => texts("#logViewerBody");
const footer = () => one("#logViewerFooter").textContent;

/** Opens the viewer over a host that answers so. */
async function open(readLogs: () => Promise<LogReadResult>): Promise<void> {
  globalThis.quib = { readLogs };
  await openLogViewer();
}

beforeEach(async () => {
  onTestFinished(() => {
    closeLogViewer();
    globalThis.quib = undefined;
  });
  await showRows([]);
});

test("the host's log is filtered by level and by what is typed, each for itself", async () => {
  await open(async () => ({ lines: LINES, path: "/home/<i>/quibra.log", total: 1234 }));
  expect(messages()).toEqual(["started", "<b>slow</b>", "broken", "plain text"]);
  expect(texts(".log-ts")).toEqual(["10:11:12", "10:11:12", "10:11:12", ""]);
  expect(footer()).toBe("/home/<i>/quibra.log  ·  1234 total entries  ·  showing last 4");
  expect(await seriousAxeFindings()).toEqual([]);

  await click("[data-log-level=WARN]");
  expect(messages()).toEqual(["<b>slow</b>"]);
  await click("[data-log-level=ERROR]");
  // The repeated click replaces the chip's condition with an equal one, so a single filter chip
  // remains.
  await click("[data-log-level=ERROR]");
  expect([messages(), all(".tv-fb-chip").length]).toEqual([["broken"], 1]);
  // Adds to the ERROR of the chip, and no entry has both levels. Once the chip is back on All, the
  // typed condition alone finds the warning, so its case does not matter.
  await userEvent.type(one(".log-viewer-search"), "level:warn{Enter}");
  expect(texts("#logViewerBody .tv-empty")).toEqual(["No matching log entries."]);
  await click("[data-log-level=all]");
  expect(messages()).toEqual(["<b>slow</b>"]);
  await click(".tv-fb-chip-x");
  await userEvent.type(one(".log-viewer-search"), '"rows":3{Enter}');
  await userEvent.type(one(".log-viewer-search"), "ts>=2026-05-04{Enter}");
  expect(messages()).toEqual(["broken"]);
  // A date typed without a time stands for midnight in UTC.
  expect(texts(".tv-fb-chip-val").at(-1)).toBe("2026-05-04 00:00:00");

  // Opening a viewer that is already open drops all filters.
  await openLogViewer();
  expect([messages().length, texts("[aria-pressed=true][data-log-level]")]).toEqual([4, ["All"]]);
});

test.each<[string, () => Promise<LogReadResult>, string]>([
  ["refuses", async () => ({ error: "<b>" }), "Error: <b>"],
  ["fails", async () => fail(), "Failed to load logs: Failed on purpose"],
  [
    "has none",
    async () => ({ lines: [], path: "/quibra.log" }),
    "No log entries yet. Logs appear after app restart.",
  ],
])("a host that %s leaves one line", async (_, readLogs, text) => {
  await open(readLogs);
  // The one button left is Close, so neither level chips nor footer actions were drawn.
  expect([body(), all(".log-viewer button").length]).toEqual([[text], 1]);
});

test("what an earlier opening still loads is dropped", async () => {
  // Becomes the resolve function once the viewer calls readLogs, so that the test picks the moment
  // of the answer.
  let answer = (_: LogReadResult) => {};
  const opening = open(() => new Promise((resolve) => (answer = resolve)));
  // The viewer runs up to its first await within the call, so the message is there and answer is
  // set.
  expect(body()).toEqual(["Loading…"]);
  closeLogViewer();
  answer({ lines: LINES, path: "", total: 4 });
  await opening;
  expect(messages()).toEqual([]);
});

test("without a host, the page's own log is shown, exported and cleared", async () => {
  await getDB();
  await clearLogs();
  for (const line of [LINES[0], LINES[2]]) appendLog(JSON.parse(line ?? ""));
  await openLogViewer();
  expect(messages()).toEqual(["started", "broken"]);
  expect(footer()).toMatch(/^2 entries stored · showing last 2/);

  const files: Blob[] = [];
  // Catches the exported file in place of making an address for it.
  vi.spyOn(URL, "createObjectURL").mockImplementation((file) => {
    files.push(file as Blob);
    return "#";
  });
  // Hides the first entry, which the export must contain all the same.
  await click("[data-log-level=ERROR]");
  _exportLogs();
  const lines = (await files[0]?.text())?.split("\n") ?? [];
  expect(lines.map((line) => JSON.parse(line).msg)).toEqual(["started", "broken"]);
  expect(files[0]?.type).toBe("application/x-ndjson");
  await _clearLogsAndRefresh();
  expect(body()).toEqual(["No log entries yet."]);
});
