/** The demo build in a visitor's browser. */

import { once } from "node:events";
import { readdirSync, readFileSync } from "node:fs";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { chromium } from "playwright";
import { expect, onTestFinished, test } from "vitest";
import { findBrowser } from "../app/desktop/find-browser.js";
import { inHome } from "../app/testing.ts";
import { createWebServer } from "../app/web/server.ts";
import { build, buildDemo } from "../tools/build.ts";

/** What only the demo's own code holds. */
const MARKS = /Reset Demo Data|QUIBRA_DEMO = true/;

function hasDemoCode(page: string): boolean {
  const scripts = readdirSync(join(page, "assets")).filter((name) => name.endsWith(".js"));
  return scripts.some((name) => MARKS.test(readFileSync(join(page, "assets", name), "utf8")));
}

test("both pages of the demo open with the sample household, which no other build can load by itself", async () => {
  const site = inHome("demo/app");
  await buildDemo(inHome("demo"));
  await build(inHome("build"), false);
  expect([site, inHome("build/app")].map(hasDemoCode)).toEqual([true, false]);

  const server = createWebServer(site).listen(0, "127.0.0.1");
  await once(server, "listening");
  const browser = await chromium.launch({ executablePath: findBrowser() });
  onTestFinished(async () => {
    await browser.close();
    server.close();
  });
  const address = `http://quibra-demo.localhost:${(server.address() as AddressInfo).port}/`;
  for (const path of ["", "workspace.html"]) {
    // Each has a storage of its own, and so is a first visit.
    const page = await browser.newPage();
    const errors: string[] = [];
    page.on("console", (line) => line.type() === "error" && errors.push(line.text()));
    page.on("pageerror", ({ message }) => errors.push(message));
    await page.goto(address + path);
    await page.getByText("Chase Checking").filter({ visible: true }).first().waitFor();
    expect(errors).toEqual([]);
  }
});
