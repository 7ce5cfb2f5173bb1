/*
 * Asks the page server for paths inside and outside its root and checks status, body, type and
 * policy. The files are written once, when the module loads, and every row only reads them.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { servePageFiles } from "./page-files.ts";

const folder = mkdtempSync(join(homedir(), "site-"));
const root = join(folder, "app");
mkdirSync(join(root, "my data"), { recursive: true });
writeFileSync(join(root, "index.html"), "entry");
writeFileSync(join(root, "my data/list.json"), "[]");
// The name begins with that of the root folder, so a prefix check that left out the separator
// after "app" would let this file through.
writeFileSync(join(folder, "app-secret.txt"), "secret");

test.each([
  ["/", 200, "entry", "text/html; charset=utf-8"],
  ["/my%20data/list.json", 200, "[]", "application/json; charset=utf-8"],
  ["/missing.js", 404, "Not found", undefined],
  ["/my%20data", 404, "Not found", undefined],
  ["/../app-secret.txt", 404, "Not found", undefined],
  ["/%2e%2e/app-secret.txt", 404, "Not found", undefined],
  ["/..%2fapp-secret.txt", 404, "Not found", undefined],
  ["/%E0%A4%A", 404, "Not found", undefined],
])("answers %s with %i", async (path, status, text, type) => {
  const answer = await servePageFiles(root)(path);
  expect(answer.status).toBe(status);
  expect(Buffer.from(answer.body).toString()).toBe(text);
  // The 404 rows give no type, so theirs goes unchecked; the policy is checked on every row.
  if (type) expect(answer.headers["Content-Type"]).toBe(type);
  expect(answer.headers["Content-Security-Policy"]).toContain("default-src 'self'");
});
