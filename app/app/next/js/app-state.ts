/**
 * Short-lived interface state that more than one module of the shell needs.
 * It is gone when the page closes; what only one view needs stays in that view.
 */

import { createEmitter } from "#js/lib/emitter.ts";
import { DEFAULT_THEME_ID } from "./theme-registry.ts";

export interface AppState {
  /** Id of the mounted view. */
  view: string;
  theme: string;
  sidebarCollapsed: boolean;
  /** The top bar's search text as the one element, or nothing. */
  filters: readonly string[];
  /** Ids of the transactions selected in the transaction list. */
  selection: ReadonlySet<number>;
  sortKey: string;
  sortDir: "asc" | "desc";
}

type Key = keyof AppState;

type Changes = { [K in Key]: [value: AppState[K], state: Readonly<AppState>] } & {
  "*": [state: Readonly<AppState>, changed: readonly Key[]];
};

const INITIAL: AppState = {
  view: "home",
  theme: DEFAULT_THEME_ID,
  sidebarCollapsed: false,
  filters: [],
  selection: new Set(),
  sortKey: "date",
  sortDir: "desc",
};

const changes = createEmitter<Changes>("app-state");

/** The live state; it changes through `setState` alone. */
export const state: Readonly<AppState> = { ...INITIAL };

export function getState(): Readonly<AppState> {
  return state;
}

/** Subscribes to one key, or with "*" to every patch that changed something. */
export const onChange = changes.on;

/** A value counts as changed when it is not the very same one: a new empty list is a change. */
export function setState(patch: Partial<AppState>): void {
  const changed: Key[] = [];
  for (const key of Object.keys(patch) as Key[]) {
    if (!Object.hasOwn(INITIAL, key)) {
      throw new Error(`[app-state] unknown key: ${key}. Declare it in INITIAL.`);
    }
    if (state[key] === patch[key]) continue;
    Object.assign(state, { [key]: patch[key] });
    changed.push(key);
  }
  for (const key of changed) changes.emit(key, state[key], state);
  if (changed.length > 0) changes.emit("*", state, changed);
}
