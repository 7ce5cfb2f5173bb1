/*
 * Drives the import from chosen files to stored rows, using the real dialog, store, undo history
 * and action log. Single files go through `handleCSVFile` and are imported at once; several go
 * through `handleCSVFiles`, which fills the preview that `startMultiImport` or the Import All
 * button then works on. The tests read the result from the status line, the loaded rows, the log
 * and the undo stack. All of these outlive a test, so they are reset before each one.
 */
import { ActionType, actionLog } from "@quibra/actions";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { deleteDatabase, recordsIn } from "#js/store/test-database.ts";
import { getTransactions } from "#js/store.ts";
import { all, click, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { _undoStack, loadHistoryStacks } from "../actions/history.ts";
import { undoAction } from "../actions/undo.ts";
import { _loadNotifs, clearAllNotifications } from "../state/notices.ts";
import { showRows, state } from "../testing.ts";
import { DataOps, initImportActionLog } from "./data-ops.ts";

// The database goes first, so that the history stacks are reloaded from an empty one.
beforeEach(async () => {
  await deleteDatabase();
  await loadHistoryStacks();
  await showRows([]);
  clearAllNotifications();
  one("#notifToastWrap").replaceChildren();
  actionLog.clear();
  initImportActionLog(actionLog, ActionType);
});

const statement = (...lines: string[]) => ["Date,Description,Amount", ...lines].join("\n");
/**
 * Two rows here and one in JUNE: the totals expected below are sums of these.
 */
const MAY = statement("2026-05-02,CAFE,-4.50", "2026-05-03,BOOKS,-20.00");
const JUNE = statement("2026-06-02,CAFE,-4.50");

function file(name: string, ...content: BlobPart[]): File {
  return new File(content, name);
}

/**
 * Name and size stay those of a normal file; only reading its content fails.
 */
function unreadable(name: string): File {
  const gone = () => Promise.reject(new Error("The file is gone"));
  return Object.assign(file(name), { arrayBuffer: gone });
}

/** The archive's one file is cut off in its middle. */
function damagedArchive(): File {
  // A ZIP entry begins with a header of 30 bytes. The signature is written big-endian to get its
  // bytes in order, while the fields are little-endian: compression method at 8, compressed size
  // at 18, length of the name at 26.
  const header = new DataView(new ArrayBuffer(30));
  header.setUint32(0, 0x504b0304);
  header.setUint16(8, 8, true);
  header.setUint32(18, 4, true);
  header.setUint16(26, "transactions.csv".length, true);
  return file("mint.zip", header, "transactions.csv", new Uint8Array([0xff, 0xfe, 0xfd, 0xfc]));
}

/**
 * Each reason needs to be only a part of the message, as `toMatch` looks for a string anywhere in
 * it. The files are used one by one and again as part of a batch.
 */
const BAD_FILES: Record<string, [file: File, reason: string]> = {
  "an empty file": [file("empty.csv"), "Unrecognized format."],
  "a picture": [file("photo.csv", new Uint8Array([137, 80, 78, 71, 0, 0, 13, 10])), "Unrecog"],
  "an unreadable file": [unreadable("gone.csv"), "The file is gone"],
  "a damaged archive": [damagedArchive(), "The archive could not be read"],
  "an archive of something else": [file("photos.zip", "PK"), "No Mint/Intuit data found in zip."],
};

const status = () => one("#importStatus").textContent;
const actions = () =>
  actionLog.recent().flatMap(({ type }) => (type.startsWith("import.") ? type : []));

test.each(Object.entries(BAD_FILES))("%s ends in an error", async (_, [bad, reason]) => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  DataOps.openImportModal();
  await DataOps.handleCSVFile(bad);
  expect(status()).toMatch(`Error: ${reason}`);
  expect(one("#importStatus").className).toBe("import-status error");
  // There is no `import.started`, because each of these files fails before its rows are being
  // imported.
  expect(actions()).toEqual(["import.error"]);
  expect(await recordsIn("transactions")).toEqual([]);
});

test("several files are looked at, named and imported together, and one undo takes them back", async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  DataOps.openImportModal();
  const bad = Object.values(BAD_FILES).map(([each]) => each);
  await DataOps.handleCSVFiles([file('may<b id="x">.csv', MAY), file("june.csv", JUNE), ...bad]);
  // The preview is sorted by name: empty, gone, june, may, mint, photo, photos. So june has index
  // 2 with one row, and may has index 3 with two.
  expect(texts(".ifl-rows")).toEqual(["Error", "Error", "1", "2", "Error", "Error", "Error"]);
  expect(all(".ifl-rows[title]").map(({ title }) => title)).toContain("The file is gone");
  expect(status()).toMatch(/^7 files \(3 rows\)/);

  await userEvent.fill(one("[data-ifl-idx='3']"), "Visa");
  await click("[data-ifl-preview='3']");
  expect(texts("#iflPreview3 tbody tr")).toEqual([
    "2026-05-02CAFE-$4.50",
    "2026-05-03BOOKS-$20.00",
  ]);
  // The name of the May file contains markup, which must appear as text and not become an element.
  expect(all("b#x")).toEqual([]);
  expect(await seriousAxeFindings()).toEqual([]);

  await click("#importAllBtn");
  const done = "Done! 3 added, 0 duplicates skipped from 7 files. 5 files failed. (2 accounts)";
  await expect.poll(status).toBe(done);
  await expect
    .poll(() => state.ALL_DATA.map(({ account }) => account))
    .toEqual(["BofA", "Visa", "Visa"]);
  // The log follows the sorted order: two failures, june and may, three more failures, then a
  // single completion for the whole batch.
  expect(actions()).toEqual([
    ...["import.error", "import.error", "import.started", "import.started"],
    ...["import.error", "import.error", "import.error", "import.complete"],
  ]);
  // The count of files includes the five that failed, while the count of rows covers only what was
  // added.
  expect(_undoStack.at(-1)).toMatchObject({ description: "Import 7 files (3 rows)" });
  await undoAction();
  expect(state.ALL_DATA).toEqual([]);
  expect(await getTransactions()).toEqual([]);
});

test("an import that outlives its dialog still tells how it ended, and keeps its files", async () => {
  DataOps.openImportModal();
  await DataOps.handleCSVFiles([file("may.csv", MAY), file("june.csv", JUNE)]);
  // Not awaited, so that the dialog is closed and opened again while the import is still running.
  const importing = DataOps.startMultiImport();
  await userEvent.keyboard("{Escape}");
  DataOps.openImportModal();
  await DataOps.handleCSVFiles([file("1.csv", MAY), file("2.csv", JUNE), file("3.csv", JUNE)]);
  await importing;
  expect(await getTransactions()).toHaveLength(3);
  // The files that were chosen meanwhile still wait.
  await click("#importAllBtn");
  // MAY gives two duplicates and JUNE one in each of its two files: 2 + 1 + 1 = 4.
  await expect.poll(status).toMatch(/^Done! 0 added, 4 duplicates skipped from 3 files/);
});

test("an import from the menu takes no name that was typed before, and reports in a toast", async () => {
  DataOps.openImportModal();
  await userEvent.fill(one("#accountNameInput"), "Visa");
  DataOps.closeImportModal();
  await DataOps.handleCSVFile(file("chase1234.csv", JUNE));
  // The account comes from the name of the file. "Visa" would show up here if closing the dialog
  // had kept the typed text.
  expect(state.ALL_DATA).toMatchObject([{ account: "Chase …1234" }]);
  expect(texts(".notif-toast .notif-title")).toContain("Done! 1 added, 0 duplicates skipped.");
});

test("a name that the preview has hidden does not go to the next file", async () => {
  DataOps.openImportModal();
  await userEvent.fill(one("#accountNameInput"), "Visa");
  await DataOps.handleCSVFiles([file("1.csv", MAY), file("2.csv", MAY)]);
  await DataOps.handleCSVFile(file("chase1234.csv", JUNE));
  expect(state.ALL_DATA).toMatchObject([{ account: "Chase …1234" }]);
});

// The first case needs no sabotage, since both files are empty and fail by themselves. The second
// makes reading the store throw, which ends the batch before its first file.
test.each([
  ["every file fails", () => {}, /^Done! 0 added.* 2 files failed/],
  [
    "it cannot begin",
    () => {
      const broken = vi.spyOn(IDBObjectStore.prototype, "getAll").mockImplementation(() => {
        throw new Error("The disk is broken");
      });
      // The prototype is shared by all stores of the page, so later tests would fail to read too.
      onTestFinished(() => broken.mockRestore());
    },
    /^Error: The disk is broken/,
  ],
])("a batch is shown as failed where %s", async (_, breakIt, text) => {
  for (const method of ["warn", "error"] as const) {
    vi.spyOn(console, method).mockImplementation(() => {});
  }
  DataOps.openImportModal();
  await DataOps.handleCSVFiles([file("1.csv"), file("2.csv")]);
  // Comes after the scan, so that the preview is built normally and only the import is affected.
  breakIt();
  await DataOps.startMultiImport();
  expect(status()).toMatch(text);
  expect(one("#importStatus").className).toBe("import-status error");
  expect(_undoStack).toEqual([]);
});

test("past imports are listed in the dialog, and the latest twenty of them in a notice", async () => {
  DataOps.openImportModal();
  await click(".import-links button", "Import history");
  await expect.poll(() => one("#importHistory").textContent).toBe("No imports yet.");
  // Days 10 to 30 make 21 imports, one more than the notice lists. Each has a date of its own, so
  // none is skipped as a duplicate.
  for (let day = 10; day < 31; day += 1) {
    const name = `<b id="x">${day}.csv`;
    await DataOps.handleCSVFile(file(name, statement(`2026-05-${day},CAFE,-4.50`)));
  }
  // Goes round twice, once for each character. The list was opened before the imports, so it is
  // closed and opened again to show them.
  for (const _ of "12") await click(".import-links button", "Import history");
  await expect.poll(() => texts("#importHistory tbody tr")).toHaveLength(21);
  expect(texts("#importHistory td:nth-child(2)")[0]).toBe('<b id="x">30.csv');

  DataOps.closeImportModal();
  await DataOps.showImportHistory();
  _loadNotifs();
  expect(texts("#notifList .notif-table tbody tr")).toHaveLength(20);
  // The summary still counts all 21 imports, although the table stops at twenty.
  expect(texts("#notifList .notif-body")).toContain("21 imports · 21 total transactions added");
  expect(all("b#x")).toEqual([]);
});
