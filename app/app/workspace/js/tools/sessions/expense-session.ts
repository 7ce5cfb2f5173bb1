/**
 * Expense sessions: the user works through a tree of steps, has a wizard group the payments of each
 * and categorises them group by group. Nothing is kept in memory but which session is active, so a
 * session can be resumed later. Payments are not changed here.
 */

import { createQueue } from "@quibra/common";
import {
  ALL_WIZARDS,
  EMPTY_SCOPE,
  filterTransactionsByScope,
  runWizard,
  type SessionCluster,
  type SessionScope,
  type SessionTransaction,
  scopeHash,
  type Wizard,
} from "@quibra/sessions";
import { randomUuid } from "#js/lib/uuid.ts";
import {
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
  type SessionStepAction,
  type SessionStepDoc,
  withoutGrouping,
} from "#js/store/expense-sessions.ts";

export interface SessionWithSteps {
  session: SessionDoc;
  steps: SessionStepDoc[];
}

export interface StepOptions {
  kind?: SessionStepDoc["kind"];
  wizard?: Wizard | null;
  title?: string;
  /** Replaces the scope that the step would inherit from its parent. */
  scopeOverride?: SessionScope;
}

/** What was done to a group. */
export type Categorization = Omit<SessionStepAction, "addedTags" | "removedTags" | "appliedAt"> &
  Partial<Pick<SessionStepAction, "addedTags" | "removedTags">>;

/** All payments that are flagged for review. */
const DEFAULT_SCOPE: SessionScope = {
  ...EMPTY_SCOPE,
  needsReviewOnly: true,
  inheritFromParent: false,
};

/** Operations read records, change them and write them back, so two must not overlap. */
const inTurn = createQueue();

let activeId: string | null = null;

export const ExpenseSession = {
  /** Returns all sessions, the latest changed first. */
  list: (): Promise<SessionDoc[]> => inTurn(listSessions),

  /** Does not open the session. Without a scope, it covers all payments flagged for review. */
  create: (name = "", initialScope = DEFAULT_SCOPE): Promise<SessionDoc> =>
    inTurn(async () => {
      const root = newStep(randomUuid(), {
        parentStepId: null,
        orderIndex: 0,
        kind: "scope",
        wizard: null,
        title: "All uncertain transactions",
        scope: initialScope,
      });
      await putStep(root);
      const { createdAt, updatedAt } = root;
      return putSession({
        id: root.sessionId,
        name: name.trim() || "Untitled session",
        status: "active",
        rootStepId: root.id,
        currentStepId: root.id,
        color: null,
        icon: null,
        notes: "",
        createdAt,
        updatedAt,
      });
    }),

  /** Makes the session the active one. Throws if it does not exist. */
  open: (id: string): Promise<SessionDoc> =>
    inTurn(async () => {
      const session = await changeSession(id, { status: "active" });
      if (!session) throw new Error(`No session ${id}`);
      activeId = id;
      return session;
    }),

  /** Pauses the active session, if there is one. */
  close: (): Promise<void> =>
    inTurn(async () => {
      if (activeId === null) return;
      await changeSession(activeId, { status: "paused" });
      activeId = null;
    }),

  getActiveSessionId: (): string | null => activeId,

  rename: (id: string, name: string): Promise<SessionDoc | null> =>
    inTurn(() => changeSession(id, { name })),

  /** Deletes the session with all of its steps. */
  delete: (id: string): Promise<void> =>
    inTurn(async () => {
      if (activeId === id) activeId = null;
      await deleteSessionRecord(id);
    }),

  loadSessionWithSteps: (id: string): Promise<SessionWithSteps | null> =>
    inTurn(async () => {
      const session = await getSession(id);
      return session && { session, steps: await listSteps(id) };
    }),

  goToStep: (sessionId: string, stepId: string): Promise<void> =>
    inTurn(async () => {
      await changeSession(sessionId, { currentStepId: stepId });
    }),

  /** Adds a step under the parent and makes it the current one. */
  addChildStep: (
    sessionId: string,
    parentStepId: string | null = null,
    { kind = "group", wizard = null, title = "", scopeOverride }: StepOptions = {},
  ): Promise<SessionStepDoc | null> =>
    inTurn(async () => {
      if (!(await getSession(sessionId))) return null;
      const steps = await listSteps(sessionId);
      const parent = steps.find(({ id }) => id === parentStepId);
      const siblings = steps.filter((step) => step.parentStepId === parentStepId);
      const step = newStep(sessionId, {
        parentStepId,
        // The siblings come in the order of their index.
        orderIndex: (siblings.at(-1)?.orderIndex ?? -1) + 1,
        kind,
        wizard,
        title,
        scope:
          scopeOverride ?? (parent ? { ...parent.scope, inheritFromParent: true } : DEFAULT_SCOPE),
      });
      await putStep(step);
      await changeSession(sessionId, { currentStepId: step.id });
      return step;
    }),

  /** The groups of the step and of all steps below it must then be computed again. */
  editStepScope: (sessionId: string, stepId: string, scope: SessionScope): Promise<void> =>
    inTurn(async () => {
      const steps = await listSteps(sessionId);
      if (!steps.some(({ id }) => id === stepId)) return;
      const affected = new Set(withDescendants(steps, stepId));
      const changed = steps
        .filter(({ id }) => affected.has(id))
        .map((step) => withoutGrouping(step.id === stepId ? { ...step, scope } : step));
      await putSteps(changed);
      await changeSession(sessionId, {});
    }),

  /** The step's groups must then be computed again, even if it had this wizard before. */
  setStepWizard: (_sessionId: string, stepId: string, wizard: Wizard | null): Promise<void> =>
    inTurn(async () => {
      const step = await getStep(stepId);
      if (step) await putStep(withoutGrouping({ ...step, wizard }));
    }),

  /** Deletes the step with all steps below it. The root stays. */
  deleteStep: (sessionId: string, stepId: string): Promise<void> =>
    inTurn(async () => {
      const session = await getSession(sessionId);
      if (!session || stepId === session.rootStepId) return;
      const doomed = withDescendants(await listSteps(sessionId), stepId);
      if (doomed.includes(session.currentStepId)) {
        await changeSession(sessionId, { currentStepId: session.rootStepId });
      }
      await deleteStepRecords(doomed);
    }),

  /**
   * Returns the step's groups. Those that were computed for its scope before are used again, even if
   * the transactions have changed since.
   */
  runWizardOnStep: (
    _sessionId: string,
    stepId: string,
    transactions: readonly SessionTransaction[],
  ): Promise<SessionCluster[]> =>
    inTurn(async () => {
      const step = await getStep(stepId);
      if (!step?.wizard) return [];
      const { wizard, scope, status } = step;
      const groupingScopeHash = scopeHash(scope);
      if (step.clusters.length > 0 && step.groupingScopeHash === groupingScopeHash) {
        return step.clusters;
      }
      const clusters = runWizard(wizard, scope, filterTransactionsByScope(transactions, scope));
      await putStep({
        ...step,
        clusters,
        groupingScopeHash,
        status: status === "stale" ? "open" : status,
        updatedAt: now(),
      });
      return clusters;
    }),

  filterByScope: filterTransactionsByScope,

  /** Notes what was done to a group. The step is completed once this has been noted for each. */
  recordCategorization: (
    _sessionId: string,
    stepId: string,
    categorization: Categorization,
  ): Promise<void> =>
    inTurn(async () => {
      const step = await getStep(stepId);
      if (!step) return;
      const { clusterId, memberIds, category, subcategory } = categorization;
      const { addedTags = [], removedTags = [] } = categorization;
      const appliedAt = now();
      const actions = [
        ...step.actions,
        { clusterId, memberIds, category, subcategory, addedTags, removedTags, appliedAt },
      ];
      const done = new Set(actions.map((action) => action.clusterId));
      const isCompleted = step.clusters.length > 0 && step.clusters.every(({ id }) => done.has(id));
      await putStep({
        ...step,
        actions,
        status: isCompleted ? "completed" : step.status,
        updatedAt: appliedAt,
      });
    }),

  WIZARDS: ALL_WIZARDS,
  EMPTY_SCOPE,
};

function now(): string {
  return new Date().toISOString();
}

/** Returns null if the session does not exist. */
async function changeSession(id: string, changes: Partial<SessionDoc>): Promise<SessionDoc | null> {
  const session = await getSession(id);
  return session && putSession({ ...session, ...changes, updatedAt: now() });
}

type OwnFields = "parentStepId" | "orderIndex" | "kind" | "wizard" | "title" | "scope";

function newStep(sessionId: string, fields: Pick<SessionStepDoc, OwnFields>): SessionStepDoc {
  const createdAt = now();
  return {
    id: randomUuid(),
    sessionId,
    ...fields,
    clusters: [],
    actions: [],
    groupingScopeHash: null,
    status: "open",
    createdAt,
    updatedAt: createdAt,
  };
}

/** Returns the ids of the step and of all steps below it. */
function withDescendants(steps: readonly SessionStepDoc[], stepId: string): string[] {
  const ids = [stepId];
  // The loop also visits the ids that it adds.
  for (const id of ids) {
    ids.push(...steps.filter(({ parentStepId }) => parentStepId === id).map((step) => step.id));
  }
  return ids;
}
