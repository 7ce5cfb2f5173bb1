/** The small groups of answers, asked as the page asks them. */

import { mkdirSync, readFileSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { BRIDGE, bridgeMembers } from "@quibra/common";
import { beforeEach, expect, test, vi } from "vitest";
import { emptyHome, inData, listen, logged, put, startScriptedHost } from "../testing.ts";

/**
 * Reads the file itself and not the bridge's answer, to see what was really saved.
 */
const settings = () => JSON.parse(readFileSync(inData("settings.json"), "utf8"));

beforeEach(emptyHome);

test("every request of the bridge has its handler, but for the family's", async () => {
  const { desktop } = await startScriptedHost();
  const page = desktop.window.loadPage();
  const kinds = [...bridgeMembers(BRIDGE)]
    .filter(({ member }) => member.kind === "request")
    .map(({ path }) => path)
    // It would reach into the keychain of whoever runs the tests.
    .filter((kind) => kind !== "referralMail.removeAccount");
  // The index serves as the id. With no arguments many handlers may fail, which does not matter:
  // the test looks only for the message that a handler is missing.
  for (const [id, kind] of kinds.entries()) page.send({ type: "request", id, kind, args: [] });
  // Failed requests are answered too, so there must be as many answers as requests.
  await expect.poll(() => page.received).toHaveLength(kinds.length);
  expect(JSON.stringify(page.received).match(/No handler for [\w.]+/g)).toEqual([
    "No handler for familyChatPush",
  ]);
});

test("gives the end of the log", async () => {
  const { quib } = await startScriptedHost();
  // The blank line and the final line break do not count, which leaves five lines.
  const path = put(inData("quibra.log"), "1\n2\n\n3\n4\n5\n");
  expect(await quib.readLogs({ maxLines: 2 })).toEqual({ lines: ["4", "5"], path, total: 5 });
  // Zero needs its own case: slice(-0) would return the whole log.
  expect(await quib.readLogs({ maxLines: 0 })).toMatchObject({ lines: [] });
  // One line more than the default limit of 500.
  put(path, "line\n".repeat(501));
  expect(await quib.readLogs(undefined)).toHaveProperty("lines.length", 500);
  // A missing log is an empty answer, while one that cannot be read, here because a folder has its
  // name, is an error.
  rmSync(path);
  expect(await quib.readLogs()).toEqual({ lines: [], path });
  mkdirSync(path);
  expect(await quib.readLogs()).toEqual({ error: expect.stringContaining("EISDIR") });
});

test("each writer of the settings leaves the others' keys alone", async () => {
  const { quib } = await startScriptedHost();
  const { getConfig, setConfig } = quib.cloudKitSync;
  expect(await getConfig()).toEqual({ apiToken: null, environment: "production" });
  quib.setSetting("autoUpdate", "off");
  // The empty environment comes back as "production" below.
  await setConfig({ apiToken: "public", environment: "" });
  quib.setSetting("density", 2);
  // setSetting is one-way and gives nothing to await, so the file is read only after this later
  // request has been answered.
  expect(await getConfig()).toEqual({ apiToken: "public", environment: "production" });
  expect(settings()).toMatchObject({ autoUpdate: "off", density: 2 });
});

test("the first-run answer outlasts a restart", async () => {
  const { quib, host } = await startScriptedHost();
  expect(await quib.onboarding.get()).toBeNull();
  await quib.onboarding.save("skipped");
  // The second host starts in the same home, so it can know the answer only from the file.
  await host.quit();
  expect(await (await startScriptedHost()).quib.onboarding.get()).toEqual({ answer: "skipped" });
});

test("asks for a folder", async () => {
  const { quib, desktop } = await startScriptedHost();
  // The scripted dialog is cancelled until the test gives it a choice. Missing options lead to the
  // default title.
  expect(await quib.chooseFolder(undefined)).toEqual({ canceled: true });
  desktop.chooseInDialogs("/notes");
  expect(await quib.chooseFolder({ title: "Scan", defaultPath: "/" })).toEqual({ path: "/notes" });
  expect(desktop.dialogs).toEqual([
    { title: "Choose folder" },
    { title: "Scan", defaultPath: "/" },
  ]);
});

test("without a sync helper its members answer why, at once", async () => {
  const { quib } = await startScriptedHost();
  const error = "QuibSync not connected";
  expect(await quib.sessions.get("id")).toEqual({ error });
  // The failure reaches the page as an answer and is also logged with the name of the method.
  expect(logged("Host").at(-1)).toMatchObject({
    level: "ERROR",
    msg: "ipc.request.failed",
    data: { method: "sessions.get", error },
  });
  // Availability depends on the platform alone, and the scripted desktop does not run as macOS by
  // default.
  expect(await quib.status()).toMatchObject({ syncAvailable: false, syncPid: null });
});

test("names no port for the developer API when another program has it", async () => {
  // Set before the host starts, because the port is decided once at that point.
  vi.stubEnv("QUIBRA_DEBUG", "1");
  // A real server holds the port, so the developer API cannot listen on it.
  vi.stubEnv("QUIB_DESKTOP_DEBUG_PORT", String(await listen(createServer())));
  const { quib } = await startScriptedHost();
  // Waits for the API's log entry. Before that, a null port could simply mean that the server had
  // not come up yet.
  await expect.poll(() => logged("DebugAPI")).toHaveLength(1);
  expect(await quib.status()).toMatchObject({ debugPort: null });
});

test("a one-way message that its listener fails on does not end the host", async () => {
  const { desktop } = await startScriptedHost();
  // A one-way message has no answer, so the log is the place to see that its listener failed.
  desktop.window.loadPage().send({ type: "oneWay", kind: "autoImportDone", payload: null });
  await expect.poll(() => logged("Host").at(-1)).toMatchObject({ msg: "ipc.message.failed" });
});
