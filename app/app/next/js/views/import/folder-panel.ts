/** The folders that the host watches for statements, each with its files to load by hand. */

import {
  type ImportFileInfo,
  type ImportFolderRoot,
  type ImportSubfolder,
  messageOf,
} from "@quibra/common";
import { accountOfFolder, NO_FOLDERS } from "#js/import/folder-account.ts";
import { button, type Child, h, setChildren, stop } from "#js/lib/dom.ts";
import { fmtRelDate, fmtSize } from "#js/lib/file-facts.ts";
import { plural } from "#js/lib/text.ts";
import { textButton } from "#js/ui/controls.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { captionedTable, cells, heading } from "./table.ts";

export interface FolderPanel {
  /** Hidden where no host watches folders. */
  el: HTMLElement;
  /** Never rejects. */
  refresh(): Promise<void>;
}

type OnImport = (path: string, account: string) => void;

const TITLE = "Watched folders";
const HEADINGS = ["Account", "Folder", "Owner", "Root", "Files", ""];

export function createFolderPanel(onImport: OnImport): FolderPanel {
  // Looked up once, so a host that appears later is not noticed. Without `list` the panel stays
  // hidden and `refresh` does nothing.
  const folders = globalThis.quib?.folders;
  const el = h("section", { class: "import__card import__folders", hidden: !folders?.list });
  return {
    el,
    async refresh() {
      if (!folders?.list) return;
      setChildren(el, note("Loading folders…"));
      try {
        // The table is built anew each time, so a folder that was open is closed after a refresh.
        setChildren(el, ...folderTable(await folders.list(), onImport));
      } catch (error) {
        setChildren(el, note(`Folders unavailable: ${messageOf(error)}`));
      }
    },
  };
}

function folderTable(roots: readonly ImportFolderRoot[], onImport: OnImport): Child[] {
  let opened: FolderRow | undefined;
  const toggle = (row: FolderRow) => {
    opened?.close();
    // The open row has been closed by now. If it is the one clicked, nothing is open afterwards;
    // if it is another, that one opens. With A open, a click on B closes A and opens B, and a
    // second click on B leaves both closed.
    opened = opened === row ? undefined : row;
    opened?.open();
  };
  const rows = roots.flatMap(({ label, children }) =>
    children.map((folder) => folderRow(folder, label, toggle, onImport)),
  );
  if (rows.length === 0) {
    return [heading(TITLE), ...NO_FOLDERS.map(note)];
  }
  const count = h("small", {}, `${plural(rows.length, "folder")} · click a row to see files`);
  // Each folder gives two table rows, and the one for its files must come directly after its own.
  const body = rows.flatMap(({ lines }) => lines);
  return captionedTable([TITLE, count], HEADINGS, body);
}

interface FolderRow {
  /** The folder's own, and that of its files. */
  lines: HTMLElement[];
  open(): void;
  close(): void;
}

function folderRow(
  { name, path, fileCount, meta }: ImportSubfolder,
  rootLabel: string,
  onToggle: (row: FolderRow) => void,
  onImport: OnImport,
): FolderRow {
  // One value serves as the label in the row and as the account handed to `onImport`, so files go
  // to the name that the user sees.
  const account = accountOfFolder({ name, meta });
  const reveal = iconBtn(
    (own) => own.append("↗"),
    "Reveal in Finder",
    (event) => {
      // Without this the click would reach the row as well and open or close it.
      stop(event);
      void globalThis.quib?.folders?.reveal?.(path);
    },
  );
  // For the keyboard; its click is the row's.
  const opener = button({ class: "import__opener quib-cut", "aria-expanded": "false" }, account);
  const own = h(
    "tr",
    { class: "import__folder", onclick: () => onToggle(row) },
    ...cells(opener, name, meta?.owner, rootLabel, fileCount ?? 0, reveal),
  );
  const files = h("td", { colspan: HEADINGS.length });
  const filesLine = h("tr", { class: "import__files", hidden: true }, files);

  function mark(isOpen: boolean): void {
    // `toggle` returns whether the class is now set, so the look of the row and `aria-expanded`
    // come from the same answer.
    opener.ariaExpanded = String(own.classList.toggle("is-open", isOpen));
    filesLine.hidden = !isOpen;
  }

  const row: FolderRow = {
    lines: [own, filesLine],
    close: () => mark(false),
    // Files are asked for again at each opening, so the list is not kept from the time before. The
    // row opens first, and the note fills it while the host answers.
    async open() {
      mark(true);
      setChildren(files, note("Loading files…"));
      setChildren(files, ...(await fileLines(path, (file) => onImport(file, account))));
    },
  };
  return row;
}

/**
 * A rejected request becomes an answer with `error`, so it ends as a note in the row. A host that
 * has no `files` gives `undefined`, which reads the same as an empty folder.
 */
async function fileLines(folder: string, onImport: (path: string) => void): Promise<Child[]> {
  const answer = await globalThis.quib?.folders
    ?.files?.(folder)
    .catch((error) => ({ error: messageOf(error) }));
  // A list has no `error` key, not even an empty one, so this singles out the failures.
  if (answer && "error" in answer) return [note(answer.error)];
  if (!answer?.length) return [note("No importable files in this folder.")];
  return answer.map((file) => fileLine(file, onImport));
}

function fileLine(file: ImportFileInfo, onImport: (path: string) => void): HTMLElement {
  return h(
    "div",
    { class: "import__file" },
    h("span", { class: "quib-cut", "data-tip": file.path }, file.name),
    h("small", {}, fmtSize(file.size)),
    h("small", {}, fmtRelDate(file.modified)),
    textButton("Import", undefined, { onclick: () => onImport(file.path) }),
  );
}

function note(text: string): HTMLElement {
  return h("p", { class: "import__note" }, text);
}
