/*
 * Mounts the whole kit once in a real browser and checks it as one page: that icons are drawn,
 * that accessibility checks pass in each theme and system appearance, and that a window 400 wide
 * is enough. The tests share that page, so a theme set in one stays for those after it.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { cdp, page } from "vitest/browser";
import { all, box, frames, seriousAxeFindings } from "#js/ui/testing.ts";
import { applyTheme } from "../../app/app/next/js/appearance.ts";
import { THEMES } from "../../app/app/next/js/theme-registry.ts";
import { mountKit } from "./kit-page.ts";

/**
 * Set up before the page is mounted, so warnings given while the widgets are built are counted
 * too.
 */
const warnings = vi.spyOn(console, "warn");

const setSystem = (features: { name: string; value: string }[]) =>
  cdp().send("Emulation.setEmulatedMedia", { features });

beforeAll(async () => {
  mountKit(document.body);
  await frames();
  // The pictures of open popovers are checked as if they were the real ones.
  for (const picture of all(".kit-picture")) picture.inert = false;
  // Waits up to 20 seconds for real popovers to go, which leaves the pictures to be checked.
  await vi.waitUntil(() => all("body > .quib-popover:not([hidden])").length === 0, 20_000);
});
afterAll(() => setSystem([]));

test("every glyph that the widgets name is drawn", () => {
  expect([all("i[data-lucide]"), warnings.mock.calls]).toEqual([[], []]);
});

test("an accessibility check finds nothing serious", async () => {
  expect(await seriousAxeFindings()).toEqual([]);
});

// Gives two cases for each theme, one with a light system and one with a dark one.
test.each(THEMES.flatMap(({ id }) => ["light", "dark"].map((system) => [id, system])))(
  "texts have contrast enough in %s on a %s system",
  async (theme = "", system = "") => {
    await setSystem([
      { name: "prefers-color-scheme", value: system },
      { name: "prefers-reduced-motion", value: "reduce" },
    ]);
    applyTheme(theme);
    await frames();
    expect(await seriousAxeFindings({ runOnly: ["color-contrast"] })).toEqual([]);
  },
);

test("in a narrow window nothing reaches beyond its edge", async () => {
  await page.viewport(400, 700);
  await frames();
  expect(all(".kit-host > *").filter((el) => box(el).right > 400)).toEqual([]);
  expect(document.documentElement.scrollWidth).toBe(400);
  await page.viewport(1000, 700);
});
