/*
 * Checks that a stored id is reused, that a missing or unsuitable one is replaced and saved, and
 * that the id stays stable when saving fails.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { getDeviceId, resetDeviceIdForTests } from "./device-id.ts";

const KEY = "quib.deviceId.v1";
const MINTED = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/;

beforeEach(resetDeviceIdForTests);
afterEach(() => void vi.restoreAllMocks());

test("keeps a stored id as it is written", () => {
  localStorage.setItem(KEY, "0F8FAD5B-D9CB-469F-A165-70867728950E");
  expect(getDeviceId()).toBe("0F8FAD5B-D9CB-469F-A165-70867728950E");
});

// The second value has a 1 where a version 4 UUID has its 4, so it is replaced.
test.each([null, "0f8fad5b-d9cb-169f-a165-70867728950e"])("mints one in place of %s", (stored) => {
  if (stored) localStorage.setItem(KEY, stored);
  expect(getDeviceId()).toMatch(MINTED);
  expect(localStorage.getItem(KEY)).toBe(getDeviceId());
});

test("stays the same where it cannot be stored", () => {
  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new Error("full");
  });
  expect(getDeviceId()).toBe(getDeviceId());
});
