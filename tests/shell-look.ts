/** Loads the shell's style sheet for the shell's own tests. Shared widgets must work without it. */

import { expect } from "vitest";

if (expect.getState().testPath?.includes("/app/app/next/")) {
  await import("../app/app/next/css/shell.css");
}
