/** Changes to the condition bar's conditions. */

import { attempt } from "#js/lib/attempt.ts";
import { readJsonPref, writeJsonPref } from "#js/lib/prefs.ts";
import { _labelForTblFilters } from "../model/condition-texts.ts";
import {
  type NewCondition,
  parseCondition,
  parseFilterSet,
  type TableFilterCondition,
  type TableFilterSet,
} from "../model/conditions.ts";
import { events } from "../state/events.ts";
import { state } from "../state/state.ts";
import { applyFilters } from "./filters.ts";
import { recordActiveSet, seedFromLegacy } from "./table-filter-history.ts";

const SAVED_SET = "quib_table_filters";

let _tblNextId = 1;

/**
 * Gives new conditions higher ids than these have. Undo entries outlive the page and know their
 * conditions by id, so this is called with those too.
 */
export function goOnAbove(conditions: readonly Pick<TableFilterCondition, "id">[]): void {
  _tblNextId = Math.max(_tblNextId, ...conditions.map(({ id }) => id + 1));
}

/** Puts the saved set in force, if there is one. Called once, while the page loads. */
export function restoreTblFilters(): void {
  const saved = parseFilterSet(readJsonPref(SAVED_SET));
  if (!saved) return;
  state.tableFilters = saved;
  goOnAbove(saved.conditions);
  attempt(() => seedFromLegacy(saved, _labelForTblFilters(saved)));
}

/** From now on, the page starts with the present conditions. */
export function saveTblFilters(): void {
  writeJsonPref(SAVED_SET, state.tableFilters);
}

export function withNewId(condition: NewCondition): TableFilterCondition {
  return { id: _tblNextId++, ...condition };
}

export function addCondition(condition: TableFilterCondition): void {
  setConditions([...state.tableFilters.conditions, condition]);
}

/** Adds a condition that passes every row until it gets values, so there is no pass yet. */
export function addEmptyCondition(field: TableFilterCondition["field"]): number {
  const op = field === "amount" ? "gt" : "is";
  const condition = withNewId({ field, op, values: [] } as NewCondition);
  const { logic, conditions } = state.tableFilters;
  state.tableFilters = { logic, conditions: [...conditions, condition] };
  events.emit("conditions");
  return condition.id;
}

export function removeTblCondition(id: number): void {
  setConditions(state.tableFilters.conditions.filter((condition) => condition.id !== id));
}

/** Removes all conditions. Whether new ones are joined by AND or by OR stays as it is. */
export function clearConditions(): void {
  setConditions([]);
}

export function toggleTblLogic(): void {
  const { logic, conditions } = state.tableFilters;
  setTableFilters({ logic: logic === "and" ? "or" : "and", conditions });
}

export function setTblCondOp(id: number, op: TableFilterCondition["op"]): void {
  changeCondition(id, () => ({ op }));
}

/** The condition stays even if this was its last value. */
export function removeTblCondValue(id: number, index: number): void {
  changeCondition(id, ({ values }) => ({ values: values.filter((_, place) => place !== index) }));
}

export function setCondValues(id: number, values: TableFilterCondition["values"]): void {
  changeCondition(id, () => ({ values }));
}

/** Puts a set from the history in force, which counts as one more use of it. */
export function reuseSet({ logic, conditions }: TableFilterSet): void {
  const renewed = conditions.map((condition) => ({ ...condition, id: _tblNextId++ }));
  setTableFilters({ logic, conditions: renewed });
  recordActiveSet();
}

/** Changes that do not fit the condition's field are ignored. */
function changeCondition(
  id: number,
  change: (condition: TableFilterCondition) => { op: unknown } | { values: unknown },
): void {
  const { conditions } = state.tableFilters;
  if (!conditions.some((condition) => condition.id === id)) return;
  setConditions(
    conditions.map((condition) => {
      if (condition.id !== id) return condition;
      return parseCondition({ ...condition, ...change(condition) }) ?? condition;
    }),
  );
}

function setConditions(conditions: TableFilterCondition[]): void {
  setTableFilters({ ...state.tableFilters, conditions });
}

function setTableFilters(tableFilters: TableFilterSet): void {
  state.tableFilters = tableFilters;
  applyFilters();
}
