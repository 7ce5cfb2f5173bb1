/*
 * Pins down version arithmetic and feed parsing with fixed inputs and exact results.
 */
import { expect, test } from "vitest";
import { compareVersions, decrementVersion, parseUpdateYaml } from "./update-config.ts";

// The result is the first difference that isn't zero: 2 - 10 gives -8. A beta number stands in for
// the patch, so 32 - 29 gives 3.
test.each([
  ["1.2.0", "1.10.0", -8],
  ["2.0.0", "1.9.9", 1],
  ["1.0.0-beta.32", "1.0.29", 3],
  ["1.0.7", "1.0.7", 0],
])("%s against %s is %i", (a, b, difference) => expect(compareVersions(a, b)).toBe(difference));

test("counts a version back, where there is one before it", () => {
  expect(["1.0.29", "1.0.0-beta.32"].map(decrementVersion)).toEqual(["1.0.28", "1.0.0-beta.31"]);
  // Zero has nothing before it, and "1.2" lacks a third number.
  for (const version of ["1.0.0", "1.0.3-beta.0", "1.2"]) {
    expect(() => decrementVersion(version)).toThrow(`Cannot decrement: ${version}`);
  }
});

test("tells a feed's own fields from those of its files", () => {
  const lines = [
    "version: 1.0.2",
    "files:",
    "  - url: a.tar.gz",
    "    sha512: AA==",
    "    size: 12",
    "    version: 9",
    "  - url: https://example.com/b",
    "path: a.tar.gz",
    "sha512: BB==",
    "releaseDate: '2026-01-02T03:04:05Z'",
  ];
  // The indented version 9 must not replace 1.0.2, and the carriage returns must be trimmed away.
  expect(parseUpdateYaml(lines.join("\r\n"))).toEqual({
    version: "1.0.2",
    files: [{ url: "a.tar.gz", sha512: "AA==", size: 12 }, { url: "https://example.com/b" }],
    path: "a.tar.gz",
    sha512: "BB==",
    releaseDate: "'2026-01-02T03:04:05Z'",
  });
});
