/** The tools that edit many of 100,000 stored rows of the workspace. */

import { requestResult } from "#js/lib/idb.ts";
import { getDB, type Transaction } from "#js/store.ts";
import { applyFilters } from "../../app/app/workspace/js/actions/filters.ts";
import { state } from "../../app/app/workspace/js/state/state.ts";
import {
  _openBatchEditModal,
  _openSearchReplace,
} from "../../app/app/workspace/js/tools/openers.ts";
import type { Figure } from "./figure.ts";
import { atRest, painted, time } from "./time.ts";
import { openRows } from "./workspace-edits.ts";

/**
 * This many rows from the start of ALL_DATA are edited, by the work and by its yardstick alike.
 */
const EDITED = 10_000;

/**
 * Both figures drive the real dialogs through their elements. The rows are opened and the dialog
 * is prepared off the clock, and only the last click or key is timed.
 */
export const figures: Figure[] = [
  {
    work: "editing: a batch edit of 10,000 rows, from Apply to the redrawn table",
    // The selection is set before the dialog opens, and the category is picked before Apply,
    // because each step builds on the state that the one before it leaves.
    async measure() {
      await openRows();
      state.selectedIds = new Set(firstIds());
      _openBatchEditModal();
      element("#beditCatTrigger").click();
      // Each round must find something to change.
      const labels = [...document.querySelectorAll<HTMLElement>("#beditCatDropdown [data-key]")];
      // Only the first row's category is compared. If it is "Pets", as storeBare leaves it, the
      // first option with another key is clicked.
      labels.find(({ dataset }) => dataset.key !== state.ALL_DATA[0]?.cat)?.click();
      await atRest();
      return time(async () => {
        element("#beditApplyBtn").click();
        // The overlay closes at the end of the edit, and one more paint then takes in the redrawn
        // table.
        while (element("#beditOverlay").checkVisibility()) await painted();
        await painted();
      });
    },
    yardstick: {
      name: "bare IndexedDB calls that read and write the same rows and their overrides",
      // The yardstick runs in a page of its own, so the rows must be opened again before firstIds
      // can read them.
      async measure() {
        await openRows();
        return time(storeBare);
      },
    },
    goal: 1.5,
    rounds: 5,
    store: "scratch",
  },
  {
    work: "editing: a key in the find field, with four fields open",
    async measure() {
      await openRows();
      _openSearchReplace();
      // Four passes open four fields, each by the first button that the menu holds at that moment.
      for (let field = 0; field < 4; field += 1) {
        element("#srAddFieldBtn").click();
        element("#srAddFieldMenu button").click();
      }
      await atRest();
      return time(() => {
        const field = element("#srFindInput");
        // Setting a value from a script fires no event, so the input event is sent by hand.
        // Object.assign returns the field itself, which allows the chained call.
        Object.assign(field, { value: "m" }).dispatchEvent(new Event("input"));
        return painted();
      });
    },
    yardstick: {
      name: "the workspace's own pass and repaint",
      async measure() {
        await openRows();
        // The letter is the one that the work types, so both passes match the same rows. It is set
        // before the clock, which leaves the filtering and the paint.
        state.search = "m";
        return time(() => {
          applyFilters();
          return painted();
        });
      },
    },
    goal: 1.5,
    store: "scratch",
  },
];

/**
 * Valid only after openRows has filled the state. With fewer rows than EDITED it returns them all.
 */
function firstIds(): number[] {
  return state.ALL_DATA.slice(0, EDITED).map(({ id }) => id);
}

/**
 * Throws on a missing element, so a changed selector fails the figure instead of timing a click
 * that never happened.
 */
function element(selector: string): HTMLElement {
  const found = document.querySelector<HTMLElement>(selector);
  if (!found) throw new Error(`There is no ${selector}.`);
  return found;
}

async function storeBare(): Promise<void> {
  const db = await getDB();
  const tx = db.transaction(["transactions", "overrides"], "readwrite");
  const [rows, overrides] = [tx.objectStore("transactions"), tx.objectStore("overrides")];
  const updatedAt = new Date().toISOString();
  const changes = { cat: "Pets", sub: "" };
  // The handlers are attached before the first await, so the end of the transaction cannot be
  // missed. An abort rejects and fails the figure.
  const done = new Promise((resolve, reject) => {
    tx.oncomplete = resolve;
    tx.onabort = reject;
  });
  // All reads are queued at once. The writes must follow directly when they are done: waiting for
  // anything else here would let the transaction commit, and the puts would then throw.
  const stored = await Promise.all(
    firstIds().map((id) => requestResult<Transaction>(rows.get(id))),
  );
  for (const row of stored) {
    // The changes are spread last so that they win over the stored category, while all other
    // fields of the row stay.
    rows.put({ ...row, ...changes });
    overrides.put({ txId: row.id, changes, updatedAt });
  }
  await done;
}
