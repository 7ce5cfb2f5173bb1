import { createServer, type ServerResponse } from "node:http";
import { text } from "node:stream/consumers";
import { afterEach, expect, test, vi } from "vitest";
import { listen } from "../../../../../test-server.ts";
import type { TrainingCandidate } from "./service.ts";

const EXAMPLE: TrainingCandidate = {
  raw_anonymized: "CAFE $num.4$",
  cat: "Dining",
  sub: "Coffee",
  tags: ["coffee"],
  type: "PAYMENT",
  amount_sign: "debit",
  source: "classified",
};

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** The attempts follow each other at once. */
vi.mock("@quibra/common", async (original) => {
  const common = await original<typeof import("@quibra/common")>();
  const createTaskRunner: typeof common.createTaskRunner = (setup) =>
    common.createTaskRunner({ ...setup, wait: async () => {} });
  return { ...common, createTaskRunner };
});

/** Starts a stand-in for the service, and loads the modules in a build that has it. */
async function startService(answer: (response: ServerResponse) => unknown) {
  const requests: unknown[] = [];
  const server = createServer(async (request, response) => {
    const body = await text(request);
    requests.push({ path: `${request.method} ${request.url}`, body: body && JSON.parse(body) });
    answer(response);
  });
  const port = await listen(server);
  vi.resetModules();
  vi.doMock("@quibra/common/build-settings", async (original) => ({
    ...(await original<object>()),
    TRAINING_URL: `http://127.0.0.1:${port}`,
  }));
  const stored = new Map<string, string>();
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  });
  stored.set("quib_analytics_id", "quib_0a1b2c3d-4e5f-4a6b-8c7d-9e0f1a2b3c4d");
  const [service, log] = await Promise.all([import("./service.ts"), import("./sent-log.ts")]);
  return { ...service, ...log, requests };
}

test.each<[string, (response: ServerResponse) => unknown, object, number]>([
  ["an answer", (response) => response.end('{"inserted":1}'), { status: "sent" }, 1],
  [
    "a refusal",
    (response) => response.writeHead(500).end(`{"error":"${"x".repeat(300)}"}`),
    { status: "failed", error: "x".repeat(240) },
    4,
  ],
  [
    "an answer that is no JSON",
    (response) => response.end("<p>"),
    { status: "failed", error: expect.stringContaining("JSON") },
    4,
  ],
  ["no answer", () => {}, { status: "failed", error: "No answer within 15 seconds" }, 4],
])(
  "an example is sent once, and %s decides what is noted of it",
  async (name, answer, entry, attempts) => {
    const { requests, ...training } = await startService(answer);
    const limit = AbortSignal.timeout;
    const limits = vi.spyOn(AbortSignal, "timeout");
    // Only this case has to wait for the limit. On a busy machine the others may take their time.
    if (name === "no answer") limits.mockImplementation(() => limit(200));

    expect(training.markQueued([EXAMPLE, EXAMPLE])).toEqual([EXAMPLE]);
    expect(training.markQueued([EXAMPLE])).toEqual([]);
    const request = training.submitBatch([EXAMPLE]);
    await training.settle([EXAMPLE], request, { text: String, duration: 1 });

    expect(limits).toHaveBeenCalledWith(15_000);
    const submission = { ...EXAMPLE, user_hash: "quib0a1b2c3d4e5f4a6b8c7d" };
    const sent = { path: "POST /api/training/submit", body: { submissions: [submission] } };
    expect(requests).toEqual(Array(attempts).fill(sent));
    expect([...training.getSentLog().values()]).toEqual([{ ...entry, ts: expect.any(String) }]);
    expect(training.isAlreadySent(EXAMPLE)).toBe("status" in entry && entry.status === "sent");
  },
);

test("the service's figures for this install are asked for by its tag", async () => {
  const { requests, getTrainingStats } = await startService((response) =>
    response.writeHead(404).end(),
  );
  expect(await getTrainingStats()).toEqual({ total: 0 });
  const path = "GET /api/training/stats?user_hash=quib0a1b2c3d4e5f4a6b8c7d";
  expect(requests).toEqual([{ path, body: "" }]);
});
