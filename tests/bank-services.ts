/** Stand-ins on loopback for the services that Bank Connect talks to. They stop when the test ends. */

import { createServer } from "node:http";
import { text } from "node:stream/consumers";
import { listen } from "../app/testing.ts";
import type { BuildSettings } from "../tools/vite/fill-settings.ts";

export interface WorkerRequest {
  path: string;
  authorization: string | undefined;
  body: Record<string, unknown>;
}

/** Returns the answer's JSON, or throws for an answer with the status 500 and this error. */
type Worker = (request: WorkerRequest) => unknown;

/** `library` is the script that defines `Plaid.create`. It can send notes, which `notes` collects. */
export async function startBankServices(worker: Worker, library: string) {
  const requests: WorkerRequest[] = [];
  const notes: unknown[] = [];

  const workerPort = await listen(
    createServer(async (request, response) => {
      response.setHeader("Access-Control-Allow-Origin", "*");
      response.setHeader("Access-Control-Allow-Headers", "Authorization, Content-Type");
      if (request.method !== "POST") return response.end();
      const { url: path = "", headers } = request;
      const body = JSON.parse(await text(request));
      const received = { path, authorization: headers.authorization, body };
      requests.push(received);
      try {
        return response.end(JSON.stringify(worker(received)));
      } catch (error) {
        return response.writeHead(500).end(JSON.stringify({ error: String(error) }));
      }
    }),
  );
  const aggregatorPort = await listen(
    createServer(async (request, response) => {
      if (request.method === "POST") notes.push(JSON.parse(await text(request)));
      response.setHeader("Content-Type", "text/javascript").end(library);
    }),
  );

  const aggregator = `http://aggregator.localhost:${aggregatorPort}`;
  const settings: BuildSettings = {
    PLAID_WORKER_URL: `http://worker.localhost:${workerPort}`,
    PLAID_URL: aggregator,
    PLAID_LINK_SCRIPT_URL: `http://cdn.aggregator.localhost:${aggregatorPort}/link.js`,
  };
  return { settings, requests, notes };
}
