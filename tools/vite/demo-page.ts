/** Makes a build of the page the demo, which shows the sample household and imports nothing. */

import type { Plugin } from "vite";

/** The entries of both pages. The shell's start-up looks for the flag. */
const ENTRY = /\/app\/app\/(boot|workspace)\.ts$/;
const FLAG = "globalThis.QUIBRA_DEMO = true;";

const DATA_OPERATIONS = /(?<=\/)data-ops\.ts$/;

export function demoPage(): Plugin {
  return {
    name: "quibra:demo-page",
    enforce: "pre",
    resolveId(source, importer) {
      if (!DATA_OPERATIONS.test(source)) return null;
      return this.resolve(source.replace(DATA_OPERATIONS, "demo.ts"), importer);
    },
    transform: (code, id) => (ENTRY.test(id) ? `${FLAG}\n${code}` : null),
  };
}
