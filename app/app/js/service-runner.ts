/** The page's background tasks, mostly calls to remote services. Diagnostics show their failures. */

import { createTaskRunner } from "@quibra/common";
import { createLogger } from "@quibra/logger";
import { readJsonPref, writeJsonPref } from "./lib/prefs.ts";

const FAILURES_KEY = "quib_service_errors";

const log = createLogger("service-runner");

export const serviceRunner = createTaskRunner({
  loadFailures: () => readJsonPref(FAILURES_KEY),
  saveFailures: (failures) => writeJsonPref(FAILURES_KEY, failures),
  skipped: (run) => log.debug("dedup.skip", run),
  failed: (attempt) => log.warn("service.retry", attempt),
  exhausted: (run) => log.error("service.exhausted", run),
});
