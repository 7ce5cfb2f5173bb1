/*
 * Runs the restore, the sample data and the removal of all records on the real page, against a
 * database that is deleted before each test. Questions and alerts go into two lists instead of
 * dialogs, and one shared answer speaks for the user. The tests compare the stored rows, the rows
 * on the page and what can still be undone. Choosing a file or clicking a button gives no promise
 * to await, so those results are polled.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { oddRows } from "#js/odd-rows.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { deleteDatabase, recordsIn } from "#js/store/test-database.ts";
import { addRule, getTransactions, importTransactions } from "#js/store.ts";
import { all, one } from "#js/ui/testing.ts";
import { _undoStack, loadHistoryStacks, recordAction } from "../actions/history.ts";
import { loadData } from "../actions/load.ts";
import { undoAction } from "../actions/undo.ts";
import { addNotification, clearAllNotifications, NOTIFICATIONS } from "../state/notices.ts";
import { showRows, state } from "../testing.ts";
import { DataOps } from "./data-ops.ts";

/** Their ids are those of rows that were stored before. */
const BACKUP = { transactions: oddRows() };

/**
 * Every question gets this answer until a test changes it. The setup puts it back to yes.
 */
let answer = true;
const asked: string[] = [];
const alerts: string[] = [];

beforeEach(async () => {
  await deleteDatabase();
  await loadHistoryStacks();
  clearAllNotifications();
  Object.assign(globalThis, { confirm: ask, alert: (text: string) => alerts.push(text) });
  answer = true;
  asked.length = 0;
  alerts.length = 0;
  await showRows([]);
});

function ask(question: string): boolean {
  asked.push(question);
  return answer;
}

/** Stores payments that the user could take back. */
async function importRows(): Promise<void> {
  // The undo entry has to carry the ids the import gave out, since undoing it deletes exactly
  // these rows.
  const { addedIds } = await importTransactions(["RENT", "CAFE"].map((raw) => sampleRow({ raw })));
  await loadData();
  recordAction("IMPORT_CSV", "", { accountName: "", addedIds, addedCount: 2 });
}

function chooseBackup(content: unknown): void {
  // A script cannot construct a file list directly, so it is taken from a transfer. Setting the
  // files fires no change event, which is why one is dispatched below.
  const transfer = new DataTransfer();
  const text = typeof content === "string" ? content : JSON.stringify(content);
  transfer.items.add(new File([text], "spring.json"));
  const input = one<HTMLInputElement>("#jsonFileInput");
  input.files = transfer.files;
  input.dispatchEvent(new Event("change"));
}

const descriptions = async () => (await getTransactions()).map(({ raw }) => raw);
const storedUndo = () => recordsIn("undo_stack");

test("a restored backup replaces everything, and no earlier undo can reach its rows", async () => {
  await importRows();
  answer = false;
  chooseBackup(BACKUP);
  await expect.poll(() => asked).toHaveLength(1);
  // The s flag lets the dots run across the blank lines inside the question.
  expect(asked[0]).toMatch(/^Replace all data\?.*spring\.json.*This cannot be undone\.$/s);
  expect(await descriptions()).toEqual(["RENT", "CAFE"]);

  answer = true;
  chooseBackup(BACKUP);
  await expect.poll(() => state.ALL_DATA).toHaveLength(BACKUP.transactions.length);
  expect([_undoStack, await storedUndo()]).toEqual([[], []]);
  // A leftover import entry would delete by id, and restored rows can have the ids of the payments
  // they replaced.
  await undoAction();
  expect(await getTransactions()).toHaveLength(BACKUP.transactions.length);
  expect(one("#workspace").textContent).not.toContain("NaN");
  expect(all(".injected, .busy-cover")).toEqual([]);
});

test("undoing an import that was running during a restore leaves the restored rows alone", async () => {
  const statement = (row: number) => `Date,Description,Amount\n2026-05-02,SHOP ${row},-4.50`;
  const files = Array.from({ length: 20 }, (_, row) => new File([statement(row)], `${row}.csv`));
  await DataOps.handleCSVFiles(files);
  const importing = DataOps.startMultiImport();
  // The restore has to fall into the running import, so the test waits until the first rows are
  // stored and more files are still likely to come.
  await expect.poll(() => recordsIn("transactions")).not.toEqual([]);
  chooseBackup(BACKUP);
  await importing;
  await expect.poll(() => all(".busy-cover")).toEqual([]);
  const stored = await descriptions();
  await undoAction();
  expect(await descriptions()).toEqual(stored);
});

test.each([
  ["no JSON", "{torn", /^Failed to restore: .*JSON/],
  ["no backup", { name: "a package" }, /^Failed to restore: .*not a Quibra backup/],
  ["of a later version", { schemaVersion: 13, transactions: [] }, /backup is from schema v13/],
])("a file that is %s changes nothing", async (_, content, message) => {
  await importRows();
  chooseBackup(content);
  await expect.poll(() => alerts).toEqual([expect.stringMatching(message)]);
  // Nothing was asked, because the file is read and checked before the user is. The import's one
  // undo entry survives.
  expect([asked, _undoStack.length, await descriptions()]).toEqual([[], 1, ["RENT", "CAFE"]]);
});

test("the sample data asks only where there is something to lose, and its button shows the wait", async () => {
  const fetching = vi.spyOn(globalThis, "fetch");
  onTestFinished(() => fetching.mockRestore());
  fetching.mockImplementation(async () => new Response("", { status: 404 }));
  const demo = one<HTMLButtonElement>("#emptyActions button", " Load Demo Data");
  demo.click();
  // Checked without waiting, as the button has to change before the first await.
  expect([demo.textContent, demo.disabled]).toEqual(["Loading…", true]);
  await expect.poll(() => alerts).toEqual([expect.stringMatching("^Failed to load demo data: ")]);
  await expect.poll(() => [demo.textContent, demo.disabled]).toEqual([" Load Demo Data", false]);

  fetching.mockImplementation(async () => Response.json(BACKUP));
  await DataOps.loadDemoData();
  // An empty store has nothing to lose, so this load asks nothing. The next one finds these rows
  // and asks.
  expect([asked, state.ALL_DATA.length]).toEqual([[], BACKUP.transactions.length]);
  await DataOps.loadDemoData();
  expect(asked).toEqual([expect.stringMatching("^Load demo data\\?")]);
});

test.each(["confirmClearAllData", "devResetAndReimport"] as const)(
  "%s asks first, and then leaves nothing to undo",
  async (operation) => {
    await importRows();
    await addRule({ pattern: "x", cat: "Pets", sub: "" });
    addNotification({ title: "Old" });
    answer = false;
    await DataOps[operation]();
    expect(asked).toEqual([expect.stringMatching(/^Remove ALL data\?\n\nThis will delete every /)]);
    expect([state.ALL_DATA.length, NOTIFICATIONS.length]).toEqual([2, 1]);

    answer = true;
    // Makes the removal fail inside the database. The histories are emptied only after it
    // succeeds, so the one undo entry has to remain.
    const broken = vi.spyOn(IDBObjectStore.prototype, "clear").mockImplementation(() => {
      throw new Error("The disk is broken");
    });
    await DataOps[operation]();
    broken.mockRestore();
    expect(alerts).toEqual(["Could not remove data: The disk is broken"]);
    expect([await descriptions(), _undoStack.length]).toEqual([["RENT", "CAFE"], 1]);

    await DataOps[operation]();
    const left = [state.ALL_DATA, NOTIFICATIONS, _undoStack, await recordsIn("rules")];
    // The flattened list is empty only if all four lists are. Without a host the developer reset
    // gets no file count, and so it adds no notice of its own.
    expect(left.flat()).toEqual([]);
  },
);

test("the palette offers a new scan of the folders only where a host can do it", async () => {
  const ids = () => DataOps.getCommandActions().map(({ id }) => id);
  expect(ids()).toEqual([
    ...["import", "export", "restore", "demo", "import-history", "clear-all", "apply-rules"],
  ]);
  vi.stubGlobal("quib", { rescan: async () => ({ files: 1 }) });
  onTestFinished(() => void vi.unstubAllGlobals());
  // The scan takes the place where clear-all stood, and the developer reset comes last.
  expect([ids()[5], ids().at(-1)]).toEqual(["rescan", "dev-reset"]);
  await DataOps.rescanSyncedFiles();
  expect(NOTIFICATIONS).toMatchObject([{ body: "Queued 1 CSV file for re-import." }]);
});
