/** Serves the built pages over HTTP. */

import { createServer, type Server } from "node:http";
import { join } from "node:path";
import { servePageFiles } from "../page-files.ts";

/** Only the path of a request's address is used, so any base will do. */
const BASE = "http://localhost/";

/**
 * Serves the pages of the build that this module is part of, to this machine only. The records
 * belong to the address, so neither part of it may change.
 */
export function servePages(host: string, port: number): void {
  const address = `http://${host}:${port}/`;
  const server = createWebServer(join(import.meta.dirname, "app"));
  server.on("error", (error: NodeJS.ErrnoException) => {
    const reason =
      error.code === "EADDRINUSE" ? "its port is taken; it may run already" : error.message;
    console.error(`Quibra can't be served at ${address}: ${reason}.`);
    process.exitCode = 1;
  });
  server.listen(port, "127.0.0.1", () => {
    console.log(`Quibra is at ${address}`);
    console.log(`The workspace is at ${address}workspace.html`);
  });
}

/** Serves the files in `root`. */
export function createWebServer(root: string): Server {
  const answer = servePageFiles(root);
  return createServer(async ({ url = "/" }, response) => {
    if (!URL.canParse(url, BASE)) {
      response.writeHead(400, { "Content-Type": "text/plain" }).end("Bad request");
      return;
    }
    const { status, headers, body } = await answer(new URL(url, BASE).pathname);
    response.writeHead(status, headers).end(body);
  });
}
