/** The workspace's welcome, settings, help, log and keys in the real window. */

import { readFileSync, rmSync } from "node:fs";
import { beforeEach, expect, test } from "vitest";
import { inData, inHome, put } from "../app/testing.ts";
import { startAsUser, useBuild } from "./user.ts";

const folder = useBuild();

type User = Awaited<ReturnType<typeof startAsUser>>;

const STATEMENT = ["Date,Description,Amount", "2026-05-03,SAFEWAY,-3.5", "2026-05-04,ALDI,-4.5"];
const WELCOME = "#onboardingOverlay.open .welcome-step:not([inert])";
const OPEN = ".ws-overlay.open";

/** The home is a new user's. */
beforeEach(() => rmSync(inData("onboarding.json")));

/** Chooses the option that begins with the letter, as a user of the keyboard does. */
async function choose(user: User, select: string, letter: string): Promise<void> {
  await user.window.evaluate(`document.querySelector("${select}").focus()`);
  await (await user.devTools()).send("Input.dispatchKeyEvent", { type: "char", text: letter });
}

test("a new user is welcomed once, and what the workspace's settings store holds in the shell", async () => {
  const user = await startAsUser(folder, "--workspace");
  await user.clickOn(`${WELCOME} .quib-btn`);
  await user.clickOn(`${WELCOME}:nth-child(2) .quib-btn`);
  await user.clickOn(`${WELCOME} .onboarding-option`);
  await user.clickOn("#onboardingSubmit");
  await user.sees(OPEN).toEqual([]);
  await expect.poll(() => readFileSync(inData("onboarding.json"), "utf8")).toContain("friend");

  await user.press("Control+,");
  await user.clickOn("[data-settings-tab=appearance]");
  await choose(user, "#settingsDensity", "c");
  await user.sees("html.density-compact").toHaveLength(1);
  await user.clickOn("[data-settings-tab=privacy]");
  await user.clickOn("#settingsCrashReports");
  await user.clickOn("#settingsIcloudSync");
  await user.sees("#presetCustomLabel:not([hidden])").toEqual(["Custom"]);
  await user.quit();

  const shell = await startAsUser(folder);
  await shell.sees("html.density-compact").toHaveLength(1);
  await shell.open("settings");
  await shell.clickOn("[data-tab=privacy]");
  await shell
    .sees(".settings__row:has(:checked) .settings__label")
    .toEqual(["iCloud Sync", "Crash Reports"]);
  await shell.quit();

  const again = await startAsUser(folder, "--workspace");
  await again.press("Control+Shift+?");
  await again.clickOn(".faq-entry-btn");
  await again.sees(".faq-detail-title").toEqual(["Where do I begin?"]);
  await again.window.evaluate('console.warn("[test] <b>slow</b>")');
  await again.press("Control+Alt+l");
  await again.clickOn("[data-log-level=WARN]");
  await again.sees(".log-msg").toContainEqual(expect.stringContaining("<b>slow</b>"));
  await again.press("Escape");
  await again.press("Escape");
  await again.sees(OPEN).toEqual([]);
});

test("every shortcut acts once, also where the menu has the same key", async () => {
  put(inData("onboarding.json"), JSON.stringify({ answer: "skipped" }));
  put(inHome("Downloads/quibra/everyday/may.csv"), STATEMENT.join("\n"));
  const user = await startAsUser(folder, "--workspace");
  await user.sees("#tbody tr[data-id]").toHaveLength(2);
  const count = (selector: string) => user.texts(selector).then(({ length }) => length);
  const section = (name: string) => `body[data-section=${name}]`;

  for (const [keys, selector, expected] of [
    ["Control+3", section("transactions"), 1],
    ["j", ".kb-selected:first-child", 1],
    ["ArrowDown", ".kb-selected:nth-child(2)", 1],
    ["k", ".kb-selected:first-child", 1],
    ["Enter", ".detail-row", 1],
    [" ", ".detail-row", 0],
    ["x", ".kb-checked", 1],
    ["e", OPEN, 1],
    ["Escape", OPEN, 0],
    ["Control+\\", ".sidebar-collapsed", 0],
    ["Control+k", "#cmdOverlay.open", 1],
    ["Control+k", OPEN, 0],
    ["Control+,", "#settingsOverlay.open", 1],
    ["Control+Alt+l", "#logViewerOverlay.open", 1],
    ["Control+Alt+l", OPEN, 1],
    ["Control+,", OPEN, 0],
    ["Control+Shift+?", "#settingsHelp.active", 1],
    ["Escape", OPEN, 0],
    ["Control+1", section("home"), 1],
    ["Control+2", section("accounts"), 1],
    ["Control+b", section("bills"), 1],
    ["Control+[", section("accounts"), 1],
    ["Control+]", section("bills"), 1],
    ["Control+Shift+H", "#srPanel:not([hidden])", 1],
  ] as const) {
    await user.press(keys);
    await expect.poll(() => count(selector), { message: keys }).toBe(expected);
  }
});
