/** Loads a front end's style sheet for its own tests only. Shared widgets must work without it. */

import { expect } from "vitest";

const { testPath = "" } = expect.getState();

if (testPath.includes("/app/app/next/")) await import("../app/app/next/css/shell.css");
if (testPath.includes("/app/app/workspace/")) {
  await import("../app/app/workspace/css/workspace.css");
}
