/*
 * Runs the privacy gate over a mocked `fetch` and reads back the windows it stores in the test
 * database. A recorded action opens a window, the requests that follow are listed in it, and a
 * timer or a later action closes and stores it. Time is faked, so a test decides when a window
 * closes, while storing is asynchronous and has to be polled for.
 */
import { ActionType, actionLog } from "@quibra/actions";
import { clearLogBuffer, getLogBuffer } from "@quibra/logger";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { recentViolations, recentWindows } from "#js/privacy-gate-store.ts";
import { addRecords, deleteDatabase } from "#js/store/test-database.ts";
import { getDB } from "#js/store.ts";
import { _unwrapFetch, initPrivacyGate, reset } from "./privacy-gate.ts";

// Makes maker.test a host that belongs to a service of the build.
vi.mock("@quibra/common/build-settings", async (original) => ({
  ...(await original<object>()),
  TRAINING_URL: "https://maker.test/training",
}));

const DAY_MS = 86_400_000;
/**
 * The query must not be stored: the expected endpoint is "/submit" alone.
 */
const ALLOWED = "https://maker.test/submit?who=me";

const answer = vi.fn<typeof fetch>();

beforeEach(async () => {
  await deleteDatabase();
  await getDB();
  answer
    .mockReset()
    .mockImplementation(async () => new Response("ok", { headers: { "Content-Length": "2" } }));
  // Has to come before `initPrivacyGate`, so that the gate passes requests on to the mock.
  vi.spyOn(globalThis, "fetch").mockImplementation(answer);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"] });
  clearLogBuffer();
  initPrivacyGate(actionLog, ActionType);
});

afterEach(async () => {
  await reset();
  // The gate comes off before the spy beneath it is restored.
  _unwrapFetch();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const warnings = () =>
  getLogBuffer().flatMap(({ level, msg, data }) => (level === "WARN" ? [[msg, data]] : []));

/** Waits for the stored windows, and returns them in the order of their opening. */
async function stored(count: number) {
  await expect.poll(() => recentWindows()).toHaveLength(count);
  return (await recentWindows()).reverse();
}

test("a request is stored with the action before it, and reaches its caller unchanged", async () => {
  actionLog.record(ActionType.APP_OPEN);
  vi.advanceTimersByTime(1_500);
  // One character but two bytes in UTF-8, so `bytes_out` shows that bytes are counted.
  const body = "é";
  const response = await fetch(ALLOWED, { method: "post", body });
  expect([await response.text(), answer.mock.contexts]).toEqual(["ok", [globalThis]]);
  expect(answer).toHaveBeenCalledExactlyOnceWith(ALLOWED, { method: "post", body });
  // The two seconds run from the request, not from the action 1,500 ms before it.
  vi.advanceTimersByTime(1_999);
  expect(await recentWindows()).toEqual([]);
  vi.advanceTimersByTime(1);
  const time = expect.stringMatching(/^\d{4}-.*\.\d{3}Z$/);
  expect(await stored(1)).toEqual([
    {
      window_id: expect.stringMatching(/^[\da-f-]{36}$/),
      trigger_action: "app.open",
      started_at: time,
      closed_at: time,
      calls: [
        {
          id: 0,
          hostname: "maker.test",
          endpoint: "/submit",
          method: "POST",
          bytes_out: 2,
          bytes_in: 2,
          status: "ok",
          http_status: 200,
          timestamp: time,
          duration_ms: expect.any(Number),
        },
      ],
      os_delta: null,
      bytes_in_total: 2,
      bytes_out_total: 2,
      violations: [],
    },
  ]);
});

test("the log tells of hosts that no service of the build has", async () => {
  actionLog.record(ActionType.APP_OPEN);
  answer.mockRejectedValueOnce(new TypeError("offline"));
  await expect(fetch("https://other.test/a")).rejects.toThrow("offline");
  // A subdomain of a known host is accepted, but "filmmaker.test" merely ends in the same letters
  // and is reported. An address without a host is listed as "(unknown)" and is no violation.
  const addresses = [
    "https://eu.maker.test",
    "https://filmmaker.test",
    "./faq/index.json",
    "data:,a",
  ];
  // Requests to the own machine are not listed: nine are made, and the window holds six.
  const here = ["http://localhost/", "http://127.0.0.1:80/", "http://[::1]/"];
  for (const address of [...addresses, ...here]) await fetch(address);
  // The body of a `Request` is left out of the sum. The 2 bytes reported for other.test are those
  // of this answer, as the failed request adds none.
  await fetch(new Request("https://other.test/b", { method: "PUT", body: "not counted" }));
  actionLog.record(ActionType.APP_BACKGROUND);

  const [window] = await stored(1);
  expect(window?.calls.map(({ hostname, status, method }) => [hostname, status, method])).toEqual([
    ["other.test", "error", "GET"],
    ["eu.maker.test", "ok", "GET"],
    ["filmmaker.test", "ok", "GET"],
    ["(unknown)", "ok", "GET"],
    ["(unknown)", "ok", "GET"],
    ["other.test", "ok", "PUT"],
  ]);
  const violations = [
    { kind: "unexpected_host", host: "other.test", call_count: 2, bytes_total: 2 },
    { kind: "unexpected_host", host: "filmmaker.test", call_count: 1, bytes_total: 2 },
  ];
  expect(await recentViolations()).toMatchObject([{ violations }]);
  expect(warnings()).toEqual(
    violations.map((violation) => ["privacy.violation", { trigger: "app.open", ...violation }]),
  );
});

test("an action's end closes its oldest window, which may have sent only so much", async () => {
  actionLog.record(ActionType.IMPORT_STARTED);
  await fetch(ALLOWED, { method: "POST", body: new Uint8Array(11 * 1024 * 1024) });
  // Gives the windows different start times, so that their order is certain.
  vi.advanceTimersByTime(1);
  actionLog.record(ActionType.IMPORT_STARTED);
  // Closes the first of the two open windows. The second is stored only at the end of the test.
  actionLog.record(ActionType.IMPORT_COMPLETE);
  const [first] = await stored(1);
  // 11 MiB are 11,534,336 bytes, above the cap of 10 MiB.
  const bytes_out = 11 * 1024 * 1024;
  expect(first?.violations).toEqual([{ kind: "excessive", bytes_out, soft_cap: 10_485_760 }]);

  vi.advanceTimersByTime(1);
  actionLog.record(ActionType.BANK_SYNC_STARTED);
  vi.advanceTimersByTime(1);
  actionLog.record(ActionType.BANK_SYNC_COMPLETE);
  // Goes to the newest window, although an older import window is still open.
  await fetch(ALLOWED);
  // Closes the windows that are left without waiting for their timers.
  actionLog.record(ActionType.APP_QUIT);
  expect(
    (await stored(4)).map(({ trigger_action, calls }) => [trigger_action, calls.length]),
  ).toEqual([
    ["import.started", 1],
    ["import.started", 0],
    ["bank_sync.started", 0],
    ["bank_sync.complete", 1],
  ]);
});

test("requests without an action share a window, which is kept beside earlier ones", async () => {
  for (const count of [1, 2]) {
    for (let request = 0; request < 3; request++) {
      await fetch(ALLOWED);
      // 900 + 900 + 200 ms make two seconds from the first request. Later requests do not prolong
      // this window, unlike one that an action opened.
      vi.advanceTimersByTime(request < 2 ? 900 : 200);
    }
    const windows = await stored(count);
    expect(windows.at(-1)).toMatchObject({ trigger_action: "unattributed" });
    expect(windows.at(-1)?.calls.map(({ id }) => id)).toEqual([0, 1, 2]);
  }
  const call = { hostname: "maker.test", endpoint: "/submit", method: "GET" };
  // Two rounds of three requests, with one warning for each.
  expect(warnings()).toEqual(Array(6).fill(["privacy.orphaned-call", call]));
});

test("a window closes after 30 seconds, however many requests follow", async () => {
  actionLog.record(ActionType.APP_OPEN);
  // The requests are one second apart, so the two quiet seconds never pass and only the limit of
  // 30 can close the window. The last step sends nothing, which leaves 29 calls.
  for (let second = 1; second <= 30; second++) {
    vi.advanceTimersByTime(1_000);
    if (second < 30) await fetch(ALLOWED);
  }
  const [window] = await stored(1);
  expect(window?.calls).toHaveLength(29);
});

test("the next start deletes the windows of more than 30 days ago", async () => {
  const windows = [31, 29].map((days) => ({
    window_id: String(days),
    started_at: new Date(Date.now() - days * DAY_MS).toISOString(),
  }));
  await addRecords(await getDB(), { privacy_windows: windows });
  // The gate already started in `beforeEach`, before these records existed, so it has to start
  // again to delete the old one.
  _unwrapFetch();
  initPrivacyGate(actionLog, ActionType);
  expect(await stored(1)).toMatchObject([{ window_id: "29" }]);
});
