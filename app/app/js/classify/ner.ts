/** Lets a language model correct what was classified by names that are hard to tell apart. */

import {
  type ClassifiedTransaction,
  isNerCandidate,
  type NerResult,
  nerEnrichment,
} from "@quibra/sieve";
import type { NerWorkerReply, NerWorkerRequest } from "../workers/ner-worker.ts";
import { FLAGS } from "./flags.ts";

/** An import does not wait longer for the model. */
const TIME_LIMIT_MS = 60_000;

interface PendingRequest {
  resolve(results: readonly NerResult[]): void;
  reject(reason: unknown): void;
}

const pending = new Map<number, PendingRequest>();
let worker: Worker | undefined;
let lastId = 0;

/**
 * Changes the transactions in place; without an answer of the model they stay as they are. Those that
 * are settled are left out.
 */
export async function enrichBatchWithNer(
  classified: ClassifiedTransaction[],
  isSettled: (transaction: ClassifiedTransaction) => boolean = () => false,
): Promise<ClassifiedTransaction[]> {
  if (!FLAGS.ner_enrichment) return classified;
  // Rows that were stored before have no fields to correct.
  const candidates = classified.filter(
    (row) => row.extractedFields && isNerCandidate(row) && !isSettled(row),
  );
  if (candidates.length === 0) return classified;
  const sources = candidates.map(pickNerSource);
  let results: readonly NerResult[];
  try {
    results = await askWorker(sources);
  } catch (error) {
    console.warn("[ner]", "batch failed — rows pass through unchanged", error);
    return classified;
  }
  const decisions = candidates.map((transaction, index) =>
    nerEnrichment(transaction, results[index] ?? { source: "", entities: [] }),
  );
  const decided = decisions.filter((decision) => decision !== "unchanged").length;
  console.debug("[ner]", `batch=${candidates.length} decided=${decided}`);
  return classified;
}

/** Stops the model; the next import that needs it starts it again. */
export function resetNerWorker(): void {
  dropWorker(new Error("the worker was reset"));
}

function pickNerSource({ extractedFields, raw }: ClassifiedTransaction): string {
  return extractedFields.personName || extractedFields.merchantName || raw;
}

async function askWorker(rows: readonly string[]): Promise<readonly NerResult[]> {
  worker ??= startWorker();
  lastId += 1;
  const request: NerWorkerRequest = { id: lastId, rows };
  worker.postMessage(request);
  let timer: ReturnType<typeof setTimeout> | undefined;
  try {
    return await new Promise((resolve, reject) => {
      pending.set(request.id, { resolve, reject });
      timer = setTimeout(() => reject(new Error("no answer in time")), TIME_LIMIT_MS);
    });
  } finally {
    clearTimeout(timer);
    pending.delete(request.id);
  }
}

function startWorker(): Worker {
  const started = new Worker(new URL("../workers/ner-worker.ts", import.meta.url), {
    type: "module",
  });
  started.addEventListener("message", ({ data }: MessageEvent<NerWorkerReply>) => {
    const { id, results = [], error } = data;
    if (error === undefined) pending.get(id)?.resolve(results);
    else pending.get(id)?.reject(new Error(error));
  });
  started.addEventListener("error", (event) => {
    console.warn("[ner]", "worker error — will fall back to unchanged rows", event);
    dropWorker(event);
  });
  return started;
}

function dropWorker(reason: unknown): void {
  worker?.terminate();
  worker = undefined;
  for (const { reject } of pending.values()) reject(reason);
}
