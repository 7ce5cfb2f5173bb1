/*
 * Runs setUp in a small project of its own, with NODE_ENV set to production, and checks that tsx
 * gets installed. It then removes tsx and runs setUp again.
 */
import { execFileSync } from "node:child_process";
import { cpSync, existsSync, rmSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { inHome, put } from "../app/testing.ts";

test("installs the build tools even in production mode, and again when they are missing", () => {
  const project = inHome("project");
  // The script takes the folder above its own as the root, so the copies must keep their relative
  // paths.
  for (const file of ["tools/setup.mjs", "app/desktop/find-browser.js"]) {
    cpSync(join(import.meta.dirname, "..", file), join(project, file));
  }
  // A local folder stands in for tsx, so npm can install it offline.
  const manifest = { type: "module", devDependencies: { tsx: "file:tool" } };
  put(join(project, "package.json"), JSON.stringify(manifest));
  put(join(project, "tool/package.json"), '{"name":"tsx","version":"1.0.0"}');
  const env = { ...process.env, NODE_ENV: "production", npm_config_offline: "true" };
  const options = { cwd: project, env };
  execFileSync("npm", ["install", "--package-lock-only", "--no-audit"], options);

  const tool = join(project, "node_modules/tsx");
  const script = 'import("./tools/setup.mjs").then(({ setUp }) => setUp())';
  execFileSync(process.execPath, ["-e", script], options);
  expect(existsSync(tool)).toBe(true);

  // The lock file's note still matches here, so only the check for the tsx folder can bring about
  // the second install. npm links a local folder, so no recursive removal is needed.
  rmSync(tool);
  execFileSync(process.execPath, ["-e", script], options);
  expect(existsSync(tool)).toBe(true);
});
