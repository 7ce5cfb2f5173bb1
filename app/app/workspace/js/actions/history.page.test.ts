/*
 * Makes real edits on a test database and checks that undo and redo keep the rows on screen, the
 * stored rows and the two history stacks in step. Before each test three rows are imported anew,
 * and `ids` takes their ids. `CHANGES` maps an entry type to a function that makes such a change
 * and records it through `record`; one table test takes them all through undo and redo, and two
 * later tests borrow some.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { deleteDatabase, failWrites, recordsIn } from "#js/store/test-database.ts";
import { getTransactions, importTransactions, pushStack, type Transaction } from "#js/store.ts";
import type { EntryType, Snapshots } from "../model/history.ts";
import { withIncome } from "../model/rows.ts";
import { NOTIFICATIONS } from "../state/notices.ts";
import { setRows, state } from "../state/state.ts";
import {
  COLUMN_KEYS,
  HIDEABLE_COLUMNS,
  setColumnHidden,
  setColumnWidth,
  setHeaderWidths,
} from "./columns.ts";
import { addCondition, clearConditions, removeTblCondition, withNewId } from "./conditions.ts";
import {
  categoriesOf,
  deleteRows,
  editBatch,
  editCategory,
  editTags,
  rowsOf,
  valuesOf,
} from "./edits.ts";
import { _redoStack, _undoStack, loadHistoryStacks, recordAction } from "./history.ts";
import { loadData } from "./load.ts";
import { redoAction, redoToIndex, undoAction, undoToIndex } from "./undo.ts";

const ROWS = [
  { desc: "Corner Cafe", cat: "Dining", sub: "Coffee", tags: ["work"], needsReview: true },
  { desc: "cafe by the sea", cat: "Dining", sub: "Restaurant", tags: [], needsReview: false },
  // Rows of a restored backup may lack any field.
  { desc: "Wages", cat: "Shopping" },
];

let ids: number[] = [];

beforeEach(async () => {
  await deleteDatabase();
  setRows([]);
  clearConditions();
  setHeaderWidths(COLUMN_KEYS.map((_, index) => ({ index, widthStyle: "" })));
  // The stacks live as long as the module. Reading the emptied store also drops the entries of the
  // test before.
  await loadHistoryStacks();
  const rows = ROWS.map((row, index) => {
    return { date: `2026-03-0${index + 1}`, raw: row.desc, amount: -5, account: "A", ...row };
  });
  ids = (await importTransactions(rows as Omit<Transaction, "id">[])).addedIds;
  await loadData();
});

/**
 * Adds what loading adds, so that the result can be compared strictly with `state.ALL_DATA`.
 */
async function storedRows(): Promise<object[]> {
  return (await getTransactions()).map(withIncome);
}

/** Makes the change and records it, as the part of the page does that offers it. */
type Change = () => Promise<void> | void;

async function record<Type extends EntryType>(
  type: Type,
  snapshot: Snapshots[Type],
  stored?: Promise<unknown>,
): Promise<void> {
  recordAction(type, type, snapshot, stored);
  // `recordAction` was the first to wait for this promise, so the entry of a failed edit is
  // already withdrawn when this goes on.
  await stored;
}

const column = HIDEABLE_COLUMNS[0]?.key ?? "";
const widths = { key: "desc", beforeWidth: "", afterWidth: "200px" };
const condition = withNewId({ field: "tag", op: "is", values: ["work"] });

/**
 * The type asks for a change of each remaining entry type, so a new type fails the type check
 * until it is added here. Imports and deletions have a test of their own.
 */
const CHANGES: Record<Exclude<EntryType, "IMPORT_CSV" | "BULK_DELETE">, Change> = {
  BULK_TAG: () => record("BULK_TAG", { tag: "new", txIds: ids }, editTags(ids, "new", "add")),
  REMOVE_TAG() {
    const txIds = ids.slice(0, 1);
    return record("REMOVE_TAG", { tag: "work", txIds }, editTags(txIds, "work", "remove"));
  },
  BULK_CAT() {
    const [cat, sub, oldValues] = ["Income", "", categoriesOf(ids)];
    const stored = editCategory(ids.map((id) => ({ id, cat, sub })));
    return record("BULK_CAT", { cat, sub, txIds: ids, oldValues }, stored);
  },
  async BULK_EDIT() {
    // `$&` stands for the match in a replacement of `String.replace`; whatever the edit makes of
    // it, redo must reach the same text. The first row has "work" already, so undo must leave it
    // that tag.
    const changes = {
      cat: "Income",
      merchant: "The Cafe",
      descReplace: { find: "cafe", replace: "$& (bar)" },
      tagsAdd: ["a", "work"],
      needsReview: true,
    };
    const edited = await editBatch(ids, changes);
    if (!edited) throw new Error("not stored");
    await record("BULK_EDIT", { ...edited, txIds: edited.changed, changes });
  },
  async SEARCH_REPLACE() {
    const inAll = { fields: "all" } as const;
    const first = await editBatch(ids, { descReplace: { find: "cafe", replace: "Bar" } }, inAll);
    const second = await editBatch(ids, { cat: "Pets", account: "B" }, inAll);
    // One entry covers both edits, so it needs the old values of both, while the new ones are read
    // after the second.
    const oldValues = [...(first?.oldValues ?? []), ...(second?.oldValues ?? [])];
    await record("SEARCH_REPLACE", { txIds: ids, oldValues, newValues: valuesOf(ids) });
  },
  TOGGLE_COLUMN() {
    setColumnHidden(column, false);
    return record("TOGGLE_COLUMN", { key: column, wasHidden: true });
  },
  RESIZE_COLUMN() {
    setColumnWidth(widths.key, widths.afterWidth);
    return record("RESIZE_COLUMN", widths);
  },
  AUTOFIT_COLUMN() {
    setColumnWidth(widths.key, widths.afterWidth);
    return record("AUTOFIT_COLUMN", widths);
  },
  FIT_COLUMNS() {
    setColumnWidth("date", "90px");
    // The snapshot names the header by its place, the call above by its key. Both must mean the
    // same column, or undo would reset another.
    const before = [{ index: 2, widthStyle: "", widthPct: "auto" }];
    const after = [{ index: 2, widthStyle: "90px", widthPct: "9.00%" }];
    return record("FIT_COLUMNS", { before, after });
  },
  ADD_FILTER() {
    addCondition(condition);
    return record("ADD_FILTER", { condition });
  },
  REMOVE_FILTER() {
    // The test has added this condition already; without this line it would stand twice.
    clearConditions();
    addCondition(condition);
    removeTblCondition(condition.id);
    return record("REMOVE_FILTER", { condition });
  },
};

test.each(Object.entries(CHANGES))(
  "%s is undone and redone, on screen and in the store",
  async (type, change) => {
    if (type === "REMOVE_FILTER") addCondition(condition);
    setColumnHidden(column, true);
    const view = () => {
      const { tableFilters, hiddenColumns, columnWidths } = state;
      // An edit may give a row the empty tags or parsed fields that it lacked.
      const ALL_DATA = state.ALL_DATA.map((row) => ({ tags: [], parsed: {}, ...row }));
      return structuredClone({ ALL_DATA, tableFilters, hiddenColumns, columnWidths });
    };
    const before = view();

    await change();
    const after = view();
    expect(after).not.toEqual(before);
    expect(state.ALL_DATA).toStrictEqual(await storedRows());

    await undoAction();
    expect(view()).toEqual(before);
    expect(state.ALL_DATA).toStrictEqual(await storedRows());

    await redoAction();
    expect(view()).toEqual(after);
    expect(state.ALL_DATA).toStrictEqual(await storedRows());
    expect([_undoStack.length, _redoStack.length]).toEqual([1, 0]);
  },
);

test("an undone import is gone for good, and a deletion stays, as the user is told", async () => {
  const [first = 0, ...addedIds] = ids;
  recordAction("IMPORT_CSV", "Import", { accountName: "A", addedIds, addedCount: 2 });
  const removed = rowsOf([first]);
  recordAction("BULK_DELETE", "Delete", { txIds: [first], removed }, deleteRows([first]));

  await undoAction();
  expect(NOTIFICATIONS.at(-1)).toMatchObject({
    severity: "warn",
    title: "Deleted transactions cannot be brought back.",
  });
  expect(state.ALL_DATA).toHaveLength(2);
  await undoAction();
  expect(state.ALL_DATA).toEqual([]);
  expect(await storedRows()).toEqual([]);
  // Of the two undone entries, only the deletion has gone on to the redo stack.
  expect(_redoStack.map(({ type }) => type)).toEqual(["BULK_DELETE"]);
});

test("presses in quick succession take an entry each, and none that is recorded meanwhile", async () => {
  for (const tag of ["a", "b", "c", "d"]) {
    recordAction("BULK_TAG", tag, { tag, txIds: ids }, editTags(ids, tag, "add"));
  }
  // From a, b, c, d the first call takes back d and c, the second b, and the third brings b back.
  // The stacks are checked before any wait, since they must change at the call itself.
  const undone = [undoToIndex(2), undoAction(), redoAction()];
  expect(_undoStack.map(({ description }) => description)).toEqual(["a", "b"]);
  expect(_redoStack.map(({ description }) => description)).toEqual(["d", "c"]);
  await Promise.all(undone);
  // Place 2 holds the row of 1 March, the one that had "work" from the start.
  expect(state.ALL_DATA[2]).toMatchObject({ tags: ["work", "a", "b"] });
  expect(state.ALL_DATA).toStrictEqual(await storedRows());

  const last = undoToIndex(0);
  // The undo empties its stack at once, then the new entry joins it and clears the redo stack. The
  // undo that is still running must not touch that entry.
  await Promise.all([CHANGES.BULK_CAT(), last]);
  expect([_undoStack.length, _redoStack.length]).toEqual([1, 0]);
});

test("the histories are there after a restart, without entries that are damaged", async () => {
  for (const tag of ["a", "b"]) recordAction("BULK_TAG", tag, { tag, txIds: ids });
  await undoAction();
  const damaged = { type: "BULK_CAT", description: "x", timestamp: "", snapshot: { txIds: "1" } };
  // The stacks are mirrored in the background. Until that is done, the entries below must not be
  // pushed, or their order in the store would be open.
  await vi.waitFor(async () => expect(await recordsIn("redo_stack")).toHaveLength(1));
  await pushStack("undo_stack", damaged);
  // A high id, to see that new ids go on above those in the loaded histories.
  const old = { ...condition, id: 900 };
  const filter = {
    type: "ADD_FILTER",
    description: "",
    timestamp: "",
    snapshot: { condition: old },
  };
  await pushStack("undo_stack", filter);

  _undoStack.length = 0;
  await loadHistoryStacks();
  expect(_undoStack.map(({ type }) => type)).toEqual(["BULK_TAG", "ADD_FILTER"]);
  expect(_redoStack.map(({ description }) => description)).toEqual(["b"]);
  expect(withNewId({ field: "tag", op: "is", values: [] }).id).toBeGreaterThan(900);
  await redoToIndex(0);
  await vi.waitFor(async () => expect(await recordsIn("redo_stack")).toEqual([]));
  // The store held a, the damaged entry and the filter; memory holds a, the filter and b. Only the
  // first entry agrees, so the mirroring drops two and pushes two, and the damaged one goes.
  expect(await recordsIn("undo_stack")).toMatchObject([
    { description: "a" },
    { type: "ADD_FILTER" },
    { description: "b" },
  ]);
});

test("a change that could not be stored is taken back on the screen, and so is its entry", async () => {
  await CHANGES.BULK_TAG();
  const before = state.ALL_DATA;
  // Writes fail from here on. The function that this returns ends that after the test, so that
  // later tests can store again.
  onTestFinished(failWrites("transactions", () => true));

  await CHANGES.BULK_CAT();
  await undoAction();
  expect(NOTIFICATIONS.slice(-2)).toMatchObject([{ severity: "error" }, { severity: "error" }]);
  expect(state.ALL_DATA).toEqual(before);
  expect([_undoStack.length, _redoStack.length]).toEqual([1, 0]);
});

test("an edit that is made while the rows are being read stays on the screen", async () => {
  const loading = loadData();
  // Now the rows have been asked for, and the edit comes too late for the answer.
  await Promise.resolve();
  const edit = editTags(ids, "new", "add");
  // The load finds that the rows have changed since it asked, drops the first answer and reads
  // again.
  await Promise.all([loading, edit]);
  expect(state.ALL_DATA.map(({ tags }) => tags?.at(-1))).toEqual(["new", "new", "new"]);
});
