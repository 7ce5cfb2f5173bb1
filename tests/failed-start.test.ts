/** What the user is told, and how the host's process ends, when the application cannot start. */

import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { chmodSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { afterAll, beforeAll, beforeEach, describe, expect, onTestFinished, test } from "vitest";
import { userDataFolder } from "../app/lib/paths.ts";
import { emptyHome, inData, inHome, put } from "../app/testing.ts";
import { build } from "../tools/build.ts";

/**
 * Lies outside the home, which is emptied before each test, so that one build serves them all.
 */
const folder = mkdtempSync(join(tmpdir(), "quibra-failed-start-"));

beforeAll(() => build(folder, false));
beforeEach(emptyHome);
afterAll(() => rmSync(folder, { recursive: true, force: true }));

function start(env: NodeJS.ProcessEnv = {}) {
  const host = spawn(process.execPath, [join(folder, "main.js")], {
    env: { ...process.env, ...env },
    stdio: ["ignore", "ignore", "pipe"],
  });
  onTestFinished(() => void host.kill("SIGKILL"));
  // Listens from the start, so that neither the exit nor any output is missed. It resolves when
  // the process has ended and its error stream is closed. The code is null if a signal killed the
  // process.
  const ended = Promise.all([once(host, "exit"), text(host.stderr)]);
  return { host, ended: ended.then(([[code], errors]) => ({ code, errors })) };
}

/** Permissions do not stop root, who gets a read-only mount. Returns false if that is not allowed. */
function makeReadOnly(path: string): boolean {
  if (process.getuid?.() !== 0) {
    // Mode 500 still allows reading and entering the folder, but no new files. The owner's rights
    // come back after the test, so that the home can be emptied.
    chmodSync(path, 0o500);
    onTestFinished(() => chmodSync(path, 0o700));
    return true;
  }
  onTestFinished(() => void spawnSync("umount", ["--lazy", path]));
  return spawnSync("mount", ["--bind", "-o", "ro", path, path]).status === 0;
}

describe.runIf(process.platform === "linux")("a start that fails", () => {
  test("passes on the browser's reason", async () => {
    const { code, errors } = await start({ DISPLAY: ":4711", WAYLAND_DISPLAY: "" }).ended;
    expect(errors).toContain("Missing X server or $DISPLAY");
    expect(code).toBe(1);
  });

  test("ends on SIGTERM while the browser does not answer, and takes the browser with it", async () => {
    const pidFile = inHome("pid");
    // The shell writes down its process id, and exec then turns it into sleep under the same id.
    // The id in the file is thus that of the process the host started.
    chmodSync(put(inHome("browser"), `#!/bin/sh\necho $$ > "${pidFile}"\nexec sleep 600\n`), 0o755);
    const { host, ended } = start({ QUIBRA_BROWSER: inHome("browser") });
    // Reading fails until the file exists, and the poll tries again. The newline shows that the
    // number is complete.
    await expect.poll(() => readFileSync(pidFile, "utf8")).toMatch(/\d\n/);
    host.kill("SIGTERM");
    // Code 0 means that the host handled the signal and ended by itself.
    expect(await ended).toEqual({ code: 0, errors: "" });
    expect(existsSync(`/proc/${Number(readFileSync(pidFile, "utf8"))}`)).toBe(false);
  }, 25_000);

  test.for([
    ["is empty", false],
    ["holds the socket of a killed start", true],
  ] as const)("names a read-only data folder that %s", async ([, hasSocket], { skip }) => {
    // The folder and the socket's file have to exist before writing is forbidden.
    mkdirSync(userDataFolder(), { recursive: true });
    if (hasSocket) put(inData("instance.sock"));
    if (!makeReadOnly(userDataFolder())) skip();
    const { code, errors } = await start().ended;
    // The path is replaced first, so that the pattern need not escape it. The reason depends on
    // how the folder was locked: by its mode or by a read-only mount.
    expect(errors.replace(userDataFolder(), "FOLDER")).toMatch(
      /^Quibra can't write to its data folder FOLDER: (permission denied|read-only file system)\.\n$/,
    );
    expect(code).toBe(1);
  });
});
