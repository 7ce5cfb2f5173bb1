/** Checks that every module imports only what its folder may import. `npm test` runs the check. */

import { readdirSync, readFileSync } from "node:fs";
import { join, posix, sep } from "node:path";

const ROOT = join(import.meta.dirname, "..");

/** What a group of modules may import. Every pattern matches paths from the project's root. */
interface Layer {
  modules: RegExp;
  /** What these modules may import besides each other. */
  imports: RegExp[];
  /** What they may import with `import type` only. */
  types?: RegExp[];
  /** What they may not import at all, even where the lists above include it. */
  except?: RegExp[];
}

interface Import {
  target: string;
  isTypeOnly: boolean;
}

const PACKAGES = /^packages\//;

// The host and the page are two programs that share only the packages.
const HOST = /^app\/(?!app\/)/;
const PAGE = /^app\/app\//;

const SHARED = /^app\/app\/js\//;
const DIRECTLY_IN_SHARED = /^app\/app\/js\/[^/]+$/;
const LIB = /^app\/app\/js\/lib\//;
const ENGINES = /^app\/app\/js\/(csv|parser|classify|workers)\//;
const STORE = /^app\/app\/js\/store(\/|\.ts$)/;
const SHELL = /^app\/app\/next\//;

/** The workspace's folders. Each line may import itself and the lines below it. */
const WORKSPACE_LINES = [
  /^app\/app\/workspace\/js\/[^/]+$/,
  /^app\/app\/workspace\/js\/screen\//,
  /^app\/app\/workspace\/js\/(data-ops|settings|sections|tools)\//,
  /^app\/app\/workspace\/js\/actions\//,
  /^app\/app\/workspace\/js\/(state|telemetry)\//,
  /^app\/app\/workspace\/js\/kit\//,
  /^app\/app\/workspace\/js\/model\//,
];

/** A module belongs to the first layer that matches it. */
const LAYERS: Layer[] = [
  { modules: PACKAGES, imports: [] },
  { modules: /^app\/desktop\//, imports: [] },
  {
    modules: /^app\/ipc\//,
    imports: [/^app\/(lib|folders)\//, PACKAGES],
    types: [HOST],
    except: [/^app\/host\.ts$/],
  },
  { modules: HOST, imports: [PACKAGES] },
  { modules: LIB, imports: [] },
  { modules: ENGINES, imports: [LIB, PACKAGES] },
  {
    modules: /^app\/app\/js\/store\//,
    imports: [LIB, PACKAGES, DIRECTLY_IN_SHARED],
    types: [ENGINES],
  },
  { modules: /^app\/app\/js\/(ui|table)\//, imports: [LIB] },
  { modules: SHARED, imports: [PACKAGES] },
  { modules: /^app\/app\/next\/js\/data\//, imports: [SHELL, SHARED, PACKAGES] },
  { modules: SHELL, imports: [SHARED, PACKAGES], except: [STORE] },
  ...WORKSPACE_LINES.map((modules, line) => ({
    modules,
    imports: [...WORKSPACE_LINES.slice(line + 1), SHARED, PACKAGES],
  })),
  { modules: PAGE, imports: [PACKAGES] },
];

const TEST = /\.test\.ts$/;
/** Helpers and fixtures for tests are recognised by their names. Only test code may import them. */
const TEST_UTILITY =
  /^tests\/|\/(testing|test-[\w-]+|sample-(rows|statements|events)|odd-rows|write-slowly)\.ts$/;

/** Biome's formatting puts these statements at the start of a line, with double quotes. */
const STATIC_IMPORT =
  /^(?:import|export) (type )?(?:(?:\/\/.*\n|[^";=/]|\/\*.*\*\/)*? from )?"([^"]+)"/gm;
const DYNAMIC_IMPORT = /\bimport\(\s*["`]([^"`]+)["`]/g;

/** Returns one message for each forbidden import in the project. */
export function findWrongImports(): string[] {
  return sourceFiles().flatMap((file) =>
    wrongImportsIn(file, readFileSync(join(ROOT, file), "utf8")),
  );
}

/** Returns the paths of the application's modules and their tests, from the project's root. */
export function sourceFiles(): string[] {
  return ["app", "packages"].flatMap((folder) =>
    readdirSync(join(ROOT, folder), { recursive: true, encoding: "utf8" })
      .filter((file) => /\.[jt]s$/.test(file) && !file.includes("node_modules"))
      .map((file) => join(folder, file).split(sep).join("/")),
  );
}

/** Returns one message for each forbidden import in `source`, the text of the module at `file`. */
export function wrongImportsIn(file: string, source: string): string[] {
  const layer = LAYERS.find(({ modules }) => modules.test(file));
  if (!layer) return [];
  const isTestCode = TEST.test(file) || TEST_UTILITY.test(file);

  return readImports(file, source).flatMap(({ target, isTypeOnly }) => {
    const isIn = (patterns: RegExp[] = []) => patterns.some((pattern) => pattern.test(target));
    if (isTestCode && isIn([STORE, TEST_UTILITY])) return [];
    if (!isIn(layer.except) && !isIn([TEST_UTILITY])) {
      if (isIn([layer.modules, ...layer.imports])) return [];
      if (isIn(layer.types))
        return isTypeOnly ? [] : [`${file} may import only types from ${target}`];
    }
    return [`${file} must not import ${target}`];
  });
}

/** Returns the imports of the project's own files; those of installed packages are left out. */
function readImports(file: string, source: string): Import[] {
  const found = [
    ...[...source.matchAll(STATIC_IMPORT)].map(([, type, specifier]) => ({ type, specifier })),
    ...[...source.matchAll(DYNAMIC_IMPORT)].map(([, specifier]) => ({ type: "", specifier })),
  ];
  return found.flatMap(({ type, specifier = "" }) => {
    const target = resolve(file, specifier.replace(/\?.*/, ""));
    return target ? [{ target, isTypeOnly: Boolean(type) }] : [];
  });
}

function resolve(file: string, specifier: string): string | undefined {
  if (specifier.startsWith("@quibra/")) return specifier.replace("@quibra/", "packages/");
  if (specifier.startsWith("#js/")) return posix.join("app/app/js", specifier.slice("#js/".length));
  if (specifier.startsWith(".")) return posix.join(posix.dirname(file), specifier);
  return undefined;
}
