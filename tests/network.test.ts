/** The application promises to contact no server. This reads the browser's own record of its traffic. */

import { chmodSync, readFileSync } from "node:fs";
import { setTimeout as pause } from "node:timers/promises";
import { expect, test, vi } from "vitest";
import { findBrowser } from "../app/desktop/find-browser.js";
import { answerWelcome, emptyHome, inHome, put } from "../app/testing.ts";
import { build } from "../tools/build.ts";
import { startAsUser } from "./user.ts";

/** Left to itself, the browser asks for its models about ten seconds after it has started. */
const WATCH_MS = 12_000;

interface NetLog {
  events: { params?: { url?: unknown; host?: unknown } }[];
}

/** Returns the host of every request and every name lookup, whether or not it succeeded. */
function hostsIn({ events }: NetLog): string[] {
  const hosts = events
    .flatMap(({ params }) => [params?.url, params?.host])
    .filter((address) => typeof address === "string")
    .flatMap((address) => /^(?:\w+:\/\/)?(\[.*?\]|[^/:]+)/.exec(address)?.[1] ?? []);
  return [...new Set(hosts)];
}

type User = Awaited<ReturnType<typeof startAsUser>>;

const openPayment = async (user: User) => {
  await user.clickOn("[data-section-id=transactions]");
  await user.clickOn(".tv-tr", { clicks: 2 });
  await user.clickOn(".txn-expander input[type=text]");
};

/** Starts again with all privacy switches on, and opens whatever would send something. */
const useServices = async (user: User) => {
  const showSettings = async (tab: string) => {
    await user.press("Control+,");
    await user.clickOn(`[data-settings-tab=${tab}]`);
  };
  await user.sees("#hStatCount").toEqual(["1"]);
  await showSettings("privacy");
  await user.clickOn("[data-preset=relaxed]");
  await user.window.evaluate("void setTimeout(() => location.reload())");
  await user.sees("#settingsOverlay:not(.open)").toHaveLength(1);
  await user.sees("#viewName").not.toEqual([""]);

  await showSettings("bank-connect");
  const noBanks = "Bank Connect is not set up in this build. Import statement files instead.";
  await user.sees(".bc-section").toEqual([expect.stringContaining(noBanks)]);
  await user.press("Escape");
  const noTraining = "Training is not set up in this build. Nothing is sent.";
  await user.press("Control+K");
  await user.type("AI Training");
  await user.press("Enter");
  await user.sees("#trainingOverlay.open .trn-notice").toEqual([noTraining]);
  await user.sees("#trainingCard").toEqual([expect.stringContaining("BAKERY")]);
  await user.press("Escape");
  await user.press("Control+3");
  await user.clickOn(".header-check");
  await user.clickOn("#bulkTrainAI");
  await user.sees("#trlOverlay.open .trn-notice").toEqual([noTraining]);
  await user.press("Escape");

  await user.clickOn("#bulkTag");
  await user.clickOn("#bulkBarTagInput");
  await user.type("treat");
  await user.press("Enter");
  await expect.poll(() => user.stored("transactions")).toMatchObject([{ tags: ["treat"] }]);
  expect(await user.window.evaluate("localStorage.quib_analytics_id")).toBeUndefined();
  await user.clickOn("#searchInput");
};

test.skipIf(process.platform === "win32").each([
  ["the shell", [], openPayment],
  ["the workspace", ["--workspace"], useServices],
])(
  "in %s, a start, an import and some typing reach no outside host",
  async (_page, args, openField) => {
    emptyHome();
    answerWelcome();
    const netLog = inHome("net-log.json");
    const script = `#!/bin/sh\nexec "${findBrowser()}" --log-net-log="${netLog}" "$@"\n`;
    chmodSync(put(inHome("browser"), script), 0o755);
    vi.stubEnv("QUIBRA_BROWSER", inHome("browser"));
    put(inHome("Downloads/quibra/joint/may.csv"), "Date,Description,Amount\n2026-05-14,BAKERY,-8");
    await build(inHome("build"), false);

    const user = await startAsUser(inHome("build"), ...args);
    const watched = pause(WATCH_MS);
    await openField(user);
    // The browser checks spelling only after real keys, in a field that keeps the focus for a while.
    const devTools = await user.devTools();
    for (const text of " hil bakry ") {
      await devTools.send("Input.dispatchKeyEvent", { type: "keyDown", text });
    }
    await watched;
    await user.quit();

    const hosts = hostsIn(JSON.parse(readFileSync(netLog, "utf8")));
    // The redirected requests prove that the log was written and understood.
    expect(hosts).toContain("127.0.0.1");
    expect(hosts.filter((host) => !/^(127\.0\.0\.1|.*\.localhost)$/.test(host))).toEqual([]);
  },
);
