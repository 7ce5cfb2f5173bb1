/*
 * Drives the settings dialog in a real browser and checks what the user sees, what is stored and
 * what reaches the host. Each test starts with empty storage and a page without rows, and puts in
 * place the host it needs. Stored values have to be set before the settings open, because opening
 * is what draws them. Panels that wait for an answer are polled rather than read once.
 */
import type { Quib } from "@quibra/common";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { serviceRunner } from "#js/service-runner.ts";
import { all, click, fail, loggedErrors, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { showRows } from "../testing.ts";
import { saveDensitySetting, saveThemeSetting } from "./preferences.ts";
import { closeSettings, openSettings, switchSettingsTab } from "./settings.ts";

/**
 * In the order of the tab list, since the keyboard test walks down it with the arrow key.
 */
const TABS = [
  "general",
  "appearance",
  "privacy",
  "data",
  "bank-connect",
  "referral",
  "about",
  "help",
];

const value = (selector: string) => one<HTMLSelectElement>(selector).value;
const checked = (selector: string) => all<HTMLInputElement>(selector).map((box) => box.checked);
/**
 * Polls, because these texts appear only after an asynchronous read.
 */
const sees = (selector: string) => expect.poll(() => texts(selector));

beforeEach(async () => {
  localStorage.clear();
  // The host is a global and the dialog belongs to its module, so both would carry over into the
  // next test.
  onTestFinished(() => {
    closeSettings();
    globalThis.quib = undefined;
    vi.restoreAllMocks();
  });
  await showRows([]);
});

test("choices are stored as the shell stores them, and unknown values show as the default", async () => {
  // None of these settings knows the value "<b>". The selects then show 30d, auto and default, and
  // the automatic update shows as on.
  for (const key of ["defaultDateRange", "theme", "viewDensity", "autoUpdate"]) {
    localStorage[key] = "<b>";
  }
  const setSetting = vi.fn();
  globalThis.quib = { setSetting };
  openSettings("appearance");
  const selects = ["#settingsDateRange", "#settingsTheme", "#settingsDensity"];
  expect([selects.map(value), checked("#settingsAutoUpdate")]).toEqual([
    ["30d", "auto", "default"],
    [true],
  ]);
  await userEvent.selectOptions(one("#settingsTheme"), "dark");
  await userEvent.selectOptions(one("#settingsDensity"), "compact");
  expect([...document.documentElement.classList]).toEqual(
    expect.arrayContaining(["dark", "density-compact"]),
  );
  switchSettingsTab("general");
  await userEvent.selectOptions(one("#settingsDateRange"), "ytd");
  switchSettingsTab("about");
  await click("#settingsAutoUpdate");
  expect(localStorage).toMatchObject({
    ...{ theme: "dark", viewDensity: "compact", defaultDateRange: "ytd", autoUpdate: "off" },
  });
  // The host is told of the date range and the automatic update only. Theme and density stay in
  // the page's own storage.
  expect(setSetting.mock.calls).toEqual([
    ["defaultDateRange", "ytd"],
    ["autoUpdate", "off"],
  ]);
  // Opening without a tab must return to About and draw its switch from the stored "off".
  closeSettings();
  openSettings();
  expect([texts(".settings-nav-item.active"), checked("#settingsAutoUpdate")]).toEqual([
    ["About"],
    [false],
  ]);
  // The theme and the density are also classes on the root element, which clearing the storage
  // does not undo.
  saveThemeSetting("auto");
  saveDensitySetting("default");
});

test("the preset follows from the four switches", async () => {
  const preset = () => [texts(".settings-preset-btn.active"), localStorage.privacyPreset];
  const custom = () => one("#presetCustomLabel").checkVisibility();
  // The stored preset contradicts the switches. "TRUE" does not count as on, so all four are off
  // and the preset is corrected to strict, in the storage too.
  Object.assign(localStorage, { privacyPreset: "relaxed", analytics: "TRUE" });
  openSettings("privacy");
  expect([preset(), custom()]).toEqual([[["Strict"], "strict"], false]);
  await click("#settingsCrashReports");
  expect(preset()).toEqual([["Balanced"], "balanced"]);
  // Two stops back from the crash reports lies another switch, which the space bar flips. Together
  // the two match no preset, so none is active and the custom label appears.
  await userEvent.keyboard("{Shift>}{Tab}{Tab}{/Shift} ");
  expect([preset(), custom()]).toEqual([[[], "custom"], true]);
  await click("[data-preset=relaxed]");
  expect([preset(), checked("#settingsPrivacy [role=switch]")]).toEqual([
    [["Relaxed"], "relaxed"],
    [true, true, true, true],
  ]);
});

test("the keyboard reaches every tab, and no tab has a serious accessibility fault", async () => {
  const logged = loggedErrors();
  // An index without articles has to show the empty message and log exactly one failure, as the
  // end of the test checks.
  vi.spyOn(window, "fetch").mockResolvedValue(Response.json({ articles: [] }));
  openSettings("general");
  for (const tab of TABS) {
    // The arrow key has only moved the focus so far. Enter is what switches the tab, after which
    // exactly one panel may be active.
    expect(one(".settings-nav-item:focus").dataset.settingsTab).toBe(tab);
    await userEvent.keyboard("{Enter}");
    expect(all(".settings-section.active").length).toBe(1);
    await expect.poll(() => one(".settings-section.active").textContent).not.toBe("");
    expect(await seriousAxeFindings()).toEqual([]);
    await userEvent.keyboard("{ArrowDown}");
  }
  expect(texts("#faqListContent")).toEqual(["No help articles found."]);
  expect(logged).toEqual(["[FAQ] Failed to load index.json:"]);
});

test("the failures of host and page are listed and copied, and damaged ones left out", async () => {
  const failure = { message: "<b>", stack: null, timestamp: "2026-03-01T10:00:00Z", attempts: 4 };
  // The entry "sync" loses its undefined timestamp in the JSON and is listed with "?". The string,
  // the empty object and the null are left out, so one failure of the page and one of the host
  // make two.
  localStorage.quib_service_errors = JSON.stringify({
    sync: { ...failure, attempts: 1, timestamp: undefined },
    ...{ cut: "x", empty: {}, nothing: null },
  });
  // Has to come after the storage is filled, since this loads the failures from it.
  serviceRunner.load();
  const writeText = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  globalThis.quib = { getServiceErrors: async () => ({ watch: failure }) };
  openSettings("about");
  await sees("#serviceErrorsSummary").toEqual(["2 errors — copy to include in bug report"]);
  // Depends on the language and time zone of the browser, so it is worked out here instead of
  // written down.
  const time = new Date(failure.timestamp).toLocaleString();
  expect(texts("#serviceErrorsList > *")).toEqual([
    `main:watch (4 attempts, ${time})<b>`,
    "renderer:sync (1 attempt, ?)<b>",
  ]);
  await click("#copyDiagnosticsBtn");
  expect(Object.keys(JSON.parse(writeText.mock.lastCall?.[0] ?? ""))).toEqual([
    "main:watch",
    "renderer:sync",
  ]);
  await sees("#copyDiagnosticsBtn").toEqual(["Copied!"]);

  // When the host cannot answer, the page's own failure is still listed, and the summary uses the
  // singular.
  globalThis.quib = { getServiceErrors: async () => fail() };
  switchSettingsTab("about");
  await sees("#serviceErrorsSummary").toEqual(["1 error — copy to include in bug report"]);
});

test.each<[string, Quib | undefined, string]>([
  ["without a host", undefined, "Version 1.0 (web)"],
  ["with a host that fails", { getAppVersion: async () => fail() }, "Version unknown"],
])("%s the version line says so", async (_, quib, text) => {
  globalThis.quib = quib;
  openSettings("about");
  await sees("#settingsAppVersion").toEqual([text]);
});
