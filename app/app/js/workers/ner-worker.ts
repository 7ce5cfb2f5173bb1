/** Runs the language model beside the page, so that the page can go on meanwhile. */

import { messageOf } from "@quibra/common";
import type { NerResult } from "@quibra/sieve";
import { type Pipeline, runBatch } from "./ner-batch.ts";

export interface NerWorkerRequest {
  id: number;
  rows: readonly string[];
}

/** Has either the results, one for each row, or the error. */
export interface NerWorkerReply {
  id: number;
  results?: readonly NerResult[];
  error?: string;
}

/** What `runtime.js` offers: the library that runs the model, behind an adapter if need be. */
interface Runtime {
  pipeline(
    task: "token-classification",
    modelFolder: string,
    options: { quantized: boolean },
  ): Promise<
    (texts: readonly string[], options: { ignore_labels: string[] }) => ReturnType<Pipeline>
  >;
}

const known = new Map<string, NerResult>();
/** A model that failed to load stays failed for as long as the worker lives. */
let pipeline: Promise<Pipeline> | undefined;

self.addEventListener("message", async ({ data }: MessageEvent<NerWorkerRequest>) => {
  const reply: NerWorkerReply = { id: data.id };
  try {
    if (!Array.isArray(data.rows)) throw new Error("invalid payload: rows must be an array");
    pipeline ??= loadPipeline();
    reply.results = await runBatch(data.rows, await pipeline, known);
  } catch (error) {
    reply.error = messageOf(error);
  }
  self.postMessage(reply);
});

/** Library and model come from the application's own files, never from elsewhere. */
async function loadPipeline(): Promise<Pipeline> {
  const folder = new URL("/models/ner/", self.location.href).href;
  const runtime: Runtime = await import(/* @vite-ignore */ `${folder}runtime.js`);
  const run = await runtime.pipeline("token-classification", folder, { quantized: true });
  return (texts) => run(texts, { ignore_labels: [] });
}
