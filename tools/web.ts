/**
 * `npm run web`: serves the page without the host. `npm run web -- --demo` serves the demo instead,
 * at an address of its own.
 */

import { join } from "node:path";
import { BUILD_FOLDER, DEMO_FOLDER, ensureBuilt, ensureDemoBuilt } from "./build.ts";
import { runBuilt } from "./start.ts";

export default async function web([option]: string[]): Promise<void> {
  const isDemo = option === "--demo";
  await (isDemo ? ensureDemoBuilt() : ensureBuilt());
  await runBuilt(join(isDemo ? DEMO_FOLDER : BUILD_FOLDER, "web.js"));
}
