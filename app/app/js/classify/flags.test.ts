/*
 * Checks that the console gets the same flag functions as the code, and what they accept.
 */
import { expect, test } from "vitest";
import { allFlags, isFlagOn, setFlag } from "./flags.ts";

test("the console reaches the flags", () => {
  expect(globalThis.Quib).toEqual({ isFlagOn, allFlags, setFlag });
});

test("only true turns a flag on, and only a known one", () => {
  expect(setFlag("ner_enrichment", true)).toBe(true);
  expect(isFlagOn("ner_enrichment")).toBe(true);
  expect(setFlag("ner_enrichment", "yes")).toBe(false);
  // Objects inherit `toString`, so this name would pass a check with `in` instead of
  // `Object.hasOwn`.
  expect(() => setFlag("toString", true)).toThrow("[flags] unknown flag: toString");
  expect(allFlags()).toEqual({ verbose_soft_match: false, ner_enrichment: false });
});
