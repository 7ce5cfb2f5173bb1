/*
 * Checks the claim on a data folder against real sockets in a temporary folder, new for each test.
 * The server that wins is kept in `first`, which the clean-up closes before it removes the folder.
 */
import { spawnSync } from "node:child_process";
import { existsSync, mkdtempSync, rmSync, statSync } from "node:fs";
import type { Server } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { claimInstance } from "./instance.ts";

let folder: string;
let first: Server | undefined;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "quibra-instance-"));
});

afterEach(() => {
  first?.close();
  rmSync(folder, { recursive: true });
});

test("a later start calls the first one, until that one lets go", async () => {
  const onLaterStart = vi.fn();
  first = await claimInstance(folder, onLaterStart);
  expect(first).toBeDefined();
  expect(await claimInstance(folder, () => {})).toBeUndefined();
  // The second claim returns once its connection is made, which can be before the first server's
  // handler has run, hence the polling.
  await expect.poll(() => onLaterStart).toHaveBeenCalledOnce();

  first?.close();
  first = await claimInstance(folder, () => {});
  expect(first).toBeDefined();
});

test.skipIf(process.platform === "win32")(
  "of many starts that find the socket of a killed one, one alone is the first",
  async () => {
    const socket = join(folder, "instance.sock");
    // SIGKILL gives the process no chance to remove its socket file, so the next starts get
    // EADDRINUSE from an address where nobody answers.
    const program = `require("net").createServer().listen(process.argv[1], () => process.kill(process.pid, "SIGKILL"))`;
    spawnSync(process.execPath, ["-e", program, socket]);
    expect(existsSync(socket)).toBe(true);

    const starts = Array.from({ length: 8 }, () => claimInstance(folder, () => {}));
    const winners = (await Promise.all(starts)).filter((server) => server !== undefined);
    // Stored before the count is checked, so that a failed check still leaves the winner to be
    // closed.
    [first] = winners;
    expect(winners).toHaveLength(1);
  },
);

test.skipIf(process.platform === "win32")("only its owner can open a new data folder", async () => {
  first = await claimInstance(join(folder, "data"), () => {});
  expect(statSync(join(folder, "data")).mode & 0o777).toBe(0o700);
});
