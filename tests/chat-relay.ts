/** A scripted chat relay on loopback. It records all that it is sent. */

import { EventEmitter, once } from "node:events";
import { createServer, type IncomingHttpHeaders, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { text } from "node:stream/consumers";
import { onTestFinished } from "vitest";

/** Text and bytes are written as one chunk. A function is awaited, and may do anything. */
export type Step = string | Uint8Array | ((response: ServerResponse) => unknown);

export interface RelayRequest {
  path: string | undefined;
  headers: IncomingHttpHeaders;
  body: Record<string, unknown>;
}

/** Starts a relay that stops when the test ends. */
export async function startRelay() {
  const relay = await serveRelay();
  onTestFinished(relay.stop);
  return relay;
}

/** Starts a relay that runs until it is stopped, or until nothing else keeps this process alive. */
export async function serveRelay() {
  const requests: RelayRequest[] = [];
  const scripts: Step[][] = [];
  const arrivals = new EventEmitter();

  const server = createServer(async (request, response) => {
    response.setHeader("Access-Control-Allow-Origin", "*");
    response.setHeader("Access-Control-Allow-Headers", "Authorization, Content-Type");
    if (request.method === "POST") {
      const { url: path, headers } = request;
      requests.push({ path, headers, body: JSON.parse(await text(request)) });
      arrivals.emit("request");
      if (path === "/v1/chat/stream") await play(scripts.shift() ?? [], response);
    }
    response.end();
  });
  await once(server.listen(0, "127.0.0.1"), "listening");
  server.unref();

  function stop(): void {
    server.close();
    server.closeAllConnections();
  }

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    requests,
    stop,
    /** Sets the answer to the next question. */
    answerWith: (...steps: Step[]) => void scripts.push(steps),
    /** A step that holds the stream open until the result of this tool call has been posted. */
    resultOf: (id: string) => async () => {
      while (!requests.some(({ body }) => body.tool_use_id === id)) await once(arrivals, "request");
    },
  };
}

/** Returns the bytes of the text before and from the given offset. */
export function cutAt(offset: number, events: string): [Uint8Array, Uint8Array] {
  const bytes = Buffer.from(events);
  return [bytes.subarray(0, offset), bytes.subarray(offset)];
}

async function play(steps: Step[], response: ServerResponse): Promise<void> {
  response.setHeader("Content-Type", "text/event-stream");
  for (const step of steps) {
    if (typeof step === "function") await step(response);
    else await new Promise((resolve) => response.write(step, resolve));
  }
}
