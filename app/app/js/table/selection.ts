/** Tracks which rows of a table are selected and how a click changes that. */

export type SelectionMode = "single" | "multi";

/** The modifier keys held during a click. "meta" is Cmd or Ctrl. */
export type Modifier = "shift-meta" | "shift" | "meta" | null;

export interface Selection {
  /** The selected keys, in the order they were added. */
  keys: ReadonlySet<string>;
  /** The row from which a Shift-click extends the selection. */
  anchor: string | null;
}

export function modifierOf({ shiftKey, metaKey, ctrlKey }: MouseEvent | KeyboardEvent): Modifier {
  const meta = metaKey || ctrlKey;
  if (shiftKey) return meta ? "shift-meta" : "shift";
  return meta ? "meta" : null;
}

export function selectionOf(keys: readonly string[], mode: SelectionMode): Selection {
  const kept = new Set(mode === "single" ? keys.slice(0, 1) : keys);
  return { keys: kept, anchor: [...kept].at(-1) ?? null };
}

/**
 * Returns the multiple selection after a click on `key`. `displayed` lists keys in display order.
 */
export function afterClick(
  selection: Selection,
  key: string,
  modifier: Modifier,
  displayed: readonly string[],
): Selection {
  const { keys, anchor } = selection;
  if (modifier === "meta") {
    const toggled = new Set(keys);
    if (!toggled.delete(key)) toggled.add(key);
    return { keys: toggled, anchor: key };
  }
  if (modifier === null || anchor === null) return selectionOf([key], "single");

  const ends = [displayed.indexOf(anchor), displayed.indexOf(key)];
  if (ends.includes(-1)) return selection;
  const range = displayed.slice(Math.min(...ends), Math.max(...ends) + 1);
  return { keys: new Set(modifier === "shift-meta" ? [...keys, ...range] : range), anchor };
}

export function haveSameKeys(a: Selection, b: Selection): boolean {
  return a.keys.size === b.keys.size && [...a.keys].every((key) => b.keys.has(key));
}
