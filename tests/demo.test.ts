/** The demo build in a visitor's browser. */

import { once } from "node:events";
import { readdirSync, readFileSync } from "node:fs";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { chromium } from "playwright";
import { beforeAll, expect, onTestFinished, test } from "vitest";
import { findBrowser } from "../app/desktop/find-browser.js";
import { inHome } from "../app/testing.ts";
import { createWebServer } from "../app/web/server.ts";
import { build, buildDemo } from "../tools/build.ts";
import { visit } from "./visitor.ts";

/** What only the demo's own code holds. */
const MARKS = /Reset Demo Data|QUIBRA_DEMO = true/;

/**
 * One script with a mark is enough. Only files directly in the assets folder are read.
 */
function hasDemoCode(page: string): boolean {
  const scripts = readdirSync(join(page, "assets")).filter((name) => name.endsWith(".js"));
  return scripts.some((name) => MARKS.test(readFileSync(join(page, "assets", name), "utf8")));
}

const DEMO = inHome("demo");
const BUILD = inHome("build");

beforeAll(async () => {
  await buildDemo(DEMO);
  await build(BUILD, false);
});

test("both pages of the demo open with the sample household, which no other build can load by itself", async () => {
  const site = join(DEMO, "app");
  // The true for the demo gives the false its meaning: it shows that the marks can still be found
  // in built scripts.
  expect([site, join(BUILD, "app")].map(hasDemoCode)).toEqual([true, false]);

  const server = createWebServer(site).listen(0, "127.0.0.1");
  await once(server, "listening");
  const browser = await chromium.launch({ executablePath: findBrowser() });
  onTestFinished(async () => {
    await browser.close();
    server.close();
  });
  const address = `http://quibra-demo.localhost:${(server.address() as AddressInfo).port}/`;
  for (const path of ["", "workspace.html"] as const) {
    const { page, consoleErrors } = await visit(browser, address, path);
    // The text may also stand in hidden elements, so the wait is for the first visible one.
    await page.getByText("Chase Checking").filter({ visible: true }).first().waitFor();
    expect(consoleErrors).toEqual([]);
  }
});

test("each build lists the packages that it contains, with their licenses", () => {
  const [demo, whole] = [DEMO, BUILD].map((folder) => {
    const notices = readFileSync(join(folder, "app/third-party-licenses.txt"), "utf8");
    // Takes the name from a heading that follows a line ending in an equals sign. For example,
    // "vite 1.2.3 (MIT)", then a blank line and some text, gives "vite". A heading without a
    // version, a license in brackets or a text below it is not matched.
    return notices.match(/(?<==\n)\S+(?= [\d.]+ \(.+\)\n\n\S)/g);
  });
  // They come from the host, from its parts that load later, from the page, and from a copy.
  const packages = ["chokidar", "nodemailer", "vite", "@napi-rs/keyring"];
  expect(whole).toEqual(expect.arrayContaining(packages));
  expect(demo).toContain("vite");
  // The whole build must list chokidar and the demo must not, so the two lists really differ.
  expect(demo).not.toContain("chokidar");
});
