/** Serves the built page in `root` over HTTP. */

import { createServer, type Server } from "node:http";
import { servePageFiles } from "../page-files.ts";

/** Only the path of a request's address is used, so any base will do. */
const BASE = "http://localhost/";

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
