/**
 * What the data operations share. `init` of `DataOps` hands them the workspace's callbacks, and
 * `initImportActionLog` the action log. Until then, whatever calls them does nothing.
 */

import type { ActionProps, ActionType, actionLog } from "@quibra/actions";
import { createLogger } from "@quibra/logger";
import type { recordAction } from "../actions/history.ts";
import type { addNotification } from "../state/notices.ts";
import type { PendingImportFile } from "./preview.ts";

export interface WorkspaceCallbacks {
  /** Reads the stored rows again and redraws the page. */
  loadData(): Promise<void>;
  recordAction: typeof recordAction;
  addNotification: typeof addNotification;
  fmtCompact(amount: number): string;
  /** Must be called after a change of the undo stacks. */
  updateUndoRedoMenu(): void;
  closeAllDropdowns(): void;
  /** Returns the live lists, which may be emptied in place. */
  getUndoStacks(): { undo: unknown[]; redo: unknown[] };
}

type ActionTypes = typeof ActionType;

interface ImportContext extends Partial<WorkspaceCallbacks> {
  actionLog?: Pick<typeof actionLog, "record">;
  ActionType?: ActionTypes;
  /** The files that wait in the preview. Replaced by every scan, so a running import keeps its own. */
  pendingFiles: PendingImportFile[];
  /** How many restores have begun. Each gives the ids of earlier rows to others. */
  restores: number;
  mintOnboardingShown: boolean;
  monarchOnboardingShown: boolean;
}

export const ctx: ImportContext = {
  pendingFiles: [],
  restores: 0,
  mintOnboardingShown: false,
  monarchOnboardingShown: false,
};

export const log = createLogger("data-ops");

export function record(type: keyof ActionTypes, props: ActionProps = {}): void {
  if (ctx.ActionType) ctx.actionLog?.record(ctx.ActionType[type], props);
}

/** How the formats are called on the screen. A format that is not listed goes by its key. */
export const FMT_LABELS: Readonly<Record<string, string | undefined>> = {
  apple: "Apple Card",
  bofa: "BofA",
  capitalone: "Capital One",
  chase: "Chase",
  citi: "Citi",
  amex: "AmEx",
  ofx: "OFX",
  qfx: "QFX",
  mint: "Mint",
  monarch: "Monarch",
  generic: "Generic CSV",
};
