/*
 * Sends the backup requests through the page's bridge to a scripted host and compares the answers
 * with the file in its data folder. The cases follow the copy from absent through written and read
 * to deleted twice, then a torn file and a failing write.
 */
import { mkdirSync, readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { inData, put, startScriptedHost } from "../testing.ts";

const FILE = inData("pre-import-backup.json");

test("keeps the safety copy until the page has it deleted", async () => {
  const { quib } = await startScriptedHost();
  const backup = { transactions: [{ raw: "CAFÉ" }] };
  expect(await quib.backupRead()).toBeNull();
  await quib.backupWrite(backup);
  expect(readFileSync(FILE, "utf8")).toBe(JSON.stringify(backup));
  expect(await quib.backupRead()).toEqual(backup);
  await quib.backupDelete();
  expect(await quib.backupExists()).toBe(false);
  await expect(quib.backupDelete()).resolves.toBeUndefined();
});

test("a torn copy exists, but reads as none", async () => {
  const { quib } = await startScriptedHost();
  // The JSON breaks off inside the array, so the file is there but cannot be parsed.
  put(FILE, '{"transactions":[');
  expect(await quib.backupExists()).toBe(true);
  expect(await quib.backupRead()).toBeNull();
});

test("the page learns of a copy that could not be written", async () => {
  const { quib } = await startScriptedHost();
  // A folder blocks the name that the write needs for its new file.
  mkdirSync(`${FILE}.new`);
  await expect(quib.backupWrite({ transactions: [] })).rejects.toThrow();
});
