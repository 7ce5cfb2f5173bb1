/*
 * Runs `postJson` against a replaced `fetch` and invented build settings, so no request leaves the
 * page. The tests go from the settings to the queue and then to the retries. The spy on `fetch`
 * serves the whole file, and each test gives it the answers it needs; the hook afterwards clears
 * these and brings back real timers.
 */
import { afterEach, expect, test, vi } from "vitest";
import { addressOf, isSetUp, serviceHosts } from "./outside-services.ts";
import { postJson } from "./post-json.ts";
import { serviceRunner } from "./service-runner.ts";

/**
 * Vitest moves `vi.mock` above the imports, so the settings it returns must be hoisted as well.
 */
const settings = vi.hoisted(() => ({
  MIXPANEL_TOKEN: "",
  MIXPANEL_URL: "https://events.test",
  PLAID_WORKER_URL: "https://worker.test/v1",
  PLAID_URL: "http://bank.localhost:4000",
  PLAID_LINK_SCRIPT_URL: "https://scripts.bank.test/link.js",
  TRAINING_URL: "http://training.test",
  UPDATE_FEED: "",
}));
vi.mock("@quibra/common/build-settings", () => settings);

const fetching = vi.spyOn(globalThis, "fetch");

afterEach(() => {
  vi.useRealTimers();
  fetching.mockReset();
});

const post = (options = {}) =>
  postJson("bankConnect", "/pages", { n: 1 }, { taskId: "pages", timeLimit: 30_000, ...options });

test("a service is set up once all of its settings are there and its addresses are safe", () => {
  const services = ["analytics", "bankConnect", "training", "updates"] as const;
  expect(services.filter(isSetUp)).toEqual(["bankConnect"]);
  expect(addressOf("bankConnect")).toBe("https://worker.test/v1");
  // The plain http address on localhost is accepted, while training.test is missing from the list.
  expect(serviceHosts()).toEqual([
    "events.test",
    "worker.test",
    "bank.localhost",
    "scripts.bank.test",
  ]);
});

test("without the service, a request fails at once and leaves no trace", async () => {
  const answer = postJson("training", "/submit", {}, { taskId: "submit", timeLimit: 1 });
  await expect(answer).rejects.toThrow("Training is not configured");
  // `addressOf` throws before the queue and the runner are reached, so neither a request nor an
  // error is recorded.
  expect([fetching.mock.calls, serviceRunner.getErrors()]).toEqual([[], {}]);
});

test("requests with one id wait for each other, and each gets its own answer", async () => {
  const started: string[] = [];
  let release = () => {};
  fetching.mockImplementation(async (url, options) => {
    started.push(`${url} ${options?.body}`);
    // Holds each answer back until the test calls `release`, which is replaced with every request.
    await new Promise<void>((resolve) => {
      release = resolve;
    });
    return Response.json({ page: started.length });
  });
  const answers = [post(), post()];
  for (const count of [1, 2]) {
    // The exact length matters: had both requests started together, the list would hold two
    // entries and never match 1.
    await expect.poll(() => started).toHaveLength(count);
    release();
    expect(await answers[count - 1]).toEqual({ page: count });
  }
  expect(started[0]).toBe('https://worker.test/v1/pages {"n":1}');
});

/** Passes the time between the attempts, each of which must have failed before it can be skipped. */
async function skipDelays(): Promise<void> {
  for (const attempts of [1, 2, 3]) {
    // The one pending timer is the delay before the next attempt. It exists only once the attempt
    // has failed.
    await expect
      .poll(() => [fetching.mock.calls.length, vi.getTimerCount()])
      .toEqual([attempts, 1]);
    await vi.advanceTimersToNextTimerAsync();
  }
}

/**
 * A function, because a response body can be read only once and each attempt needs a new one.
 */
const ownText = () => Response.json({ error: "unknown user" }, { status: 401 });

test.each([
  ["the service's own text", {}, ownText, "unknown user"],
  ["a refusal without one", {}, () => new Response("<p>", { status: 502 }), "HTTP 502"],
  ["an answer that is no JSON", {}, () => new Response("<p>"), /JSON/],
  [
    "the caller's words",
    { refusal: (status: number) => `Worker error ${status}` },
    () => new Response("{}", { status: 500 }),
    "Worker error 500",
  ],
  ["a limit that has passed", { timeLimit: 20 }, hang, "No answer within 0.02 seconds"],
])("after four attempts, the error is %s", async (_, options, answer, message) => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  fetching.mockImplementation(async (_url, request) => answer(request));
  // The expectation is attached before the delays are skipped, so the rejection already has a
  // handler when it comes.
  const outcome = expect(post(options)).rejects.toThrow(message);
  await skipDelays();
  await outcome;
  expect(fetching).toHaveBeenCalledTimes(4);
});

/**
 * Never answers, and rejects only when the request's signal aborts, as a real `fetch` does.
 */
function hang(request?: RequestInit): Promise<Response> {
  return new Promise((_, reject) => {
    request?.signal?.addEventListener("abort", () => reject(request.signal?.reason));
  });
}
