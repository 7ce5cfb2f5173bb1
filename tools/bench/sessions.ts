/** Expense sessions over 100,000 stored rows, of which every tenth is flagged for review. */

import type { SessionDoc } from "#js/store/expense-sessions.ts";
import { sampleRows } from "#js/store/sample-rows.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { importTransactions } from "#js/store.ts";
import { ExpenseSession } from "../../app/app/workspace/js/tools/sessions/expense-session.ts";
import { openSessions } from "../../app/app/workspace/js/tools/sessions/sessions.ts";
import "../kit/page-look.ts";
import "../../app/app/workspace/css/workspace.css";
import type { Figure } from "./figure.ts";
import { READING_ALL } from "./reading-all.ts";
import { ROWS } from "./statement.ts";
import { atRest, painted, time } from "./time.ts";

export const figures: Figure[] = [
  {
    work: "sessions: group 10,000 flagged rows with the hybrid wizard",
    async measure() {
      await openSession();
      await atRest();
      return time(async () => {
        (await found<HTMLElement>("#runWizardBtn:enabled")).click();
        await found(".categorize-btn");
      });
    },
    yardstick: READING_ALL,
    goal: 2,
    store: "scratch",
  },
];

/** Opens the only session, whose step has not been grouped yet. */
async function openSession(): Promise<void> {
  const { id, rootStepId } = await storedSession();
  await ExpenseSession.setStepWizard(id, rootStepId, "hybrid");
  openSessions();
  (await found<HTMLElement>(".session-open")).click();
  await found("#runWizardBtn:enabled");
}

/** The first measurement finds the database of another figure. */
async function storedSession(): Promise<SessionDoc> {
  const [session] = await ExpenseSession.list();
  if (session) return session;
  await deleteDatabase();
  // A merchant's number would be taken for that of a store if it were a word of its own.
  const rows = sampleRows(ROWS).map((row, index) => {
    return { ...row, desc: row.desc?.replace(" ", ""), needsReview: index % 10 === 0 };
  });
  await importTransactions(rows);
  return ExpenseSession.create("Bench");
}

/** Resolves once a matching element has been painted. */
async function found<E extends Element>(selector: string): Promise<E> {
  for (;;) {
    const element = document.querySelector<E>(selector);
    await painted();
    if (element) return element;
  }
}
