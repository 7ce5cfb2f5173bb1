import { expect, test } from "vitest";
import { MERCHANTS } from "./merchants.ts";

test("no two merchants have the same pattern", () => {
  const patterns = MERCHANTS.map(({ p }) => p.toUpperCase());
  expect(patterns.filter((pattern, index) => patterns.indexOf(pattern) < index)).toEqual([]);
});

test("a merchant has one icon, whichever pattern finds it", () => {
  const withIcon = MERCHANTS.filter(({ icon }) => icon !== undefined);
  const icons = new Map(withIcon.map(({ name, icon }) => [name, icon]));
  expect(withIcon.filter(({ name, icon }) => icon !== icons.get(name))).toEqual([]);
});

test("patterns hold only what a bank writes, and icons are file names", () => {
  const pattern = /^[A-Z0-9&'*+./:-][A-Z0-9&'*+./: -]{2,}$/i;
  expect(MERCHANTS.map(({ p }) => p).filter((p) => !pattern.test(p))).toEqual([]);
  const icons = MERCHANTS.flatMap(({ icon }) => icon ?? []);
  expect(icons.filter((icon) => !/^[a-z0-9]+$/.test(icon))).toEqual([]);
});
