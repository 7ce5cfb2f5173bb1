/** One note folder in the Import tab, with its switches and its "Remove" button. */

import type { DocumentRoot } from "@quibra/common";
import { h } from "#js/lib/dom.ts";
import { textButton } from "#js/ui/controls.ts";
import { checkBox, toggle } from "#js/ui/settings-rows.ts";
import { openModal } from "../../ui/modal.ts";
import { formatRootPath } from "../settings-import-helpers.ts";

/** Returns the list to save in place of the stored one. */
export type RootsEdit = (roots: readonly DocumentRoot[]) => DocumentRoot[];

const SUBFOLDERS_TIP =
  "When on, scan all subfolders recursively. When off, only the top-level files are scanned.";

/**
 * Draws the row from `root` as it is now. The controls do not alter that object: they hand
 * `commit` a function, which is applied later to whatever list is current by then.
 */
export function folderRow(
  root: DocumentRoot,
  homeDir: string,
  commit: (edit: RootsEdit) => void,
): HTMLElement {
  // A hand-written list may have no ids until it is first saved, so the path is compared too.
  const isThis = ({ id, path }: DocumentRoot) => path === root.path && (!root.id || id === root.id);
  // Copies the matching folder with the new fields and leaves the others as they are. With {
  // enabled: false }, say, only that field differs in the copy. If the folder has gone from the
  // list in the meantime, the edit changes nothing.
  const change = (fields: Partial<DocumentRoot>) =>
    commit((roots) => roots.map((each) => (isThis(each) ? { ...each, ...fields } : each)));
  const remove = () => commit((roots) => roots.filter((each) => !isThis(each)));

  const label = root.label || "Untitled";
  const tag = h(
    "span",
    { class: "settings__tag", "data-tip": "Seeded on first launch" },
    "default",
  );
  // `recursive` here and `enabled` below are compared with false, so a folder that lacks the field
  // counts as switched on.
  const info = h(
    "div",
    { class: "settings__info" },
    h("div", { class: "settings__label" }, label, root.isDefault && tag),
    h("div", { class: "settings__path", "data-tip": root.path }, formatRootPath(root, homeDir)),
    h(
      "label",
      { class: "settings__check", "data-tip": SUBFOLDERS_TIP },
      checkBox({}, root.recursive !== false, (recursive) => change({ recursive })),
      "Include subfolders",
    ),
  );
  return h(
    "div",
    { class: "settings__row", role: "group", "aria-label": label, "data-key": root.id },
    info,
    toggle(
      { "aria-label": `Scan ${label}`, "data-tip": "Enable / disable this folder" },
      root.enabled !== false,
      (enabled) => change({ enabled }),
    ),
    textButton("Remove", undefined, {
      "data-tip": "Remove this folder",
      onclick: () => confirmRemoval(root, remove),
    }),
  );
}

/**
 * Names the folder by its path if it has no label, where the row itself says "Untitled".
 */
function confirmRemoval({ label, path }: DocumentRoot, remove: () => void): void {
  openModal({
    title: "Remove folder?",
    size: "sm",
    content: h(
      "p",
      { class: "settings__question" },
      "Stop scanning ",
      h("b", {}, label || path),
      "? Existing documents from this folder stay in your workbench.",
    ),
    actions: [
      { label: "Cancel", onClick: (close) => close() },
      {
        label: "Remove",
        variant: "primary",
        // The dialog does not wait for the save. If that fails, the Import tab's `commit` reports
        // it.
        onClick(close) {
          close();
          remove();
        },
      },
    ],
  });
}
