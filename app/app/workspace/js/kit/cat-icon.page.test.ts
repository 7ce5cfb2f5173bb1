/*
 * Takes the glyph cache through both of its states in one test, first without the icon set and
 * then with it. The order matters, because the cache stays filled once it has been drawn.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { CATEGORY_TREE } from "#js/classify/categories.ts";
import { _catIconSvg } from "./cat-icon.ts";

test("every category has its icon, drawn once, as soon as the icon set is there", () => {
  const { lucide } = globalThis;
  onTestFinished(() => {
    globalThis.lucide = lucide;
  });
  globalThis.lucide = undefined;
  expect(_catIconSvg("Dining", "Coffee")).toBeUndefined();

  // The spy passes each call on, so the glyphs get drawn while the calls are counted.
  const createIcons = vi.fn(lucide?.createIcons);
  globalThis.lucide = { createIcons };
  const all = CATEGORY_TREE.flatMap(({ label, subs }) =>
    ["", ...subs.map((sub) => sub.label)].map((sub) => ({ label, sub })),
  );
  expect(all.filter(({ label, sub }) => !_catIconSvg(label, sub)?.childElementCount)).toEqual([]);
  expect(_catIconSvg("Dining", "Coffee")).not.toBe(_catIconSvg("Dining", "Coffee"));
  expect(createIcons).toHaveBeenCalledOnce();
});
