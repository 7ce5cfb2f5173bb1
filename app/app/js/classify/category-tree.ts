/** What is selected and opened in the category filter: one tree, which screens change in place. */

import { CATEGORY_TREE, type CategoryNode, type SubcategoryNode } from "./categories.ts";

export interface CategoryTreeNode extends CategoryNode {
  subs: SelectableSubcategory[];
  expanded: boolean;
}

export interface SelectableSubcategory extends SubcategoryNode {
  sel: boolean;
  /** Only where the filter starts, and is reset to, without the subcategory. */
  defaultSel?: false;
}

export const CAT_TREE: CategoryTreeNode[] = CATEGORY_TREE.map((category) => ({
  ...category,
  subs: category.subs.map((sub) => selectable(category.label, sub.label)),
  expanded: false,
}));

/** Money that moves between the user's own accounts is left out until it is asked for. */
function selectable(category: string, label: string): SelectableSubcategory {
  const betweenOwnAccounts =
    category === "Transfer" && (label === "CC Payment" || label === "Internal");
  return betweenOwnAccounts ? { label, sel: false, defaultSel: false } : { label, sel: true };
}
