/*
 * Drives the enrichment of classified rows with a scripted worker in place of the real one, so
 * that a test decides when and in what order replies come. `payment` builds the rows,
 * `scriptedWorker` finds the worker that the code under test started, and the last test uses the
 * real worker. The worker and its open requests live in the state of the tested module, so they
 * are reset after each test.
 */
import { type ClassifiedTransaction, type ExtractedFields, emptyAudit } from "@quibra/sieve";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { NerWorkerReply, NerWorkerRequest } from "../workers/ner-worker.ts";
import { setFlag } from "./flags.ts";
import { enrichBatchWithNer, resetNerWorker } from "./ner.ts";

/** Stands in for the worker: the test reads the requests and sends the replies. */
class ScriptedWorker extends EventTarget {
  static started: ScriptedWorker[] = [];
  requests: NerWorkerRequest[] = [];
  terminate = vi.fn();

  constructor() {
    super();
    ScriptedWorker.started.push(this);
  }

  postMessage(request: NerWorkerRequest): void {
    this.requests.push(request);
  }

  reply(reply: NerWorkerReply): void {
    // Listeners run before `dispatchEvent` returns, so the matching request is already settled
    // when this method ends.
    this.dispatchEvent(new MessageEvent("message", { data: reply }));
  }
}

const warn = vi.spyOn(console, "warn").mockImplementation(() => {});

beforeEach(() => {
  warn.mockClear();
  // Set again before each test, because one of them turns the flag off.
  setFlag("ner_enrichment", true);
});

afterEach(() => {
  // Without this, the module would keep its worker and the next test would not start one of its
  // own.
  resetNerWorker();
  ScriptedWorker.started = [];
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

function payment(extractedFields: ExtractedFields, type = "ZELLE_OUT"): ClassifiedTransaction {
  return {
    ...{ date: "2024-05-06", raw: "ZELLE 1", amount: -40, type, cat: "Transfer" },
    ...{ sub: "Peer-to-Peer", tags: [], desc: "Zelle", needsReview: false, confidence: 0.9 },
    ...{ source: "rules", extractedFields, audit: emptyAudit() },
  };
}

function scriptedWorker(): ScriptedWorker {
  const worker = ScriptedWorker.started.at(-1);
  if (!worker) throw new Error("no worker was started");
  return worker;
}

test("no worker starts for nothing", async () => {
  vi.stubGlobal("Worker", ScriptedWorker);
  const certain = [payment({}, "MERCHANT_PURCHASE")];
  // The very same array comes back, since a purchase from a merchant is no candidate for the
  // model.
  expect(await enrichBatchWithNer(certain)).toBe(certain);
  setFlag("ner_enrichment", false);
  await enrichBatchWithNer([payment({ personName: "Acme LLC" })]);
  expect(ScriptedWorker.started).toEqual([]);
});

test("the answers of imports at the same time reach their own rows", async () => {
  vi.stubGlobal("Worker", ScriptedWorker);
  const first = [
    payment({ merchantName: "Deli" }, "MERCHANT_PURCHASE"),
    payment({ personName: "Bright Homes", merchantName: "Deli" }),
    payment({}),
  ];
  const second = [payment({ personName: "Acme LLC" })];
  const both = Promise.all([enrichBatchWithNer(first), enrichBatchWithNer(second)]);

  // The requests can be read without waiting, because `enrichBatchWithNer` runs as far as
  // `postMessage` before it first pauses.
  const worker = scriptedWorker();
  const [one, two] = worker.requests;
  // The purchase is left out, so result 0 belongs to row 1 of the first import. A person's name
  // goes before a merchant's, and the row with neither sends its raw text.
  expect([one?.rows, two?.rows]).toEqual([["Bright Homes", "ZELLE 1"], ["Acme LLC"]]);
  const source = "Bright Homes";
  const company = { text: source, entity: "ORG" as const, start: 0, end: 12, score: 0.9 };
  // The second import is answered first, so replies matched by order of arrival instead of by id
  // would reach the wrong rows.
  worker.reply({ id: two?.id ?? 0, results: [] });
  worker.reply({ id: one?.id ?? 0, results: [{ source, entities: [company] }] });

  expect(await both).toEqual([first, second]);
  const decisions = [...first, ...second].map(({ audit }) => audit.nerDecision);
  expect(decisions).toEqual([undefined, "reroute-org", "unchanged", "reroute-org"]);
});

test.each<[string, (worker: ScriptedWorker) => void]>([
  ["an error reply", (worker) => worker.reply({ id: worker.requests[0]?.id ?? 0, error: "no" })],
  ["a broken worker", (worker) => worker.dispatchEvent(new ErrorEvent("error"))],
  ["a reset", resetNerWorker],
  ["a minute of silence", () => vi.advanceTimersByTime(60_000)],
])("after %s the rows pass unchanged", async (_, fail) => {
  vi.useFakeTimers();
  vi.stubGlobal("Worker", ScriptedWorker);
  const rows = [payment({ personName: "Acme LLC" })];
  // A copy is needed because enrichment changes rows in place; comparing `rows` with itself would
  // prove nothing.
  const before = structuredClone(rows);
  const enriched = enrichBatchWithNer(rows);
  fail(scriptedWorker());
  expect(await enriched).toEqual(before);
  expect(warn).toHaveBeenLastCalledWith(
    "[ner]",
    "batch failed — rows pass through unchanged",
    expect.anything(),
  );
});

test("a worker that broke is replaced at the next import", async () => {
  vi.stubGlobal("Worker", ScriptedWorker);
  const broken = enrichBatchWithNer([payment({})]);
  scriptedWorker().dispatchEvent(new ErrorEvent("error"));
  await broken;
  const next = enrichBatchWithNer([payment({})]);
  expect(ScriptedWorker.started).toHaveLength(2);
  expect(ScriptedWorker.started[0]?.terminate).toHaveBeenCalled();
  // Rejects the request that is still open, so that `next` settles now and not at the time limit.
  resetNerWorker();
  await next;
});

test("the real worker tells that there is no model", async () => {
  const rows = [payment({ personName: "Acme LLC" })];
  await enrichBatchWithNer(rows);
  expect(rows[0]?.type).toBe("ZELLE_OUT");
  expect(warn.mock.lastCall?.[2]).toMatchObject({ message: expect.stringContaining("models/ner") });
});
