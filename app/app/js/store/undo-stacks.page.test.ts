import { expect, test } from "vitest";
import { clearStack, getStack, popStack, pushStack } from "./undo-stacks.ts";

const entry = (type: string) => ({ type, description: "", timestamp: "", snapshot: { ids: [1] } });

test("the latest push comes off first, and each entry only once", async () => {
  await pushStack("undo_stack", entry("first"));
  expect(await pushStack("undo_stack", { ...entry("second"), id: 1 })).toBe(2);
  await pushStack("redo_stack", entry("undone"));
  expect(await getStack("undo_stack")).toMatchObject([{ type: "first" }, { type: "second" }]);
  const popped = await Promise.all([1, 2, 3].map(() => popStack("undo_stack")));
  expect(popped).toEqual([{ ...entry("second"), id: 2 }, { ...entry("first"), id: 1 }, undefined]);
  expect(await getStack("redo_stack")).toHaveLength(1);
  await clearStack("redo_stack");
  expect(await getStack("redo_stack")).toEqual([]);
});
