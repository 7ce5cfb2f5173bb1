/*
 * Checks what the analytics module hands to a mocked `fetch`, whether an event comes from a
 * tracking function or through the action log. Sending starts in a microtask and runs in the
 * service runner, so a test has to await `settled` or poll before it looks at the requests. The
 * opt-in is a preference in `localStorage`, which is set before each test and changed by some.
 */
import { ActionType, actionLog } from "@quibra/actions";
import { beforeEach, expect, test, vi } from "vitest";
import { serviceRunner } from "#js/service-runner.ts";
import {
  subscribeToActionLog,
  trackAccountAdded,
  trackAppOpened,
  trackCategoryChanged,
  trackSessionDuration,
} from "./analytics.ts";

vi.mock("@quibra/common/build-settings", async (original) => ({
  ...(await original<object>()),
  MIXPANEL_TOKEN: "project",
  MIXPANEL_URL: "https://events.test",
}));

interface Sent {
  event: string;
  properties: Record<string, unknown>;
}

const fetching = vi.spyOn(globalThis, "fetch");
const answerWith = (status: number) =>
  fetching.mockImplementation(async () => new Response(null, { status }));

beforeEach(() => {
  // An earlier test may have faked `setTimeout`, which `settled` waits on.
  vi.useRealTimers();
  fetching.mockReset();
  answerWith(200);
  localStorage.clear();
  localStorage.setItem("analytics", "true");
  subscribeToActionLog(actionLog);
});

/**
 * Undoes the encoding of `post`: the form field "data" holds base64 of a JSON array. A request has
 * to carry exactly one event.
 */
function sent(): Sent[] {
  return fetching.mock.calls.map(([, options]) => {
    const [event, ...others] = JSON.parse(atob(String(options?.body).replace("data=", "")));
    expect(others).toEqual([]);
    return event;
  });
}

/** Resolves once nothing is being sent. */
async function settled(): Promise<void> {
  // With no request at all this passes at once. The timer below then gives queued microtasks and
  // the runner time to finish.
  await expect
    .poll(() => fetching.mock.settledResults.every(({ type }) => type !== "incomplete"))
    .toBe(true);
  await new Promise((resolve) => setTimeout(resolve));
}

test("an event is sent, and an id made for it, only while the user has opted in", async () => {
  // Null stands for a user who has not chosen yet, which counts as a refusal.
  for (const choice of [null, "false"]) {
    if (choice === null) localStorage.removeItem("analytics");
    else localStorage.setItem("analytics", choice);
    trackAccountAdded(2);
    actionLog.record(ActionType.IMPORT_COMPLETE);
    await settled();
    expect([fetching.mock.calls.length, localStorage.getItem("quib_analytics_id")]).toEqual([
      0,
      null,
    ]);
  }
  localStorage.setItem("analytics", "true");
  trackAccountAdded(2);
  // The caller goes on first: `send` only queues a microtask.
  expect(fetching).not.toHaveBeenCalled();
  await settled();
  const id = localStorage.getItem("quib_analytics_id");
  // The part after the prefix is a random UUID of version 4.
  expect(id).toMatch(/^quib_[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
  expect(fetching.mock.lastCall).toMatchObject([
    "https://events.test/track",
    { method: "POST", headers: { "Content-Type": "application/x-www-form-urlencoded" } },
  ]);
  const [event] = sent();
  expect(event).toEqual({
    event: "account_added",
    properties: {
      token: "project",
      distinct_id: id,
      time: expect.any(Number),
      platform: "web",
      new_count: 2,
    },
  });
});

// Properties are renamed on the way, such as `count` to `added`, and missing ones become "unknown"
// or 0.
test.each<[string, Record<string, string | number>, string, object]>([
  [
    "IMPORT_COMPLETE",
    { source: "csv", format: "chase", count: 40, duplicates: 2 },
    "file_imported",
    { format: "chase", added: 40, skipped: 2 },
  ],
  ["IMPORT_COMPLETE", {}, "file_imported", { format: "unknown", added: 0, skipped: 0 }],
  ["IMPORT_ERROR", { format: "ofx" }, "import_error", { format: "ofx", error_type: "unknown" }],
  [
    "FILTER_APPLIED",
    { filter_id: "tag", match_count: 3 },
    "filter_used",
    { filter_id: "tag", match_count: 3 },
  ],
  [
    "BULK_EDIT_APPLIED",
    { field: "tag", count: 5 },
    "bulk_edit",
    { edit_type: "tag", affected_count: 5 },
  ],
])("%s with %o is sent as %s", async (type, props, event, properties) => {
  // Of two subscriptions, the later one counts.
  subscribeToActionLog(actionLog);
  actionLog.record(ActionType[type as keyof typeof ActionType], props);
  // This action is not in the allowlist, so the single expected event also shows that it was
  // ignored.
  actionLog.record(ActionType.SEARCH_USED, { has_query: true });
  await settled();
  expect(sent()).toEqual([{ event, properties: expect.objectContaining(properties) }]);
});

test("one event tells of the start, and later ones how long the page was open", async () => {
  // Only the date is faked, as `settled` needs a working `setTimeout`.
  vi.useFakeTimers({ toFake: ["Date"] });
  // Nothing has set the opening time yet, so the duration is 0. This holds only while no earlier
  // test calls `trackAppOpened`.
  trackSessionDuration();
  // A second "session_duration" would be dropped while the first is still being sent.
  await settled();
  trackAppOpened(120, 3);
  // Has the same event name as the call above, which is still under way, so it adds no request.
  actionLog.record(ActionType.APP_OPEN, { platform: "web", app_version: "1" });
  // 100 seconds are 1.67 minutes, which rounds to 2.
  vi.setSystemTime(Date.now() + 100_000);
  trackSessionDuration();
  await settled();
  expect(sent()).toMatchObject([
    { event: "session_duration", properties: { minutes: 0 } },
    { event: "app_opened", properties: { transaction_count: 120, account_count: 3 } },
    { event: "session_duration", properties: { minutes: 2 } },
  ]);
});

test("a refused event is tried four times, but not after the user has opted out", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  answerWith(500);
  for (const [attempts, isOptedOut] of [
    [4, false],
    [2, true],
  ] as const) {
    // Forgets the calls but keeps the answer of 500, which `mockReset` would remove.
    fetching.mockClear();
    trackCategoryChanged();
    // Each turn waits for one failed request and its retry timer, then fires that timer. Four
    // attempts have three waits between them, so the loop ends at 3.
    for (let failed = 1; failed < 4 && failed <= attempts; failed++) {
      await expect
        .poll(() => [fetching.mock.calls.length, vi.getTimerCount()])
        .toEqual([failed, 1]);
      // The third attempt then returns before `fetch`. It counts as a success, so two requests
      // remain and no error is kept.
      if (isOptedOut && failed === attempts) localStorage.setItem("analytics", "false");
      await vi.advanceTimersToNextTimerAsync();
    }
    await expect.poll(() => serviceRunner.isRunning("analytics-category_changed")).toBe(false);
    expect(fetching).toHaveBeenCalledTimes(attempts);
    const message = serviceRunner.getError("analytics-category_changed")?.message;
    expect(message).toBe(isOptedOut ? undefined : "HTTP 500");
  }
});
