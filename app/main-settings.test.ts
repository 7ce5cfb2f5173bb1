/*
 * Exercises the settings, the install date and the user id against real files in the user data
 * folder. Each test starts with that folder empty, writes files as an earlier run or a crash might
 * have left them, and checks what is loaded and what remains on disk.
 */
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import { userDataFolder } from "./lib/paths.ts";
import { getUserId } from "./lib/user-id.ts";
import { setLogLevel } from "./logger.ts";
import { getInstallDate, loadMainSettings, saveMainSettings } from "./main-settings.ts";

/**
 * Deleted with all it holds before each test, so the environment of the run decides whose files
 * those are.
 */
const folder = userDataFolder();
const file = join(folder, "settings.json");

beforeEach(() => {
  // Several tests make loading or saving fail on purpose, and those failures are logged as errors.
  vi.spyOn(console, "error").mockImplementation(() => {});
  setLogLevel("error");
  rmSync(folder, { recursive: true, force: true });
  mkdirSync(folder, { recursive: true });
});

test("settings are kept whole, other writers' keys too", () => {
  expect(loadMainSettings()).toEqual({});
  saveMainSettings({ autoUpdate: "off", cloudKitApiToken: null });
  // A save replaces the whole file, so whoever changes one key has to spread the loaded settings
  // first.
  saveMainSettings({ ...loadMainSettings(), theme: "dark" });
  expect(readFileSync(file, "utf8")).toBe(
    '{\n  "autoUpdate": "off",\n  "cloudKitApiToken": null,\n  "theme": "dark"\n}',
  );
});

// All three are valid JSON, so reading succeeds; it is `isRecord` that turns them down.
test.each(["null", "[1]", '"text"'])("settings holding %s count as none", (text) => {
  writeFileSync(file, text);
  expect(loadMainSettings()).toEqual({});
});

test("torn settings are set aside, not lost to the next save", () => {
  writeFileSync(file, '{"autoUpdate": "off", "refer');
  // This load also marks the file as unreadable, and that mark is what makes the save below rename
  // it to `.bad`.
  expect(loadMainSettings()).toEqual({});
  saveMainSettings({ theme: "dark" });
  expect(readFileSync(`${file}.bad`, "utf8")).toContain("autoUpdate");
});

test("settings that can't be written fail quietly and leave the old ones", () => {
  saveMainSettings({ theme: "dark" });
  // A folder under the temporary name can't be removed without `recursive`, so the write fails
  // before it touches the settings.
  mkdirSync(`${file}.new`);
  saveMainSettings({ theme: "light" });
  expect(loadMainSettings()).toEqual({ theme: "dark" });
});

test("the day of the first run stays", () => {
  const first = getInstallDate();
  expect(Math.abs(Date.now() - first)).toBeLessThan(10_000);
  writeFileSync(join(folder, "install-date.json"), '{"date":"2026-01-02T03:04:05.000Z"}');
  expect(getInstallDate()).toBe(Date.UTC(2026, 0, 2, 3, 4, 5));
});

test("an unreadable user id is not replaced", () => {
  // Reading a folder fails with something other than a `SyntaxError`, which `getUserId` passes on
  // instead of making a new id.
  mkdirSync(join(folder, "user-id.json"));
  expect(getUserId).toThrow();
});

test("the user id is random, stays the same and is the user's alone to read", () => {
  const id = getUserId();
  // Fourteen characters stand before the version digit 4 and 21 after it, 36 in all.
  expect(id).toMatch(/^[0-9a-f-]{14}4[0-9a-f-]{21}$/);
  expect(getUserId()).toBe(id);
  expect(statSync(join(folder, "user-id.json")).mode & 0o777).toBe(0o600);
});
