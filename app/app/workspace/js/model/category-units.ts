/** The parts of the category tree that are selected one by one. */

import type { CategoryTreeNode } from "#js/classify/category-tree.ts";

/** A subcategory, or a category that has none. */
export interface CategoryUnit {
  label: string;
  /** If this is absent, the unit is selected. */
  sel?: boolean;
  /** False for what is not selected by default. */
  defaultSel?: false;
}

export function unitsOf(node: CategoryTreeNode): readonly CategoryUnit[] {
  return node.subs.length > 0 ? node.subs : [node];
}

export function isSelected({ sel }: CategoryUnit): boolean {
  return sel !== false;
}

export function isSelectedByDefault({ defaultSel }: CategoryUnit): boolean {
  return defaultSel !== false;
}

/** Whether something in the category differs from its default. */
export function isInActiveFilter(node: CategoryTreeNode): boolean {
  return unitsOf(node).some((unit) => isSelected(unit) !== isSelectedByDefault(unit));
}
