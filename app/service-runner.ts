/** The host's background tasks. The last failure of each outlasts a restart, for the diagnostics. */

import { join } from "node:path";
import { createTaskRunner } from "@quibra/common";
import { readJson, tryWriteJson } from "./lib/json-file.ts";

const TAG = "[ServiceRunner]";

let file: string | undefined;

const runner = createTaskRunner({
  loadFailures: () => file && readJson(file),
  saveFailures(failures) {
    if (file) tryWriteJson(file, failures);
  },
  skipped: ({ taskId }) => console.log(`${TAG} ${taskId}: already running, skipping`),
  failed({ taskId, attempt, maxAttempts, error }) {
    console.warn(`${TAG} ${taskId}: attempt ${attempt}/${maxAttempts} failed — ${error}`);
  },
  wait({ taskId, delay }) {
    console.log(`${TAG} ${taskId}: retrying in ${delay}ms`);
    // A host that quits does not stay for the next attempt.
    return new Promise((resolve) => setTimeout(resolve, delay).unref());
  },
});

export const serviceRunner = {
  ...runner,
  init(userDataPath: string): void {
    file = join(userDataPath, "service-errors.json");
    runner.load();
  },
};
