/** Builds the release, starts it without a screen in a home of its own, and quits it once its first view shows. */

import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startApplication } from "../tests/application.ts";
import buildRelease, { RELEASE_FOLDER } from "./build.ts";

export default async function smoke(): Promise<void> {
  await buildRelease();
  const home = mkdtempSync(join(tmpdir(), "quibra-home-"));
  process.env.HOME = home;
  delete process.env.XDG_DATA_HOME;
  const application = await startApplication(RELEASE_FOLDER);
  console.log("The release has opened its window and shows its first view.");
  await application.quit();
  rmSync(home, { recursive: true, force: true });
}
