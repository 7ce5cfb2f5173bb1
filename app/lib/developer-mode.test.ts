/*
 * Checks when developer mode is on and which port it picks.
 */
import { expect, test } from "vitest";
import { findDebugPort } from "./developer-mode.ts";

// parseInt reads 6001 from "6001x". "abc" gives NaN and "0" gives 0, so both fall back to 5302.
test.each([
  [[], {}, undefined],
  [[], { QUIBRA_DEBUG: "true" }, undefined],
  [[], { QUIBRA_DEBUG: "1" }, 5302],
  [["--dev"], { QUIB_DESKTOP_DEBUG_PORT: "abc" }, 5302],
  [["--dev"], { QUIB_DESKTOP_DEBUG_PORT: "0" }, 5302],
  [["--dev"], { QUIB_DESKTOP_DEBUG_PORT: "6001x" }, 6001],
])("with %j and %j the developer API's port is %s", (argv, env, port) => {
  expect(findDebugPort(argv, env)).toBe(port);
});
