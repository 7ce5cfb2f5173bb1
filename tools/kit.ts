/**
 * `npm run kit`: serves a page with every widget in every state, which follows the sources as they
 * change. `npm run kit -- FOLDER` saves pictures of it there instead, in every look.
 */

import { join } from "node:path";
import { chromium } from "playwright";
import { findBrowser } from "../app/desktop/find-browser.js";
import { ANY_PORT, serveSources } from "./vite/serve.ts";

const PORT = 5312;
const PAGE = "tools/kit/index.html";
const WIDTHS = [1280, 480];

export default async function kit([folder]: string[]): Promise<void> {
  const { address, vite } = await serveSources(folder === undefined ? PORT : ANY_PORT, {
    root: join(import.meta.dirname, ".."),
    optimizeDeps: { entries: [PAGE] },
  });
  if (folder === undefined) {
    console.log(`The widgets are at ${address}${PAGE}`);
    return;
  }
  try {
    await savePictures(address + PAGE, folder);
  } finally {
    await vite.close();
  }
}

/** One for each section, theme, appearance of the system and width of the window. */
async function savePictures(address: string, folder: string): Promise<void> {
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const page = await browser.newPage({ reducedMotion: "reduce" });
  page.on("pageerror", (error) => console.error(error));
  await page.goto(address);
  const themes = page.getByLabel("Theme");
  for (const option of await themes.locator("option").all()) {
    const theme = await option.getAttribute("value");
    await themes.selectOption(theme);
    for (const colorScheme of ["light", "dark"] as const) {
      await page.emulateMedia({ colorScheme });
      for (const width of WIDTHS) {
        await page.setViewportSize({ width, height: 900 });
        for (const section of await page.locator(".kit-section").all()) {
          const name = `${await section.getAttribute("id")}-${theme}-${colorScheme}-${width}.png`;
          await section.screenshot({ path: join(folder, name) });
        }
      }
    }
  }
  await browser.close();
  console.log(`The pictures are in ${folder}`);
}
