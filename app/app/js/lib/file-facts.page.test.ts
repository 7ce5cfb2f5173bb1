/*
 * Checks sizes and ages around the points where the unit changes.
 */
import { expect, test } from "vitest";
import { fmtRelDate, fmtSize } from "./file-facts.ts";

test("formats a file's size and age", () => {
  expect([1023, 1024, 1024 ** 2].map(fmtSize)).toEqual(["1023 B", "1.0 KB", "1.0 MB"]);
  // Ages round down: 150 seconds are 2.5 minutes, and 5400 are 1.5 hours.
  const ages = [-5, 50, 150, 5400].map((seconds) => fmtRelDate(Date.now() - seconds * 1000));
  expect(ages).toEqual(["just now", "just now", "2m ago", "1h ago"]);
  expect([fmtRelDate(new Date(2020, 2, 4).getTime()), fmtRelDate()]).toEqual(["Mar 4", ""]);
});
