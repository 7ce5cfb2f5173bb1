/*
 * Starts the host on a scripted desktop, presses menu items by their label and looks at what
 * arrives: actions at the page, addresses at the browser, chosen files at the import. It also
 * compares the menus of Linux and macOS, and those of the shell and the workspace.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import type { Menu } from "./desktop/types.ts";
import { collect, startScriptedHost } from "./testing.ts";

// Without a website its items would be disabled. The other build settings stay as they are.
vi.mock("@quibra/common/build-settings", async (original) => ({
  ...(await original()),
  WEBSITE: "https://quibra.example",
}));

/**
 * The last item of each menu is enough to tell the platforms apart.
 */
const lastItems = (menus: Menu[]) => menus.map(({ label, items }) => [label, items.at(-1)]);

test("macOS has menus of its own, and Quit and About in them", async () => {
  const linux = (await startScriptedHost()).desktop.menus;
  const mac = (await startScriptedHost({ platform: "darwin" })).desktop.menus;
  const any = expect.anything();
  expect(lastItems(linux)).toEqual([
    ["File", { role: "quit" }],
    ["Edit", any],
    ["View", any],
    ["Help", { role: "about" }],
  ]);
  // Matched loosely, since the Privacy Policy item also has a `click` and a `disabled` that don't
  // matter here.
  expect(lastItems(mac)).toMatchObject([
    ["Quibra", { role: "quit" }],
    ["File", { role: "close" }],
    ["Edit", any],
    ["View", any],
    ["Window", { role: "close" }],
    ["Help", { label: "Privacy Policy" }],
  ]);
});

test("the items of macOS reach the page, and those of the website the browser", async () => {
  const { desktop, quib } = await startScriptedHost({ platform: "darwin" });
  const actions = collect(quib.onMenuAction);
  const own = ["Check for Updates…", "Settings…"];
  for (const label of [...own, "Quibra Website", "Send Feedback", "Privacy Policy"]) {
    desktop.pressMenuItem(label);
  }
  expect(actions).toEqual(["checkForUpdates", "settings"]);
  expect(desktop.openedAddresses).toEqual(
    ["", "/support", "/privacy"].map((path) => `https://quibra.example${path}`),
  );
});

// Each row gives the page, the extra arguments, the entry it should open and the actions that
// should get through.
test.each([
  ["the shell", [], "/", []],
  ["the workspace", ["--workspace"], "/workspace.html", ["export", "toggleCharts", "viewLogs"]],
])("%s opens with only those items enabled that it answers", async (_page, args, entry, told) => {
  // Added before the host starts and cut off the end afterwards, so the next test finds the
  // arguments as they were. For the shell nothing was added, and nothing is cut.
  process.argv.push(...args);
  onTestFinished(() => void process.argv.splice(process.argv.length - args.length));
  const { desktop, quib } = await startScriptedHost();
  expect(desktop.window.options.entry).toBe(entry);
  const actions = collect(quib.onMenuAction);
  for (const label of ["Export CSV…", "Toggle Charts", "View Logs", "Find…"]) {
    desktop.pressMenuItem(label);
  }
  // "Find…" works on both pages, so its arrival shows that the presses before it were dropped, not
  // merely late.
  expect(actions).toEqual([...told, "find"]);
});

test("a cancelled import sends the page nothing", async () => {
  const { desktop, quib } = await startScriptedHost();
  const imports = collect(quib.onMenuImport);
  // Pressed before any file is chosen. Had this sent an empty list, it would show up as an extra
  // entry below.
  desktop.pressMenuItem("Import CSV…");
  desktop.chooseInDialogs("/a.csv", "/b.txt");
  desktop.pressMenuItem("Import CSV…");
  // The import waits for the dialog, and a press doesn't wait for the import, hence the polling.
  await expect.poll(() => imports).toEqual([["/a.csv", "/b.txt"]]);
});
