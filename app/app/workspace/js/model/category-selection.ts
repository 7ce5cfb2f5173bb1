/** Which rows the sidebar's category tree lets through. */

import type { CategoryTreeNode } from "#js/classify/category-tree.ts";
import { catFilterPass } from "#js/filters.ts";
import { remember } from "#js/lib/remember.ts";
import { catOf, subOf } from "#js/row-fields.ts";
import type { WorkspaceRow } from "./rows.ts";

/**
 * Returns the tree's test. Stored rows can have categories and subcategories that the tree has no
 * box for. They are shown for as long as nothing that is on by default has been switched off: in
 * their category, or in the whole tree if it does not have the category either.
 */
export function treeTest(tree: readonly CategoryTreeNode[]): (row: WorkspaceRow) => boolean {
  const isUntouched = (node: CategoryTreeNode) =>
    node.subs.every(({ sel, defaultSel }) => sel || defaultSel === false);
  const isWholeTreeUntouched = tree.every(isUntouched);
  const inCategory = remember((cat: string) => {
    const node = tree.find(({ label }) => label === cat);
    if (!node) return () => isWholeTreeUntouched;
    return remember((sub: string) => {
      const isListed = sub === "" || node.subs.some(({ label }) => label === sub);
      return isListed ? catFilterPass({ cat, sub }, [node]) : isUntouched(node);
    });
  });
  return (row) => inCategory(catOf(row))(subOf(row));
}
