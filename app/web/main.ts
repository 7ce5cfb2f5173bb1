/** The web build: serves the pages to a browser on this machine, without the host. */

import { servePages } from "./server.ts";

servePages("quibra.localhost", 5310);
