/**
 * The tools that review and edit many payments, as the rest of the workspace sees them. Each is
 * absent until `main.ts` has put it here, and what would open an absent one stays hidden.
 *
 * A tool changes rows only through `actions/edits.ts`. It must not edit the list that it was opened
 * with, because a reload may have replaced it.
 */

import type { BatchChanges, BatchSnapshot } from "#js/batch-changes.ts";
import type { CategoryTreeNode } from "#js/classify/category-tree.ts";
import type { RowTest } from "../model/pipeline.ts";
import type { WorkspaceRow } from "../model/rows.ts";
import type { Picker } from "./picker.ts";

type Rows = readonly WorkspaceRow[];
type Tree = readonly CategoryTreeNode[];

/** What a tool has done. */
export interface EditReport {
  /** The ids of the rows that changed. */
  changed: readonly number[];
  oldValues: readonly BatchSnapshot[];
  descReplaceUsed: boolean;
}

export interface BatchEditReport extends EditReport {
  changes: BatchChanges;
}

export interface BatchEdit {
  open(
    selectedIds: ReadonlySet<number>,
    allData: Rows,
    catTree: Tree,
    ctx: { onApplied(report: BatchEditReport): void },
  ): void;
}

export interface SearchReplace {
  open(
    allData: Rows,
    catTree: Tree,
    ctx: {
      /** Called whenever the panel searches for something else, and when it closes. */
      applyFilters(): void;
      getFiltered(): Rows;
      onApplied(report: EditReport): void;
    },
  ): void;
  /** Tells whether the panel is open. */
  isActive(): boolean;
  /** Returns undefined while the panel searches for nothing. */
  getFilterPredicate(): RowTest | undefined;
}

export interface TrainingReview {
  open(selectedIds: ReadonlySet<number>, allData: Rows, catTree: Tree): void;
}

/** Edits the fields of a detail row in place. */
export interface DetailEdit {
  onInputBlur(event: FocusEvent, txId: number, field: string): void;
  onInputKeydown(event: KeyboardEvent, txId: number, field: string): void;
  openMerchantPicker(txId: number, trigger: HTMLElement): void;
  showAddMerchant(txId: number): void;
  cancelAddMerchant(txId: number): void;
  confirmAddMerchant(txId: number): unknown;
  prewarmMerchants(): unknown;
}

export const tools: {
  _picker?: Picker;
  BatchEdit?: BatchEdit;
  SearchReplace?: SearchReplace;
  TrainingReview?: TrainingReview;
  DetailEdit?: DetailEdit;
} = {};
