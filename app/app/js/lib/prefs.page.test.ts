/*
 * Checks preferences against the browser's real local storage, including torn JSON, failed writes
 * and blocked access.
 */
import { afterEach, expect, test, vi } from "vitest";
import { prefKeys, readJsonPref, readPref, removePref, writeJsonPref, writePref } from "./prefs.ts";

// The mocks go first, since `localStorage` would still throw here after the blocked storage test.
afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

test("keeps text and JSON until they are removed", () => {
  writePref("width", "200");
  writeJsonPref("columns", { date: 80 });
  expect(prefKeys().sort()).toEqual(["columns", "width"]);
  expect([readPref("width"), readJsonPref("columns")]).toEqual(["200", { date: 80 }]);
  removePref("width");
  expect(readPref("width")).toBeUndefined();
});

test("what cannot be read is absent, and what cannot be written leaves the old value", () => {
  writePref("columns", "{torn");
  expect(readJsonPref("columns")).toBeUndefined();
  expect(readJsonPref("never stored")).toBeUndefined();

  // The first write exceeds the storage quota. The second fails in `JSON.stringify`, which rejects
  // a BigInt, before storage is touched.
  writePref("columns", "x".repeat(20_000_000));
  writeJsonPref("columns", { count: 1n });
  expect(readPref("columns")).toBe("{torn");
});

// The getter itself throws, so even reaching for `localStorage` has to happen inside the guarded
// call.
test("blocked storage fails nobody", () => {
  vi.spyOn(window, "localStorage", "get").mockImplementation(() => {
    throw new DOMException("Access is denied", "SecurityError");
  });
  writePref("width", "200");
  writeJsonPref("width", 200);
  removePref("width");
  expect([readPref("width"), readJsonPref("width"), prefKeys()]).toEqual([
    undefined,
    undefined,
    [],
  ]);
});
