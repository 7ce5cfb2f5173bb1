/** Builds the release, starts it without a screen in a home of its own, and quits it once its first view shows. */

import { rmSync } from "node:fs";
import { startApplication } from "../tests/application.ts";
import { useOwnHome } from "../tests/home.ts";
import buildRelease, { RELEASE_FOLDER } from "./build.ts";

export default async function smoke(): Promise<void> {
  await buildRelease();
  const home = useOwnHome();
  const application = await startApplication(RELEASE_FOLDER);
  console.log("The release has opened its window and shows its first view.");
  await application.quit();
  rmSync(home, { recursive: true, force: true });
}
