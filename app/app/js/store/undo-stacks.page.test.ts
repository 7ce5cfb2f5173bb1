/*
 * Drives both stacks through their public functions and checks order, ids and atomicity. The first
 * test pushes, pops concurrently and clears. The second moves an entry from undo to redo, once
 * with a failing write and once while the ledger lock is held. It counts on both stacks starting
 * out empty.
 */
import { expect, test } from "vitest";
import { withLedgerLock } from "./ledger.ts";
import { failWrites } from "./test-database.ts";
import { changeStacks, clearStack, getStack, popStack, pushStack } from "./undo-stacks.ts";

const entry = (type: string) => ({ type, description: "", timestamp: "", snapshot: { ids: [1] } });

test("the latest push comes off first, and each entry only once", async () => {
  await pushStack("undo_stack", entry("first"));
  // The id passed in is dropped before the add, so the entry gets the next id, 2, and not 1.
  expect(await pushStack("undo_stack", { ...entry("second"), id: 1 })).toBe(2);
  await pushStack("redo_stack", entry("undone"));
  expect(await getStack("undo_stack")).toMatchObject([{ type: "first" }, { type: "second" }]);
  // Each pop reads and deletes within its own write transaction, so no two return the same entry.
  // The third finds no cursor and gives undefined.
  const popped = await Promise.all([1, 2, 3].map(() => popStack("undo_stack")));
  expect(popped).toEqual([{ ...entry("second"), id: 2 }, { ...entry("first"), id: 1 }, undefined]);
  expect(await getStack("redo_stack")).toHaveLength(1);
  await clearStack("redo_stack");
  expect(await getStack("redo_stack")).toEqual([]);
});

test("an entry changes stacks in one step, after the edits that were requested before", async () => {
  for (const type of ["first", "undone"]) await pushStack("undo_stack", entry(type));
  const change = {
    undo_stack: { drop: 1, push: [] },
    redo_stack: { drop: 0, push: [entry("undone")] },
  };
  // The deletion from the undo stack is requested before the redo write fails, so two remaining
  // entries prove that the whole transaction rolled back.
  const repair = failWrites("redo_stack");
  await expect(changeStacks(change)).rejects.toThrow("disk is broken");
  repair();
  expect(await getStack("undo_stack")).toHaveLength(2);

  let finishEdit = () => {};
  const edit = new Promise<void>((resolve) => {
    finishEdit = resolve;
  });
  void withLedgerLock(() => edit);
  const changed = changeStacks(change);
  // A push takes no ledger lock, so it commits while the change still waits, and "older" ends up
  // below "undone".
  await pushStack("redo_stack", entry("older"));
  expect(await getStack("undo_stack")).toHaveLength(2);
  finishEdit();
  await changed;
  expect(await getStack("undo_stack")).toMatchObject([{ type: "first" }]);
  expect(await getStack("redo_stack")).toMatchObject([{ type: "older" }, { type: "undone" }]);
});
