/** Writes the service worker of a build, with the list of files that it keeps. */

import { createHash } from "node:crypto";
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join, sep } from "node:path";
import { bundleScript } from "./page-script.ts";

const PREFIX = "quib-v259-";

/**
 * What the pages need before they have fetched anything themselves: their scripts, styles, icons and
 * help articles, and the model, without which payments would be sorted worse while the server is away.
 */
const KEPT = /^((assets|faq|icons|models)\/.*|[^/]+\.(html|js)|manifest\.json)$/;

/** `folder` must hold the finished page. */
export async function writeOfflineWorker(folder: string, source: string): Promise<void> {
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true });
  const files = entries
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name).slice(folder.length + 1))
    .map((file) => file.split(sep).join("/"))
    .filter((file) => KEPT.test(file))
    .sort();
  const digest = createHash("sha256");
  for (const file of files) digest.update(`${file}\n`).update(readFileSync(join(folder, file)));
  const name = PREFIX + digest.digest("hex").slice(0, 16);

  const cache = JSON.stringify({ name, files: ["./", ...files] });
  const script = await bundleScript(source);
  writeFileSync(join(folder, "sw.js"), `const OFFLINE_CACHE = ${cache};\n${script}`);
  // By this the workspace knows which build it belongs to.
  const page = join(folder, "workspace.html");
  const meta = `  <meta name="offline-cache" content="${name}">\n  </head>`;
  writeFileSync(page, readFileSync(page, "utf8").replace("</head>", meta));
}
