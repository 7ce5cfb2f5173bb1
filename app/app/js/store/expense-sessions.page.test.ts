/*
 * These tests check the order in which sessions and steps are listed, and what deleting, failed
 * writing and clearing leave behind. Two builders fill in complete records, so each test names
 * only the fields it is about. Some results are read straight from the object store, to show what
 * remains across all sessions.
 */
import { EMPTY_SCOPE, type SessionCluster } from "@quibra/sessions";
import { beforeEach, expect, test } from "vitest";
import {
  clearAllGroupings,
  deleteSessionRecord,
  deleteStepRecords,
  getSession,
  getStep,
  listSessions,
  listSteps,
  putSession,
  putStep,
  putSteps,
  type SessionDoc,
  type SessionStepDoc,
} from "./expense-sessions.ts";
import { deleteDatabase, failWrites, recordsIn } from "./test-database.ts";

const NOW = "2026-03-04T10:00:00.000Z";

/**
 * Both step ids are derived from the session's id, and no such step needs to be stored.
 */
function session(id: string, updatedAt = NOW): SessionDoc {
  const steps = { rootStepId: `${id}-root`, currentStepId: `${id}-root` };
  const look = { color: null, icon: null, notes: "" };
  return { id, name: id, status: "active", ...steps, ...look, createdAt: NOW, updatedAt };
}

/**
 * `fields` is spread last, so it overrides the defaults.
 */
function step(id: string, sessionId: string, fields: Partial<SessionStepDoc> = {}): SessionStepDoc {
  return {
    id,
    sessionId,
    parentStepId: null,
    orderIndex: 0,
    kind: "group",
    wizard: "tags",
    title: "",
    scope: EMPTY_SCOPE,
    clusters: [],
    actions: [],
    groupingScopeHash: null,
    status: "open",
    createdAt: NOW,
    updatedAt: NOW,
    ...fields,
  };
}

/**
 * Joining the ids lets one string check both the members and their order.
 */
const ids = (records: readonly { id: string }[]) => records.map(({ id }) => id).join(" ");

beforeEach(deleteDatabase);

test("sessions are listed by their last change, and steps by their place among siblings", async () => {
  expect([await listSessions(), await listSteps("a"), await getSession("a")]).toEqual([
    [],
    [],
    null,
  ]);
  // One millisecond makes "b" the latest. "a" and "c" share a time, so the index orders them by
  // id, and reversing the list puts "c" before "a".
  const later = "2026-03-04T10:00:00.001Z";
  for (const each of [session("a"), session("b", later), session("c")]) await putSession(each);
  // "z" and "first" both have position 0. The index yields equal keys by id and the sort is
  // stable, so "first" stays ahead of "z", although "z" is its parent.
  await putSteps([
    step("z", "a"),
    step("second", "a", { parentStepId: "z", orderIndex: 1 }),
    step("first", "a", { parentStepId: "z" }),
    step("other", "b"),
  ]);
  expect(ids(await listSessions())).toBe("b c a");
  expect(ids(await listSteps("a"))).toBe("first z second");
});

test("a session takes the steps of every depth with it, and no others", async () => {
  await putSession(session("a"));
  await putSession(session("b"));
  await putSteps([
    step("1", "a"),
    step("2", "a", { parentStepId: "1" }),
    step("3", "a", { parentStepId: "gone" }),
    step("4", "b"),
    step("5", "b"),
  ]);
  await deleteSessionRecord("a");
  await deleteStepRecords(["5", "unknown"]);
  await deleteStepRecords([]);
  expect(ids(await listSessions())).toBe("b");
  expect((await recordsIn("session_steps")).map(({ id }) => id)).toEqual(["4"]);
});

// Both steps are written in one transaction, so the failure of "2" must also undo "1".
test("steps are stored all or not at all, and the failure is reported", async () => {
  const restore = failWrites("session_steps", ({ id }) => id === "2");
  await expect(putSteps([step("1", "a"), step("2", "a")])).rejects.toThrow("The disk is broken");
  restore();
  expect(await getStep("1")).toBeNull();
});

test("a step without its groups is stale if it was completed, and keeps its actions", async () => {
  const clusters = [{ id: "group" }] as SessionCluster[];
  const grouping = { clusters, groupingScopeHash: "f00", wizard: "hybrid" } as const;
  await putStep(step("done", "a", { ...grouping, status: "completed" }));
  await putStep(step("open", "b", grouping));
  await clearAllGroupings();
  const cleared = { clusters: [], groupingScopeHash: null, wizard: "hybrid" };
  expect(await recordsIn("session_steps")).toMatchObject([
    { ...cleared, status: "stale" },
    { ...cleared, status: "open" },
  ]);
  // Clearing stamps the steps with the current time, which differs from the fixed `NOW`.
  expect((await getStep("done"))?.updatedAt).not.toBe(NOW);
});
