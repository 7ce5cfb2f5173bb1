/** Serves sources to a browser on this machine, and to no other machine. */

import { createServer, type InlineConfig, mergeConfig, type ViteDevServer } from "vite";

export interface SourceServer {
  /** The server's address, with a slash at its end. */
  address: string;
  vite: ViteDevServer;
}

/** Lets the system choose a port that is free. */
export const ANY_PORT = 0;

/** Starts Vite on the loopback address. Rejects if the port is taken. */
export async function serveSources(port: number, config: InlineConfig): Promise<SourceServer> {
  const vite = await createServer(
    mergeConfig(config, {
      configFile: false,
      publicDir: false,
      // A missing file is answered with 404, not with the index page.
      appType: "mpa",
      server: { host: "127.0.0.1", port, strictPort: true },
    } satisfies InlineConfig),
  );
  try {
    await vite.listen();
    const bound = vite.httpServer?.address();
    if (!bound || typeof bound === "string") throw new Error("The server has no port.");
    return { address: `http://quibra.localhost:${bound.port}/`, vite };
  } catch (error) {
    await vite.close();
    throw error;
  }
}
