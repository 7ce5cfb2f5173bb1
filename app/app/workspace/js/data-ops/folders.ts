/**
 * The folder manager: shows the folders that the host watches for statements, one for each account.
 * It needs the desktop host.
 */

import { type ImportFolderRoot, type ImportSubfolder, messageOf } from "@quibra/common";
import { accountOfFolder, NO_FOLDERS, parseSidecar } from "#js/import/folder-account.ts";
import { button, h, setChildren } from "#js/lib/dom.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { plural } from "#js/lib/text.ts";
import { named } from "#js/ui/icon-btn.ts";
import { closeAllDropdowns } from "../kit/dropdown.ts";
import { createOverlay } from "../kit/overlay.ts";
import { press } from "../kit/press.ts";
import { keepTabStop, wireRowKeys } from "../kit/row-keys.ts";
import { ACCOUNT_TYPES, folderMgrDetail, hideDetail, note, showDetail } from "./folders-detail.ts";

/**
 * Joins a listed folder to its elements. The detail holds the same `folder` object, so a sidecar
 * saved there is what the next `describe` shows.
 */
interface FolderRow {
  folder: ImportSubfolder;
  el: HTMLElement;
  /** Opens the folder. */
  opener: HTMLButtonElement;
  /** Shows what the folder's sidecar says. */
  describe(): void;
}

const folderMgrBody = h("div", { id: "folderMgrBody" });
const panel = h(
  "div",
  { class: "folder-mgr", "aria-labelledby": "folderMgrTitle" },
  h(
    "header",
    {},
    h("h2", { id: "folderMgrTitle" }, "Import folders"),
    button({ class: "quib-icon-btn", ...named("Close"), ...press("closeFolderManager") }, "×"),
  ),
  h("div", { class: "fm-columns" }, folderMgrBody, folderMgrDetail),
);
export const folderMgrOverlay = h("div", { id: "folderMgrOverlay" }, panel);

const overlay = createOverlay(folderMgrOverlay, panel, deselect);
wireRowKeys(folderMgrBody);

/** The rows of each root, in the order of the tree. */
let rows: readonly (readonly FolderRow[])[] = [];
let selected: FolderRow | undefined;

/**
 * Clears the earlier choice first, since `showRoots` replaces the rows it refers to. The dialog
 * opens before the host has answered, and shows a loading note until then.
 */
export async function openFolderManager(): Promise<void> {
  closeAllDropdowns();
  deselect();
  overlay.open();
  await showRoots();
}

export const closeFolderManager = overlay.close;

/** `header` is the root's button. */
export function _fmToggleRoot(header: HTMLElement): void {
  // `toggle` returns true if the class is now set, so a root that has just been collapsed gets
  // "false".
  header.ariaExpanded = String(!header.classList.toggle("collapsed"));
}

/**
 * The two numbers are positions in `rows` as last drawn; a pair without a row does nothing. The
 * row is marked before the files are awaited, so a quick second choice moves the mark at once.
 */
export async function _fmSelectFolder(root: number, child: number): Promise<void> {
  const row = rows[root]?.[child];
  if (!row) return;
  mark(row);
  await showDetail(row.folder, row.describe);
}

export function _fmCloseDetail(): void {
  // Must be read before `deselect`, which clears `selected`. Without it the focus would have no
  // place to return to when the detail is hidden.
  const opener = selected?.opener;
  deselect();
  opener?.focus();
}

export function _fmReveal(path: string): void {
  void globalThis.quib?.folders?.reveal?.(path);
}

function deselect(): void {
  mark(undefined);
  // Hiding may save an edited field. That save still updates the right row, because the detail
  // carries the row's own `describe`.
  hideDetail();
}

function mark(row: FolderRow | undefined): void {
  // The old row is cleared before the new one is set. In the other order, choosing the same row
  // twice would leave it unmarked.
  for (const [each, isSelected] of [
    [selected, false],
    [row, true],
  ] as const) {
    each?.el.classList.toggle("active", isSelected);
    // Null removes the attribute.
    if (each) each.opener.ariaCurrent = isSelected ? "true" : null;
  }
  selected = row;
}

async function showRoots(): Promise<void> {
  setChildren(folderMgrBody, note("Loading…"));
  const { folders } = globalThis.quib ?? {};
  if (!folders?.list) {
    setChildren(folderMgrBody, note("Folder manager is only available in the desktop app."));
    return;
  }
  try {
    drawTree(await folders.list());
  } catch (error) {
    setChildren(folderMgrBody, note(`Folders unavailable: ${messageOf(error)}`));
  }
}

function drawTree(roots: readonly ImportFolderRoot[]): void {
  // The positions passed to `folderRow` end up in the row's press, and must match this nesting:
  // `rows[1][0]` is the first folder of the second root.
  rows = roots.map(({ children }, root) =>
    children.map((folder, child) => folderRow(folder, root, child)),
  );
  const [none, hint] = NO_FOLDERS;
  const parts = roots.flatMap((root, index) => rootParts(root, rows[index] ?? []));
  // Each root yields a header and a block, even without folders, so the general hint appears just
  // when there are no roots at all.
  setChildren(folderMgrBody, ...(parts.length > 0 ? parts : [note(none), h("small", {}, hint)]));
  // The buttons of the tree are all built with `tabindex` -1, so Tab needs one of them made
  // reachable after each drawing.
  keepTabStop(folderMgrBody);
  drawIcons(folderMgrBody);
}

/**
 * A path under a home folder is shortened, as from `/Users/name/Downloads` to `~/Downloads`;
 * others are shown whole. `data-key` keeps the full path.
 */
function rootParts({ label, path }: ImportFolderRoot, children: readonly FolderRow[]) {
  const header = button(
    {
      class: "fm-root",
      "data-key": path,
      tabindex: -1,
      "aria-expanded": "true",
      onclick: () => _fmToggleRoot(header),
    },
    icon("chevron-down"),
    h("b", {}, label),
    h("small", { class: "quib-cut" }, path.replace(/^\/Users\/[^/]+/, "~")),
  );
  const lines = children.map(({ el }) => el);
  return [header, h("div", {}, ...(lines.length > 0 ? lines : [note("No subfolders")]))];
}

function folderRow(folder: ImportSubfolder, root: number, child: number): FolderRow {
  const { name, path, fileCount } = folder;
  // For the keyboard. Its click is the row's.
  const opener = button({ class: "fm-opener quib-cut", tabindex: -1 });
  const facts = h("div", { class: "fm-facts" });
  const revealBtn = button(
    {
      class: "quib-icon-btn",
      tabindex: -1,
      ...named("Reveal in Finder"),
      ...press("_fmReveal", path),
    },
    icon("external-link"),
  );
  const el = h(
    "div",
    { class: "fm-folder", "data-key": path, ...press("_fmSelectFolder", root, child) },
    icon("folder"),
    h("div", {}, opener, facts),
    h("small", {}, plural(fileCount, "file")),
    revealBtn,
  );
  // The row itself stays: a press that leaves an edited field must still find its target.
  const describe = () => {
    const { owner, accountType = "" } = parseSidecar(folder.meta);
    // An unset type stays an empty string and an unknown one becomes undefined. Either way there
    // is no badge, and the "Not set" label of the map does not appear here.
    const type = accountType && ACCOUNT_TYPES.get(accountType);
    opener.textContent = accountOfFolder(folder);
    setChildren(
      facts,
      owner && badge(owner, "user"),
      type && badge(type),
      h("span", { class: "quib-cut" }, name),
    );
    // The badges were just built anew, so their icons have to be drawn again after each save.
    drawIcons(facts);
  };
  describe();
  return { folder, el, opener, describe };
}

function badge(text: string, glyph?: string): HTMLElement {
  const label = h("span", { class: "quib-cut" }, text);
  return h("span", { class: "fm-badge" }, glyph && icon(glyph), label);
}
