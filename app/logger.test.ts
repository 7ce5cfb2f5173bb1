/*
 * Runs the logger against a real file and reads back what it wrote, at the path the logger itself
 * names. Each test starts without a log folder, so the logger has to make it. The tests cover the
 * form of an entry, the turning over of a full file and the silence after a failed write.
 */
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { beforeEach, expect, test } from "vitest";
import { _getLogPath, createLogger, setLogLevel } from "./logger.ts";

const path = _getLogPath();
const lines = () => readFileSync(path, "utf8").trim().split("\n");

// With the console at "error", the debug entries below show that the level doesn't hold anything
// back from the file.
beforeEach(() => {
  setLogLevel("error");
  rmSync(dirname(path), { recursive: true, force: true });
});

test("writes one line for each entry, whatever the console shows", () => {
  const log = createLogger("Host");
  log.debug("start");
  log.child("Menu").info("ready", null);
  log.debug("failed", { error: new Error("no disk") });
  const [first, second, third] = lines().map((line) => JSON.parse(line));
  expect(Object.keys(first)).toEqual(["ts", "level", "scope", "msg"]);
  expect(second).toMatchObject({ level: "INFO", scope: "Host:Menu", msg: "ready", data: null });
  expect(third.data.error).toMatchObject({ name: "Error", message: "no disk" });
});

test("turns a full file over, and keeps three older ones", () => {
  mkdirSync(dirname(path), { recursive: true });
  const full = "x".repeat(5 * 1024 * 1024);
  // One byte under the limit. The size is checked before the entry is appended, so this entry
  // still goes in and carries the file past the limit.
  writeFileSync(path, full.slice(1));
  const log = createLogger("Host");
  log.debug("still fits");
  expect(existsSync(`${path}.1`)).toBe(false);

  // Exactly at the limit is already full. Each file moves up one number, and the text "older 3" is
  // dropped.
  writeFileSync(path, full);
  for (const age of [1, 2, 3]) writeFileSync(`${path}.${age}`, `older ${age}`);
  log.debug("new file");
  expect(lines()).toHaveLength(1);
  expect(readFileSync(`${path}.1`, "utf8")).toBe(full);
  expect(readFileSync(`${path}.2`, "utf8")).toBe("older 1");
  expect(readFileSync(`${path}.3`, "utf8")).toBe("older 2");
});

test("an entry that can't be written is lost without a word", () => {
  const log = createLogger("Host");
  // A file in the folder's place makes `mkdirSync` throw, which `append` swallows.
  writeFileSync(dirname(path), "a file where the folder should be");
  log.debug("no folder");
  rmSync(dirname(path));
  log.debug("works again");
  expect(lines()).toHaveLength(1);
});
