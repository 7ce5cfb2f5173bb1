/*
 * Checks the operators on single values, then the state that holds the conditions: how it filters
 * rows, what a lock protects, which changes it emits and what a snapshot keeps. Most tests change
 * a state through its methods and read it back with `list`, `snapshot` or `filter`. All states
 * draw their ids from one counter, so generated ids are compared with each other or a pattern,
 * never with a fixed number.
 */
import { expect, test, vi } from "vitest";
import {
  type Condition,
  createFilterState,
  evaluatePredicate,
  type FilterOp,
} from "./filter-state.ts";

const eq = (dim: string, value: unknown): Condition => ({ dim, op: "eq", value });
/**
 * Standing on both sides of "eq", this one array shows that a list equals nothing, not even
 * itself.
 */
const LIST = [1];

test.each<[unknown, FilterOp, unknown, boolean]>([
  ["5", "eq", 5, false],
  [undefined, "eq", undefined, true],
  [LIST, "eq", LIST, false],
  [undefined, "ne", 5, true],
  [Number.NaN, "in", [Number.NaN], true],
  ["a", "in", "abc", false],
  [undefined, "nin", ["a"], true],
  ["a", "nin", "b", false],
  [-12.5, "contains", "2.5", true],
  ["STARBUCKS", "contains", "Star", true],
  [["a", "b"], "contains", "a,b", true],
  ["x", "contains", null, true],
  [null, "contains", "", false],
  ["10", "gt", "9", false],
  [10, "gt", "9", true],
  [10, "gt", undefined, false],
  [5, "gte", 5, true],
  [5, "lt", 5, false],
  [5, "lte", 5, true],
  [null, "lt", 5, false],
  [10, "between", [10, 50], true],
  [50, "between", [10, 50], true],
  [20, "between", [50, 10], false],
  [20, "between", [10], false],
  ["2", "between", "13", false],
])("%j %s %j is %s", (field, op, value, holds) => {
  // The field's type decides how sizes compare: the number 10 is greater than the text "9", but
  // the text "10" is not.
  expect(evaluatePredicate({ field }, { dim: "field", op, value })).toBe(holds);
});

test("a dimension may work its value out, or decide by itself", () => {
  const rows = [
    { amount: -80, tags: ["a", "b"] },
    { amount: 80, tags: ["c"] },
    { amount: 5, tags: ["b"] },
  ];
  const state = createFilterState<(typeof rows)[number]>({
    dims: {
      size: { accessor: ({ amount }) => Math.abs(amount) },
      tag: { test: ({ tags }, { value }) => tags.includes(String(value)) },
    },
  });
  // `toBe` demands the same array, since without conditions nothing is copied.
  expect(state.filter(rows)).toBe(rows);
  state.add({ dim: "size", op: "gt", value: 50 });
  // The accessor turns -80 into 80, so the first row passes "greater than 50" too.
  expect(state.filter(rows)).toEqual([rows[0], rows[1]]);
  state.add(eq("tag", "b"));
  expect(state.filter(rows)).toEqual([rows[0]]);
  // Every plain object inherits `constructor`, which must not pass for a dimension.
  expect(state.getDim("constructor")).toBeUndefined();
});

test('"or" joins the visible conditions, and a locked one holds all the same', () => {
  const state = createFilterState({ mode: "or" });
  state.addLocked(eq("open", true));
  // With no visible condition, "or" must not ask for one that holds, or no row would pass. The
  // locked condition decides alone.
  expect([true, false].map((open) => state.evaluate({ open }))).toEqual([true, false]);
  state.add(eq("n", 1));
  state.add(eq("n", 2));
  // The rows run 1 open, 1 closed, 2 open, 2 closed and so on, so the open ones with 1 or 2 stand
  // at indexes 0 and 2.
  const rows = [1, 2, 3].flatMap((n) => [true, false].map((open) => ({ n, open })));
  expect(state.filter(rows)).toEqual([rows[0], rows[2]]);
});

test("a locked condition is not listed, and outlives updates, clearing and restoring", () => {
  const state = createFilterState();
  const id = state.addLocked(eq("open", true));
  // The new value is taken, but the id cannot be changed, and an undefined `locked` does not
  // unlock.
  state.update(id, { value: false, id: "other", locked: undefined });
  state.clear();
  // The stored id belongs to the locked condition, so the restored one gets a new id. It also
  // loses its stored lock.
  state.restore({ predicates: [{ id, ...eq("n", 1), locked: true }] });
  const [locked, restored] = state.list({ includeLocked: true });
  expect(locked).toEqual({ id, ...eq("open", false), locked: true });
  expect(state.snapshot().predicates).toEqual([{ id: restored?.id, ...eq("n", 1) }]);
  // Only an explicit false unlocks, after which both conditions are listed.
  state.update(id, { locked: false });
  expect(state.list()).toHaveLength(2);
});

test("every change is told once, with what is visible afterwards, and nothing else is", () => {
  const state = createFilterState();
  const told: unknown[] = [];
  state.on("change", ({ reason, snapshot }) => told.push([reason, snapshot.predicates.length]));
  const id = state.add(eq("n", 1));
  // Locking hides the only condition, so the snapshot sent with this change is empty.
  state.update(id, { locked: true });
  // Nothing visible is left to clear and the mode is already "and", so neither this call nor the
  // next emits anything.
  state.clear();
  state.setMode("and");
  state.setMode("or");
  state.restore(null);
  // An empty object is still a snapshot, unlike null: it resets the mode to "and" and emits a
  // change.
  state.restore({});
  expect([state.remove("none"), state.update("none", {})]).toEqual([false, false]);
  state.clear({ includeLocked: true });
  expect(told).toEqual([
    [{ type: "add", id }, 1],
    [{ type: "update", id }, 0],
    [{ type: "mode", mode: "or" }, 0],
    [{ type: "restore" }, 0],
    [{ type: "clear" }, 0],
  ]);
  expect(state.getMode()).toBe("and");
});

test.each([
  [null, "predicate must be an object"],
  [{ dim: "", op: "eq" }, "predicate.dim required"],
  [{ dim: "n", op: "like" }, "predicate.op invalid: like"],
])("%j is refused, and uses up no id", (predicate, message) => {
  const state = createFilterState();
  // Reads the counter out of an id such as `p12_ab3`, which gives 12. An id of another shape gives
  // NaN and fails the comparison below.
  const count = (id: string) => Number(/^p(\d+)_[a-z\d]{1,6}$/.exec(id)?.[1]);
  const first = state.add(eq("n", 1));
  const listener = vi.fn();
  state.on("change", listener);
  expect(() => state.add(predicate as Condition)).toThrow(message);
  // Null is left out because merging it into a condition changes no field, so the update would be
  // valid.
  if (predicate) expect(() => state.update(first, predicate as Condition)).toThrow(message);
  expect(listener).not.toHaveBeenCalled();
  expect(state.list()).toEqual([{ id: first, ...eq("n", 1) }]);
  // The next id follows the first directly, which shows that a condition is checked before an id
  // is drawn for it.
  expect(count(createFilterState().add(eq("n", 1)))).toBe(count(first) + 1);
});

test("a snapshot is stored in one order of fields, and restored without what is unusable", () => {
  const state = createFilterState({ mode: "or" });
  // The fields are given in reverse to show that the stored order does not depend on the caller.
  const id = state.add({ value: [1, 2], op: "in", dim: "n" });
  const text = JSON.stringify(state.snapshot());
  expect(text).toBe(
    `{"mode":"or","predicates":[{"id":"${id}","dim":"n","op":"in","value":[1,2]}]}`,
  );

  const stored = JSON.parse(text);
  // Only the last of these four entries is usable. It has no id, so restoring gives it a new one,
  // while the entry already in the snapshot keeps its own.
  stored.predicates.push(null, { op: "eq" }, { dim: "n", op: "like" }, eq("m", 3));
  const other = createFilterState();
  // Restoring replaces the visible conditions, so this one must be missing afterwards.
  other.add(eq("gone", 1));
  other.restore(stored);
  const predicates = [...state.list(), { id: expect.stringMatching(/^p\d+_/), ...eq("m", 3) }];
  expect(other.snapshot()).toEqual({ mode: "or", predicates });
});
