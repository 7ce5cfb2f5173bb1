/**
 * `npm run screenshot`: takes the README's pictures in the real window, with the sample household
 * loaded. `npm run screenshot -- VIEW FILE` takes one of another view of the sidebar.
 */

import { rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { useWindow } from "../app/desktop/testing.ts";
import type { DesktopWindow } from "../app/desktop/types.ts";
import { startApplication } from "../tests/application.ts";
import { useOwnHome } from "../tests/home.ts";
import { build } from "./build.ts";

/** The views that the README shows, by their ids in `view-table.ts`. */
const VIEWS = ["home", "transactions"];
const DOCS = join(import.meta.dirname, "../docs");
const SCREEN = { width: 1520, height: 900, deviceScaleFactor: 1.25, mobile: false };

/** A view counts as finished once the page has not changed for this long. */
const QUIET_MS = 500;

export default async function screenshot([view, file]: string[]): Promise<void> {
  const pictures = view
    ? [{ view, file: file ?? `${view}.png` }]
    : VIEWS.map((each) => ({ view: each, file: join(DOCS, `${each}.png`) }));
  // Loading the sample household erases all records, so it must not happen in the user's home.
  const home = useOwnHome();
  try {
    const folder = join(home, "build");
    await build(folder, false);
    const { window, quit } = await startApplication(folder);
    try {
      await loadSample(window);
      for (const picture of pictures) {
        writeFileSync(picture.file, await takePicture(window, picture.view));
        console.log(`The picture is in ${picture.file}`);
      }
    } finally {
      await quit();
    }
  } finally {
    rmSync(home, { recursive: true, force: true });
  }
}

async function loadSample(window: DesktopWindow): Promise<void> {
  const user = useWindow(() => window);
  const devTools = await user.devTools();
  await devTools.send("Emulation.setDeviceMetricsOverride", SCREEN);
  await devTools.send("Emulation.setEmulatedMedia", {
    features: [{ name: "prefers-color-scheme", value: "light" }],
  });

  await user.clickOn("[data-section-id=import]");
  await window.evaluate("void (confirm = () => true)");
  await user.clickOn(".import__demo button");
  // The Import view moves on to Transactions once the rows are stored.
  await waitFor(window, "#main .tv-tr");
}

async function takePicture(window: DesktopWindow, view: string): Promise<Buffer> {
  const user = useWindow(() => window);
  const devTools = await user.devTools();
  const entry = `[data-section-id="${view}"]`;
  await waitFor(window, entry);
  await user.clickOn(entry);
  // This moves the pointer out of the way, so that nothing is shown hovered.
  await devTools.send("Input.dispatchMouseEvent", { type: "mouseMoved", x: 0, y: 0 });
  await waitUntilQuiet(window);

  const { data } = await devTools.send("Page.captureScreenshot", { format: "png" });
  return Buffer.from(data, "base64");
}

/** Throws if nothing matches the selector within ten seconds. */
async function waitFor(window: DesktopWindow, selector: string): Promise<void> {
  const appeared = await window.evaluate(`new Promise((resolve) => {
    setTimeout(resolve, 10_000, false);
    const look = () =>
      document.querySelector(${JSON.stringify(selector)}) ? resolve(true) : requestAnimationFrame(look);
    look();
  })`);
  if (!appeared) throw new Error(`The window shows no ${selector}`);
}

async function waitUntilQuiet(window: DesktopWindow): Promise<void> {
  await window.evaluate(`new Promise((resolve) => {
    let timer = setTimeout(resolve, ${QUIET_MS});
    new MutationObserver(() => {
      clearTimeout(timer);
      timer = setTimeout(resolve, ${QUIET_MS});
    }).observe(document.body, { childList: true, subtree: true });
  })`);
}
