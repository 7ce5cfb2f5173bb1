/*
 * Plays the part of the window around the page by setting `globalThis.quib`, then checks how the
 * page reacts to its events. The first test sends update news through listeners caught by
 * `playUpdater` and steers the timeout with fake timers; the second sends menu actions.
 * `connectHost` reads the global when called, so the fake host must be set before it, and each
 * test removes it at the end.
 */
import type { Quib } from "@quibra/common";
import { expect, onTestFinished, test, vi } from "vitest";
import { click, one } from "#js/ui/testing.ts";
import { _undoStack, recordAction } from "./actions/history.ts";
import { connectHost } from "./host.ts";
import { closeSettings, openSettings } from "./settings/settings.ts";
import { row, showRows } from "./testing.ts";

/** Connects the page to a host whose updater the test plays. */
function playUpdater(checkForUpdates = vi.fn()) {
  // Filled as `connectHost` registers its listeners, so the test can later call them by name.
  const updater: Record<string, (news: never) => void> = {};
  const listen = (name: string) => (listener: (news: never) => void) => {
    updater[name] = listener;
  };
  globalThis.quib = {
    checkForUpdates,
    onUpdateDownloadProgress: listen("progress"),
    onUpdateDownloaded: listen("downloaded"),
    onUpdateNotAvailable: listen("none"),
    onUpdateError: listen("error"),
  } as Quib;
  connectHost();
  return (name: string, news: object) => updater[name]?.(news as never);
}

test("a check for updates ends with the host's news, or after 15 seconds without any", async () => {
  onTestFinished(() => {
    closeSettings();
    globalThis.quib = undefined;
    vi.useRealTimers();
  });
  await showRows([]);
  const status = () => one("#updateStatusText").textContent;
  openSettings("about");
  // No host is set yet, so the check reports that at once instead of waiting.
  await click("button", "Check for Updates");
  expect(status()).toBe("Auto-update unavailable");
  expect(one("#manualDownloadBtn").hidden).toBe(true);

  vi.useFakeTimers();
  const checkForUpdates = vi.fn();
  const tell = playUpdater(checkForUpdates);
  const check = () => one("button", "Check for Updates").click();
  check();
  vi.advanceTimersByTime(14_999);
  // A second check starts the 15 seconds anew. After 29,998 ms in all, only 14,999 have passed
  // since this one, so the status still says "Checking…"; one more millisecond ends it.
  check();
  vi.advanceTimersByTime(14_999);
  expect(status()).toBe("Checking…");
  vi.advanceTimersByTime(1);
  expect(status()).toBe("Update check timed out — try again");
  check();
  tell("progress", { percent: 40 });
  // News of progress ends the wait, so 20 seconds later no timeout has replaced the status.
  vi.advanceTimersByTime(20_000);
  expect(status()).toBe("Downloading… 40%");
  tell("error", { message: "<b>" });
  expect(status()).toBe("Update check failed");
  tell("downloaded", { version: "1.4.0" });
  // Once an update is downloaded, neither this news nor another check may hide that it is ready.
  tell("none", { version: "1.4.0" });
  check();
  expect(status()).toBe("v1.4.0 ready to install");
  expect(one("#installUpdateBtn").hidden).toBe(false);
  // Four clicks reached the button while a host was there, but the last came after the download
  // and was not passed on.
  expect(checkForUpdates).toHaveBeenCalledTimes(3);
});

test("behind a dialog, the menu's Undo takes nothing back", async () => {
  onTestFinished(() => {
    closeSettings();
    globalThis.quib = undefined;
  });
  const onMenuAction = vi.fn<NonNullable<Quib["onMenuAction"]>>();
  globalThis.quib = { onMenuAction } as Partial<Quib> as Quib;
  connectHost();
  // Calls the listener that `connectHost` handed to the host, as the menu would.
  const undo = () => onMenuAction.mock.lastCall?.[0]("undo");
  await showRows([row(1)]);
  recordAction("BULK_TAG", "", { txIds: [1], tag: "work" });
  openSettings("about");
  undo();
  expect(_undoStack).toHaveLength(1);
  closeSettings();
  undo();
  expect(_undoStack).toEqual([]);
});
