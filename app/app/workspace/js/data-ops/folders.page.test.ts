/*
 * Drives the folder manager in a browser against a fake desktop host whose listing, file reads and
 * sidecar writes are mocks. The `statements` record serves as the host's disk: `files` lists its
 * paths and `importFile` reads from it, while the store, the history and the notices are the app's
 * own modules. The setup before each test empties that shared state and puts two statements into
 * one folder. The tests then press keys or click, and poll the page until the asynchronous work
 * shows. Some hold back one host answer in a promise that they resolve themselves, to act while
 * the call is pending.
 */
import type { FileReadResult, ImportFileInfo, ImportFolderRoot } from "@quibra/common";
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { deleteDatabase } from "#js/store/test-database.ts";
import { getTransactions } from "#js/store.ts";
import { all, click, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { _undoStack, loadHistoryStacks } from "../actions/history.ts";
import { undoAction } from "../actions/undo.ts";
import { clearAllNotifications, NOTIFICATIONS } from "../state/notices.ts";
import { showRows } from "../testing.ts";
import { DataOps } from "./data-ops.ts";
import { openFolderManager } from "./folders.ts";

const ROOT = "/Users/maya/Downloads/quibra";

/** A folder whose sidecar has the wrong shape. */
const ODD = 'My <b id="x">Card';

/**
 * `meta` is unknown so that a test can pass a malformed sidecar. `fileCount` is just the number
 * shown in the row: it stays 2 even when a test puts four statements into the folder.
 */
const folder = (name: string, meta: unknown = null, fileCount = 2) =>
  ({ name, path: `${ROOT}/${name}`, fileCount, meta }) as ImportFolderRoot["children"][number];

/**
 * One header and one row, so a first import of such a file adds exactly one transaction.
 */
const payment = (shop: string) => `Date,Description,Amount\n2026-05-02,${shop},-4.50`;

/** What the host has on its disk, by path. */
let statements: Record<string, FileReadResult>;

const host = {
  list: vi.fn<() => Promise<ImportFolderRoot[]>>(),
  files: vi.fn(async (path: string): Promise<ImportFileInfo[]> => {
    // The slash keeps out folders whose name merely starts with this one. The files come in the
    // order in which they were put, which the expected button texts rely on.
    const paths = Object.keys(statements).filter((each) => each.startsWith(`${path}/`));
    // Ninety minutes is shown as "1h ago", and 1536 bytes below as "1.5 KB".
    const modified = Date.now() - 90 * 60_000;
    return paths.map((each) => {
      return { name: each.slice(path.length + 1), path: each, size: 1536, modified };
    });
  }),
  metaWrite: vi.fn(async (): Promise<{ ok: true } | { error: string }> => ({ ok: true })),
  importFile: vi.fn(async (path: string) => statements[path] ?? { error: "gone" }),
  reveal: vi.fn(async () => ({ ok: true }) as const),
};
// The app looks up `globalThis.quib` at each call, so setting it after the imports is early
// enough.
globalThis.quib = { folders: host };

function put(path: string, content: string): void {
  statements[`${ROOT}/${path}`] = { name: path.replace(/.*\//, ""), content };
}

beforeEach(async () => {
  vi.clearAllMocks();
  // Payments left by an earlier test would be skipped as duplicates, and its buttons would say "✓
  // Done" in place of "✓ 1".
  await deleteDatabase();
  await loadHistoryStacks();
  await showRows([]);
  clearAllNotifications();
  one("#notifToastWrap").replaceChildren();
  statements = {};
  put("joint-card/may.csv", payment("CAFE"));
  put("joint-card/june.csv", payment("BOOKS"));
  // The first sidecar has an empty account name, so the name is made from the folder's: "Joint
  // Card". In the second each field is unusable, and the row must fall back to the plain folder
  // name.
  const children = [
    folder("joint-card", { accountName: "", owner: "Maya", accountType: "credit_card" }),
    folder(ODD, { accountName: ["x"], owner: {}, accountType: "yacht" }, 1),
  ];
  host.list.mockResolvedValue([
    { id: "downloads", label: "Downloads", path: ROOT, children },
    { id: "icloud", label: "iCloud Drive", path: "/mnt/icloud", children: [] },
  ]);
});

const names = () => texts(".fm-opener");
/**
 * The state of each import on the page, in file order. It sees just the folder that is shown now.
 */
const results = () => texts(".fm-file button");

test("an account is named and its statement imported with the keyboard alone", async () => {
  DataOps.openImportModal();
  one(".import-links button", "Import folders").focus();
  await userEvent.keyboard("{Enter}");
  await expect.poll(names).toEqual(["Joint Card", ODD]);
  // The texts of a row run together: owner badge, type badge, folder name. The odd folder gets no
  // badges.
  expect(texts(".fm-facts")).toEqual(["MayaCredit Cardjoint-card", ODD]);
  expect(texts(".fm-folder > small")).toEqual(["2 files", "1 file"]);
  expect(texts(".fm-root > small")).toEqual(["~/Downloads/quibra", "/mnt/icloud"]);
  // The folder name contains a tag, which must appear as text and not become an element.
  expect(all("b#x")).toEqual([]);

  // The close button, the first root, its first folder and that folder's second control.
  await userEvent.keyboard("{Tab}{ArrowDown}{ArrowRight}{Enter}");
  expect(host.reveal.mock.calls).toEqual([[`${ROOT}/joint-card`]]);
  // The reveal button lies inside the row, whose own press must not open the folder as well.
  expect(one("#folderMgrDetail").checkVisibility()).toBe(false);
  await userEvent.keyboard("{ArrowLeft}{Enter}");
  await expect.poll(() => texts(".fm-file")).toContain("may.csv1.5 KB1h agoImport");
  expect(await seriousAxeFindings()).toEqual([]);

  // Opening the folder focused the detail section. Two tabs lead past Close to the name, where
  // typing replaces the selected text. Four more pass the owner, the type and Import All to the
  // first Import button. Leaving the name field saves it, without the outer spaces.
  await userEvent.keyboard("{Tab}{Tab} Our card {Tab}{Tab}{Tab}{Tab}{Enter}");
  await expect.poll(results).toEqual(["✓ 1", "Import"]);
  const sidecar = { accountName: "Our card", owner: "Maya", accountType: "credit_card" };
  expect(host.metaWrite.mock.calls).toEqual([[`${ROOT}/joint-card`, sidecar]]);
  expect(names()).toEqual(["Our card", ODD]);
  // The import was pressed right after the edit, yet it carries the new name because it waits for
  // the write.
  expect(await getTransactions()).toMatchObject([{ account: "Our card", owner: "Maya" }]);
  expect(NOTIFICATIONS).toMatchObject([
    { title: "Imported 1 transactions", body: "From may.csv. 0 duplicates skipped." },
  ]);
  expect(_undoStack).toMatchObject([
    { description: "Folder import Our card / may.csv (1 rows)", type: "IMPORT_CSV" },
  ]);

  // Back to the folder, to the import dialog and to the page.
  await userEvent.keyboard("{Tab}{Shift>}{Tab}{Tab}{Tab}{Tab}{Tab}{/Shift}{Enter}");
  // The finished import disabled its button and moved the focus to the file list. Tab went to the
  // second Import, and five steps back led over Import All, type, owner and name to Close.
  expect(document.activeElement).toBe(one(".fm-opener"));
  await userEvent.keyboard("{Escape}");
  expect(document.activeElement?.textContent).toBe("Import folders");
  await undoAction();
  expect(await getTransactions()).toEqual([]);
});

test("all files of a folder are imported, also if one fails or another folder is chosen", async () => {
  // This file is third of four, so the success of the fourth shows that a failure does not end the
  // run.
  statements[`${ROOT}/joint-card/gone.csv`] = { error: "EACCES" };
  put("joint-card/late.csv", payment("LATE"));
  put(`${ODD}/other.csv`, payment("OTHER"));
  await openFolderManager();
  await click(".fm-opener", "Joint Card");
  await expect.poll(results).toHaveLength(4);
  // Kept as elements, because they leave the page when the other folder is chosen while their
  // import goes on.
  const buttons = all(".fm-file button");

  let read = (_: FileReadResult) => {};
  // The first read hangs until `read` is called, which leaves time to switch folders in the middle
  // of the run.
  host.importFile.mockImplementationOnce(() => new Promise((resolve) => (read = resolve)));
  await click("#folderMgrDetail button", "Import All");
  await expect.poll(results).toEqual(["Importing…", "Import", "Import", "Import"]);
  await click(".fm-opener", ODD);
  await expect.poll(results).toEqual(["Import"]);
  read({ name: "may.csv", content: payment("CAFE") });
  await expect
    .poll(() => buttons.map(({ textContent }) => textContent))
    .toEqual(["✓ 1", "✓ 1", "Retry", "✓ 1"]);
  expect(results()).toEqual(["Import"]);
  const stored = await getTransactions();
  expect(stored.map(({ raw, account }) => `${account}: ${raw}`).sort()).toEqual([
    "Joint Card: BOOKS",
    "Joint Card: CAFE",
    "Joint Card: LATE",
  ]);
  const failure = { severity: "error", title: "Import failed: gone.csv", body: "EACCES" };
  expect(NOTIFICATIONS).toContainEqual(expect.objectContaining(failure));

  clearAllNotifications();
  await click(".fm-opener", "Joint Card");
  await expect.poll(results).toHaveLength(4);
  await click(".fm-file button");
  // The payment is already stored, so nothing is added: the button shows no number and no notice
  // appears.
  await expect.poll(results).toEqual(["✓ Done", "Import", "Import", "Import"]);
  expect(NOTIFICATIONS).toEqual([]);
});

test("the files of a folder that answers late do not take the place of another's", async () => {
  let answer = (_: ImportFileInfo[]) => {};
  host.files.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)));
  await openFolderManager();
  await click(".fm-opener", "Joint Card");
  await click(".fm-opener", ODD);
  await expect.poll(() => texts(".fm-note")).toContain("No importable files");
  // The first folder's answer arrives while the second is shown, and must be dropped.
  answer([{ name: "may.csv", path: "", size: 1, modified: 1 }]);
  await expect.poll(() => texts("#fmFileList")).toEqual(["No importable files"]);
});

test("a name that could not be saved is not shown as if it were", async () => {
  host.metaWrite.mockResolvedValueOnce({ error: "The disk is full" });
  await openFolderManager();
  await click(".fm-opener", "Joint Card");
  await userEvent.fill(one("#fmAccountName"), "Ours");
  // The press takes the focus from the field, and must still reach the other folder.
  await click(".fm-opener", ODD);
  expect(one("#fmDetailTitle").textContent).toBe(ODD);
  expect(NOTIFICATIONS).toMatchObject([{ severity: "error", body: "The disk is full" }]);
  // The failed write left the folder's sidecar as it was, so its row keeps the old name.
  expect(names()).toEqual(["Joint Card", ODD]);

  await click(".fm-opener", "Joint Card");
  await userEvent.fill(one("#fmAccountName"), "Ours");
  // The dialog is left with the field still being edited, and the name must be saved all the same.
  await userEvent.keyboard("{Escape}");
  await expect.poll(names).toEqual(["Ours", ODD]);
});

test("while a name is being saved, the folder shows it and a double press imports once", async () => {
  let saved = (_: { ok: true }) => {};
  host.metaWrite.mockImplementationOnce(() => new Promise((resolve) => (saved = resolve)));
  await openFolderManager();
  await click(".fm-opener", "Joint Card");
  await userEvent.fill(one("#fmAccountName"), "Ours");
  // Opening the folder again rebuilds the fields while the write is pending, so the value must
  // come from the unwritten sidecar.
  await click(".fm-opener", "Joint Card");
  expect(one<HTMLInputElement>("#fmAccountName").value).toBe("Ours");
  await expect.poll(results).toHaveLength(2);
  // The first press disables the button before it waits for the write, so the second finds nothing
  // to press.
  await userEvent.dblClick(one(".fm-file button"));
  saved({ ok: true });
  await expect.poll(results).toEqual(["✓ 1", "Import"]);
  expect(host.importFile).toHaveBeenCalledTimes(1);
  expect(await getTransactions()).toMatchObject([{ account: "Ours" }]);
});

test.each([
  ["there are none", [], /^No import folders found\.Create ~.Downloads/],
  ["the host does not answer", new Error("No answer"), /^Folders unavailable: No answer$/],
])("the folder manager says so if %s", async (_, answer, text) => {
  // The one-time answer takes precedence over the listing set up before each test.
  if (answer instanceof Error) host.list.mockRejectedValueOnce(answer);
  else host.list.mockResolvedValueOnce(answer);
  await openFolderManager();
  expect(one("#folderMgrBody").textContent).toMatch(text);
});
