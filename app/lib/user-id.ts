/**
 * The install's anonymous id. The bank-link service takes it as the only proof of
 * who asks, so it is random, readable by its user alone, and never logged.
 */

import { randomUUID } from "node:crypto";
import { join } from "node:path";
import { readJson, writeJson } from "./json-file.ts";
import { userDataFolder } from "./paths.ts";

const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;
const file = join(userDataFolder(), "user-id.json");

export function getUserId(): string {
  const stored = readJson(file, (error) => {
    // A disk that fails for a moment must not cost the user the linked banks.
    if (!(error instanceof SyntaxError)) throw error;
  });
  if (typeof stored === "string" && UUID.test(stored)) return stored;
  const id = randomUUID();
  writeJson(file, id, { mode: 0o600 });
  return id;
}
