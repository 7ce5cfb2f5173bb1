/** Updates from end to end: a feed on this machine, the whole host, and a release folder of small files. */

import { existsSync, mkdirSync, readdirSync, readFileSync, symlinkSync } from "node:fs";
import { globalAgent } from "node:https";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { ScriptedDesktopOptions } from "./desktop/scripted.ts";
import { saveMainSettings } from "./main-settings.ts";
import { collect, emptyHome, inData, inHome, logged, put, startScriptedHost } from "./testing.ts";
import { type Feed, makeRelease, type Reply, startFeed } from "./update/testing.ts";

/**
 * `vi.mock` is lifted above the imports, so the object that its factory uses has to be made by
 * `vi.hoisted`, or it would not exist yet when the factory runs.
 */
const settings = vi.hoisted(() => ({
  DEVELOPER_HOSTS: [],
  WEBSITE: "",
  SMTP_HOST: "",
  UPDATE_FEED: "",
}));
// `Object.assign` returns `settings` itself, so the mocked module and the tests share one object,
// and a test can change a setting by assigning to it. The second spread puts the values given here
// over those of the real module.
vi.mock("@quibra/common/build-settings", async (original) =>
  Object.assign(settings, { ...(await original<object>()), ...settings }),
);

const FOLDER = inHome("Quibra");
const DOWNLOAD = inData("updates/release");
/**
 * Has to equal `CHECK_EVERY_MS` in auto-updater.ts: with a shorter step the periodic check would
 * not fire.
 */
const FOUR_HOURS = 4 * 60 * 60 * 1000;

let replies: Feed["replies"];
let asked: Feed["asked"];
let publish: Feed["publish"];

beforeEach(async () => {
  emptyHome();
  makeRelease(FOLDER, "1.2.3");
  mkdirSync(inHome("shared"));
  // `tmpdir()` follows TMPDIR, so the file that `noteFeed` writes lands inside the test's home and
  // not in the real shared folder.
  vi.stubEnv("TMPDIR", inHome("shared"));
  const feed = await startFeed();
  ({ replies, asked, publish } = feed);
  settings.UPDATE_FEED = feed.address;
  // Only the tests of the schedule want checks that nobody asked for.
  saveMainSettings({ autoUpdate: "off" });
});
afterEach(() => void vi.useRealTimers());

/**
 * Starts a release from `FOLDER`, unless the options say otherwise, and listens to all five update
 * events. Progress is kept apart in `percents`, since the number of its events would upset the
 * exact comparisons of `told`.
 */
async function start(options: ScriptedDesktopOptions = {}) {
  const started = await startScriptedHost({ packaged: true, folder: FOLDER, ...options });
  const { quib } = started;
  const told: string[] = [];
  const percents: number[] = [];
  quib.onUpdateAvailable(({ version }) => told.push(`available ${version}`));
  quib.onUpdateDownloaded(({ version }) => told.push(`downloaded ${version}`));
  quib.onUpdateNotAvailable(({ version }) => told.push(`none after ${version}`));
  quib.onUpdateError(({ message }) => told.push(`error: ${message}`));
  quib.onUpdateDownloadProgress(({ percent }) => percents.push(percent));

  /** Does something, and expects the page to be told exactly this of it. */
  async function after(action: () => void, ...expected: unknown[]): Promise<void> {
    // The listeners hold this very array, so it is emptied and not replaced.
    told.length = 0;
    action();
    // The poll ends at the first match. With no expected events it passes at once, so a caller
    // that expects silence needs a second sign that the action is over.
    await expect.poll(() => told).toEqual(expected);
  }
  // Works for a published 1.3.0 only. It insists on "available" before "downloaded", and a version
  // that is already there gives "downloaded" alone, so a second call in a test proves that the
  // archive was fetched anew.
  const fetchUpdate = () => after(quib.checkForUpdates, "available 1.3.0", "downloaded 1.3.0");
  return { ...started, told, percents, after, fetchUpdate };
}

/**
 * The words go into the pattern as they are, so signs with a meaning in regular expressions would
 * count as such. Empty words match any error.
 */
const error = (words: string) => expect.stringMatching(new RegExp(`^error: .*${words}`));
const installed = () => JSON.parse(readFileSync(`${FOLDER}/package.json`, "utf8")).version;

test("a release finds an update by itself, and installs it when it quits", async () => {
  // Replaces the "off" of `beforeEach`: with no choice saved, checks run.
  saveMainSettings({});
  publish("1.3.0");
  const { desktop, host, told } = await start();
  await expect.poll(() => desktop.notices).toEqual([expect.stringContaining("1.3.0")]);
  expect(told).toEqual(["available 1.3.0", "downloaded 1.3.0"]);
  // The download alone must leave the installed files as they are; only quitting replaces them.
  expect(installed()).toBe("1.2.3");
  // A file of the user's in the release folder has to survive the exchange of the files around it.
  const mine = put(`${FOLDER}/taxes.csv`);
  await host.quit();
  expect(installed()).toBe("1.3.0");
  expect(readdirSync(FOLDER)).toEqual(["main.js", "package.json", "taxes.csv"]);
  expect(readFileSync(mine, "utf8")).toBe("text");

  const next = await start({ version: "1.3.0" });
  await expect.poll(() => next.told).toEqual(["none after 1.3.0"]);
  // The filter keeps the paths that exist. The download is cleared away, and without `started`,
  // which a newly started version leaves, it is clear that quitting installs but starts nothing.
  expect([DOWNLOAD, inHome("started")].filter(existsSync)).toEqual([]);
});

test("a page that starts late still hears of the download", async () => {
  saveMainSettings({});
  publish("1.3.0");
  const { desktop, quib } = await startScriptedHost({ packaged: true, folder: FOLDER });
  await expect.poll(() => desktop.notices).toHaveLength(1);
  // A queue in channels.ts stops at its first event that has no listener. An "available" that
  // nobody listens for would therefore hold back a "downloaded" behind it in the same queue.
  collect(quib.onUpdateAvailable);
  const downloaded = collect(quib.onUpdateDownloaded);
  await expect.poll(() => downloaded).toEqual([{ version: "1.3.0" }]);
});

test("an update is fetched once, however often it is asked for, and installing starts it", async () => {
  const archive = publish("1.3.0");
  // Replaced by the real function once `/mirror` is asked for, so it may be called only after the
  // progress has been seen.
  let finish = () => {};
  replies["/update/linux/quibra.tar.gz"] = (response) => {
    response.writeHead(302, { location: "/mirror" }).end();
  };
  replies["/mirror"] = (response) => {
    const half = Math.floor(archive.length / 2);
    // The second half is held back until `finish`, which keeps the download under way while
    // another check comes in.
    response.write(archive.subarray(0, half));
    finish = () => response.end(archive.subarray(half));
  };
  const { quib, desktop, after, percents } = await start();
  await after(quib.installUpdate, error("No update"));
  await after(quib.checkForUpdates, "available 1.3.0");
  await expect.poll(() => percents).toEqual([50]);
  // The page is told nothing here, which `after` accepts at once. The log entry awaited next shows
  // that the check did meet the running download.
  await after(quib.checkForUpdates);
  await expect.poll(() => logged("AutoUpdate").at(-1)?.msg).toBe("SKIP_ALREADY_DOWNLOADING");
  await after(finish, "downloaded 1.3.0");
  // The feed still offers 1.3.0, which now equals the downloaded version, so `relayEvents` repeats
  // "downloaded" and leaves out "available".
  await after(quib.checkForUpdates, "downloaded 1.3.0");
  // Three checks, but a single request for the archive.
  expect(asked.filter((path) => path === "/mirror")).toHaveLength(1);

  quib.installUpdate();
  await expect.poll(() => readFileSync(inHome("started"), "utf8")).toBe("1.3.0");
  expect(desktop.window.isDestroyed()).toBe(true);
});

// Each row turns the good archive into a bad reply and names part of the expected error. Zeros of
// the right length get past a check of the size and fail on the digest; a doubled archive fails
// for its length. The broken line leaves its message open, as empty words match any error.
test.each<[string, (archive: Buffer) => Reply, string]>([
  ["other bytes", (archive) => Buffer.alloc(archive.length), "does not match"],
  ["too few", (archive) => archive.subarray(1), "does not match"],
  ["too many", (archive) => Buffer.concat([archive, archive]), "more than"],
  ["a line that breaks", () => (response) => response.write("x", () => response.destroy()), ""],
  [
    "another protocol",
    () => (response) => response.writeHead(101, { connection: "upgrade", upgrade: "x" }).end(),
    "closed",
  ],
  ["nothing", () => "", "404"],
  [
    "a way to plain http",
    () => (response) => response.writeHead(302, { location: "http://127.0.0.1:1/" }).end(),
    "https only",
  ],
])("a download of %s is not kept, and the next check begins anew", async (_, reply, words) => {
  // The right side runs first, so the bad reply takes the place of the one that `publish` has just
  // set. Publishing again further down brings the good one back.
  replies["/update/linux/quibra.tar.gz"] = reply(publish("1.3.0"));
  const { quib, after, fetchUpdate } = await start();
  await after(quib.checkForUpdates, "available 1.3.0", error(words));
  // Not even a partial file may stay behind.
  expect(readdirSync(inData("updates"))).toEqual([]);
  publish("1.3.0");
  await fetchUpdate();
});

// `arrange` runs after `publish` and before the start, so it can spoil what both `publish` and
// `beforeEach` have set up. The darwin row needs no arranging: only the linux path was published,
// so the mac path gives a 404.
test.each<[string, ScriptedDesktopOptions, () => unknown, string]>([
  ["a checkout", { packaged: false }, () => {}, "does not update itself"],
  ["a build without a feed", {}, () => Object.assign(settings, { UPDATE_FEED: "" }), "not update"],
  ["a feed without TLS", {}, () => Object.assign(settings, { UPDATE_FEED: "http://a" }), "not upd"],
  ["an unknown certificate", {}, () => delete globalAgent.options.ca, "certificate"],
  ["another system's feed", { platform: "darwin" }, () => {}, "404 for /update/mac/"],
  [
    "a feed without a digest",
    {},
    () => Object.assign(replies, { "/update/linux/latest.yml": "version: 2.0.0\n- url: a" }),
    "does not name",
  ],
])("a check in %s is one error", async (_, options, arrange, words) => {
  publish("1.3.0");
  arrange();
  const { quib, after } = await start(options);
  await after(quib.checkForUpdates, error(words));
});

test("a start while the update is being installed gets the new version, and no window of the old", async () => {
  publish("1.3.0");
  const { host, desktop, fetchUpdate } = await start();
  await fetchUpdate();
  // Starts the application again just after its window closes, while quitting goes on to install.
  // `setImmediate` lets the closing finish first.
  desktop.window.onClose(() => setImmediate(desktop.startAgain));
  await host.quit();
  await expect.poll(() => readFileSync(inHome("started"), "utf8")).toBe("1.3.0");
  // `windows` counts what the old version has opened: the second start must not add one.
  expect(desktop.windows).toHaveLength(1);
});

test("what the feed has replaced or withdrawn is not installed, whole or half there", async () => {
  publish("1.3.0", { holds: "1.2.9" });
  const { quib, host, after, fetchUpdate } = await start();
  await fetchUpdate();
  // The same version with other bytes. That `fetchUpdate` succeeds again shows that an equal
  // version number is not enough to keep a download.
  publish("1.3.0");
  await fetchUpdate();

  publish("1.4.0");
  const ended = vi.fn();
  // Sends one byte and never ends, so 1.4.0 stays half there; `ended` tells when the client lets
  // go of the connection.
  replies["/update/linux/quibra.tar.gz"] = (response) => response.on("close", ended).write("x");
  await after(quib.checkForUpdates, "available 1.4.0");
  // Without this wait the release could be withdrawn before its download had begun, and there
  // would be nothing to break off.
  await expect.poll(() => asked.at(-1)).toMatch("tar.gz");
  publish("1.2.3");
  await after(quib.checkForUpdates, "none after 1.2.3");
  await expect.poll(() => ended).toHaveBeenCalled();
  await host.quit();
  // Neither the complete 1.3.0 nor the begun 1.4.0 may be installed once the feed is back at
  // 1.2.3.
  expect(installed()).toBe("1.2.3");
});

test("a download that was changed on the disk is not installed, asked for or at the end", async () => {
  // Published only to get its bytes; the next line puts the proper 1.3.0 in the feed.
  const other = publish("1.3.0", { holds: "6.6.6" });
  publish("1.3.0");
  const { quib, host, after, fetchUpdate } = await start();
  await fetchUpdate();
  put(DOWNLOAD, other);
  await after(quib.installUpdate, error("does not match"));
  // The refused file must not count as downloaded any more, or this would report "downloaded"
  // alone.
  await fetchUpdate();
  // The front is still the genuine archive, so this fails only if the whole file is compared again
  // at the end.
  put(DOWNLOAD, Buffer.concat([readFileSync(DOWNLOAD), Buffer.alloc(512)]));
  await host.quit();
  expect(installed()).toBe("1.2.3");
});

test.each([
  ["win32", { feed: "win" }, "no installer"],
  ["linux", { holds: "1.2.9" }, "does not hold Quibra 1.3.0"],
] as const)(
  "on %s with %j the application stays and says why",
  async (platform, release, words) => {
    publish("1.3.0", release);
    const { quib, host, desktop, after, fetchUpdate } = await start({ platform });
    // Fetching succeeds in both cases; the fault shows only when the update is to be installed.
    await fetchUpdate();
    await after(quib.installUpdate, error(words));
    expect(desktop.window.isDestroyed()).toBe(false);
    await host.quit();
    expect(installed()).toBe("1.2.3");
    expect(readdirSync(FOLDER)).toEqual(["main.js", "package.json"]);
  },
);

test("checks run every four hours while the setting is on, and never in a checkout", async () => {
  // Only the interval is faked. Polling and the network still need a real `setTimeout`.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  publish("1.2.3");
  const checks = () => logged("AutoUpdate").filter(({ msg }) => msg === "CHECK_START");
  (await start({ packaged: false })).quib.setSetting("autoUpdate", "on");
  saveMainSettings({ autoUpdate: "off" });
  const { quib, after } = await start();
  // Waits until the release has read its setting; before that, an empty list of checks would prove
  // nothing.
  await expect.poll(() => logged("Host").at(-1)?.msg).toMatch("disabled by user preference");
  expect(checks()).toEqual([]);

  await after(() => quib.setSetting("autoUpdate", "on"), "none after 1.2.3");
  // Turned on twice: the guard on `timer` in `startChecks` must prevent a second launch check and
  // a second interval.
  quib.setSetting("autoUpdate", "on");
  await after(() => vi.advanceTimersByTime(FOUR_HOURS), "none after 1.2.3");
  quib.setSetting("autoUpdate", "off");
  vi.advanceTimersByTime(FOUR_HOURS);
  // The lengths must agree too, so the four hours after "off" have added no third check.
  expect(checks()).toMatchObject([
    { data: { trigger: "launch" } },
    { data: { trigger: "periodic" } },
  ]);
});

test("a scheduled check that keeps failing is tried four times and shown in the diagnostics", async () => {
  const { quib, told } = await start();
  // Faked only after the start, which needs real time. Each poll then moves the clock by 30
  // seconds, again and again, because the wait for the next try is set only once the last one has
  // failed.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  quib.setSetting("autoUpdate", "on");
  await expect
    .poll(() => {
      vi.advanceTimersByTime(30_000);
      return quib.getServiceErrors();
    })
    .toMatchObject({ "update-check": { attempts: 4 } });
  expect(told).toEqual(Array(4).fill(error("404")));
});

test("the file in the shared folder is written once, never through a link, and never read", async () => {
  publish("1.2.3");
  // The log outlives a restart within a test, so the count grows by one with each start and tells
  // which of them has got this far.
  const isSetUp = (times: number) =>
    expect
      .poll(() => logged("Host").filter(({ msg }) => /disabled/.test(`${msg}`)))
      .toHaveLength(times);
  await start();
  await isSetUp(1);
  expect(readFileSync(inHome("shared/quibra-app-update.yml"), "utf8")).toBe(
    `provider: generic\nurl: ${settings.UPDATE_FEED}/update/linux/\nupdaterCacheDirName: Quibra\n`,
  );

  vi.stubEnv("TMPDIR", inHome());
  const planted = put(inHome("planted"), "url: https://127.0.0.1:1/\n");
  // `noteFeed` writes with the flag `wx`, which fails if the name is taken, even by a link, and it
  // ignores that failure. The check below still reaches the real feed, so the address in the
  // planted file was not used.
  symlinkSync(planted, inHome("quibra-app-update.yml"));
  const { quib, after } = await start();
  await isSetUp(2);
  await after(quib.checkForUpdates, "none after 1.2.3");
  expect(readFileSync(planted, "utf8")).toBe("url: https://127.0.0.1:1/\n");
});
