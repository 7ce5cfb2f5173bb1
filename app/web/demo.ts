/**
 * The demo's web build. It replaces the records and overwrites the privacy settings of its address,
 * so it must never share one with the web build.
 */

import { servePages } from "./server.ts";

servePages("quibra-demo.localhost", 5311);
