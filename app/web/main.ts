/**
 * The web build: serves the page to a browser on this machine, without the host.
 * Its records belong to the address, so the port never changes.
 */

import { join } from "node:path";
import { createWebServer } from "./server.ts";

const PORT = 5310;
const ADDRESS = `http://quibra.localhost:${PORT}/`;

const server = createWebServer(join(import.meta.dirname, "app"));
server.on("error", (error: NodeJS.ErrnoException) => {
  const reason =
    error.code === "EADDRINUSE" ? "its port is taken; it may run already" : error.message;
  console.error(`Quibra can't be served at ${ADDRESS}: ${reason}.`);
  process.exitCode = 1;
});
server.listen(PORT, "127.0.0.1", () => {
  console.log(`Quibra is at ${ADDRESS}`);
  console.log(`The workspace is at ${ADDRESS}workspace.html`);
});
