/** A list's toolbar with its filter: the chips, the menu that adds to them, and the shared history. */

import { filterIn, getByFrequency, getRecent, record } from "#js/filter-history.ts";
import { formatPredicateText } from "#js/table/filter-bar.ts";
import type { FilterState } from "#js/table/filter-state.ts";
import type { CategoryBranch, Condition } from "#js/table/predicates.ts";
import { openAddFilterMenu } from "#js/ui/add-filter-menu.ts";
import { openContextMenu } from "#js/ui/context-menu.ts";
import { createTableToolbar, type TableToolbar } from "#js/ui/table-toolbar.ts";

export interface FilterIslandOptions<Row> {
  filterState: FilterState<Row>;
  catTree?: readonly CategoryBranch[];
  /** Where a history entry of free text is looked for. Without it, such an entry only clears. */
  textDim?: string;
}

interface Menu {
  close(): void;
}

/** Of the most recent entries, and again of the most used among the rest. */
const ENTRIES_OF_EACH = 5;
const LONGEST_SUMMARY = 80;

export function createFilterIsland<Row>(
  host: Element,
  { filterState, catTree, textDim }: FilterIslandOptions<Row>,
): TableToolbar {
  let addMenu: Menu | undefined;
  let historyMenu: Menu | undefined;
  const toolbar = createTableToolbar(host, { filterState, onAddFilter, onOpenHistory });

  /** Only what is built in this menu goes into the history. */
  function onAddFilter(button: HTMLElement): void {
    if (addMenu) {
      addMenu.close();
      return;
    }
    const stopRecording = filterState.on("change", () => recordFilter(filterState));
    addMenu = openAddFilterMenu(button, {
      filterState,
      catTree,
      onClose() {
        stopRecording();
        addMenu = undefined;
      },
    });
  }

  function onOpenHistory(button: HTMLElement): void {
    const entries = [
      ...getRecent(ENTRIES_OF_EACH),
      ...getByFrequency(ENTRIES_OF_EACH).slice(0, ENTRIES_OF_EACH),
    ];
    const items = entries.map(({ expr }) => ({
      label: summarizeHistoryEntry(expr, filterState),
      onClick: () => restore(expr),
    }));
    const { left, bottom } = button.getBoundingClientRect();
    historyMenu = openContextMenu({
      x: left,
      y: bottom + 4,
      items: items.length > 0 ? items : [{ label: "No history yet", disabled: true }],
      onClose() {
        historyMenu = undefined;
        button.focus();
      },
    });
  }

  function restore(expr: string): void {
    const snapshot = filterIn(expr);
    if (snapshot) filterState.restore(snapshot);
    else {
      filterState.clear();
      if (textDim) filterState.add({ dim: textDim, op: "contains", value: expr });
    }
  }

  return {
    ...toolbar,
    destroy() {
      addMenu?.close();
      historyMenu?.close();
      toolbar.destroy();
    },
  };
}

/** One line for an entry. It may come from another list, whose dimensions show by their names. */
export function summarizeHistoryEntry(
  expr: string,
  filterState: Pick<FilterState, "getDim">,
): string {
  const snapshot = filterIn(expr);
  if (!snapshot) return expr;
  const { mode, predicates: stored } = snapshot;
  const predicates: Condition[] = Array.isArray(stored) ? stored.filter(Boolean) : [];
  const summary = predicates
    .map((predicate) => formatPredicateText(predicate, filterState.getDim(predicate.dim)))
    .join(mode === "or" ? " · or · " : " · ");
  if (summary.length <= LONGEST_SUMMARY) return summary || "(empty)";
  return `${summary.slice(0, LONGEST_SUMMARY - 3)}…`;
}

/** Without their ids, so that equal filters make one entry. */
function recordFilter(filterState: Pick<FilterState, "snapshot">): void {
  const { mode, predicates } = filterState.snapshot();
  if (predicates.length === 0) return;
  const conditions = predicates.map(({ dim, op, value }) => ({ dim, op, value }));
  record(JSON.stringify({ mode, predicates: conditions }));
}
