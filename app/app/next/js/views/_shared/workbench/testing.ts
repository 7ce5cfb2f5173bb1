/** What the tests of Documents and dovets share: a page over stored records, and its controls. */

import { expect } from "vitest";
import { userEvent } from "vitest/browser";
import { addRecords, deleteDatabase, recordsIn } from "#js/store/test-database.ts";
import { getDB } from "#js/store.ts";
import { all, click, one, texts } from "#js/ui/testing.ts";
import * as documentsPage from "../../documents.ts";
import { mountOnStage } from "../../testing.ts";

/**
 * Doubles as the store's name in the database and, by default, as the intent the page opens with.
 */
type Store = "documents" | "dovets";

/**
 * Shown as text it stays harmless, but inserted as HTML it would create an element of class
 * `injected`, which a test can look for.
 */
const MARKUP = '<img src="x" class="injected">';

/** Records as a restored backup may hold them. */
export const BAD_RECORDS: object[] = [
  { title: undefined, code: undefined, updatedAt: undefined },
  { tags: "a,b", intent: 7, updatedAt: "soon", status: "constructor", format: "?", source: "x" },
  { title: {}, body: [1], tags: [null, {}], intent: [3], updatedAt: {}, status: {}, assignee: [] },
  {
    ...Object.fromEntries(["code", "title", "status", "assignee"].map((name) => [name, MARKUP])),
    body: `# ${MARKUP}`,
    tags: [MARKUP],
    intent: [MARKUP],
    source: { path: MARKUP },
  },
  { title: "long ".repeat(100), body: `${"paragraph ".repeat(100)}\n\n`.repeat(2000) },
];

/** The records get the ids "1", "2", … and are listed in that order unless they set `updatedAt`. */
export async function openPage(store: Store, records: readonly object[], intent: string = store) {
  await deleteDatabase();
  const filled = records.map((record, index) => {
    const id = String(index + 1);
    // The index is taken off the seconds, so record "1" gets 12:00:00, "2" gets 11:59:59, and
    // newest-first order follows the ids.
    const updatedAt = new Date(2021, 2, 4, 12, 0, -index).toISOString();
    // The record is spread last so that its own fields win, even one set to undefined, which
    // removes the default title or code.
    return { id, code: `c-${id}`, title: `Title ${id}`, updatedAt, ...record };
  });
  await addRecords(await getDB(), { [store]: filled });
  const page = mountOnStage(documentsPage, { intent });
  // Callers query the rows at once, so this waits for a table that is no longer busy.
  await expect.poll(() => all(".record-list__table:not([aria-busy])")).toHaveLength(1);
  return page;
}

export async function storedRecord(store: Store, id: number) {
  // Ids are stored as strings, so the number is converted first. The result is undefined if no
  // record has it.
  return (await recordsIn(store)).find((record) => record.id === String(id));
}

export const control = (name: string, within = ".record-form") =>
  one<HTMLInputElement>(`${within} [name=${name}]`);

export const fill = (name: string, text: string, within?: string) =>
  userEvent.fill(control(name, within), text);

export const press = (label: string) => click(".quib-btn", label);

export const pressIcon = (label: string) => click(`button[aria-label="${label}"]`);

export const isReaderOpen = () => one(".reader").checkVisibility();

/**
 * Joining the toasts lets the text stand in whichever of them is showing, and polling allows for
 * one that appears late.
 */
export const expectToast = (text: string) =>
  expect.poll(() => texts(".quib-toast").join()).toContain(text);
