/** Requests to the outside services that take and answer JSON. */

import { createQueue } from "@quibra/common";
import { attempt } from "./lib/attempt.ts";
import { fieldOf, textOf } from "./lib/records.ts";
import { remember } from "./lib/remember.ts";
import { addressOf, type ServiceName } from "./outside-services.ts";
import { serviceRunner } from "./service-runner.ts";

export interface PostOptions {
  /** Names the request in the diagnostics. Requests with the same id wait for each other. */
  taskId: string;
  /** The limit for each attempt, in milliseconds. */
  timeLimit: number;
  headers?: Record<string, string>;
  /**
   * Returns the error message for an answer whose status is no success. The default is the answer's
   * own `error`, or else "HTTP" and the status.
   */
  refusal?(status: number, answer: string): string;
}

/** The task runner would skip a task that is still running, and its caller would get no answer. */
const queueOf = remember((_taskId: string) => createQueue());

/**
 * Returns the service's answer, which can be any JSON. A failed attempt is repeated after 3, 10 and 30
 * seconds, and then the promise rejects with the last error. It rejects at once if this build does not
 * have the service.
 */
export async function postJson(
  service: ServiceName,
  path: string,
  body: unknown,
  { taskId, timeLimit, headers, refusal = ownError }: PostOptions,
): Promise<unknown> {
  const url = addressOf(service) + path;
  const request = {
    method: "POST",
    headers: { "Content-Type": "application/json", ...headers },
    body: JSON.stringify(body),
  };

  async function ask(): Promise<unknown> {
    const signal = AbortSignal.timeout(timeLimit);
    try {
      const response = await fetch(url, { ...request, signal });
      const answer = await response.text();
      if (!response.ok) throw new Error(refusal(response.status, answer));
      return JSON.parse(answer);
    } catch (error) {
      if (signal.aborted) throw new Error(`No answer within ${timeLimit / 1000} seconds`);
      throw error;
    }
  }

  const answer = await queueOf(taskId)(() =>
    serviceRunner.run(taskId, ask, { retry: true, silent: false }),
  );
  if (answer === undefined) throw new Error(`No answer to ${taskId}`);
  return answer;
}

function ownError(status: number, answer: string): string {
  return (
    textOf(
      fieldOf(
        attempt(() => JSON.parse(answer)),
        "error",
      ),
    ) || `HTTP ${status}`
  );
}
