/*
 * Drives the Import view in a real browser, from a picked file or a watched folder to the rows in
 * the database. The tests mount the view, feed it small statements made in memory, press its
 * buttons, and then poll the status line, the summary or the stored transactions, because reading
 * and importing are asynchronous. Several of them fix the order of overlapping steps: a slow read
 * against a quick one, a cancel during an import, or leaving while a write is under way. The
 * host's folders and `fetch` are replaced by stubs on the global object.
 */
import type { Quib } from "@quibra/common";
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { deleteDatabase, meddleWithWrites } from "#js/store/test-database.ts";
import { all, click, fail, frames, loggedErrors, one, texts } from "#js/ui/testing.ts";
import { listTransactions } from "../data/store-adapter.ts";
import * as importView from "./import.ts";
import { mountOnStage } from "./testing.ts";

// Several tests compare the whole stored list, so rows left by an earlier test would break them.
beforeEach(deleteDatabase);
afterEach(() => void vi.unstubAllGlobals());

/**
 * The rows differ only in their description. Without arguments just the header is left, a
 * statement with no transactions.
 */
const statement = (...raws: string[]) =>
  ["Date,Description,Amount", ...raws.map((raw) => `2026-03-02,${raw},-1234.50`)].join("\n");

const account = () => page.getByLabelText("Account name");
const status = () => one(".import__status").textContent;
/**
 * Reads child nodes rather than elements, because "Parsing…" is bare text while the facts about a
 * file are chips.
 */
const summary = () => [...one(".import__summary").childNodes].map(({ textContent }) => textContent);
const pressImport = () => click(".import__actions button", "Import");
const stored = async () =>
  (await listTransactions()).map(({ account, raw }) => `${account}: ${raw}`);

/**
 * Files set by a script raise no `change` event, so it is sent by hand.
 */
function pick(file: File): void {
  const picker = one<HTMLInputElement>("input[type=file]");
  const transfer = new DataTransfer();
  transfer.items.add(file);
  picker.files = transfer.files;
  picker.dispatchEvent(new Event("change"));
}

/**
 * The view writes "Parsing…" while the `change` event is still being handled, so the poll cannot
 * mistake the summary of an earlier file for the new one.
 */
async function load(name: string, content: BlobPart): Promise<void> {
  pick(new File([content], name));
  await expect.poll(summary).not.toEqual(["Parsing…"]);
}

/** A file whose reading ends when, and as, the test says. */
function slowFile(name: string) {
  const file = new File([], name);
  let end: (bytes: Promise<ArrayBuffer>) => void;
  // `pick` makes the view call this at once, so `end` is set before `slowFile` returns. Resolving
  // with a promise takes over its outcome, which is how `fail` makes the reading reject.
  file.arrayBuffer = () => new Promise((resolve) => (end = resolve));
  pick(file);
  return {
    give: (text: string) => end(new Blob([text]).arrayBuffer()),
    fail: () => end(Promise.reject(new Error("Unreadable"))),
  };
}

test("shows the first rows, imports under the name that was typed, and moves on", async () => {
  const { navigate, isBusy } = mountOnStage(importView);
  expect([isBusy?.(), one(".import__folders").hidden]).toEqual([false, true]);
  // Twelve rows go past the ten of the preview, and 100 characters past the 80 that a merchant may
  // show. The `<i>` must come out as text, not as markup.
  const raws = Array.from({ length: 12 }, (_, index) => `<i>${index}`.padEnd(100, "x"));
  // The added row has "soon" for a date, so it is counted as dropped. Only the last extension goes
  // from the name, which leaves "my.bank".
  await load("my.bank.csv", `${statement(...raws)}\nsoon,LATE,-1.00`);
  expect(summary()).toEqual(["bofa", "12 transactions", "1 dropped"]);
  expect(texts(".import__preview h2")).toEqual(["Preview (first 10 of 12)"]);
  expect(texts("tbody tr:first-child td")).toEqual([
    "2026-03-02",
    raws[0]?.slice(0, 80),
    "−$1,234.50",
  ]);
  await expect.element(account()).toHaveValue("my.bank");
  expect(isBusy?.()).toBe(true);

  await account().fill(" Joint ");
  await pressImport();
  // The move comes 400 ms after the import, hence the poll.
  await expect.poll(() => navigate.mock.calls).toEqual([["transactions"]]);
  expect([status(), one(".import__actions").hidden]).toEqual([
    "Imported 12 · 0 dup · 0 skipped",
    true,
  ]);
  expect(await listTransactions({ account: "Joint" })).toHaveLength(12);
});

test("keeps the file after a failure, reads old encodings, and falls back to the file's name", async () => {
  mountOnStage(importView);
  loggedErrors();
  // One byte for each letter: É becomes the single byte 0xC9, which is not valid UTF-8 before a
  // comma, so the reader has to fall back to an older encoding.
  await load(
    "visa.csv",
    Uint8Array.from(statement("CAFÉ"), (letter) => letter.charCodeAt(0)),
  );
  await account().clear();
  const mend = meddleWithWrites("transactions", () => {
    throw new DOMException("", "QuotaExceededError");
  });
  await pressImport();
  await expect.poll(status).toBe("Import failed: The disk is full.");
  mend();
  // Pressed again without loading the file anew: a failed import leaves the form as it was. The
  // cleared account field then gives way to the file's name, "visa".
  await pressImport();
  await expect.poll(stored).toEqual(["visa: CAFÉ"]);
});

test("the newest file wins, and one that cannot be read leaves nothing to import", async () => {
  mountOnStage(importView);
  const slow = slowFile("slow.csv");
  await load("quick.csv", statement("QUICK"));
  // The slow file was asked for first, so its text arrives under an outdated load number. Had it
  // been taken, the summary would say "2 transactions".
  slow.give(statement("SLOW", "SLOW"));
  await frames();
  expect(summary()).toEqual(["bofa", "1 transactions"]);

  slowFile("broken.csv").fail();
  await expect.poll(summary).toEqual(["Parse failed: Unreadable"]);
  expect(one(".import__preview").hidden).toBe(true);
  // No text was read, so the press does nothing: the button keeps its label and the status stays
  // empty.
  await pressImport();
  expect([one(".import__actions :last-child").textContent, status()]).toEqual(["Import", ""]);
  expect(await stored()).toEqual([]);
  await click("button", "Cancel");
  expect(account().element().checkVisibility()).toBe(false);
});

test("an import under way is not cancelled, and a file loaded meanwhile stays in the form", async () => {
  mountOnStage(importView);
  await load("first.csv", statement("FIRST"));
  // Both clicks are made directly, with no wait between them, so Cancel arrives while the import
  // is still running.
  one(".import__actions button", "Import").click();
  one("button", "Cancel").click();
  expect(one("button", "Importing…").checkVisibility()).toBe(true);
  // This load clears `isFormTaken`, so the first import does not reset the form when it ends, and
  // the next press finds the second file there.
  await load("second.csv", statement("SECOND"));
  await expect.poll(status).toBe("Imported 1 · 0 dup · 0 skipped");
  await pressImport();
  await expect.poll(stored).toEqual(["first: FIRST", "second: SECOND"]);
});

test("it does not move on when nothing was new, nor after the user has left", async () => {
  const { navigate, refresh, unmount } = mountOnStage(importView);
  const importAs = async (text: string, told: string) => {
    await load("a.csv", text);
    await pressImport();
    await expect.poll(status).toBe(told);
  };
  const timers = vi.spyOn(window, "setTimeout");
  // Picks out the timers with a delay of 400, the wait before moving on. Other code may set timers
  // too, so a plain count would not do.
  const moves = () =>
    timers.mock.results.filter((_, index) => timers.mock.calls[index]?.[1] === 400);
  await importAs(statement(), "Imported 0 · 0 dup · 0 skipped");
  expect(moves()).toEqual([]);

  // Unmounts the view in the middle of the write. The import still finishes, but then asks for a
  // refresh instead of setting the timer.
  onTestFinished(meddleWithWrites("transactions", () => unmount?.()));
  await load("a.csv", statement("CAFE"));
  await pressImport();
  await expect.poll(() => refresh.mock.calls).toHaveLength(1);
  expect([moves(), navigate.mock.calls]).toEqual([[], []]);
});

test("the sample household is loaded only after a yes, and leaving calls the move off", async () => {
  const { navigate, unmount } = mountOnStage(importView);
  loggedErrors();
  const fetch = vi.fn(async () =>
    Response.json({ transactions: [{}, {}], accounts: [{ name: "A" }] }),
  );
  // Only the first request gets the 404; later ones fall back to the sample answer. Likewise the
  // first question is answered no, and those after it yes.
  fetch.mockResolvedValueOnce(new Response("", { status: 404 }));
  vi.stubGlobal("fetch", fetch);
  vi.spyOn(window, "confirm").mockReturnValueOnce(false).mockReturnValue(true);
  await click("button", "Load demo data");
  expect(fetch).not.toHaveBeenCalled();
  await click("button", "Load demo data");
  await expect.poll(status).toBe("Demo load failed: Failed to fetch demo data (HTTP 404)");

  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  one("button", "Load demo data").click();
  // The click empties the status line at once, so the loop cannot end on the failure message from
  // before.
  while (!status()) await frames();
  expect(status()).toBe("Demo loaded · 2 tx · 1 accounts");
  unmount?.();
  // Well past the 400 ms, so the move would have happened if unmounting had not cleared its timer.
  vi.advanceTimersByTime(1000);
  expect(navigate).not.toHaveBeenCalled();
});

describe("the watched folders", () => {
  const children = [
    { name: "chase", path: "/chase", fileCount: 3, meta: { accountName: "Joint", owner: "Mara" } },
    { name: "amex-gold", path: "/amex-gold", fileCount: 0, meta: null },
  ];
  const fileAt = (name: string) => ({
    name,
    path: `/chase/${name}`,
    size: 10,
    modified: Date.now(),
  });

  // The stub must be in place before the mount, because the panel looks up the host's folders
  // once, when it is created.
  function withFolders(folders: Quib["folders"]): void {
    vi.stubGlobal("quib", { folders });
    mountOnStage(importView);
  }

  test("open one at a time, and a file of theirs is loaded under its folder's account", async () => {
    const reveal = vi.fn();
    withFolders({
      reveal,
      list: async () => [{ id: "d", label: "Downloads", path: "/", children }],
      files: async (path) =>
        path === "/chase" ? ["a.csv", "empty.csv", "gone.csv"].map(fileAt) : [],
      async importFile(path) {
        if (path.endsWith("gone.csv")) fail();
        return { name: "a.csv", content: path.endsWith("a.csv") ? statement("CAFE") : "" };
      },
    });
    // File names are in a `span` and notes in a `p`; sizes and dates are in `small` and so left
    // out.
    const shownFiles = () => texts(".import__files:not([hidden]) :is(p, span)");
    await expect
      .poll(() => texts(".import__folder"))
      .toEqual(["JointchaseMaraDownloads3↗", "Amex Goldamex-goldDownloads0↗"]);
    await click('[aria-label="Reveal in Finder"]');
    // The list stays empty because the reveal button keeps its click from reaching the row.
    expect([reveal.mock.calls, shownFiles()]).toEqual([[["/chase"]], []]);
    await click("button", "Amex Gold");
    await expect.poll(shownFiles).toEqual(["No importable files in this folder."]);
    await click("td", "Mara");
    await expect.poll(shownFiles).toEqual(["a.csv", "empty.csv", "gone.csv"]);

    const told = [];
    // Taken from the last to the first, so that the one good file, a.csv, is loaded at the end and
    // is what Import then stores.
    for (const button of all(".import__file button").reverse()) {
      await userEvent.click(button);
      told.push(status());
    }
    expect(told.slice(0, 2)).toEqual([
      "Folder read failed: Failed on purpose",
      "Read failed: no content",
    ]);
    await pressImport();
    await expect.poll(stored).toEqual(["Joint: CAFE"]);
  });

  test("without a sidecar, a file goes to the account that the watcher uses", async () => {
    const folder = { name: "chase-checking", path: "/chase", fileCount: 1, meta: null };
    withFolders({
      list: async () => [{ id: "d", label: "Downloads", path: "/", children: [folder] }],
      files: async () => [fileAt("a.csv")],
      importFile: async () => ({ name: "a.csv", content: statement("CAFE") }),
    });
    await page.getByText("chase-checking").last().click();
    await page.getByRole("button", { name: "Import", exact: true }).click();
    await expect.element(account()).toHaveValue("Chase Checking");
    await pressImport();
    await expect.poll(stored).toEqual(["Chase Checking: CAFE"]);
  });

  test.each([
    [async () => [], "No import folders found."],
    [async () => fail(), "Folders unavailable: Failed on purpose"],
  ])("say why there are none, case %#", async (list, text) => {
    withFolders({ list });
    await expect.poll(() => one(".import__folders").textContent).toContain(text);
  });
});
