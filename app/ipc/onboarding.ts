/** What the user answered at the first start. That there is an answer keeps the welcome away. */

import { join } from "node:path";
import { isRecord } from "@quibra/common";
import type { Channels } from "../channels.ts";
import { readJson, tryWriteJson } from "../lib/json-file.ts";
import type { HostServices } from "./services.ts";

export function register(channels: Channels, { log, desktop }: HostServices): void {
  const file = join(desktop.paths.userData, "onboarding.json");

  channels.handle("onboarding.get", () => {
    const stored = readJson(file);
    return isRecord(stored) && typeof stored.answer === "string" ? { answer: stored.answer } : null;
  });
  channels.handle("onboarding.save", (answer) => {
    const warn = (error: string) => log.warn("Failed to save the first-run answer", { error });
    tryWriteJson(file, { answer }, warn);
  });
}
