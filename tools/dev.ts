/**
 * `npm run dev` serves the page from its sources, without the host, and reloads it on an edit.
 * `npm run dev -- PORT` uses another port. The browser keeps separate records for each port.
 */

import { join } from "node:path";
import type { Plugin } from "vite";
import { SECURITY_POLICY } from "../app/page-files.ts";
import { GENERATED_FILES, PAGE_FOLDER } from "./build.ts";
import { SetupError } from "./setup.mjs";
import { pageVersion } from "./vite/page-version.ts";
import { type SourceServer, serveSources } from "./vite/serve.ts";

const PORT = "5313";
/** The workspace registers this worker, which must not keep sources. An empty one does nothing. */
const NO_OFFLINE_CACHE = { "sw.js": async () => "" };
const CACHE = join(import.meta.dirname, "../node_modules/.vite/dev");

export default async function dev([port = PORT]: string[]): Promise<void> {
  if (!/^\d+$/.test(port)) throw new SetupError(`"${port}" is not a port number.`);
  const { address } = await serveDevPage(Number(port), CACHE);
  console.log(`Quibra is at ${address} and reloads when you edit it.`);
  console.log(`The workspace is at ${address}workspace.html`);
}

export function serveDevPage(port: number, cacheDir: string): Promise<SourceServer> {
  return serveSources(port, {
    root: PAGE_FOLDER,
    cacheDir,
    plugins: [generatedFiles(), pageVersion()],
    // The release's policy applies, so that code which breaks it fails here too. Vite's client
    // needs a worker of its own to notice that the server has come back.
    server: {
      headers: { "Content-Security-Policy": `${SECURITY_POLICY}; worker-src 'self' blob:` },
    },
  });
}

/** Serves the files that a build would write beside the page, and makes them anew on each request. */
function generatedFiles(): Plugin {
  return {
    name: "quibra:generated-files",
    configureServer({ middlewares }) {
      for (const [name, generate] of Object.entries({ ...GENERATED_FILES, ...NO_OFFLINE_CACHE })) {
        const type = name.endsWith(".json") ? "application/json" : "text/javascript";
        const headers = { "Content-Type": `${type}; charset=utf-8`, "Cache-Control": "no-store" };
        middlewares.use(`/${name}`, (_request, response, next) => {
          generate().then((text) => response.writeHead(200, headers).end(text), next);
        });
      }
    },
    // Vite only follows the page's modules. The early scripts' sources are not among them.
    hotUpdate({ file, modules }) {
      const isUnknownSource = modules.length === 0 && /(?<!\.test)\.ts$/.test(file);
      if (isUnknownSource && this.environment.name === "client") {
        this.environment.hot.send({ type: "full-reload" });
      }
    },
  };
}
