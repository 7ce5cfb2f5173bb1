/** `npm run web`: serves the page without the host. */

import { ensureBuilt } from "./build.ts";
import { runBuilt } from "./start.ts";

export default async function web(): Promise<void> {
  await ensureBuilt();
  await runBuilt("web.js");
}
