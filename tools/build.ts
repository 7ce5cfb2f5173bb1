/**
 * Builds the application: the host's files, and beside them the page's in `app/`.
 *
 * `npm run build` makes the release, a folder that runs anywhere with Node and a
 * browser. The other commands use a build of the checkout, made anew when a
 * source has changed. `npm run build -- --demo` makes the demo for the web.
 */

import { createHash } from "node:crypto";
import {
  cpSync,
  existsSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { basename, dirname, join } from "node:path";
import type { InlineConfig, Plugin } from "vite";
import type { BuildSettings } from "./vite/fill-settings.ts";

const ROOT = join(import.meta.dirname, "..");
export const PAGE_FOLDER = join(ROOT, "app/app");

/** The checkout's own build. */
export const BUILD_FOLDER = join(ROOT, "dist");
export const RELEASE_FOLDER = join(ROOT, "release");
export const DEMO_FOLDER = join(ROOT, "dist-demo");

const SOURCES = ["app", "packages", "tools", "package.json", "package-lock.json"];

const PAGES = ["index.html", "workspace.html"];
const HOST_ENTRIES = { main: "app/main.ts", web: "app/web/main.ts" };
/** The demo has no window of its own. */
const DEMO_ENTRIES = { web: "app/web/demo.ts" };
const ICONS = ["icon.png", "icon.ico", "icon.icns"];

/** Loads machine code from a package beside it, so it can't be bundled. */
const KEYRING = "@napi-rs/keyring";

/** The page's files that are generated, each with the function that returns its text. */
export const GENERATED_FILES: Record<string, () => Promise<string>> = {
  "early-capture.js": () => earlyScript("early-capture.ts"),
  "icon-set.js": () => earlyScript("icon-set.ts"),
  "family-v2.json": sampleBackup,
};
/** What the page fetches as it stands. */
const STATIC_FILES = ["manifest.json", "icons", "data", "models", "faq"];

export default async function buildRelease([option]: string[] = []): Promise<void> {
  if (option === "--demo") {
    await ensureDemoBuilt();
    console.log("The demo is in dist-demo/; node dist-demo/web.js serves it.");
    return;
  }
  await build(RELEASE_FOLDER, true);
  console.log("The release is in release/; node release/main.js starts it.");
}

/** Builds the checkout unless it is built already. */
export function ensureBuilt(): Promise<void> {
  return unlessBuilt(BUILD_FOLDER, () => build(BUILD_FOLDER, false));
}

/** Builds the demo unless it is built already. */
export function ensureDemoBuilt(): Promise<void> {
  return unlessBuilt(DEMO_FOLDER, () => buildDemo(DEMO_FOLDER));
}

async function unlessBuilt(folder: string, buildIt: () => Promise<void>): Promise<void> {
  const note = join(folder, ".sources");
  const sources = describeSources();
  if (existsSync(note) && readFileSync(note, "utf8") === sources) return;
  console.log("Building Quibra …");
  await buildIt();
  writeFileSync(note, sources);
}

/** Changes whenever a source file does. */
function describeSources(): string {
  const hash = createHash("sha256");
  for (const source of SOURCES) {
    const path = join(ROOT, source);
    const isFolder = statSync(path).isDirectory();
    const files = isFolder ? readdirSync(path, { recursive: true, encoding: "utf8" }) : [""];
    for (const file of files.sort()) {
      const { size, mtimeMs } = statSync(join(path, file));
      hash.update(`${source}/${file} ${size} ${mtimeMs}\n`);
    }
  }
  return hash.digest("hex");
}

/** `settings` sets up outside services for this build alone. */
export async function build(
  folder: string,
  packaged: boolean,
  settings: BuildSettings = {},
): Promise<void> {
  const { fillSettings } = await import("./vite/fill-settings.ts");
  const { writeLicenseNotices } = await import("./vite/license-notices.ts");
  rmSync(folder, { recursive: true, force: true });
  await buildHost(folder, HOST_ENTRIES, fillSettings(settings));
  const copied = copyKeyring(folder);
  await buildPages(folder, fillSettings(settings));
  writeLicenseNotices(folder, copied);
  for (const icon of ICONS) cpSync(join(ROOT, "app", icon), join(folder, icon));

  const { name, productName, version } = JSON.parse(
    readFileSync(join(ROOT, "package.json"), "utf8"),
  );
  const manifest = { name, productName, version, type: "module", packaged };
  writeFileSync(join(folder, "package.json"), JSON.stringify(manifest, null, 2));
}

/** Builds the pages that show the sample household to visitors, and the server for them. */
export async function buildDemo(folder: string): Promise<void> {
  const { demoPage } = await import("./vite/demo-page.ts");
  const { writeLicenseNotices } = await import("./vite/license-notices.ts");
  rmSync(folder, { recursive: true, force: true });
  await buildHost(folder, DEMO_ENTRIES);
  await buildPages(folder, demoPage());
  writeLicenseNotices(folder);
  writeFileSync(join(folder, "package.json"), JSON.stringify({ type: "module" }));
}

const COMMON: InlineConfig = { configFile: false, logLevel: "warn", publicDir: false };

async function buildHost(
  folder: string,
  input: Record<string, string>,
  ...plugins: Plugin[]
): Promise<void> {
  const vite = await import("vite");
  const { pageScript } = await import("./vite/page-script.ts");
  await vite.build({
    ...COMMON,
    root: ROOT,
    plugins: [pageScript(), ...plugins],
    build: {
      ssr: true,
      outDir: folder,
      emptyOutDir: false,
      target: "node20",
      rolldownOptions: { input },
    },
    ssr: { noExternal: true, external: [KEYRING] },
  });
}

async function buildPages(folder: string, ...plugins: Plugin[]): Promise<void> {
  const vite = await import("vite");
  const { pageVersion } = await import("./vite/page-version.ts");
  await vite.build({
    ...COMMON,
    root: PAGE_FOLDER,
    base: "./",
    plugins: [pageVersion(), ...plugins],
    build: {
      outDir: join(folder, "app"),
      emptyOutDir: false,
      target: "chrome123",
      // A stack trace in a user's log must name the functions as the sources do.
      minify: false,
      // Small files stay files: the page's security policy refuses scripts and fonts in addresses.
      assetsInlineLimit: 0,
      modulePreload: { polyfill: false },
      rolldownOptions: { input: PAGES.map((name) => join(PAGE_FOLDER, name)) },
    },
  });
  for (const [name, generate] of Object.entries(GENERATED_FILES)) {
    writeFileSync(join(folder, "app", name), await generate());
  }
  for (const name of STATIC_FILES) {
    const source = join(PAGE_FOLDER, name);
    if (existsSync(source)) cpSync(source, join(folder, "app", name), { recursive: true });
  }
  const { writeOfflineWorker } = await import("./vite/offline-worker.ts");
  await writeOfflineWorker(join(folder, "app"), join(PAGE_FOLDER, "sw.ts"));
}

/** Bundles a script that the page runs before its modules. */
async function earlyScript(source: string): Promise<string> {
  const { bundleScript } = await import("./vite/page-script.ts");
  return bundleScript(join(PAGE_FOLDER, source));
}

async function sampleBackup(): Promise<string> {
  const { sampleHousehold } = await import("./sample-household.ts");
  return JSON.stringify(sampleHousehold());
}

/**
 * Returns the names of the packages. They hold the machine code of this system only; on another, a
 * mail password lasts until Quibra quits.
 */
function copyKeyring(folder: string): string[] {
  const scope = dirname(KEYRING);
  const names = readdirSync(join(ROOT, "node_modules", scope))
    .filter((name) => name.startsWith(basename(KEYRING)))
    .map((name) => `${scope}/${name}`);
  for (const name of names) {
    const path = join("node_modules", name);
    cpSync(join(ROOT, path), join(folder, path), { recursive: true });
  }
  return names;
}
