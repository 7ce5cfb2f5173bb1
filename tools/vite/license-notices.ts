/** Lists the packages of which a build contains something, with their licenses, in a file beside its pages. */

import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const PACKAGES = join(import.meta.dirname, "../../node_modules");
const FILE = "app/third-party-licenses.txt";

/** `tools/merchant-icons.ts` draws the merchants' pictures from these. */
const PICTURES = ["lucide", "simple-icons"];

/**
 * The bundler names the source of each module in a comment above it. Code of its own, which it adds
 * to a bundle, has names like "\0vite/preload-helper.js".
 */
const BUNDLED = /\/\/ (?:\S*node_modules\/|\\+0)((?:@[^/\s]+\/)?[^/\s]+)\//g;

const LICENSE = /^(licen[cs]e|copying|notice)/i;

const INTRODUCTION = `Quibra contains work of others: the packages below, under the licenses that follow.
The logos of merchants and banks are trademarks of their owners.`;

/** `folder` must hold the finished build. `copied` names the packages in its own `node_modules`. */
export function writeLicenseNotices(folder: string, copied: string[] = []): void {
  const names = new Set([...bundledPackages(folder), ...copied, ...PICTURES]);
  const notices = [...names].sort().map(readNotice);
  const list = notices.map(({ title }) => title).join("\n");
  const texts = notices.map(({ title, text }) => `${"=".repeat(80)}\n${title}\n\n${text}`);
  writeFileSync(join(folder, FILE), `${[INTRODUCTION, list, ...texts].join("\n\n")}\n`);
}

function bundledPackages(folder: string): string[] {
  return readdirSync(folder, { recursive: true, encoding: "utf8" })
    .filter((file) => file.endsWith(".js") && !file.startsWith("node_modules"))
    .flatMap((file) => [...readFileSync(join(folder, file), "utf8").matchAll(BUNDLED)])
    .map(([, name = ""]) => name);
}

function readNotice(name: string): { title: string; text: string } {
  const folder = join(PACKAGES, name);
  const { version, license } = JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));
  const files = readdirSync(folder).filter((file) => LICENSE.test(file));
  if (files.length === 0) throw new Error(`${name} is in the build, but has no license text.`);
  const texts = files.map((file) => readFileSync(join(folder, file), "utf8").trim());
  return { title: `${name} ${version} (${license})`, text: texts.join("\n\n") };
}
