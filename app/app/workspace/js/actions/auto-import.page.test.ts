/*
 * Offers four files to the import queue while it is still held, releases it, and follows the
 * results through the store, the answers to the host, the notices and the undo history. A selected
 * row then delays the reload, and one undo takes back the newest import alone.
 */
import { expect, test, vi } from "vitest";
import { getTransactions } from "#js/store.ts";
import { NOTIFICATIONS } from "../state/notices.ts";
import { state } from "../state/state.ts";
import { _handleAutoImport, releaseImports } from "./auto-import.ts";
import { _undoStack } from "./history.ts";
import { undoAction } from "./undo.ts";

const done = vi.fn();
globalThis.quib = { autoImportDone: done };

const statement = (...lines: string[]) => ["Date,Description,Amount", ...lines].join("\n");

function offer(fileName: string, csvText: string, accountName = "Visa"): Promise<void> {
  const relativePath = `${accountName}/${fileName}`;
  // The file name doubles as bookmark key, so the answers to the host can be told apart below.
  return _handleAutoImport({ fileName, relativePath, csvText, accountName, bookmarkKey: fileName });
}

test("overlapping files that come at once are stored once, answered once, and shown when it suits", async () => {
  // Any selected id counts as busy, which holds back the reload.
  state.selectedIds = new Set([1]);
  const march = statement("2026-03-02,CAFE,-4.50", "2026-03-03,BOOKS,-20.00");
  // The second file repeats both March rows, adds one, and has a line whose date cannot be read.
  // Its empty account name leaves the path starting with "/".
  const offered = [
    offer("march.csv", march),
    offer("spring.csv", `${march}\n2026-04-01,RENT,-900.00\nsoon,LATE,-1.00`, ""),
    offer("download.csv", ""),
    offer("letter.csv", "Dear customer"),
  ];
  expect(done).not.toHaveBeenCalled();
  releaseImports();
  await Promise.all(offered);

  expect(await getTransactions()).toHaveLength(3);
  expect(done.mock.calls).toEqual([
    ["march.csv", true],
    ["spring.csv", true],
    ["download.csv", false],
    ["letter.csv", false],
  ]);
  // The empty download is answered with false but gets no notice.
  expect(NOTIFICATIONS.map(({ severity, title, body }) => [severity, title, body])).toEqual([
    ["info", "Auto-imported 2 transactions", "From Visa/march.csv. 0 duplicates skipped."],
    ["warn", "Not all of /spring.csv was imported", "1 line could not be read."],
    ["info", "Auto-imported 1 transactions", "From /spring.csv. 2 duplicates skipped."],
    ["error", "Auto-import failed: letter.csv", "Unrecognized format."],
  ]);
  // Without an account name, the entry is labelled with the detected format.
  expect(_undoStack.map(({ description }) => description)).toEqual([
    "Auto-import Visa (2 rows)",
    "Auto-import bofa (1 rows)",
  ]);

  // An idle page would have shown the new rows within this time, but some are selected.
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(state.ALL_DATA).toEqual([]);
  state.selectedIds = new Set();
  await expect.poll(() => state.ALL_DATA.length).toBe(3);
  // Takes back the newest entry, one row: 3 - 1 = 2.
  await undoAction();
  expect(await getTransactions()).toHaveLength(2);
});
