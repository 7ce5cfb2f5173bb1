/**
 * `import text from "./module.ts?script"` gives a module, with all that it
 * imports, as the text of one expression: the module's default export. The host
 * sends such texts into the page.
 */

import { build, type Plugin } from "vite";

const SUFFIX = "?script";

export function pageScript(): Plugin {
  return {
    name: "quibra:page-script",
    async load(id) {
      if (!id.endsWith(SUFFIX)) return null;
      const entry = id.slice(0, -SUFFIX.length);
      this.addWatchFile(entry);
      return `export default ${JSON.stringify(await scriptText(entry))};`;
    },
  };
}

/** The bundled module as an expression. */
export async function scriptText(entry: string): Promise<string> {
  return `(() => {\n${await bundleScript(entry)}\nreturn exported;\n})()`;
}

/** A module with all that it imports, as a classic script. */
export async function bundleScript(entry: string): Promise<string> {
  const output = await build({
    configFile: false,
    logLevel: "warn",
    build: {
      write: false,
      minify: false,
      target: "es2023",
      lib: { entry, formats: ["iife"], name: "exported" },
    },
  });
  const [bundle] = Array.isArray(output) ? output : [output];
  if (!bundle || !("output" in bundle)) throw new Error(`no bundle for ${entry}`);
  return bundle.output[0].code;
}
