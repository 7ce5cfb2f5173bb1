/**
 * Stores expense sessions: guided reviews in which the user categorises payments group by group.
 * Each session has a tree of steps. The phone app uses the same records.
 */

import type { SessionCluster, SessionScope, Wizard } from "@quibra/sessions";
import { idbEach } from "../lib/idb.ts";
import { idbGet, idbGetAll, idbGetAllByKey, read, write } from "./connection.ts";

/** All ids are UUIDs, and all times ISO 8601 in UTC. */
export interface SessionDoc {
  id: string;
  name: string;
  status: "active" | "paused";
  rootStepId: string;
  currentStepId: string;
  color: null;
  icon: null;
  notes: string;
  createdAt: string;
  updatedAt: string;
}

export interface SessionStepDoc {
  id: string;
  sessionId: string;
  parentStepId: string | null;
  /** The position among the steps of the same parent. */
  orderIndex: number;
  kind: "scope" | "group";
  wizard: Wizard | null;
  title: string;
  scope: SessionScope;
  /** The groups that the wizard formed last. */
  clusters: SessionCluster[];
  /** What the user has done in this step, oldest first. */
  actions: SessionStepAction[];
  /** The hash of the scope for which `clusters` was computed. */
  groupingScopeHash: string | null;
  /** A completed step whose groups are cleared becomes stale. */
  status: "open" | "completed" | "stale";
  createdAt: string;
  updatedAt: string;
}

export interface SessionStepAction {
  clusterId: string;
  memberIds: string[];
  category: string;
  subcategory: string;
  addedTags: string[];
  removedTags: string[];
  appliedAt: string;
}

const SESSIONS = "expense_sessions";
const STEPS = "session_steps";

export async function putSession(session: SessionDoc): Promise<SessionDoc> {
  await write([SESSIONS], (sessions) => void sessions.put(session));
  return session;
}

export async function getSession(id: string): Promise<SessionDoc | null> {
  return (await read([SESSIONS], (sessions) => idbGet<SessionDoc>(sessions, id))) ?? null;
}

/** Returns all sessions, the latest changed first. */
export async function listSessions(): Promise<SessionDoc[]> {
  const oldestFirst = await read([SESSIONS], (sessions) =>
    idbGetAll<SessionDoc>(sessions.index("updatedAt")),
  );
  return oldestFirst.reverse();
}

/** Deletes the session and all of its steps. */
export async function deleteSessionRecord(id: string): Promise<void> {
  await write([SESSIONS, STEPS], async (sessions, steps) => {
    sessions.delete(id);
    const own = await idbGetAllByKey<SessionStepDoc>(steps.index("sessionId"), id);
    for (const step of own) steps.delete(step.id);
  });
}

export async function putStep(step: SessionStepDoc): Promise<SessionStepDoc> {
  await putSteps([step]);
  return step;
}

export async function putSteps(records: readonly SessionStepDoc[]): Promise<void> {
  if (records.length === 0) return;
  await write([STEPS], (steps) => idbEach(records, (record) => steps.put(record)));
}

export async function getStep(id: string): Promise<SessionStepDoc | null> {
  return (await read([STEPS], (steps) => idbGet<SessionStepDoc>(steps, id))) ?? null;
}

/** Returns the session's steps by their `orderIndex`, whatever their parents. */
export async function listSteps(sessionId: string): Promise<SessionStepDoc[]> {
  const steps = await read([STEPS], (store) =>
    idbGetAllByKey<SessionStepDoc>(store.index("sessionId"), sessionId),
  );
  return steps.sort((a, b) => a.orderIndex - b.orderIndex);
}

export async function deleteStepRecords(ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return;
  await write([STEPS], (steps) => idbEach(ids, (id) => steps.delete(id)));
}

/** Returns the step without its groups, which must then be computed again. */
export function withoutGrouping(step: SessionStepDoc): SessionStepDoc {
  return {
    ...step,
    clusters: [],
    groupingScopeHash: null,
    status: step.status === "completed" ? "stale" : step.status,
    updatedAt: new Date().toISOString(),
  };
}

/** Must run before the payments are replaced, because the groups name their members by id. */
export async function clearAllGroupings(): Promise<void> {
  await write([STEPS], async (steps) => {
    const records = await idbGetAll<SessionStepDoc>(steps);
    await idbEach(records.map(withoutGrouping), (step) => steps.put(step));
  });
}
