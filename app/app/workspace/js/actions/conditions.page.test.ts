/*
 * Takes saved conditions through restoring, adding, changing, saving and restoring again. The
 * steps share the stored set, the state and the id counter, so their order matters.
 */
import { expect, test } from "vitest";
import { state } from "../state/state.ts";
import {
  addCondition,
  clearConditions,
  goOnAbove,
  restoreTblFilters,
  saveTblFilters,
  setTblCondOp,
  withNewId,
} from "./conditions.ts";
import { getRecent } from "./table-filter-history.ts";

test("starts with the saved conditions, and no later one gets an id that is known already", () => {
  const saved = { id: 7, field: "tag", op: "is", values: ["a"] };
  const conditions = [saved, { id: 9, field: "tag", op: "is", values: null }];
  localStorage.setItem("quib_table_filters", JSON.stringify({ logic: "or", conditions }));
  restoreTblFilters();
  expect(state.tableFilters).toEqual({ logic: "or", conditions: [saved] });
  expect(getRecent()).toMatchObject([{ label: "Tag: #a", count: 1 }]);

  const next = () => withNewId({ field: "text", op: "is", values: ["x"] });
  // The condition with null values was dropped, so its id 9 does not count and 7 + 1 follows.
  expect(next().id).toBe(8);
  goOnAbove([{ id: 20 }, { id: 3 }]);
  const added = next();
  expect(added.id).toBe(21);

  addCondition(added);
  // "gt" does not fit a text condition, so this one stays as added.
  setTblCondOp(21, "gt");
  setTblCondOp(7, "is_not");
  saveTblFilters();
  clearConditions();
  restoreTblFilters();
  expect(state.tableFilters.conditions).toEqual([{ ...saved, op: "is_not" }, added]);
});
