/** The outside service that collects examples for the model. Nothing else of the training reaches it. */

import { installId } from "#js/install-id.ts";
import { addressOf } from "#js/outside-services.ts";
import { postJson } from "#js/post-json.ts";
import { serviceRunner } from "#js/service-runner.ts";
import { showToast } from "#js/ui/toast.ts";
import type { RedactionFlags } from "./anonymize.ts";
import { type Labelling, markFailed, markSent } from "./sent-log.ts";

/** An example as the user's records have it. */
export interface TrainingCandidate extends Labelling {
  tags: readonly string[];
  source: "unclassified" | "classified";
}

/** An example that the user has looked over. */
export interface ReviewedExample extends Labelling {
  tags: readonly string[];
  source: "user_corrected";
  original_cat: string;
  original_sub: string;
  original_type: string;
  user_comment: string;
  redaction_flags: RedactionFlags;
}

/** Says thanks for the service's answer. */
interface Thanks {
  text(answer: unknown): string;
  duration: number;
}

const FETCH_TIMEOUT_MS = 15_000;

export function submitBatch(examples: readonly TrainingCandidate[]): Promise<unknown> {
  return submit("submit", examples);
}

export function submitReviewBatch(examples: readonly ReviewedExample[]): Promise<unknown> {
  return submit("submit-review", examples);
}

/** Returns what the service counts for this install. Nothing calls it yet. */
export function getTrainingStats(): Promise<unknown> {
  const path = `${addressOf("training")}/api/training/stats`;
  const url = `${path}?user_hash=${encodeURIComponent(userHash())}`;
  const ask = async (): Promise<unknown> => {
    const response = await fetch(url, { signal: AbortSignal.timeout(FETCH_TIMEOUT_MS) });
    return response.ok ? response.json() : { total: 0 };
  };
  return serviceRunner.run("training-stats", ask, { retry: true, silent: true });
}

/**
 * Waits for the request that sends the queued examples, notes its outcome and tells the user. Never
 * rejects.
 */
export async function settle(
  examples: readonly Labelling[],
  request: Promise<unknown>,
  thanks: Thanks,
): Promise<void> {
  try {
    const answer = await request;
    markSent(examples);
    if (answer) showToast(thanks.text(answer), { type: "success", duration: thanks.duration });
  } catch (error) {
    const message = error instanceof Error ? error.message : String(error ?? "");
    markFailed(examples, message);
    const text = `Send failed: ${message || "unknown error"}`;
    showToast(text, { type: "error", duration: 6000 });
  }
}

async function submit(kind: string, examples: readonly Labelling[]): Promise<unknown> {
  // Throws without the service, before an id is created.
  addressOf("training");
  const user_hash = userHash();
  const submissions = examples.map((example) => ({ ...example, user_hash }));
  return postJson(
    "training",
    `/api/training/${kind}`,
    { submissions },
    { taskId: `training-${kind}`, timeLimit: FETCH_TIMEOUT_MS },
  );
}

function userHash(): string {
  return installId()
    .replace(/[^a-z\d]/gi, "")
    .slice(0, 24);
}
