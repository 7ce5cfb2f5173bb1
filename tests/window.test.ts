/** The real host with its real window, without a screen. */

import { chmodSync, cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { BUILD_FOLDER, ensureBuilt } from "../tools/build.ts";
import { startApplication } from "./application.ts";

const folder = mkdtempSync(join(tmpdir(), "quibra-window-"));
const build = join(folder, "build");
/** What the host has handed to the system's browser, a line each. */
const opened = join(folder, "opened");

beforeAll(async () => {
  await ensureBuilt();
  cpSync(BUILD_FOLDER, build, { recursive: true });
  const entry = join(build, "app", "index.html");
  const page = readFileSync(entry, "utf8");
  writeFileSync(entry, page.replace("<head>", '<head><script src="first.js"></script>'));
  writeFileSync(join(build, "app", "first.js"), "var firstSeen = quib.appVersion;");

  writeFileSync(opened, "");
  for (const name of ["xdg-open", "open"]) {
    writeFileSync(join(folder, name), `#!/bin/sh\necho "$1" >> "${opened}"\n`);
    chmodSync(join(folder, name), 0o755);
  }
  process.env.PATH = folder + delimiter + process.env.PATH;
});

afterAll(() => rmSync(folder, { recursive: true, force: true }));

test("page and host talk over the bridge", async () => {
  const { host, window, quit } = await startApplication(build);
  const { version } = JSON.parse(readFileSync(join(build, "package.json"), "utf8"));
  expect(await window.evaluate("firstSeen")).toBe(version);
  expect(await window.evaluate("quib.getAppVersion()")).toMatchObject({ full: version });
  await expect(window.evaluate("quib.cloudKitSync.setConfig()")).rejects.toThrow("apiToken");

  await window.evaluate("quib.onThemeChange((theme) => { globalThis.seen = theme; })");
  host.sendToRenderer("onThemeChange", "dark");
  await expect.poll(() => window.evaluate("seen")).toBe("dark");
  await quit();
});

test("the window never shows another site, nor gives it the bridge", async () => {
  const visits: (string | undefined)[] = [];
  const site = createServer((request, response) => {
    visits.push(request.url);
    response.end("<script>document.title = typeof quib</script>");
  });
  await new Promise<void>((resolve) => site.listen(0, "127.0.0.1", resolve));
  const address = `http://127.0.0.1:${(site.address() as AddressInfo).port}`;

  const { window, quit } = await startApplication(build);
  const frame = `{
    const frame = document.createElement("iframe");
    document.body.append(frame);
    typeof frame.contentWindow.quib;
  }`;
  expect(await window.evaluate(frame)).toBe("undefined");
  await window.evaluate(`{ location.href = "${address}/away"; }`);
  await window.evaluate(`{ open("${address}/popup"); }`);
  await window.evaluate(`{ open("file:///etc/passwd"); }`);
  await expect
    .poll(() => readFileSync(opened, "utf8").trim().split("\n").sort())
    .toEqual([`${address}/away`, `${address}/popup`]);
  expect(await window.evaluate("location.origin")).toBe("https://app.quibra.localhost");
  expect(visits).toEqual([]);
  await quit();
  site.close();
});

test("records and the window's place are there at the next start", async () => {
  const first = await startApplication(build);
  const open = `const db = await new Promise((resolve) => {
    const request = indexedDB.open("quib");
    request.onsuccess = () => resolve(request.result);
  });`;
  await first.window.evaluate(`(async () => {
    ${open}
    const tx = db.transaction("accounts", "readwrite");
    tx.objectStore("accounts").put({ name: "Everyday", type: "checking" });
    await new Promise((resolve) => { tx.oncomplete = resolve; });
  })()`);
  await first.window.evaluate("resizeTo(1000, 640)");
  await expect.poll(() => first.window.getBounds()).toMatchObject({ width: 1000, height: 640 });
  await first.quit();

  const second = await startApplication(build);
  const accounts = await second.window.evaluate(`(async () => {
    ${open}
    const request = db.transaction("accounts").objectStore("accounts").getAll();
    return new Promise((resolve) => { request.onsuccess = () => resolve(request.result); });
  })()`);
  expect(accounts).toEqual([{ name: "Everyday", type: "checking" }]);
  expect(await second.window.evaluate("[outerWidth, outerHeight]")).toEqual([1000, 640]);
  await second.quit();
});
