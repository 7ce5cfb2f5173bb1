import { expect, test } from "vitest";
import { createScriptedDesktop } from "../desktop/scripted.ts";
import { leaveDiskImage } from "./disk-image.ts";

/**
 * The mount point ends its line after a tab. The drive "/Volumes/Quibra" therefore does not match
 * "/Volumes/Quibra 1".
 */
const MOUNTED = "image-path      : /tmp/Quibra.dmg\n/dev/disk4s1\tApple_HFS\t/Volumes/Quibra 1";
const ON_IMAGE = "/Volumes/Quibra 1/Quibra.app/Contents/Resources";

test.each([
  ["the disk image", { platform: "darwin", packaged: true, folder: ON_IMAGE }, true],
  ["a source checkout on it", { platform: "darwin", packaged: false, folder: ON_IMAGE }, false],
  ["an external drive", { platform: "darwin", packaged: true, folder: "/Volumes/Quibra" }, false],
  ["Applications", { platform: "darwin", packaged: true, folder: "/Applications/Quibra" }, false],
  ["Linux", { platform: "linux", packaged: true, folder: ON_IMAGE }, false],
] as const)("started from %s", async (_name, options, leaves) => {
  const desktop = createScriptedDesktop(options);
  const calls: string[][] = [];
  const tool = async (args: string[]) => {
    calls.push(args);
    return args[0] === "info" ? MOUNTED : "";
  };
  expect(await leaveDiskImage(desktop, tool)).toBe(leaves);
  expect(desktop.messages).toHaveLength(leaves ? 1 : 0);
  // Queries are left out, since only the eject changes anything.
  expect(calls.filter(([verb]) => verb !== "info")).toEqual(
    leaves ? [["detach", "/Volumes/Quibra 1"]] : [],
  );
});
