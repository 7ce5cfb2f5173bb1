/** The real application on a small disk that runs full. Only root on Linux can make one. */

import { spawnSync } from "node:child_process";
import { mkdirSync, rmSync, statfsSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { prepareApplication, type Running } from "../tools/crash/application.ts";

const disk = join(homedir(), "disk");
const filler = join(disk, "filler");

// Throws if the folder is already there, so the home folder must not hold one from an earlier run.
mkdirSync(disk);
/**
 * A mount that is refused gives a non-zero status, and a missing command gives null. Both make
 * this false, and the suite is skipped.
 */
const mounted = spawnSync("mount", ["-t", "tmpfs", "-o", "size=40m", "tmpfs", disk]).status === 0;

describe.runIf(mounted)("a disk that runs full", { timeout: 240_000 }, () => {
  let start: () => Promise<Running>;

  beforeAll(async () => {
    start = await prepareApplication(join(homedir(), "build"));
  });

  afterAll(() => void spawnSync("umount", ["--lazy", disk]));

  test.each([
    ["import", 1_000_000],
    ["restore", 500_000],
  ] as const)("fails the %s, and costs no row", async (work, room) => {
    process.env.XDG_DATA_HOME = join(disk, "data");
    // Both cases share the mounted disk, so the second must not find the rows of the first.
    rmSync(process.env.XDG_DATA_HOME, { recursive: true, force: true });
    const first = await start();
    await first.page.fill(5_000);
    const before = await first.page.look();
    const { bavail, bsize } = statfsSync(disk);
    // Leaves about `room` bytes free: with 30,000,000 available and a room of 1,000,000, the
    // filler takes 29,000,000.
    writeFileSync(filler, Buffer.alloc(bavail * bsize - room));
    await expect(first.page.perform(work, 20_000)).rejects.toThrow();
    // Each try without room tempts the browser to make some.
    await first.page.look().catch(() => {});
    await first.quit();
    // The filler is still there, so this start meets the full disk too. Only the third start, with
    // room again, is compared.
    const second = await start();
    await second.page.look().catch(() => {});
    await second.quit();

    rmSync(filler);
    const third = await start();
    expect(await third.page.look()).toEqual(before);
    await third.quit();
  });
});
