import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import { createScriptedDesktop } from "./desktop/scripted.ts";
import { startHost } from "./host.ts";
import { userDataFolder } from "./lib/paths.ts";
import { _getLogPath, setLogLevel } from "./logger.ts";
import { startScriptedHost } from "./testing.ts";

const BOUNDS_FILE = join(userDataFolder(), "window-bounds.json");

beforeEach(() => {
  // The host's own notes would hide the tests' results.
  setLogLevel("error");
  vi.spyOn(console, "log").mockImplementation(() => {});
  mkdirSync(userDataFolder(), { recursive: true });
  writeFileSync(BOUNDS_FILE, "");
});

const savedBounds = () => JSON.parse(readFileSync(BOUNDS_FILE, "utf8") || "null");

test.each([
  ["nothing", "", { width: 1280, height: 800 }],
  ["a place", '{"x":0,"y":40,"width":900,"height":500}', { x: 0, y: 40, width: 900, height: 500 }],
  ["a narrow window", '{"x":0,"y":40,"width":899,"height":800}', { width: 1280, height: 800 }],
  ["no position", '{"width":1000,"height":800}', { width: 1280, height: 800 }],
  ["a torn file", '{"x":0,"y":4', { width: 1280, height: 800 }],
])("opens the window where it was: %s", async (_name, saved, expected) => {
  writeFileSync(BOUNDS_FILE, saved);
  const { desktop } = await startScriptedHost();
  const { x, y, width, height } = desktop.window.options;
  expect({ x, y, width, height }).toEqual({ x: undefined, y: undefined, ...expected });
});

test("remembers the window's last place before it was minimised", async () => {
  const { desktop, host } = await startScriptedHost();
  const place = { x: 10, y: 0, width: 1000, height: 700 };
  desktop.window.setBounds(place);
  await expect.poll(savedBounds).toEqual(place);
  desktop.window.setMinimized(true);
  desktop.window.setBounds({ ...place, y: -32000 });
  await host.quit();
  expect(savedBounds()).toEqual(place);
});

test("a later start shows the running window and goes", async () => {
  const { desktop } = await startScriptedHost();
  desktop.startAgain();
  expect(desktop.windows).toHaveLength(1);
  expect(desktop.window.timesShown).toBe(1);
  const later = createScriptedDesktop({ alreadyRuns: true });
  expect(await startHost(later)).toBeUndefined();
  expect(later.windows).toEqual([]);
});

test("on macOS the application outlives its window, and a new one gets what is sent from then on", async () => {
  const { desktop, host } = await startScriptedHost({ platform: "darwin" });
  await desktop.window.close();
  expect(host.getMainWindow()).toBeUndefined();
  host.sendToRenderer("onThemeChange", "dark");

  desktop.startAgain();
  expect(desktop.windows).toHaveLength(2);
  const page = desktop.window.loadPage();
  page.send({ type: "listening", kind: "onThemeChange" });
  desktop.setDark(true);
  expect(page.received).toEqual([{ type: "event", kind: "onThemeChange", payload: "dark" }]);
});

test("keeps the page's console in the log", async () => {
  const { desktop } = await startScriptedHost();
  const line = { source: "boot.js", line: 3 };
  desktop.window.writeToConsole({ severity: "error", text: "broken", ...line });
  desktop.window.writeToConsole({ severity: "warning", text: "odd", ...line });
  desktop.window.writeToConsole({ severity: "info", text: "fine", ...line });
  const entries = readFileSync(_getLogPath(), "utf8").trim().split("\n").slice(-3);
  expect(entries.map((entry) => JSON.parse(entry))).toMatchObject([
    {
      level: "INFO",
      scope: "Host",
      msg: "broken",
      data: { scope: "Renderer:ERR", src: "boot.js:3" },
    },
    { msg: "odd", data: { scope: "Renderer:WARN" } },
    { msg: "fine", data: { scope: "Renderer:LOG" } },
  ]);
});
