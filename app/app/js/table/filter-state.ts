/** Holds the filter conditions of one list, tests rows against them and emits every change. */

import { createEmitter, type Emitter } from "../lib/emitter.ts";
import { fieldOf } from "../lib/records.ts";
import {
  type Condition,
  dimOf,
  type FilterDim,
  type FilterDims,
  type FilterPredicate,
  rowTest,
  VALID_OPS,
} from "./predicates.ts";

export type { Condition, FilterDim, FilterDims, FilterOp, FilterPredicate } from "./predicates.ts";
export { evaluatePredicate, VALID_OPS } from "./predicates.ts";

/**
 * Whether a row must meet all visible conditions or just one. It must always meet the locked ones.
 */
export type FilterMode = "and" | "or";

/** Snapshots are stored as JSON and compared as text, so the order of the fields matters. */
export interface FilterSnapshot {
  mode: FilterMode;
  predicates: FilterPredicate[];
}

export type ChangeReason =
  | { type: "add" | "remove" | "update"; id: string }
  | { type: "clear" | "restore" }
  | { type: "mode"; mode: FilterMode };

interface FilterEvents {
  change: [{ reason: ChangeReason; snapshot: FilterSnapshot }];
}

interface Scope {
  includeLocked?: boolean;
}

export interface FilterState<Row = unknown> {
  /** Returns the new predicate's id. Throws if the predicate has no `dim` or an invalid `op`. */
  add(predicate: Condition & { locked?: boolean }): string;
  addLocked(predicate: Condition): string;
  /** Returns false if no predicate has that id. */
  remove(id: string): boolean;
  update(id: string, partial: Partial<FilterPredicate>): boolean;
  clear(scope?: Scope): void;
  setMode(mode: FilterMode): void;
  list(scope?: Scope): FilterPredicate[];
  getMode(): FilterMode;
  getDim(name: string): FilterDim<Row> | undefined;
  getDims(): FilterDims<Row>;
  evaluate(row: Row): boolean;
  /** Whether the row meets the locked predicates, and so could be shown at all. */
  admits(row: Row): boolean;
  /** Returns the matching rows. With no predicates this is `rows` itself, so copy it to sort it. */
  filter(rows: Row[]): Row[];
  snapshot(scope?: Scope): FilterSnapshot;
  /** Replaces the mode and the visible predicates from a snapshot, skipping invalid entries. */
  restore(snapshot: unknown): void;
  on: Emitter<FilterEvents>["on"];
}

export interface FilterConfig<Row> {
  dims?: FilterDims<Row>;
  mode?: FilterMode;
}

type RowTest<Row> = (row: Row) => boolean;
type Tests<Row> = Record<"locked" | "visible", RowTest<Row>[]>;

let idCount = 0;

export function createFilterState<Row>(config: FilterConfig<Row> = {}): FilterState<Row> {
  const events = createEmitter<FilterEvents>("filter-state");
  const dims = { ...config.dims };
  const predicates = new Map<string, FilterPredicate>();
  let mode = modeOf(config.mode);
  /** Caches the row tests, which are built on first use after a change. */
  let madeTests: Tests<Row> | undefined;

  function tell(reason: ChangeReason): void {
    madeTests = undefined;
    events.emit("change", { reason, snapshot: snapshot() });
  }

  function add(predicate: Condition & { locked?: boolean }, locked = predicate?.locked): string {
    assertCondition(predicate);
    const { dim, op, value } = predicate;
    const id = nextId();
    predicates.set(id, { id, dim, op, value, ...(locked && { locked: true }) });
    tell({ type: "add", id });
    return id;
  }

  function remove(id: string): boolean {
    if (!predicates.delete(id)) return false;
    tell({ type: "remove", id });
    return true;
  }

  function update(id: string, partial: Partial<FilterPredicate>): boolean {
    const current = predicates.get(id);
    if (!current) return false;
    const merged = { ...current, ...partial, id };
    if (current.locked) merged.locked ??= true;
    assertCondition(merged);
    predicates.set(id, merged);
    tell({ type: "update", id });
    return true;
  }

  function list({ includeLocked }: Scope = {}): FilterPredicate[] {
    const listed = [...predicates.values()].filter(({ locked }) => includeLocked || !locked);
    return listed.map((predicate) => ({ ...predicate }));
  }

  /** Removes the predicates in scope and returns whether there were any. */
  function drop(scope?: Scope): boolean {
    const dropped = list(scope);
    for (const { id } of dropped) predicates.delete(id);
    return dropped.length > 0;
  }

  function setMode(wanted: FilterMode): void {
    if (modeOf(wanted) === mode) return;
    mode = modeOf(wanted);
    tell({ type: "mode", mode });
  }

  function snapshot(scope?: Scope): FilterSnapshot {
    return { mode, predicates: list(scope) };
  }

  function restore(stored: unknown): void {
    if (typeof stored !== "object" || stored === null) return;
    drop();
    mode = modeOf(fieldOf(stored, "mode"));
    const entries = fieldOf(stored, "predicates");
    for (const entry of Array.isArray(entries) ? entries.filter(isCondition) : []) {
      const storedId = fieldOf(entry, "id");
      // Reusing an id that is taken could overwrite a locked predicate.
      const isFree = typeof storedId === "string" && storedId !== "" && !predicates.has(storedId);
      const id = isFree ? storedId : nextId();
      predicates.set(id, { id, dim: entry.dim, op: entry.op, value: entry.value });
    }
    tell({ type: "restore" });
  }

  function evaluate(row: Row): boolean {
    const { locked, visible } = tests();
    const holds = (test: RowTest<Row>) => test(row);
    if (!locked.every(holds)) return false;
    return mode === "or" && visible.length > 0 ? visible.some(holds) : visible.every(holds);
  }

  function tests(): Tests<Row> {
    if (madeTests) return madeTests;
    madeTests = { locked: [], visible: [] };
    for (const predicate of predicates.values()) {
      madeTests[predicate.locked ? "locked" : "visible"].push(rowTest(predicate, dims));
    }
    return madeTests;
  }

  return {
    add: (predicate) => add(predicate),
    addLocked: (predicate) => add(predicate, true),
    remove,
    update,
    clear(scope) {
      if (drop(scope)) tell({ type: "clear" });
    },
    setMode,
    list,
    getMode: () => mode,
    getDim: (name) => dimOf(dims, name),
    getDims: () => ({ ...dims }),
    evaluate,
    admits: (row) => tests().locked.every((holds) => holds(row)),
    filter: (rows) => (predicates.size === 0 ? rows : rows.filter(evaluate)),
    snapshot,
    restore,
    on: events.on,
  };
}

function nextId(): string {
  idCount += 1;
  return `p${idCount}_${Math.random().toString(36).slice(2, 8)}`;
}

function modeOf(wanted: unknown): FilterMode {
  return wanted === "or" ? "or" : "and";
}

function isCondition(candidate: unknown): candidate is Condition {
  return flawOf(candidate) === undefined;
}

function assertCondition(candidate: unknown): void {
  const flaw = flawOf(candidate);
  if (flaw) throw new Error(flaw);
}

function flawOf(candidate: unknown): string | undefined {
  if (typeof candidate !== "object" || candidate === null) return "predicate must be an object";
  const dim = fieldOf(candidate, "dim");
  const op = fieldOf(candidate, "op");
  if (typeof dim !== "string" || dim === "") return "predicate.dim required";
  return typeof op === "string" && VALID_OPS.has(op) ? undefined : `predicate.op invalid: ${op}`;
}
