/** Settings in the real window: a backup that comes back, note folders, the look, and an update. */

import { cpSync, mkdirSync, readdirSync, readFileSync } from "node:fs";
import { expect, test, vi } from "vitest";
import { createDesktop } from "../app/desktop/index.ts";
import { startHost } from "../app/host.ts";
import { userDataFolder } from "../app/lib/paths.ts";
import { saveMainSettings } from "../app/main-settings.ts";
import { inHome, put } from "../app/testing.ts";
import { startFeed } from "../app/update/testing.ts";
import { asUser, startAsUser, useBuild } from "./user.ts";

const settings = vi.hoisted(() => ({
  DEVELOPER_HOSTS: [],
  WEBSITE: "",
  SMTP_HOST: "",
  UPDATE_FEED: "",
}));
vi.mock("@quibra/common/build-settings", async (original) =>
  Object.assign(settings, { ...(await original<object>()), ...settings }),
);

const STATEMENT = `Date,Description,Amount
2026-03-05,NETFLIX.COM,-15.5
2026-03-06,CAFÉ ZOË,-4.25`;

const ACTIVE_TAB = ".settings__tab[aria-selected=true]";
const CONFIRM = ".modal .quib-btn--primary";

const folder = useBuild();

test("records come back from a backup, notes outlive their folder, and the look a restart", async () => {
  put(inHome("Downloads/quibra/checking/march.csv"), STATEMENT);
  put(inHome("Papers/lease.md"), "Ends in May.");
  const user = await startAsUser(folder);
  const records = () =>
    Promise.all(["transactions", "accounts", "overrides"].map((store) => user.stored(store)));
  const devTools = await user.devTools();

  await user.open("transactions");
  await user.sees(".tv-tr").toHaveLength(2);
  await user.clickOn(".tv-tr", { clicks: 2 });
  await user.clickOn(".txn-form__category");
  await user.type("taxes state");
  await user.press("Enter");
  await user.clickOn(".txn-expander [type=submit]");
  await expect.poll(() => user.stored("overrides")).toHaveLength(1);
  await user.open("accounts");
  await user.clickOn(".cl-row__info-primary");
  await user.type("Everyday");
  await user.clickOn(".account-editor [type=submit]");
  await user.sees(".cl-row__info-primary").toEqual(["Everyday"]);
  const before = await records();
  expect(before).not.toContainEqual([]);

  await user.press("Control+Shift+?");
  await user.sees(ACTIVE_TAB).toEqual(["Help"]);
  await user.sees(".help__title").not.toEqual([]);
  await user.clickOn("[data-tab=data]");
  // The browser must not hold back a second download to ask for permission.
  await user.clickOn("#settings-export", { clicks: 2 });
  const name = `quib-backup-${new Date().toISOString().slice(0, 10)}.json`;
  const backups = () => readdirSync(inHome("Downloads")).filter((file) => file.endsWith(".json"));
  await expect.poll(backups).toHaveLength(2);
  await user.sees(".quib-toast").toContainEqual(expect.stringContaining("download folder"));

  // The second click lands on the dialog's backdrop, and must not close it.
  await user.clickOn("#settings-clear", { clicks: 2 });
  await user.clickOn(CONFIRM);
  await user.sees(ACTIVE_TAB).toEqual(["General"]);
  expect(await records()).toEqual([[], [], []]);

  await devTools.send("Page.setInterceptFileChooserDialog", { enabled: true });
  devTools.on("Page.fileChooserOpened", ({ backendNodeId }) => {
    const files = [inHome("Downloads", name)];
    void devTools.send("DOM.setFileInputFiles", { files, backendNodeId });
  });
  await user.clickOn("[data-tab=data]");
  await user.clickOn("#settings-restore");
  await user.clickOn(".modal .quib-btn--ghost");
  // The same file, chosen again.
  await user.clickOn("#settings-restore");
  await user.clickOn(CONFIRM);
  await user.sees(ACTIVE_TAB).toEqual(["General"]);
  expect(await records()).toEqual(before);

  await user.clickOn("[data-tab=import]");
  await user.clickOn("#settings-add-folder");
  await expect.poll(() => user.names("button")).toContain("Papers");
  await user.click("Papers");
  await expect.poll(() => user.names("button")).not.toContain("Papers");
  await user.click("Choose");
  await expect.poll(() => user.stored("documents")).toMatchObject([{ body: "Ends in May." }]);
  await user.sees(".settings__path").toEqual(["~/Documents/quib", "~/Papers"]);
  await user.clickOn("[aria-label=Papers] button");
  await user.clickOn(CONFIRM);
  await user.sees(".settings__path").toEqual(["~/Documents/quib"]);

  await user.clickOn("[data-tab=appearance]");
  await user.clickOn("[data-key=mac-dark]");
  await user.window.evaluate('document.querySelector("#settings-density").focus()');
  await devTools.send("Input.dispatchKeyEvent", { type: "char", text: "c" });
  await user.sees("html.density-compact").toHaveLength(1);
  await user.quit();

  const again = await startAsUser(folder);
  await again.sees("html.density-compact > body.theme-mac-dark").toHaveLength(1);
  await again.open("documents");
  await again.sees(".record-title").toEqual(["Lease"]);
}, 120_000);

test("an update is found, downloaded and started from the About tab", async () => {
  const feed = await startFeed();
  feed.publish("99.0.0");
  settings.UPDATE_FEED = feed.address;
  saveMainSettings({ autoUpdate: "off" });
  vi.stubEnv("TMPDIR", inHome("shared"));
  mkdirSync(inHome("shared"));
  // A build has its feed compiled in, so the host runs from its sources, around the built page.
  const release = inHome("Quibra");
  cpSync(folder, release, { recursive: true });
  put(`${release}/package.json`, JSON.stringify({ version: "1.2.3", packaged: true }));
  const desktop = createDesktop({ folder: release, userData: userDataFolder(), headless: true });
  const host = await startHost(desktop);
  const window = host?.getMainWindow();
  if (!host || !window) throw new Error("The application did not open its window");
  const user = asUser({ window, quit: host.quit });

  await user.open("settings");
  await user.clickOn("[data-tab=about]");
  await user.sees(".about__version").toEqual(["Version 1.2.3"]);
  expect(feed.asked).toEqual([]);
  await user.click("Check for Updates");
  await user.sees(".about__status").toEqual(["✓Update ready — restart to install."]);
  // The window may close before the click has been answered.
  await user.click("Restart to Update").catch(() => {});
  await expect.poll(() => readFileSync(inHome("started"), "utf8")).toBe("99.0.0");
});
