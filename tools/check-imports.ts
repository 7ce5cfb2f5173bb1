/** Checks that every module imports only from where its room may; the README's map tells the rooms. */

import { readdirSync, readFileSync } from "node:fs";
import { dirname, join, relative, sep } from "node:path";

const ROOT = join(import.meta.dirname, "..");

/** Each room, and where its modules may import from; the first room that holds a module counts. */
const ROOMS: [room: RegExp, from: RegExp][] = [
  [/^packages\//, /^packages\//],
  [/^app\/desktop\//, /^app\/desktop\//],
  [/^app\/app\/js\/lib\//, /^app\/app\/js\/lib\//],
  [/^app\/app\/js\/(ui|table)\//, /^app\/app\/js\/(lib|ui|table)\//],
  [/^app\/app\/js\//, /^(app\/app\/js|packages)\//],
  [/^app\/app\/next\//, /^(app\/app\/(js|next)|packages)\//],
  [/^app\/app\/workspace\//, /^(app\/app\/(js|workspace)|packages)\//],
  [/^app\/app\//, /^(app\/app|packages)\//],
  // The host and the page are two programs, which share the packages alone.
  [/^app\//, /^(app\/(?!app\/)|packages\/)/],
];

const IMPORT = /\b(?:from|import)\s*\(?\s*"([^"?]+)[^"]*"/g;

/** A line for each import that leads where it must not. */
export function findWrongImports(): string[] {
  return sourceFiles().flatMap(check);
}

/** The application's modules and their tests, by their paths in the project. */
export function sourceFiles(): string[] {
  return ["app", "packages"].flatMap((folder) =>
    readdirSync(join(ROOT, folder), { recursive: true, encoding: "utf8" })
      .filter((file) => /\.[jt]s$/.test(file) && !file.includes("node_modules"))
      .map((file) => join(folder, file).split(sep).join("/")),
  );
}

function check(file: string): string[] {
  const [, allowed] = ROOMS.find(([room]) => room.test(file)) ?? [];
  const imports = readFileSync(join(ROOT, file), "utf8").matchAll(IMPORT);
  return [...imports].flatMap(([, specifier = ""]) => {
    const target = resolve(file, specifier);
    return !target || allowed?.test(target) ? [] : [`${file} must not import ${target}`];
  });
}

/** The imported module's path in the project; undefined for what is not the project's own. */
function resolve(file: string, specifier: string): string | undefined {
  if (specifier.startsWith("@quibra/")) return specifier.replace("@quibra/", "packages/");
  if (!specifier.startsWith(".")) return undefined;
  return relative(ROOT, join(ROOT, dirname(file), specifier))
    .split(sep)
    .join("/");
}
