/** Tells the workspace which version it is, in its head, both in a build and from its sources. */

import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { Plugin } from "vite";

const MANIFEST = join(import.meta.dirname, "../../package.json");

/** The help centre reads the second name. */
const NAMES = ["version", "app-version"];

export function pageVersion(): Plugin {
  return {
    name: "quibra:page-version",
    transformIndexHtml(_html, { path }) {
      if (path !== "/workspace.html") return [];
      const { version } = JSON.parse(readFileSync(MANIFEST, "utf8"));
      return NAMES.map((name) => ({
        tag: "meta",
        attrs: { name, content: version },
        injectTo: "head",
      }));
    },
  };
}
