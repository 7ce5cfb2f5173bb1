/*
 * Compares the icons that the merchant list names with the picture files on disk.
 */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { MERCHANTS } from "./merchants.ts";

test("each merchant's icon has a picture, which `npm run merchant-icons` draws", () => {
  const folder = join(import.meta.dirname, "../data/icons");
  const pictures = JSON.parse(readFileSync(join(folder, "merchants.json"), "utf8"));
  const icons = MERCHANTS.flatMap(({ icon }) => icon ?? []);
  // An icon that `merchants.json` lacks becomes the file name "undefined", so it is reported as
  // not drawn.
  const isDrawn = (icon: string) => existsSync(join(folder, "merchants", String(pictures[icon])));
  expect(icons.length).toBeGreaterThan(0);
  expect(icons.filter((icon) => !isDrawn(icon))).toEqual([]);
});
