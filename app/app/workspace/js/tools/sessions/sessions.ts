/** What the user sees and does in the overlay of the expense sessions. */

import type { SessionCluster, Wizard } from "@quibra/sessions";
import { failureText } from "#js/import/failure-text.ts";
import { setChildren } from "#js/lib/dom.ts";
import { capitalized } from "#js/lib/text.ts";
import { batchUpdateCategory, getTransactions } from "#js/store.ts";
import { showToast } from "#js/ui/toast.ts";
import { dropSecondClick } from "../../kit/second-click.ts";
import { record } from "./action-log.ts";
import { askCategory, askStep } from "./dialogs.ts";
import { ExpenseSession } from "./expense-session.ts";
import { current, recordClosed, sessionsBody, showOverlay } from "./overlay.ts";
import { sessionTransactionOf, storeKeyOf } from "./rows.ts";
import { createSessionList } from "./session-list.ts";
import { createStepView, type ShownSession } from "./step-view.ts";

const DELETE_QUESTION =
  "Delete this session? Categorization already applied stays on your transactions.";

const TOAST_MS = 5000;

/** What the step view shows, as it was last read from the store. */
let shown: ShownSession | undefined;
/** A second press on the button must not create a second session. */
let isCreating = false;

const sessionList = createSessionList({
  create: (name) => attempt("create session", () => create(name)),
  open: (id) => attempt("open session", () => enter(id)),
  remove(id) {
    if (confirm(DELETE_QUESTION)) attempt("delete session", () => remove(id));
  },
});

const stepView = createStepView({
  leave: () => attemptHere("pause session", leave),
  addStep: () => attemptHere("add step", addStep),
  goToStep: (id) => attemptHere("open step", (here) => goToStep(here, id)),
  chooseWizard: (wizard) => attemptHere("choose wizard", (here) => chooseWizard(here, wizard)),
  runWizard: () => attemptHere("run wizard", runWizard),
  categorize: (cluster) => attemptHere("categorize", (here) => categorize(here, cluster)),
});

/** Shows the steps of the current session or, without one, the list of sessions. */
export function openSessions(): void {
  // What was shown before may be out of date.
  setChildren(sessionsBody);
  showOverlay();
  attempt("open sessions", draw);
}

async function create(name: string): Promise<void> {
  if (isCreating) return;
  isCreating = true;
  try {
    const { id } = await ExpenseSession.create(name);
    await enter(id);
  } finally {
    isCreating = false;
  }
}

async function enter(id: string): Promise<void> {
  current.sessionId = id;
  await ExpenseSession.open(id);
  await draw();
}

async function remove(id: string): Promise<void> {
  await ExpenseSession.delete(id);
  await draw();
}

async function leave({ step }: ShownSession): Promise<void> {
  recordClosed(step.id, step.actions.length);
  await ExpenseSession.close();
  current.sessionId = undefined;
  await draw();
}

async function addStep({ session, step }: ShownSession): Promise<void> {
  const answer = await askStep();
  if (!answer) return;
  const { wizard, title } = answer;
  const options = { kind: "group", wizard, title: title || `${wizard} step` } as const;
  await ExpenseSession.addChildStep(session.id, step.id, options);
  await draw();
}

async function goToStep({ session }: ShownSession, id: string): Promise<void> {
  await ExpenseSession.goToStep(session.id, id);
  await draw();
}

async function chooseWizard({ session, step }: ShownSession, wizard: Wizard | null): Promise<void> {
  await ExpenseSession.setStepWizard(session.id, step.id, wizard);
  if (wizard) record("SESSION_WIZARD_SELECTED", { session_id: session.id, wizard });
  await draw();
}

async function runWizard({ session, step }: ShownSession): Promise<void> {
  const transactions = (await getTransactions()).map(sessionTransactionOf);
  const clusters = await ExpenseSession.runWizardOnStep(session.id, step.id, transactions);
  record("SESSION_WIZARD_RAN", {
    session_id: session.id,
    wizard: step.wizard ?? "",
    cluster_count: clusters.length,
    member_count: clusters.reduce((count, { memberCount }) => count + memberCount, 0),
  });
  await draw();
}

/** The table shows the new categories once it loads its rows again. */
async function categorize({ session, step }: ShownSession, cluster: SessionCluster): Promise<void> {
  const { id: clusterId, suggestedCat: cat, suggestedSub: sub } = cluster;
  const transactions = (await getTransactions()).map(sessionTransactionOf);
  const labels = await askCategory(transactions, { cat, sub });
  if (!labels) return;

  // The ids of the payments may have changed since the group was drawn, if a backup was restored.
  const { steps = [] } = (await ExpenseSession.loadSessionWithSteps(session.id)) ?? {};
  const stored = steps
    .find(({ id }) => id === step.id)
    ?.clusters.find(({ id }) => id === clusterId);
  if (!stored) {
    await draw();
    throw new Error("The group no longer exists. Run the wizard again.");
  }

  const { memberIds } = stored;
  await batchUpdateCategory(memberIds.map(storeKeyOf), labels.cat, labels.sub);
  await ExpenseSession.recordCategorization(session.id, step.id, {
    clusterId,
    memberIds,
    category: labels.cat,
    subcategory: labels.sub,
  });
  const count = memberIds.length;
  record("SESSION_ACTION_APPLIED", { session_id: session.id, kind: "categorize", count });
  await draw();
}

async function draw(): Promise<void> {
  const { sessionId } = current;
  const loaded = sessionId ? await ExpenseSession.loadSessionWithSteps(sessionId) : null;
  const { steps = [], session } = loaded ?? {};
  const step = steps.find(({ id }) => id === session?.currentStepId) ?? steps[0];
  if (session && step) {
    shown = { session, steps, step };
    stepView.draw(shown);
    show(stepView);
  } else {
    sessionList.draw(await ExpenseSession.list());
    show(sessionList);
  }
}

function show(screen: typeof sessionList | typeof stepView): void {
  const isNew = !sessionsBody.contains(screen.element);
  if (isNew) {
    setChildren(sessionsBody, screen.element);
    dropSecondClick();
  }
  // The control that had the focus may be gone.
  if (isNew || document.activeElement === document.body) screen.enter();
}

function attemptHere(what: string, work: (here: ShownSession) => Promise<void>): void {
  const here = shown;
  if (here) attempt(what, () => work(here));
}

/** Reports a failure to the user, and leaves the screen as it is. */
function attempt(what: string, work: () => Promise<void>): void {
  work().catch((error) => {
    console.error(`[expense-session-ui] ${what} failed`, error);
    const message = `${capitalized(what)} failed: ${failureText(error)}`;
    showToast(message, { type: "error", duration: TOAST_MS });
    // The select may have a wizard that was not stored.
    if (shown) stepView.draw(shown);
  });
}
