/** The Import tab: the list of note folders that the host watches. */

import { createQueue, type DocumentRoot, messageOf, type QuibBridge } from "@quibra/common";
import { h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { listOf } from "#js/lib/lists.ts";
import { plural } from "#js/lib/text.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { card, note, rowAction, section } from "#js/ui/settings-rows.ts";
import { showToast } from "#js/ui/toast.ts";
import { labelFromPath, newRootId } from "../settings-import-helpers.ts";
import { folderRow, type RootsEdit } from "./folder-row.ts";
import { after, reportFailure } from "./tab.ts";

/**
 * The calls that the tab cannot do without. `renderImport` checks that all three exist, so the
 * code that receives this type need not check again.
 */
type Docs = Pick<QuibBridge["docs"], "rootsList" | "rootsSet" | "rescan">;

/** One turn of the rescan button's glyph. */
const SPIN_MS = 600;

/** Orders all loads and edits of the list, including those of a tab that has since been left. */
const inTurn = createQueue();

/**
 * Shared by all renderings of the tab until the page reloads. It is empty until the host has given
 * an answer.
 */
let cachedHomeDir = "";

export function renderImport(panel: HTMLElement, _rerender: () => void, signal: AbortSignal): void {
  // Without the bridge, as in a plain browser, all three are undefined and the tab shows a note
  // instead.
  const { rootsList, rootsSet, rescan } = globalThis.quib?.docs ?? {};
  if (rootsList && rootsSet && rescan) {
    panel.append(foldersSection({ rootsList, rootsSet, rescan }, signal));
    return;
  }
  const text =
    "Document folders are managed in the Quibra desktop app. Open Quibra on your Mac to add folders for specs, notes, and markdown documents.";
  panel.append(section({ title: "Import" }, card(note(text))));
}

function foldersSection(docs: Docs, signal: AbortSignal): HTMLElement {
  /** The host's last answer. */
  let roots: DocumentRoot[] | undefined;
  // Counts the edits that are waiting or running, so that only the last one to finish draws the
  // rows.
  let pendingEdits = 0;

  const rows = h("div", {}, note("Loading folders…"));
  // The row for adding a folder is in the card but outside `rows`, so drawing the folders again
  // leaves it in place.
  const list = card(rows, addRow(commit));
  // Waits for edits that an earlier rendering of the tab has queued, so the list it gets already
  // has their outcome.
  void inTurn(load);

  async function load(): Promise<void> {
    try {
      // Waiting for both gives the first drawing its short paths. `primeHomeDir` catches its own
      // failures, so only `rootsList` can lead to the error note.
      const [answer] = await Promise.all([docs.rootsList(), primeHomeDir()]);
      roots = listOf(answer);
      renderRoots();
    } catch (error) {
      setChildren(rows, note(`Could not load folders: ${messageOf(error)}`));
    }
  }

  /** A save replaces the whole list, so each edit starts from the list that the host has now. */
  async function commit(edit: RootsEdit): Promise<void> {
    // Counted before the edit gets its turn. With two quick switches the count is 2, the first
    // save brings it to 1 and draws nothing, and the second brings it to 0 and draws both changes.
    pendingEdits += 1;
    try {
      // Reading, editing and saving are one turn of the queue. If another edit came between the
      // read and the save, this save would overwrite it with an older list.
      await inTurn(async () => {
        roots = listOf(await docs.rootsList());
        const edited = edit(roots);
        const saved = await docs.rootsSet(edited);
        // If the host answers with something other than a list, the edited list is taken as the
        // stored one.
        roots = Array.isArray(saved) ? saved : edited;
      });
    } catch (error) {
      // `roots` has not taken over the edit at this point, so the drawing below puts a switch
      // whose save failed back to its old position.
      reportFailure("Could not update folders", error);
    }
    pendingEdits -= 1;
    // Drawing sooner would flip back a switch whose edit is still waiting.
    if (pendingEdits === 0) renderRoots();
  }

  function renderRoots(): void {
    // Still undefined if neither the load nor an edit has obtained a list. The note that is in
    // `rows` then stays.
    if (!roots) return;
    const drawn = roots.map((root) => folderRow(root, cachedHomeDir, commit));
    if (drawn.length === 0) drawn.push(note("No folders configured. Add one below."));
    keepingFocus(list, () => setChildren(rows, ...drawn));
  }

  async function onRescan(_: MouseEvent, button: HTMLElement): Promise<void> {
    button.classList.add("is-spinning");
    try {
      const rescanned = (await docs.rescan())?.rescanned;
      const enabled = listOf(roots).filter((root) => root.enabled !== false);
      // Without a number from the host, the folders that are switched on are counted. Of two
      // folders with one switched off, that gives 1.
      const count = typeof rescanned === "number" ? rescanned : enabled.length;
      showToast(`Rescanning ${plural(count, "folder")}…`, { type: "info" });
    } catch (error) {
      showToast(`Rescan failed: ${messageOf(error)}`, { type: "error" });
    }
    // Reached after a failure too. The glyph turns for another 600 ms after the answer, so even an
    // immediate one can be seen.
    after(SPIN_MS, signal, () => button.classList.remove("is-spinning"));
  }

  const beside = iconBtn("refresh-cw", "Rescan all enabled folders", onRescan);
  return section({ title: "Document folders", intro: explanation(), beside }, list);
}

/**
 * Each of the first four names brings its own comma, which gives "specs/, docs/, kb/, notes/, or
 * inbox/".
 */
function explanation(): HTMLElement {
  const code = (name: string) => h("code", {}, name);
  return h(
    "span",
    {},
    "Folders scanned for markdown, YAML, and plain-text documents. Subfolders named ",
    ...["specs/", "docs/", "kb/", "notes/"].flatMap((name) => [code(name), ", "]),
    "or ",
    code("inbox/"),
    " infer document intent. The same file under multiple roots is recognized as one document.",
  );
}

function addRow(commit: (edit: RootsEdit) => void): HTMLElement {
  // Read once per drawing. It decides both the description and whether the row gets an action.
  const chooseFolder = globalThis.quib?.chooseFolder;

  async function addFolder(): Promise<void> {
    try {
      const chosen = await chooseFolder?.({ title: "Choose a folder to scan" });
      const path = chosen && "path" in chosen && chosen.path;
      // Without a path in the answer nothing is added. `commit` reports its own failures, so the
      // catch below is for the picker alone.
      if (path) commit((roots) => [...roots, newRoot(path)]);
    } catch (error) {
      reportFailure("Folder picker failed", error);
    }
  }

  return rowAction({
    id: "settings-add-folder",
    label: "Add a folder",
    desc: chooseFolder
      ? "Pick a folder to scan. Defaults to the folder’s name as label — you can remove it any time."
      : "Folder picker unavailable in this build.",
    actionLabel: "Add folder…",
    onClick: chooseFolder && addFolder,
  });
}

function newRoot(path: string): DocumentRoot {
  const usual = { glob: null, enabled: true, recursive: true, isDefault: false };
  return { id: newRootId(), label: labelFromPath(path), path, ...usual };
}

/**
 * Asks the host until it has once given a non-empty string. After a failure the next load of the
 * tab tries again.
 */
async function primeHomeDir(): Promise<void> {
  if (cachedHomeDir) return;
  try {
    const answer = await globalThis.quib?.homeDir?.();
    if (typeof answer === "string") cachedHomeDir = answer;
  } catch {
    // Paths are shown in full without it.
  }
}
