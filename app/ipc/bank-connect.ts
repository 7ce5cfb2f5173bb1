/** The linked banks, which the page alone understands, and the id that the bank-link service knows. */

import { join } from "node:path";
import type { Channels } from "../channels.ts";
import { readJson, tryWriteJson } from "../lib/json-file.ts";
import type { HostServices } from "./services.ts";

export function register(channels: Channels, { log, desktop, getUserId }: HostServices): void {
  const file = join(desktop.paths.userData, "bank-connect.json");

  channels.handle("bankConnect.getUserId", getUserId);
  channels.handle("bankConnect.getAccounts", () => {
    // A failed read is logged and leads to the empty list below.
    const accounts = readJson(file, (error) => {
      log.warn("Failed to read bank accounts", { error: error.message });
    });
    // The page gets a list in every case: content that is no array, such as an object, is answered
    // with an empty one.
    return Array.isArray(accounts) ? accounts : [];
  });
  channels.handle("bankConnect.saveAccounts", (accounts) => {
    // A failed save is only logged. The request still succeeds, so the page does not hear of it.
    tryWriteJson(file, accounts, (error) => log.warn("Failed to save bank accounts", { error }));
  });
}
