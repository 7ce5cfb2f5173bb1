/*
 * Drives the overlay of the expense sessions with clicks and keys in a browser, then checks the
 * texts on the screen, the stored records and the action log. Each test starts from the same four
 * payments in a new database, and reaches the drawn groups through `openGrouped`. The handlers
 * finish their work asynchronously, so the tests poll for the text that proves one step is done
 * before they take the next. The modules under test keep their state from test to test, which is
 * why the current session is reset before each one.
 */
import { ActionType, actionLog } from "@quibra/actions";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { restoreBackup } from "#js/import/restore.ts";
import { MARKUP } from "#js/odd-rows.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { deleteDatabase, failWrites, recordsIn } from "#js/store/test-database.ts";
import { importTransactions } from "#js/store.ts";
import {
  all,
  click,
  loggedErrors,
  one,
  seriousAxeFindings,
  shownToasts,
  texts,
} from "#js/ui/testing.ts";
import { initSessionActionLog } from "./action-log.ts";
import { current } from "./overlay.ts";
import { openSessions } from "./sessions.ts";

/**
 * Three payments need a review, and "Rent" overrides the default so that it does not. The two
 * "Cafe" rows form one group. The third row puts markup in its texts and uses "constructor", a
 * name that every plain object inherits, as its subcategory.
 */
const ROWS = [
  { desc: "Cafe", amount: -4.5 },
  { desc: "Cafe", amount: -1200 },
  { desc: MARKUP, amount: -9, cat: MARKUP, sub: "constructor" },
  { desc: "Rent", amount: -900, cat: "Home", sub: "", needsReview: false },
].map((fields) => sampleRow({ needsReview: true, ...fields }));

// `current` outlives a test, so an id left in it would make the next one look for a session that
// is gone. The log is cleared after the import, so that only what the test does can appear in it.
beforeEach(async () => {
  current.sessionId = undefined;
  await deleteDatabase();
  await importTransactions(ROWS);
  actionLog.clear();
  initSessionActionLog(actionLog, ActionType);
});

/**
 * Waits until the texts match in number and order. Without expected texts it waits until nothing
 * matches the selector.
 */
const see = (selector: string, ...expected: string[]) =>
  expect.poll(() => texts(selector)).toEqual(expected);

const choose = (select: string, value: string) => userEvent.selectOptions(one(select), value);

/** Creates a session and groups its payments. */
async function openGrouped(): Promise<void> {
  openSessions();
  await see(
    ".sessions-list p",
    "No sessions yet. Create one to start a resumable review workflow.",
  );
  // Both presses come in the same turn, with no wait between them, so the second arrives while the
  // first is still creating its session. The single record checked below proves that it was
  // dropped.
  for (let press = 0; press < 2; press += 1) one("#newSessionBtn").click();
  await see("#clusterList p", "Pick a wizard above to see clusters.");
  expect(await recordsIn("expense_sessions")).toHaveLength(1);
  // A new session has no wizard yet, so there is nothing to run.
  expect(one<HTMLButtonElement>("#runWizardBtn").disabled).toBe(true);
  await choose("#wizardSelect", "hybrid");
  await see("#clusterList p", "Click Run wizard to compute clusters.");
  await click("#runWizardBtn");
  // Three payments give two groups, "Cafe" with 2 and the markup row with 1. "Rent" is in neither.
  await see(".categorize-btn", "Categorize", "Categorize");
}

/**
 * `group` counts from 0 in drawn order. Groups already done count too, because their "Redo" button
 * has the same class.
 */
async function openQuestion(group: number): Promise<void> {
  await userEvent.click(all(".categorize-btn")[group] as HTMLElement);
  await see(".sessions-question h2", "Choose category");
}

test("a session is worked off group by group, and can be resumed", async () => {
  await openGrouped();
  // 4.50 and 1200 add up to 1204.50, which is shown without its sign and in whole dollars as
  // $1,205.
  expect(texts(".cluster-text div")).toEqual([
    "cafe",
    "2 txns · $1,205 · suggested: Dining · Coffee",
    MARKUP,
    `1 txns · $9 · suggested: ${MARKUP} · constructor`,
  ]);
  // The markup must appear as plain text and must not have become elements.
  expect(all(".injected")).toEqual([]);

  await openQuestion(0);
  expect(texts("#catPick option")).toEqual(["— select —", MARKUP, "Dining", "Home"]);
  expect(texts("#subPick option")).toEqual(["— none —", "Coffee"]);
  // "Coffee" belongs to "Dining", so changing the category leaves only the empty choice, and the
  // payments are stored with "" as subcategory.
  await choose("#catPick", "Home");
  await see("#subPick option", "— none —");
  await click("#catOk");
  await see(".categorize-btn", "Redo", "Categorize");
  // One of the two groups is still to do, so the step stays open. The second answer completes it.
  await see(".step-chip", "○ All uncertain transactions");
  await openQuestion(1);
  await click("#catOk");
  await see(".step-chip", "✓ All uncertain transactions");
  expect(await recordsIn("transactions")).toMatchObject([
    { cat: "Home", sub: "", needsReview: false },
    { cat: "Home", sub: "", needsReview: false },
    { cat: MARKUP, sub: "constructor", needsReview: false },
    { cat: "Home" },
  ]);

  // Pausing also forgets the current session, which brings back the list. Opening the row again
  // must find both actions in the store, hence "Redo" twice.
  await click("#closeSessionBtn");
  await expect.poll(() => texts(".session-open")).toEqual([expect.stringContaining("paused")]);
  await click(".session-open");
  await see(".categorize-btn", "Redo", "Redo");

  // Read after the session was opened again, because pausing sets it to undefined.
  const session_id = current.sessionId;
  const done = { session_id, kind: "categorize" };
  const opened = { kind: "expense", scope: "desktop" };
  // The first entry has no id, as the overlay opened before there was a session. The member count
  // is 2 + 1 = 3, and the closing entry counts the 2 actions of the step.
  expect(actionLog.recent().map(({ type, props }) => [type, props])).toEqual([
    ["session.open", { session_id: "", ...opened }],
    ["session.wizard_selected", { session_id, wizard: "hybrid" }],
    ["session.wizard_ran", { session_id, wizard: "hybrid", cluster_count: 2, member_count: 3 }],
    ["session.action_applied", { ...done, count: 2 }],
    ["session.action_applied", { ...done, count: 1 }],
    ["session.closed", { session_id, final_step: expect.any(String), actions_applied: 2 }],
  ]);
});

test("a step is added under the current one, and the chips lead back", async () => {
  await openGrouped();
  await click("#addStepBtn");
  expect(document.activeElement).toBe(one("#stepTitle"));
  await click("#stepOk");
  // No wizard was chosen, so the dialog must stay open.
  expect(all(".sessions-question")).toHaveLength(1);
  await choose("#stepWizard", "tags");
  await click("#stepOk");
  // The title was left empty, so the step is named after its wizard. It is also the current step
  // from now on.
  await see("[aria-current]", "○ tags step");
  await see("#clusterList p", "Click Run wizard to compute clusters.");
  // The first step still has its stored groups, so they appear without another run.
  await click(".step-chip", "○ All uncertain transactions");
  await see(".categorize-btn", "Categorize", "Categorize");
});

test("a session is deleted only if the user confirms it", async () => {
  await openGrouped();
  await click("#backToListBtn");
  await expect.poll(() => texts(".session-delete")).toHaveLength(1);
  // Answers no to the first question and yes to later ones.
  const confirm = vi.spyOn(globalThis, "confirm").mockReturnValueOnce(false).mockReturnValue(true);
  onTestFinished(confirm.mockRestore);
  await click(".session-delete");
  expect(await recordsIn("expense_sessions")).toHaveLength(1);
  await click(".session-delete");
  // Waits until no delete button is left, which means the row is gone. The steps must be deleted
  // along with their session.
  await see(".session-delete");
  expect(await recordsIn("session_steps")).toEqual([]);
});

test("the overlay is dismissed with a reason, gives the focus back and stays where it was", async () => {
  // Stands for the control on the page that had the focus before the overlay opened.
  const opener = document.body.appendChild(document.createElement("button"));
  onTestFinished(() => opener.remove());
  await openGrouped();
  // Clears the log, dismisses the overlay and opens it again, so the log holds just these events.
  // The groups return without a visit to the list, because dismissing keeps the current session.
  const reasons = async (dismiss: () => Promise<void>) => {
    actionLog.clear();
    await dismiss();
    await expect.poll(() => all("#sessionsOverlay.open, .sessions-question")).toEqual([]);
    expect(document.activeElement).toBe(opener);
    openSessions();
    await see(".categorize-btn", "Categorize", "Categorize");
    return actionLog.recent().map(({ type, props }) => [type, props.reason]);
  };
  const dismissedBy = (reason: string) => [
    ["session.dismissed", reason],
    ["session.closed", undefined],
    ["session.open", undefined],
  ];

  // Closes the overlay that `openGrouped` opened, so that it can be opened again while `opener`
  // has the focus.
  await userEvent.keyboard("{Escape}");
  opener.focus();
  openSessions();
  await see(".categorize-btn", "Categorize", "Categorize");
  expect(await reasons(() => click("#sessionsCloseBtn"))).toEqual(dismissedBy("close_button"));
  // A point near the left edge, to hit the dimmed page and not the dialog.
  const corner = { position: { x: 4, y: 300 } };
  expect(await reasons(() => userEvent.click(one("#sessionsOverlay"), corner))).toEqual(
    dismissedBy("overlay"),
  );
  await openQuestion(0);
  // One press has to close both the question and the overlay beneath it.
  expect(await reasons(() => userEvent.keyboard("{Escape}"))).toEqual(dismissedBy("escape"));
  // Dismissing is not pausing, so the session is still active.
  expect(await recordsIn("expense_sessions")).toMatchObject([{ status: "active" }]);
});

test("a failure is shown, and the screen keeps to what is stored", async () => {
  const reports = loggedErrors();
  const toasts = shownToasts();
  await openGrouped();
  // Each call returns a function that lets writes succeed again.
  const restore = [failWrites("transactions"), failWrites("session_steps")];
  await openQuestion(0);
  await click("#catOk");
  // The payments are written before the action is recorded, so the first failure ends the work and
  // gives a single toast.
  await expect.poll(() => toasts).toEqual(["Categorize failed: The disk is broken"]);
  await choose("#wizardSelect", "tags");
  await expect.poll(() => toasts).toHaveLength(2);
  for (const each of restore.reverse()) each();
  expect(texts(".categorize-btn")).toEqual(["Categorize", "Categorize"]);
  // The browser already showed "tags" in the select. Redrawing the step after the failure puts
  // back the stored wizard.
  expect(one<HTMLSelectElement>("#wizardSelect").value).toBe("hybrid");
  expect(reports[0]).toBe("[expense-session-ui] categorize failed");
});

test("after a restore, no group categorises the payments that now have its ids", async () => {
  loggedErrors();
  const toasts = shownToasts();
  await openGrouped();
  await restoreBackup({
    transactions: [{ ...sampleRow({ desc: "Salary", cat: "Income" }), id: 1 }],
  });
  // The screen still shows the old groups, so the question opens. Only after the answer is the
  // group looked up in the store and found missing, before any payment is written.
  await openQuestion(0);
  await click("#catOk");
  await see("#clusterList p", "Click Run wizard to compute clusters.");
  await expect.poll(() => toasts).toEqual([expect.stringContaining("Run the wizard again.")]);
  expect(await recordsIn("transactions")).toMatchObject([{ cat: "Income" }]);
});

// Covers four states: open groups, the category question, a finished group and the list. Each is
// awaited first, so that no half-drawn screen is checked.
test("no screen has a serious accessibility problem", async () => {
  await openGrouped();
  expect(await seriousAxeFindings()).toEqual([]);
  await openQuestion(0);
  expect(await seriousAxeFindings()).toEqual([]);
  await click("#catOk");
  await see(".categorize-btn", "Redo", "Categorize");
  expect(await seriousAxeFindings()).toEqual([]);
  await click("#backToListBtn");
  await expect.poll(() => texts(".session-delete")).toHaveLength(1);
  expect(await seriousAxeFindings()).toEqual([]);
});
