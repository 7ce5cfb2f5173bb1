/** The real host and window around a small page that only listens, so that nothing else answers for it. */

import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test } from "vitest";
import { useWindow } from "../app/desktop/testing.ts";
import { writeSlowly } from "../app/folders/write-slowly.ts";
import { emptyHome, freePort, inData, inHome, put } from "../app/testing.ts";
import { build } from "../tools/build.ts";
import { startApplication } from "./application.ts";

const PAGE = `<!doctype html><main id="main"><input></main><div id="tableWrap"></div><script src="page.js"></script>`;

/** Each start listens a tenth of a second later than the one before: at once, then while and after the host finds its files. */
const SCRIPT = `
  var heard = [];
  const hear = (payload) => heard.push(payload);
  const listen = () => quib.onAutoImport(hear);
  const start = Number(localStorage.getItem("start"));
  localStorage.setItem("start", start + 1);
  if (start === 0) listen();
  else setTimeout(listen, start * 100);
  quib.onMenuAction(hear);
  quib.onMenuImport(hear);
`;

/**
 * One build serves all the tests here, so it is made once and removed after the last of them.
 */
const folder = mkdtempSync(join(tmpdir(), "quibra-host-"));
const BOOKMARKS = inData("import-bookmarks.json");

beforeAll(async () => {
  await build(folder, false);
  // Written after the build, so that the build can't put its own pages over them. Both get the
  // same content, so a test can start either window.
  for (const name of ["index.html", "workspace.html"]) put(join(folder, "app", name), PAGE);
  put(join(folder, "app/page.js"), SCRIPT);
  // Each start of the application listens for this process's signals.
  process.setMaxListeners(0);
});
beforeEach(emptyHome);
afterAll(() => rmSync(folder, { recursive: true, force: true }));

/**
 * Registers the quit before it waits, so that a page that never comes up is still closed. A test
 * may also quit by itself, as the twenty rounds do, so `quit` has to bear a second call. The poll
 * ends once the page's script has defined `heard`; before that, evaluating it gives undefined.
 */
async function start(...args: string[]) {
  const application = await startApplication(folder, ...args);
  onTestFinished(application.quit);
  const heard = () => application.window.evaluate("globalThis.heard");
  await expect.poll(heard).toBeDefined();
  return { ...application, heard };
}

test("a statement that is there already is offered at each of twenty starts, until it is acknowledged", async () => {
  put(inHome("Downloads/quibra/chase-checking/may.csv"), "Date,Amount");
  const may = { fileName: "may.csv", accountName: "Chase Checking", csvText: "Date,Amount" };
  // The page counts its starts in localStorage, which lasts from round to round because the home
  // is emptied only between tests. Round 1 therefore listens at once, round 2 after 100 ms and
  // round 20 after 1,900 ms.
  for (let round = 1; round <= 20; round += 1) {
    const { window, heard, quit } = await start();
    await expect.poll(heard).toMatchObject([may]);
    // No bookmark may be written for a mere offer, or the next round would hear nothing. Only the
    // acknowledgement in round 20 creates the file.
    expect(existsSync(BOOKMARKS)).toBe(false);
    if (round === 20) await window.evaluate("quib.autoImportDone(heard[0].bookmarkKey, true)");
    await quit();
  }
  // The number is the size of the statement: "Date,Amount" has 11 bytes.
  expect(readFileSync(BOOKMARKS, "utf8")).toContain("chase-checking/may.csv|11|");
}, 480_000);

test("a statement that is copied in slowly is offered once, whole", async () => {
  const { window, heard } = await start();
  const path = put(inHome("Downloads/quibra/amex/june.csv"), "");
  // Four pieces of ten rows with 4 bytes each make 40 rows and 160 bytes. An offer made after the
  // first piece would stay in `heard` as an extra entry, and the match on a single whole statement
  // could then never succeed.
  await writeSlowly(path, Array(4).fill("row\n".repeat(10)));
  await expect.poll(heard).toMatchObject([{ csvText: "row\n".repeat(40) }]);
  await window.evaluate("quib.autoImportDone(heard[0].bookmarkKey, true)");
  await expect.poll(() => readFileSync(BOOKMARKS, "utf8")).toContain("amex/june.csv|160|");
});

test.skipIf(process.platform === "darwin")(
  "the menu reaches the page by pointer and by keys",
  async () => {
    const { window, heard } = await start("--workspace");
    const user = useWindow(() => window);
    await expect.poll(() => user.names("menuitem")).toEqual(["File", "Edit", "View", "Help"]);

    const chosen = put(inHome("may.csv"));
    const devTools = await user.devTools();
    // Has to be on before the first item is chosen, because Import CSV would otherwise open the
    // system's own file dialog, which nothing here can answer. The listener stays for the whole
    // test, since the pointer and the keys each open a chooser once.
    await devTools.send("Page.setInterceptFileChooserDialog", { enabled: true });
    devTools.on("Page.fileChooserOpened", ({ backendNodeId }) => {
      void devTools.send("DOM.setFileInputFiles", { files: [chosen], backendNodeId });
    });

    // The last column is what the page hears. The import passes on a list of paths, so `heard`
    // becomes [[chosen]]; the other items pass on the name of their action.
    const items: [menu: string, label: string, keys: string, told: unknown][] = [
      ["File", "Import CSV…", "N", [chosen]],
      ["File", "Export CSV…", "E", "export"],
      ["Edit", "Undo", "Z", "undo"],
      ["Edit", "Redo", "Shift+Z", "redo"],
      ["Edit", "Find…", "F", "find"],
      ["View", "Toggle Sidebar", "\\", "toggleSidebar"],
      ["View", "Toggle Charts", "Shift+C", "toggleCharts"],
      ["View", "Command Palette…", "K", "commandPalette"],
      ["View", "Subscriptions & Bills…", "R", "openBills"],
      ["View", "View Logs", "Shift+L", "viewLogs"],
      ["Help", "Quib Help…", "?", "openHelp"],
    ];
    for (const [menu, label, keys, told] of items) {
      // Empties the page's own list, which its listeners go on filling. Without this, the entries
      // of earlier items would break the exact comparisons below.
      await window.evaluate("heard = []");
      await user.click(menu);
      await user.click(`${label} Ctrl+${keys}`);
      await expect.poll(heard, { message: label }).toEqual([told]);
      await user.press(`Control+${keys}`);
      // The first entry came from the pointer and the second from the keys, so both ways must tell
      // the page the same thing, and each exactly once.
      await expect.poll(heard, { message: keys }).toEqual([told, told]);
    }

    // This build has no website: the pointer can't choose its items, and the keys pass them over.
    await user.click("Help");
    await user.click("Send Feedback");
    // The menu is still open, which shows that the click on the item chose nothing.
    expect(await user.names("menu")).toEqual(["Help"]);
    await user.press("Home");
    await user.press("ArrowDown");
    await user.press("Enter");
    await expect.poll(() => user.names("dialog")).toEqual(["About Quibra"]);
  },
);

test("the developer API looks into the page, and the host's process ends by itself", async () => {
  const port = await freePort();
  put(inHome("Documents/quib/note.md"));
  // Runs as a process of its own, unlike the other tests, so that its exit code can be read at the
  // end. The SIGKILL below is for a test that fails before that.
  const host = spawn(process.execPath, [join(folder, "main.js"), "--headless"], {
    env: { ...process.env, QUIBRA_DEBUG: "1", QUIB_DESKTOP_DEBUG_PORT: String(port) },
    stdio: "ignore",
  });
  onTestFinished(() => void host.kill("SIGKILL"));
  const ask = async (path: string, init?: RequestInit) =>
    (await fetch(`http://127.0.0.1:${port}${path}`, init)).json();
  const run = (code: string) => ask("/eval", { method: "POST", body: JSON.stringify({ code }) });

  // Until the host listens, fetch rejects, and the poll tries again. Every later request relies on
  // this wait.
  await expect.poll(() => run("quib.status()")).toMatchObject({ result: { debugPort: port } });
  expect(await run("navigator.userActivation.isActive")).toEqual({ result: true });
  // In developer mode the browser's context menu is allowed everywhere.
  const rightClick = `dispatchEvent(new MouseEvent("contextmenu", { cancelable: true }))`;
  // dispatchEvent returns false when a listener cancels the event, so true means that the page
  // left the menu alone.
  expect(await run(rightClick)).toEqual({ result: true });
  // The doubled backslash sends \n as two characters, which the page's own parser turns into a
  // line break. The error comes back as the bare message, without its type.
  expect(await run("throw new TypeError('no\\nway')")).toEqual({ error: "no\nway" });
  expect(await run("Promise.reject('plain')")).toEqual({ error: "plain" });

  expect(await ask("/idb-health")).toMatchObject({ ok: false, txCount: null });
  // Opening a database that doesn't exist would create it. The empty list proves that the health
  // request before this left none behind.
  expect(await run("indexedDB.databases()")).toEqual({ result: [] });
  await run(`new Promise((resolve) => {
    const request = indexedDB.open("quib");
    request.onupgradeneeded = () => request.result.createObjectStore("transactions").add({}, 1);
    request.onsuccess = () => resolve();
  })`);
  expect(await ask("/idb-health")).toEqual({
    ok: true,
    txCount: 1,
    elapsed_ms: expect.any(Number),
  });

  host.kill("SIGTERM");
  // Code 0 with no signal means that the host handled SIGTERM and ended on its own; a process
  // killed by it would give [null, "SIGTERM"]. The listener is added in the same turn as the kill,
  // so the event can't be missed.
  expect(await once(host, "exit")).toEqual([0, null]);
});
