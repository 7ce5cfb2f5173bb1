/** On macOS, an application opened on its disk image asks to be moved off it first. */

import { execFile } from "node:child_process";
import { promisify } from "node:util";
import type { Desktop } from "../desktop/types.ts";

/** Runs the system's disk-image tool and gives what it printed. */
export type DiskImageTool = (args: string[]) => Promise<string>;

const hdiutil: DiskImageTool = async (args) => {
  const { stdout } = await promisify(execFile)("hdiutil", args);
  return stdout;
};

/** True when the application runs from a disk image; the image is then ejected, and the host should quit. */
export async function leaveDiskImage(desktop: Desktop, tool = hdiutil): Promise<boolean> {
  if (desktop.platform !== "darwin" || !desktop.packaged) return false;
  const mountPoint = /^\/Volumes\/[^/]+/.exec(desktop.folder)?.[0];
  if (!mountPoint || !(await isDiskImage(mountPoint, tool))) return false;
  await desktop.showMessage({
    title: "Move to Applications",
    message: "Quibra is running from a disk image.",
    detail:
      "Please drag Quibra to your Applications folder first, then open it from there. The disk image will be ejected.",
    button: "Quit",
  });
  tool(["detach", mountPoint]).catch(() => {
    // The user can still eject it by hand.
  });
  return true;
}

/** An ordinary external drive is mounted under "/Volumes" too, and may well hold the application. */
async function isDiskImage(mountPoint: string, tool: DiskImageTool): Promise<boolean> {
  const images = await tool(["info"]).catch(() => "");
  return images.split("\n").some((line) => line.endsWith(`\t${mountPoint}`));
}
