/*
 * Plays the desktop side of the automatic import: it hands over statements, menu files and notes
 * through captured listeners, and checks the stored data, the answers, the toasts and the
 * refreshes. The import is started once for all cases and holds its work until it is marked ready,
 * so the case that checks the waiting must run first.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { deleteDatabase, failWrites } from "#js/store/test-database.ts";
import { fail, frames, shownToasts, texts } from "#js/ui/testing.ts";
import { markAutoImportReady, startAutoImport } from "./auto-import.ts";
import { listDocuments, listTransactions } from "./store-adapter.ts";

/**
 * One header and one transaction; equal `raw` texts therefore make duplicates within the same
 * account.
 */
const statement = (raw: string) => `Date,Description,Amount\n2026-03-02,${raw},-4.50`;

const FILES: Record<string, string> = {
  "/my.bank.csv": statement("CAFE"),
  "/empty.csv": "",
  "/letter.csv": "Dear customer",
  "/b.ofx": statement("BOOKS"),
};

/**
 * Holds the listeners that `startAutoImport` registers, by kind, so that a case can send notices
 * as the application would.
 */
const send: Record<string, (notice: unknown) => void> = {};
const register = (kind: string) => (listener: (notice: never) => void) => {
  send[kind] = listener as (notice: unknown) => void;
};
const done = vi.fn();
const noteDone = vi.fn();
const onRefresh = vi.fn();

// Must be in place before `startAutoImport` runs, since that is when the listeners are registered.
globalThis.quib = {
  onAutoImport: register("statement"),
  onMenuImport: register("menu"),
  autoImportDone: done,
  async readFile(path) {
    const content = FILES[path];
    return content === undefined ? { error: "Gone" } : { name: path.slice(1), content };
  },
  docs: {
    onAutoImport: register("note"),
    onFileRemoved: register("removal"),
    autoImportDone: noteDone,
  },
};
startAutoImport({ onRefresh });

beforeEach(async () => {
  // The database goes before each case, or the statements of an earlier one would count as
  // duplicates.
  await deleteDatabase();
  for (const mock of [done, noteDone, onRefresh]) mock.mockReset();
});

function offer(bookmarkKey: string, csvText: string): void {
  send.statement?.({ csvText, accountName: "Visa", relativePath: bookmarkKey, bookmarkKey });
}

/**
 * The text doubles as its own hash, so two notes with equal text also have equal hashes.
 */
function offerNote(relativePath: string, fileText = "Text"): void {
  send.note?.({ absolutePath: `/${relativePath}`, relativePath, fileText, sha256: fileText });
}

test("statements wait for the shell, and each is answered once, in order, by its own outcome", async () => {
  onRefresh.mockImplementation(fail);
  // The second row has no readable date. The file still succeeds, and a toast tells of the one
  // line left out.
  offer("first", `${statement("CAFE")}\nsoon,LATE,-1.00`);
  offer("placeholder", "");
  offer("letter", "Dear customer");
  // The same transaction as in the first file: a duplicate is a success too, and is answered with
  // true.
  offer("again", statement("CAFE"));
  await frames();
  // Not marked ready yet, so nothing may be stored or answered.
  expect([await listTransactions(), done.mock.calls]).toEqual([[], []]);

  markAutoImportReady();
  await expect
    .poll(() => done.mock.calls)
    .toEqual([
      ["first", true],
      ["placeholder", false],
      ["letter", false],
      ["again", true],
    ]);
  expect(await listTransactions()).toMatchObject([{ raw: "CAFE", account: "Visa" }]);
  // Of four files only the first added a transaction, hence one refresh.
  expect(onRefresh).toHaveBeenCalledOnce();
  // The summary counts the two files that were read; the empty placeholder gets an answer but no
  // toast.
  await expect
    .poll(() => texts(".quib-toast"))
    .toEqual([
      "first: 1 line could not be read",
      "Import failed: letter: Unrecognized format.",
      "2 files: Imported 1 · 1 dup · 0 skipped",
    ]);
});

test("files behind a slow one share its toast, and a later file of duplicates gets its own", async () => {
  markAutoImportReady();
  const toasts = shownToasts();
  // Only timeouts are faked, so the import itself runs on while the toasts' clock stands still.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => void vi.useRealTimers());
  // Resolves at the first answer; the later calls of `resolve` have no effect.
  const firstDone = new Promise((resolve) => done.mockImplementation(resolve));
  offer("cafe.csv", statement("CAFE"));
  offer("books.csv", statement("BOOKS"));
  offer("header.csv", "Date,Description,Amount");
  await firstDone;
  // A second passes with files perhaps still waiting behind the first, and the summary must
  // nevertheless cover them all.
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  // The file with a header alone holds no transactions and is not counted, so three offers make "2
  // files".
  const batch = "2 files: Imported 2 · 0 dup · 0 skipped";
  await expect.poll(() => toasts).toEqual([batch]);

  offer("other.csv", statement("CAFE"));
  await expect.poll(() => toasts).toEqual([batch, "other.csv: Imported 0 · 1 dup · 0 skipped"]);
});

test("files from the menu go under their names, past those that fail, with one refresh", async () => {
  // Moves the clock alone, since the timers are not faked here.
  markAutoImportReady();
  // Long after whatever failed before.
  vi.setSystemTime(Date.now() + 60_000);
  onTestFinished(() => void vi.useRealTimers());
  const toasts = shownToasts();
  // Three fail in different ways: one cannot be read, one is empty and one is no statement. The
  // last holds CSV text under another extension and is imported all the same.
  send.menu?.(["/my.bank.csv", "/gone.csv", "/empty.csv", "/letter.csv", "/b.ofx"]);
  await expect.poll(() => onRefresh.mock.calls).toHaveLength(1);
  // The account is the file's name without its last extension, so "my.bank.csv" gives "my.bank".
  expect((await listTransactions()).map(({ account }) => account)).toEqual(["my.bank", "b"]);
  expect(toasts[0]).toBe("my.bank.csv: Imported 1 · 0 dup · 0 skipped");
  await expect
    .poll(() => texts(".quib-toast-error"))
    .toEqual([
      "Import failed for 3 files (/gone.csv, /empty.csv, /letter.csv). Open one under Import to see why.",
    ]);
  // Only files offered automatically are answered.
  expect(done).not.toHaveBeenCalled();
});

test("notes and their removals are handled in order, and only a change refreshes", async () => {
  markAutoImportReady();
  // Makes the write of one note fail, to show that the queue goes on to the next.
  onTestFinished(failWrites("documents", ({ title }) => title === "Broken"));
  // A notice without content gets no answer and must not stop those that follow.
  send.note?.(undefined);
  offerNote("a.md");
  offerNote("a.md");
  send.removal?.({ absolutePath: "/a.md" });
  send.removal?.({ absolutePath: "/a.md" });
  offerNote("broken.md", "Other");
  offerNote(".hidden.md");
  // Removals get no answer, so the four entries belong to the four offers. The hidden file is
  // answered with true although it is not stored.
  await expect
    .poll(() => noteDone.mock.calls)
    .toEqual([
      ["/a.md", true],
      ["/a.md", true],
      ["/broken.md", false, "The disk is broken"],
      ["/.hidden.md", true],
    ]);
  // The removed note's document stays, with its path marked as stale.
  expect(await listDocuments()).toMatchObject([{ source: { path: "<stale:/a.md>" } }]);
  // Once for the new note and once for its removal; repeating either changes nothing.
  expect(onRefresh).toHaveBeenCalledTimes(2);
});
