/** Answers requests for the built page from its folder, with the rules that the page lives under. */

import { readFile } from "node:fs/promises";
import { extname, join, normalize, sep } from "node:path";
import { LINK_ORIGIN } from "@quibra/common";
import type { PageAnswer } from "./desktop/types.ts";

const TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".txt": "text/plain; charset=utf-8",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".webp": "image/webp",
  ".ico": "image/x-icon",
  ".wasm": "application/wasm",
};

/** Scripts come from the application's own files alone. Widgets add their style blocks themselves. */
export const SECURITY_POLICY = [
  "default-src 'self'",
  // The chat relay can be any https server, or a plain http one on this machine.
  "connect-src 'self' https: http://127.0.0.1:* http://localhost:* http://*.localhost:*",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob:",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
].join("; ");

/** The workspace also shows the frame in which a bank is linked. */
const WORKSPACE_POLICY = `${SECURITY_POLICY}; frame-src ${LINK_ORIGIN}`;

export function servePageFiles(root: string): (path: string) => Promise<PageAnswer> {
  return async (path) => {
    const file = fileFor(root, path);
    const body = file && (await readFile(file).catch(() => undefined));
    if (!body) return answer(404, ".txt", Buffer.from("Not found"));
    const policy = path === "/workspace.html" ? WORKSPACE_POLICY : SECURITY_POLICY;
    return answer(200, extname(file), body, policy);
  };
}

/** The file behind an address path; undefined when it would lie outside the folder. */
function fileFor(root: string, path: string): string | undefined {
  try {
    const relative = decodeURIComponent(path.endsWith("/") ? `${path}index.html` : path);
    const file = normalize(join(root, relative));
    return file.startsWith(root + sep) ? file : undefined;
  } catch {
    return undefined;
  }
}

function answer(
  status: number,
  extension: string,
  body: Uint8Array,
  policy = SECURITY_POLICY,
): PageAnswer {
  return {
    status,
    headers: {
      "Content-Type": TYPES[extension] ?? "application/octet-stream",
      "Content-Security-Policy": policy,
      "X-Content-Type-Options": "nosniff",
      "Referrer-Policy": "no-referrer",
      "Cache-Control": "no-cache",
    },
    body,
  };
}
