/*
 * Drives a real headless browser window and checks it from outside, by what the accessibility tree
 * shows, by real mouse and key input and by scripts run in the page. One window is opened before
 * the first test and shared, so its focus, size, history and ports carry over from test to test.
 * Its callbacks fill three arrays: `clicked` and `opened` are emptied before each test, while
 * `ports` keeps growing and is read by its length or its last entry. The order of the tests
 * matters: the bounds expected at closing are those the size test left behind.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Protocol } from "devtools-protocol";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import type { DevTools } from "./devtools.ts";
import { chooseFolder, openFiles } from "./dialogs.ts";
import { findBrowser } from "./find-browser.js";
import { useWindow } from "./testing.ts";
import type { PagePort, WindowOptions } from "./types.ts";
import { type BrowserWindow, openWindow, type WindowContext } from "./window.ts";

const ORIGIN = "https://app.quibra-test.localhost";
/**
 * Scripts in the tests reach `shell` and `field` as globals, through their ids. The full height
 * lets a test see whether the page fills exactly the room below the menu. The key listener claims
 * Ctrl+K, which is also the shortcut of the Palette item.
 */
const PAGE = `<!doctype html>
<style>html, body, #shell { height: 100%; margin: 0 }</style>
<div id="shell"><input id="field"></div>
<script>
  addEventListener("keydown", (event) => {
    if (event.ctrlKey && event.key === "k") event.preventDefault();
  });
</script>`;
/** Tells the page around it what it has got of the window. */
const INNER_PAGE = `<script>
  const names = Object.getOwnPropertyNames(globalThis);
  parent.postMessage(names.filter((name) => /^(port|frame|tellHost|quibra.*)$/.test(name)), "*");
</script>`;

/**
 * New for each run, so the browser profile inside it starts with no stored data.
 */
const folder = mkdtempSync(join(tmpdir(), "quibra-desktop-"));
const clicked: string[] = [];
const opened: string[] = [];
const ports: PagePort[] = [];
let otherSite: Server;
let window: BrowserWindow;
let devTools: DevTools;

/**
 * Takes a function, not the window, because `window` is assigned later and replaced when a test
 * reopens it.
 */
const { names, mouse, click, press } = useWindow(() => window);

beforeAll(async () => {
  // Port 0 lets the system pick a free one. The address differs from `ORIGIN`, which makes this
  // the foreign site for the frame test.
  otherSite = createServer((_, response) => {
    response.setHeader("content-type", "text/html");
    response.end(INNER_PAGE);
  }).listen(0, "127.0.0.1");
  window = await open();
  devTools = (await window.opened).page.devTools;
});

afterAll(async () => {
  // `window` is unset if the first opening failed. The browser has to end before the folder goes,
  // since its profile lies in there.
  await window?.close();
  otherSite.close();
  rmSync(folder, { recursive: true, force: true });
});

beforeEach(() => {
  // Emptied in place, because the callbacks given to the window hold on to these same arrays.
  clicked.length = 0;
  opened.length = 0;
});

const options: WindowOptions = {
  title: "Quibra",
  width: 1000,
  height: 700,
  minWidth: 900,
  minHeight: 500,
  icon: join(import.meta.dirname, "../icon.png"),
  background: { light: "#F4F3EE", dark: "#1C1917" },
  origin: ORIGIN,
  entry: "/",
  // Any path but `/inner` gets the full page, so `/other` is a second working document for the
  // history test.
  answer: async (path) => ({
    status: 200,
    headers: { "content-type": "text/html" },
    body: Buffer.from(path === "/inner" ? INNER_PAGE : PAGE),
  }),
  script: "(port) => { globalThis.port = port; }",
  devTools: false,
  developerMode: false,
};

/**
 * The profile path is the same for each window opened with this context, which is how stored data
 * outlives a closed window.
 */
const context: WindowContext = {
  browser: findBrowser(),
  profile: join(folder, "browser"),
  headless: true,
  version: "1.2.3",
  openExternal: (url) => opened.push(url),
  onAppearance() {},
  onQuit() {},
};

/**
 * The listener for documents is added before `opened` is awaited, because the entry page loads
 * during the opening and its port could otherwise be missed. The menu counts as ready once "File"
 * appears in the accessibility tree.
 */
async function open(): Promise<BrowserWindow> {
  const next = openWindow(options, context);
  const item = (label: string, shortcut?: string) => ({
    label,
    ...(shortcut && { shortcut }),
    click: () => clicked.push(label),
  });
  next.onDocument((port) => ports.push(port));
  // `createStandardItems` has no item for `services`, so this menu also covers a role that the
  // platform doesn't supply.
  next.setMenu([
    { label: "File", items: [item("Export", "E"), item("Website"), { role: "services" }] },
    {
      label: "Edit",
      items: [item("Undo", "Z"), item("Redo", "Shift+Z"), { role: "paste" }, { role: "selectAll" }],
    },
    { label: "View", items: [item("Palette", "K"), { role: "zoomIn" }, { role: "resetZoom" }] },
    { label: "Help", items: [item("Help", "?"), { role: "about" }] },
  ]);
  // A browser that fails to start rejects here at once, instead of using up the 20 seconds below.
  await next.opened;
  // Not a poll, because the file opens its first window before its first test.
  await vi.waitFor(
    async () => expect(await useWindow(() => next).names("menuitem")).toContain("File"),
    20_000,
  );
  return next;
}

test("the page begins below the menu, and its scripts find no trace of it", async () => {
  const look = `(() => {
    const { top, bottom } = shell.getBoundingClientRect();
    const globals = Object.getOwnPropertyNames(globalThis);
    return {
      top,
      isFilled: bottom === innerHeight && document.documentElement.scrollHeight === innerHeight,
      hasMenu: document.documentElement.outerHTML.includes("Export"),
      root: document.body.shadowRoot,
      globals: globals.filter((name) => ["tellHost", "frame"].includes(name)),
    };
  })()`;
  // The menu takes the top 28 pixels. `isFilled` holds if the shell still ends at the bottom of
  // the viewport and nothing scrolls, so the page must have become shorter, not just moved down.
  const seen = { top: 28, isFilled: true, hasMenu: false, root: null, globals: [] };
  expect(await window.evaluate(look)).toEqual(seen);

  // In print the menu gives its room back, so `top` falls from 28 to 0. The emulation belongs to
  // the shared window and has to end before later tests look for the menu.
  await devTools.send("Emulation.setEmulatedMedia", { media: "print" });
  expect(await window.evaluate(look)).toEqual({ ...seen, top: 0 });
  expect(await names("menubar")).toEqual([]);
  await devTools.send("Emulation.setEmulatedMedia", { media: "" });
});

test.each([
  { case: "a shortcut reaches its item", keys: "Control+e", reaches: ["Export"] },
  { case: "also from a field", keys: "Control+e", focus: "field", reaches: ["Export"] },
  { case: "Shift makes another one", keys: "Control+Shift+Z", reaches: ["Redo"] },
  { case: "but belongs to some signs", keys: "Control+Shift+?", reaches: ["Help"] },
  { case: "a letter alone is none", keys: "e", reaches: [] },
  { case: "what the page used is gone", keys: "Control+k", reaches: [] },
  { case: "a field undoes its own text", keys: "Control+z", focus: "field", reaches: [] },
])("$case: $keys", async ({ keys, focus, reaches }) => {
  // `focus` is an element's id, so "field" becomes `field.focus()`. Without one, the blur removes
  // a focus that an earlier case left.
  await window.evaluate(focus ? `${focus}.focus()` : "document.activeElement.blur()");
  await press(keys);
  // No polling is needed, even to show that nothing was clicked: `press` ends with a round trip to
  // the page, after which the host has heard its messages.
  expect(clicked).toEqual(reaches);
});

test("the page can't press the menu's keys", async () => {
  const options = `{ key: "e", code: "KeyE", ctrlKey: true, bubbles: true }`;
  // The same key and modifier as the real Control+E that reaches Export above, but an event made
  // by a script has `isTrusted` false.
  await window.evaluate(`document.body.dispatchEvent(new KeyboardEvent("keydown", ${options}))`);
  expect(clicked).toEqual([]);
});

test("keys open the menu, choose from it and give the focus back", async () => {
  await window.evaluate("field.focus()");
  // This is the key for the context menu.
  await press("Shift+F10");
  expect(await window.evaluate("document.activeElement.id")).toBe("field");
  await press("F10");
  await press("ArrowDown");
  expect(await names("menuitem")).toContain("Website");
  // A letter moves to the item that begins with it, here from Export to Website; Enter then
  // chooses it.
  await press("w");
  await press("Enter");
  expect(clicked).toEqual(["Website"]);
  expect(await window.evaluate("document.activeElement.id")).toBe("field");

  await press("Alt+v");
  expect(await names("menuitem")).toContain("Palette Ctrl+K");
  await press("Escape");
  expect(await names("menuitem")).not.toContain("Palette Ctrl+K");
});

test("the mouse chooses by two clicks or by one long press, and leaves by a press outside", async () => {
  await click("File");
  await click("Export Ctrl+E");
  // `mouse` looks its target up by name at the moment of the call. "Help Ctrl+?" can therefore be
  // found only if moving with the button held has opened the Help menu; otherwise `centreOf`
  // throws.
  await mouse("mousePressed", "File");
  await mouse("mouseMoved", "Help");
  await mouse("mouseReleased", "Help Ctrl+?");
  expect(clicked).toEqual(["Export", "Help"]);

  await click("File");
  // Sent directly because `mouse` needs a named target, and this point is bare page. No release
  // follows: the press alone must close the menu.
  await devTools.send("Input.dispatchMouseEvent", {
    type: "mousePressed",
    x: 500,
    y: 400,
    button: "left",
    clickCount: 1,
  });
  expect(await names("menuitem")).not.toContain("Website");
});

test("the standard items act on the field and the page", async () => {
  // The selection starts out empty, so a selected "spent" can only come from the menu item. The
  // check polls because the item sends its command without waiting for it.
  await window.evaluate(`field.value = "spent"; field.focus(); field.setSelectionRange(0, 0)`);
  await click("Edit");
  await click("Select All Ctrl+A");
  await expect.poll(() => window.evaluate("getSelection().toString()")).toBe("spent");

  const width = "innerWidth";
  expect(await window.evaluate(width)).toBe(1000);
  // The item's shortcut is "+", but the key without Shift must work too. One step takes the scale
  // from 1 to 1.1, which lays the page out narrower than 1000; Control+0 restores it for the tests
  // that follow.
  await press("Control+=");
  await expect.poll(() => window.evaluate(width)).toBeLessThan(1000);
  await press("Control+0");
  await expect.poll(() => window.evaluate(width)).toBe(1000);

  await click("Help");
  await click("About Quibra");
  await expect.poll(() => names("dialog")).toEqual(["About Quibra"]);
  await click("OK");
  expect(await names("dialog")).toEqual([]);
});

test("the window shows its own site only; web addresses go to the system browser", async () => {
  // The `0` gives `evaluate` a plain value to return in place of the result of `open`.
  await window.evaluate(`open("https://example.com/opened"), 0`);
  await window.evaluate(`location.href = "https://example.com/went"`);
  await window.evaluate(`{
    const link = document.createElement("a");
    link.href = "mailto:help@example.com";
    document.body.append(link);
    link.click();
  }`);
  await expect
    .poll(() => opened)
    .toEqual(["https://example.com/opened", "https://example.com/went", "mailto:help@example.com"]);
  expect(await window.evaluate("location.href")).toBe(`${ORIGIN}/`);
});

test.each(["own", "other"])("a frame with a document of the %s site has no port", async (site) => {
  const { port } = otherSite.address() as AddressInfo;
  const url = site === "own" ? `${ORIGIN}/inner` : `http://127.0.0.1:${port}/`;
  const told = await window.evaluate(`new Promise((resolve) => {
    addEventListener("message", ({ data }) => resolve(data), { once: true });
    const frame = document.createElement("iframe");
    frame.src = ${JSON.stringify(url)};
    document.body.append(frame);
  })`);
  // The inner page reports which of the host's names it finds among its globals. The top page does
  // have `port`, set by the window's script, so an empty list shows that the script did not run in
  // the frame.
  expect(told).toEqual([]);
});

test("Back and Forward stay in the site and keep the port, also after a reload", async () => {
  const history = async () =>
    (await devTools.send("Page.getNavigationHistory")).entries.map(({ url }) => url);
  // Makes a move in the page and checks what became of the document. The timeout lets `evaluate`
  // answer before the move can destroy its document. A global survives a move within the document
  // and is lost with a new one, which must also bring exactly one new port. Finally the page sends
  // its address through the latest port, to show that it still works.
  async function expectWorking(move: string, address: string, document: "same" | "new") {
    const before = ports.length;
    await window.evaluate(`globalThis.seen = "same"; void setTimeout(() => { ${move} })`);
    await expect.poll(() => ports.length).toBe(document === "new" ? before + 1 : before);
    await expect.poll(() => window.evaluate("location.href")).toBe(ORIGIN + address);
    // A document from the browser's cache would not tell the host again what it listens for.
    expect(await window.evaluate("globalThis.seen ?? 'new'")).toBe(document);
    const heard = new Promise((resolve) => ports.at(-1)?.onText(resolve));
    await window.evaluate("port.post(location.href)");
    expect(await heard).toBe(ORIGIN + address);
  }
  expect(await history()).toEqual([`${ORIGIN}/`]);

  await expectWorking("location.hash = 'review'", "/#review", "same");
  await expectWorking("location.reload()", "/#review", "new");
  await expectWorking("history.back()", "/", "same");
  await expectWorking("location.assign('/other')", "/other", "new");
  await expectWorking("history.back()", "/", "new");
  await expectWorking("history.forward()", "/other", "new");
  await expectWorking("history.back()", "/", "new");
  // Going back from `/#review` and then loading `/other` drops the forward entry, so two remain of
  // the three addresses visited.
  expect(await history()).toEqual([`${ORIGIN}/`, `${ORIGIN}/other`]);
  await expect.poll(() => names("menuitem")).toContain("File");
});

test.each([
  { on: "empty space", html: "<p id=at>&nbsp;</p>", shows: false },
  { on: "a text field", html: "<input id=at>", shows: true },
  { on: "a text area", html: "<textarea id=at></textarea>", shows: true },
  { on: "a read-only field", html: "<input id=at readonly>", shows: false },
  { on: "a date field", html: "<input id=at type=date>", shows: false },
  { on: "selected text", html: "<b id=at class=selected>Rent</b>", shows: true },
  { on: "other text", html: "<b class=selected>Rent</b> <b id=at>Fuel</b>", shows: false },
])("a right click on $on shows the browser's menu: $shows", async ({ html, shows }) => {
  // `dispatchEvent` returns false when a listener has prevented the default, which here means no
  // browser menu. The point lies 5 pixels inside the element, so that it falls on its content.
  const isAllowed = await window.evaluate(`{
    const box = shell.appendChild(document.createElement("div"));
    box.innerHTML = ${JSON.stringify(html)};
    const selected = box.querySelector(".selected");
    if (selected) getSelection().selectAllChildren(selected);
    const { x, y } = at.getBoundingClientRect();
    const click = { bubbles: true, cancelable: true, clientX: x + 5, clientY: y + 5 };
    const isAllowed = at.dispatchEvent(new MouseEvent("contextmenu", click));
    box.remove();
    isAllowed;
  }`);
  expect(isAllowed).toBe(shows);
});

test("a text of 40 MB passes whole, both ways", async () => {
  const port = ports.at(-1);
  const returned = new Promise<string>((resolve) => port?.onText(resolve));
  await window.evaluate("port.onText((text) => port.post(text)), 0");
  // 16 characters times 2,500,000 make 40,000,000. The sign at the end takes two UTF-16 units and
  // four bytes in UTF-8, so a cut through it or a lost tail would change the text.
  const text = `${"12,50;Groceries\n".repeat(2_500_000)}🏦`;
  port?.post(text);
  // A failure would else print both.
  expect((await returned) === text).toBe(true);
});

test("the file dialog gives the real paths, and none when it is cancelled", async () => {
  const { page, frame } = await window.opened;
  const paths = ["a.csv", "b.ofx"].map((name) => join(folder, name));
  for (const path of paths) writeFileSync(path, "");
  let answer = paths;
  // Plays the user, since interception keeps the system's dialog from opening. `answer` is read
  // when the chooser opens, so emptying it later turns the listener idle for the cancelled round.
  devTools.on("Page.fileChooserOpened", ({ backendNodeId }) => {
    if (answer.length > 0)
      void devTools.send("DOM.setFileInputFiles", { files: answer, backendNodeId });
  });
  await devTools.send("Page.setInterceptFileChooserDialog", { enabled: true });
  const filters = [{ name: "Statements", extensions: ["csv", "ofx"] }];
  expect(await openFiles(page, frame, { filters, multiple: true })).toEqual(paths);
  await devTools.send("Page.setInterceptFileChooserDialog", { enabled: true, cancel: true });
  answer = [];
  expect(await openFiles(page, frame, { filters, multiple: true })).toEqual([]);
});

test.skipIf(process.platform !== "linux")("the folder dialog finds and makes folders", async () => {
  const { frame } = await window.opened;
  mkdirSync(join(folder, "statements/2024"), { recursive: true });
  const choose = () => chooseFolder(frame, { title: "Watch a folder", defaultPath: folder });
  const shows = (name: string) => expect.poll(() => names("button")).toContain(name);

  const chosen = choose();
  await shows("statements");
  await click("statements");
  await shows("2024");
  await click("New folder");
  await devTools.send("Input.insertText", { text: "2025" });
  // `press` sends a raw key without text; the carriage return here makes it a typed Enter, as a
  // text field expects.
  await devTools.send("Input.dispatchKeyEvent", { type: "keyDown", key: "Enter", text: "\r" });
  // The new folder is empty, so the disappearance of "2024" shows that the dialog has moved into
  // it. Choosing earlier could return the parent.
  await expect.poll(() => names("button")).not.toContain("2024");
  await click("Choose");
  expect(await chosen).toBe(join(folder, "statements/2025"));
  expect(existsSync(join(folder, "statements/2025"))).toBe(true);

  const cancelled = choose();
  await shows("statements");
  await press("Escape");
  expect(await cancelled).toBeUndefined();
});

test("the window keeps its minimum size, and comes back when it was minimised", async () => {
  const { page, browser } = await window.opened;
  const { windowId } = await browser.send("Browser.getWindowForTarget", { targetId: page.id });
  const setBounds = (bounds: Protocol.Browser.Bounds) =>
    browser.send("Browser.setWindowBounds", { windowId, bounds });

  await setBounds({ left: 0, top: 0, width: 600, height: 700 });
  // The width is first reported as set, 600, and then corrected to the minimum of 900. The height
  // of 700 is above its minimum of 500 and stays.
  await expect.poll(() => window.getBounds().width).toBe(600);
  await expect.poll(() => window.getBounds().width).toBe(900);
  await setBounds({ windowState: "minimized" });
  await expect.poll(() => window.isMinimized()).toBe(true);
  window.show();
  await expect.poll(() => window.isMinimized()).toBe(false);
  expect(window.getBounds()).toEqual({ x: 0, y: 0, width: 900, height: 700 });
});

test("a page that crashes is loaded again, with its menu", async () => {
  const before = ports.length;
  // Not awaited, because the page that should answer is gone. The reload happens because this is
  // the window's first crash; another within 30 seconds would not be reloaded, so a second crash
  // test would need a window of its own.
  devTools.send("Page.crash").catch(() => {});
  await expect.poll(() => ports.length).toBe(before + 1);
  await expect.poll(() => names("menuitem")).toContain("File");
});

test("a closed window tells its last bounds, and the next one finds the page's data", async () => {
  await window.evaluate(`localStorage.setItem("kept", "yes")`);
  // Takes its snapshot while the close listeners run: the window has known bounds, so
  // `isDestroyed` is still false then and turns true right after.
  const last = vi.fn(() => ({ ...window.getBounds(), gone: window.isDestroyed() }));
  window.onClose(last);
  await window.close();
  expect(last).toHaveReturnedWith({ x: 0, y: 0, width: 900, height: 700, gone: false });
  expect(window.isDestroyed()).toBe(true);

  // The shared variable now holds the new window, which `afterAll` will close. `devTools` still
  // belongs to the old one.
  window = await open();
  expect(await window.evaluate(`localStorage.getItem("kept")`)).toBe("yes");
});

test("a browser that can't be run counts as a window that has closed", async () => {
  // Nothing exists at this path, so starting the process fails with ENOENT. No bounds were ever
  // reported, so `isDestroyed` is already true when the close listeners run, unlike in the test
  // above.
  const failed = openWindow(options, { ...context, browser: join(folder, "none") });
  const onLoadFailed = vi.fn();
  failed.onLoadFailed(onLoadFailed);
  // There are no bounds to keep.
  const onClose = vi.fn(() => failed.isDestroyed());
  failed.onClose(onClose);
  await expect(failed.opened).rejects.toThrow("ENOENT");
  expect(onLoadFailed).toHaveBeenCalledOnce();
  await expect.poll(() => onClose).toHaveReturnedWith(true);
});
