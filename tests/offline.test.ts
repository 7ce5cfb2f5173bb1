/** The web build in a browser that has visited the workspace before, without its server and after a new build. */

import { once } from "node:events";
import { readFileSync, writeFileSync } from "node:fs";
import type { Server } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { chromium, type Page } from "playwright";
import { expect, onTestFinished, test } from "vitest";
import { findBrowser } from "../app/desktop/find-browser.js";
import { inHome } from "../app/testing.ts";
import { createWebServer } from "../app/web/server.ts";
import { build } from "../tools/build.ts";
import { PAGES } from "./visitor.ts";

const UPDATE_NOTICE = "Update available";

const site = inHome("build/app");

async function serve(port = 0): Promise<{ port: number; stop(): Promise<void> }> {
  const server: Server = createWebServer(site).listen(port, "127.0.0.1");
  await once(server, "listening");
  const stop = async () => {
    server.closeAllConnections();
    if (server.listening) await once(server.close(), "close");
  };
  onTestFinished(stop);
  return { port: (server.address() as AddressInfo).port, stop };
}

/** Gives both pages another title, and the worker the name of another build. */
function buildAnew(title: string): void {
  const worker = readFileSync(join(site, "sw.js"), "utf8");
  const [name = ""] = /quib-v259-\w+/.exec(worker) ?? [];
  for (const file of ["sw.js", "index.html", "workspace.html"]) {
    const text = readFileSync(join(site, file), "utf8").replaceAll(name, "quib-v259-next");
    writeFileSync(join(site, file), text.replace(/<title>.*<\/title>/, `<title>${title}</title>`));
  }
}

const statusOf = (page: Page, file: string) =>
  page.evaluate<number>(`fetch("${file}").then(({ status }) => status)`);

test("both pages open without the server, and a new build shows at the next load", async () => {
  await build(inHome("build"), false);
  const first = await serve();
  const address = `http://quibra.localhost:${first.port}/`;
  const browser = await chromium.launch({ executablePath: findBrowser() });
  onTestFinished(() => browser.close());
  const context = await browser.newContext();
  const page = await context.newPage();
  const warnings: string[] = [];
  page.on("console", (line) => line.type() === "warning" && warnings.push(line.text()));

  await page.goto(`${address}workspace.html`);
  await expect.poll(() => page.evaluate("navigator.serviceWorker.controller")).toBeTruthy();
  // A missing file is the page's to see, but no answer to keep.
  expect(await statusOf(page, "later.js")).toBe(404);
  expect(await page.getByText(UPDATE_NOTICE).count()).toBe(0);
  await first.stop();

  for (const [path, view] of Object.entries(PAGES)) {
    await page.goto(`${address}${path}?from=bookmark`);
    await page.locator(view).first().waitFor({ state: "attached" });
  }
  expect(await statusOf(page, "faq/index.json")).toBe(200);
  expect(await statusOf(page, "later.js")).toBe(408);
  await expect
    .poll(() => warnings)
    .toContainEqual(expect.stringMatching(/^\[SW\] Fetch error: .+ \(cors\) http.+\/later\.js$/));

  const visitor = await context.newPage();
  buildAnew("Next");
  await serve(first.port);
  for (const path of Object.keys(PAGES)) {
    await visitor.goto(address + path);
    expect(await visitor.title()).toBe("Next");
  }
  // Browsers look for a new worker now and then. The page that was open all along is of the old
  // build, and the visitor's is not.
  await visitor.evaluate("navigator.serviceWorker.ready.then((worker) => worker.update())");
  await page.getByText(UPDATE_NOTICE).waitFor();
  await expect.poll(() => page.evaluate("caches.keys()")).toEqual(["quib-v259-next"]);
  expect(await visitor.getByText(UPDATE_NOTICE).count()).toBe(0);
});
