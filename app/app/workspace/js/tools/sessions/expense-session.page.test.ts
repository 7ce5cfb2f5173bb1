/*
 * Exercises ExpenseSession through its public functions and checks the results against the records
 * in the test database. Every test starts with no active session and an empty database, because
 * both would otherwise outlast the test before. Small helpers make payments, add steps and look
 * steps up by title, so the titles within a test must differ. The tests follow a session from its
 * creation through its tree of steps to the grouping and categorising of payments.
 */
import { EMPTY_SCOPE, type SessionTransaction } from "@quibra/sessions";
import { beforeEach, expect, test } from "vitest";
import type { SessionStepDoc } from "#js/store/expense-sessions.ts";
import { deleteDatabase, recordsIn } from "#js/store/test-database.ts";
import { ExpenseSession } from "./expense-session.ts";

beforeEach(async () => {
  // Closing comes first, since it writes the paused status of a session that is still active.
  // After the deletion there would be no record to change.
  await ExpenseSession.close();
  await deleteDatabase();
});

/**
 * The form of a version 4 UUID: the third group starts with 4, the fourth with 8, 9, a or b.
 */
const UUID = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/;

/**
 * Flagged for review, so that it falls within the default scope. Each id also gives its own
 * amount: 2 becomes "2" and -2.
 */
function payment(id: number, desc: string): SessionTransaction {
  const fields = { date: "2026-03-04", account: "Visa", needsReview: true };
  return { id: `${id}`, desc, raw: "", amount: -id, ...fields };
}

/** Returns the session's steps by their titles. */
async function stepsOf(sessionId: string): Promise<Record<string, SessionStepDoc>> {
  const { steps = [] } = (await ExpenseSession.loadSessionWithSteps(sessionId)) ?? {};
  // Of two steps with the same title only the later one would remain.
  return Object.fromEntries(steps.map((step) => [step.title, step]));
}

const addStep = (sessionId: string, parentId: string | undefined, title: string) =>
  ExpenseSession.addChildStep(sessionId, parentId, { title, wizard: "merchant" });

test("a new session has a root step over all payments that are flagged for review", async () => {
  // A name of blanks counts as none, hence "Untitled session" below.
  const session = await ExpenseSession.create("  ");
  const { id, rootStepId, createdAt } = session;
  // The session takes its timestamps from the root step, so one value fits both records.
  const stamps = { createdAt, updatedAt: createdAt };
  expect([id, rootStepId]).toEqual([expect.stringMatching(UUID), expect.stringMatching(UUID)]);
  expect(await ExpenseSession.loadSessionWithSteps(id)).toEqual({
    session: {
      id,
      name: "Untitled session",
      status: "active",
      rootStepId,
      currentStepId: rootStepId,
      color: null,
      icon: null,
      notes: "",
      ...stamps,
    },
    steps: [
      {
        id: rootStepId,
        sessionId: id,
        parentStepId: null,
        orderIndex: 0,
        kind: "scope",
        wizard: null,
        title: "All uncertain transactions",
        scope: { ...EMPTY_SCOPE, needsReviewOnly: true, inheritFromParent: false },
        clusters: [],
        actions: [],
        groupingScopeHash: null,
        status: "open",
        ...stamps,
      },
    ],
  });
});

test("a session is paused and resumed, renamed and deleted", async () => {
  const { id } = await ExpenseSession.create("March");
  expect(ExpenseSession.getActiveSessionId()).toBeNull();
  // An unknown id makes open() throw, while rename() below resolves to null.
  await expect(ExpenseSession.open("x")).rejects.toThrow("No session x");

  await ExpenseSession.open(id);
  expect(ExpenseSession.getActiveSessionId()).toBe(id);
  await ExpenseSession.close();
  expect(ExpenseSession.getActiveSessionId()).toBeNull();
  expect(await ExpenseSession.list()).toMatchObject([{ status: "paused" }]);

  expect(await ExpenseSession.open(id)).toMatchObject({ status: "active" });
  // A new name is stored as given, whereas create() trims it and falls back to a default.
  expect(await ExpenseSession.rename(id, " ")).toMatchObject({ name: " " });
  expect(await ExpenseSession.rename("x", "y")).toBeNull();
  // The session is open at this point, so the deletion also has to clear the active id.
  await ExpenseSession.delete(id);
  expect(ExpenseSession.getActiveSessionId()).toBeNull();
  expect([await ExpenseSession.list(), await recordsIn("session_steps")]).toEqual([[], []]);
});

test("steps form a tree, and deleting one takes those below it along", async () => {
  const { id, rootStepId } = await ExpenseSession.create();
  // None of these waits for the one before it.
  const [a, b] = await Promise.all(["a", "b"].map((title) => addStep(id, rootStepId, title)));
  await addStep(id, a?.id, "a1");
  // b had index 1. With it gone, a is the last sibling at index 0, so c gets 0 + 1 = 1.
  await ExpenseSession.deleteStep(id, b?.id ?? "");
  await addStep(id, rootStepId, "c");
  // Without a parent the step is a sibling of the root, which has index 0, and so gets 1. It has
  // no scope to inherit and takes the default one.
  await addStep(id, undefined, "beside the root");
  // An unknown parent is stored as it is. No step shares it, so the index starts at -1 + 1 = 0.
  await addStep(id, "unknown", "lost");
  const a1 = (await stepsOf(id)).a1;
  // Makes a step below a the current one, so that deleting a has to move the session back to its
  // root.
  await ExpenseSession.goToStep(id, a1?.id ?? "");

  const inherited = { needsReviewOnly: true, inheritFromParent: true };
  const fallback = { needsReviewOnly: true, inheritFromParent: false };
  expect(await stepsOf(id)).toMatchObject({
    a: { parentStepId: rootStepId, orderIndex: 0, kind: "group", scope: inherited },
    a1: { parentStepId: a?.id, orderIndex: 0, scope: inherited },
    c: { parentStepId: rootStepId, orderIndex: 1 },
    "beside the root": { parentStepId: null, orderIndex: 1, scope: fallback },
    lost: { parentStepId: "unknown", orderIndex: 0, scope: fallback },
  });

  // This must do nothing, or a, a1 and c would go with the root.
  await ExpenseSession.deleteStep(id, rootStepId);
  await ExpenseSession.deleteStep(id, a?.id ?? "");
  const titles = Object.keys(await stepsOf(id)).sort();
  expect(titles).toEqual(["All uncertain transactions", "beside the root", "c", "lost"]);
  expect(await ExpenseSession.list()).toMatchObject([{ currentStepId: rootStepId }]);
});

test("groups are kept until the scope or the wizard changes", async () => {
  const { id, rootStepId } = await ExpenseSession.create();
  const child = (await addStep(id, rootStepId, "child"))?.id ?? "";
  const run = async (...rows: SessionTransaction[]) =>
    (await ExpenseSession.runWizardOnStep(id, child, rows)).map(({ label }) => label);
  const [cafe, zoo] = [payment(1, "Cafe"), payment(2, "Zoo")];

  // An empty result is not reused, so the next run with the same scope computes the groups afresh.
  expect(await run()).toEqual([]);
  // The child inherits the limit to flagged payments, which leaves out the second one.
  expect(await run(cafe, { ...zoo, needsReview: false })).toEqual(["cafe"]);
  // The scope has not changed, so the stored groups are returned although the payment is another.
  expect(await run(zoo)).toEqual(["cafe"]);

  // Setting the same wizard again is enough to drop the groups.
  await ExpenseSession.setStepWizard(id, child, "merchant");
  expect(await run(zoo)).toEqual(["zoo"]);

  // The groups of the steps below are cleared too, although their own scopes stay.
  const scope = { ...EMPTY_SCOPE, accounts: ["Checking"] };
  await ExpenseSession.editStepScope(id, rootStepId, scope);
  expect(await stepsOf(id)).toMatchObject({
    "All uncertain transactions": { scope },
    child: { scope: { accounts: [] }, clusters: [], groupingScopeHash: null },
  });
  // The payment is from the Visa account, which the root's new scope excludes. The child keeps its
  // own scope and still groups it.
  expect(await run(cafe)).toEqual(["cafe"]);
  await ExpenseSession.setStepWizard(id, child, null);
  expect(await run(cafe)).toEqual([]);
});

test("a step is completed once every group has been categorised", async () => {
  const { id, rootStepId } = await ExpenseSession.create();
  const status = async () => (await stepsOf(id))["All uncertain transactions"]?.status;
  const rows = [payment(1, "Cafe"), payment(2, "Zoo")];
  const run = () => ExpenseSession.runWizardOnStep(id, rootStepId, rows);
  // Both groups are noted with the same member, since completion depends on the group ids alone.
  const categorize = (clusterId = "") =>
    ExpenseSession.recordCategorization(id, rootStepId, {
      clusterId,
      memberIds: ["1"],
      category: "Dining",
      subcategory: "",
    });

  // There are no groups yet, and a step without groups does not count as completed, whatever has
  // been noted.
  await categorize("of an earlier grouping");
  expect(await status()).toBe("open");
  await ExpenseSession.setStepWizard(id, rootStepId, "merchant");
  const [zoo, cafe] = await run();
  // Started together on purpose: each call reads the step and writes it back, so if they
  // overlapped, one note would be lost.
  await Promise.all([categorize(zoo?.id), categorize(cafe?.id)]);
  expect(await status()).toBe("completed");

  await ExpenseSession.setStepWizard(id, rootStepId, "merchant");
  expect(await status()).toBe("stale");
  await run();
  expect(await status()).toBe("open");
  // One note suffices this time. The earlier notes are kept and the same grouping gives the same
  // ids, so the other group already counts as done.
  await categorize(zoo?.id);
  expect(await status()).toBe("completed");
  const [step] = await recordsIn("session_steps");
  // The note for the earlier grouping, one for each of the two groups, and the repeated one for
  // zoo make 4.
  expect(step?.actions).toHaveLength(4);
  expect(step?.actions).toContainEqual({
    clusterId: cafe?.id,
    memberIds: ["1"],
    category: "Dining",
    subcategory: "",
    addedTags: [],
    removedTags: [],
    appliedAt: expect.stringMatching(/^\d{4}-\d{2}-\d{2}T[\d:]{8}\.\d{3}Z$/),
  });
});
