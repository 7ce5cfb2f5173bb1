/*
 * Runs the development server on a port of its own and looks at it through a real browser. One
 * server, one page and one list of failures serve all the tests, so each test begins with the page
 * where the one before left it and navigates first if it needs another. The cache lies in a
 * temporary folder, apart from the one that `npm run dev` uses, and goes when the tests end.
 */
import { mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Browser, chromium, type Page } from "playwright";
import { afterAll, beforeAll, expect, test } from "vitest";
import { findBrowser } from "../app/desktop/find-browser.js";
import { PAGE_FOLDER } from "./build.ts";
import { serveDevPage } from "./dev.ts";
import { ANY_PORT, type SourceServer } from "./vite/serve.ts";

const cache = mkdtempSync(join(tmpdir(), "quibra-dev-"));
const failures: string[] = [];
let server: SourceServer;
let browser: Browser;
let page: Page;

beforeAll(async () => {
  server = await serveDevPage(ANY_PORT, cache);
  browser = await chromium.launch({ executablePath: findBrowser() });
  page = await browser.newPage();
  // The listeners are in place before the first navigation, so errors during loading are caught as
  // well.
  page.on("pageerror", (error) => failures.push(error.message));
  page.on("console", (message) => message.type() === "error" && failures.push(message.text()));
  // Without a listener Playwright dismisses dialogs, which answers a confirmation with no.
  page.on("dialog", (dialog) => dialog.accept());
});

afterAll(async () => {
  // The `?.` lets the cleanup run when the setup failed before it had set these.
  await browser?.close();
  await server?.vite.close();
  rmSync(cache, { recursive: true, force: true });
});

test("listens on the loopback address only", () => {
  expect(server.vite.httpServer?.address()).toMatchObject({ address: "127.0.0.1" });
});

test("serves a working page, with its early scripts, model, pictures and sample data", async () => {
  await page.goto(`${server.address}#/import`);
  await page.getByRole("button", { name: "Load demo data" }).click();
  await page.locator(".tv-tr img").first().waitFor();

  // Boot logging sets this to null when it takes over from the early capture.
  expect(await page.evaluate("__earlyErrorHandler__")).toBeNull();
  expect(await page.locator("#nav-mount svg.lucide").count()).toBeGreaterThan(0);
  // The promise of `decode` rejects for a picture that cannot be decoded, which fails the test;
  // being in the document is not enough.
  await page.evaluate(`document.querySelector(".tv-tr img").decode()`);
  const loadModel = `import("/js/classify/classify.ts").then((m) => m.ensureClassifier()).then(Boolean)`;
  expect(await page.evaluate(loadModel)).toBe(true);
  // Checked last, so that it covers every step above.
  expect(failures).toEqual([]);
});

test("serves the workspace, which knows its version", async () => {
  await page.goto(`${server.address}workspace.html`);
  const { version } = JSON.parse(readFileSync("package.json", "utf8"));
  expect(await page.locator("meta[name=version]").getAttribute("content")).toBe(version);
  await page.locator("#tableWrap:not([aria-busy=true])").waitFor({ state: "attached" });
});

test.each(["next/js/shell.ts", "icons.ts"])("reloads the page when %s changes", async (file) => {
  const connected = page.waitForEvent("console", (line) => line.text() === "[vite] connected.");
  await page.goto("about:blank");
  await page.goto(server.address);
  // The reload is sent over this connection, so a change emitted earlier would go unnoticed.
  await connected;
  await page.locator("#main > *").first().waitFor();

  const reloaded = page.waitForEvent("load");
  // Emitting the watcher's event stands in for an edit, and leaves the source file untouched.
  server.vite.watcher.emit("change", join(PAGE_FOLDER, file));
  await reloaded;
});
