/** From a statement in its folder to an empty review queue, in the real window, with pointer and keys. */

import { readFileSync } from "node:fs";
import { expect, onTestFinished, test, vi } from "vitest";
import { inData, inHome, put } from "../app/testing.ts";
import { startAsUser, useBuild } from "./user.ts";

/**
 * The order decides the counts below. Two hundred rows over six payees give the first two 34 rows
 * each and the others 33, so the last one alone accounts for the 33 rows pending review.
 */
const PAYEES = [
  "STARBUCKS STORE 05722",
  "SAFEWAY #1119",
  "SHELL OIL 5744",
  "NETFLIX.COM",
  // Only the model knows this one, and nothing the last.
  "RIVERSIDE VETERINARY CLINIC",
  "KVX HOLDINGS 4471",
];

/** Two hundred rows, newest first, no two of the same amount. */
const STATEMENT = ["Date,Description,Amount"]
  .concat(
    Array.from({ length: 200 }, (_, row) => {
      // Days below 1 roll back into earlier months: row 0 is 2026-06-30, row 30 is 2026-05-31 and
      // row 199 is 2025-12-13.
      const day = new Date(Date.UTC(2026, 5, 30 - row)).toISOString().slice(0, 10);
      // Amounts run from -1.25 to -200.25. As each is unique, no two rows of one statement can
      // pass for duplicates.
      return `${day},${PAYEES[row % PAYEES.length]},-${row + 1}.25`;
    }),
  )
  .join("\r\n");

const folder = useBuild();

async function start() {
  const user = await startAsUser(folder);
  return {
    ...user,
    // Rows count from 1, as nth-child does. The second click with Shift extends the selection,
    // both ends included, so (1, 10) takes ten rows.
    async selectRows(first: number, last: number) {
      await user.clickOn(`.tv-tr:nth-child(${first})`);
      await user.clickOn(`.tv-tr:nth-child(${last})`, { held: "Shift" });
    },
    // Enter takes the match that the picker offers for the query, so the query must name the
    // category closely enough.
    async pickCategory(button: string, query: string) {
      await user.clickOn(button);
      await user.type(query);
      await user.press("Enter");
    },
    async search(text: string) {
      // The triple click selects the previous search, so that the new text replaces it instead of
      // being added to it.
      await user.clickOn("#topbar-search-wrap input", { clicks: 3 });
      await user.type(text);
    },
  };
}

const COUNT = ".txn-stat:first-child";

test("a statement is imported, sorted, reviewed and kept, and adds nothing a second time", async () => {
  const first = await start();
  await first.open("transactions");
  await first.sees(".empty-state p").toEqual(["No transactions imported yet."]);
  // Put there while the window is open, so the import has to come from watching the folder and not
  // from the start.
  put(inHome("Downloads/quibra/chase-checking/june.csv"), STATEMENT);
  await first.sees(".quib-toast").toEqual(["june.csv: Imported 200 · 0 dup · 0 skipped"]);
  await first.sees(COUNT).toEqual(["200"]);
  await first.sees(".tv-tr:first-child .tv-rich__primary").toEqual(["Starbucks"]);
  await first.sees(".tv-tr:first-child .tv-in-cell-icon__label").toContain("Dining · Coffee");
  // The fifth row is the veterinary clinic, the payee that only the model can place.
  await first.sees(".tv-tr:nth-child(5) .tv-in-cell-icon__label").toContain("Pets · Veterinary");

  // Changes the newest row alone, which is the single match for "taxes" after the restart.
  await first.clickOn(".tv-tr", { clicks: 2 });
  await first.pickCategory(".txn-form__category", "taxes state");
  await first.clickOn(".txn-expander [type=submit]");
  await first.sees(".quib-toast").toContain("Transaction updated");

  await first.search("safeway");
  await first.selectRows(1, 10);
  await first.pickCategory("[data-id=categorize]", "donations charity");
  await first.search("charity");
  // Ten of the 34 Safeway rows were moved, and the search must find them by their new category.
  await first.sees(COUNT).toEqual(["10 of 200"]);

  await first.open("review");
  await first.sees(COUNT).toEqual(["33 pending"]);
  // A row leaves the queue either by getting a category, as these three do, or by being accepted
  // as it is, like the 30 that remain.
  await first.selectRows(1, 3);
  await first.pickCategory("[data-id=categorize]", "housing rent");
  await first.sees(COUNT).toEqual(["30 pending"]);
  await first.selectRows(1, 30);
  await first.clickOn("[data-id=accept]");
  await first.sees(".empty-state p").toEqual(["All transactions reviewed — nothing in the queue."]);
  const worked = await first.stored("transactions");
  await first.quit();

  const second = await start();
  await second.open("transactions");
  // The first three counts are the edits made before the restart: one in the form, ten in bulk and
  // three in the queue. The last finds every row by its account.
  for (const [text, count] of [
    ["taxes", 1],
    ["charity", 10],
    ["housing rent", 3],
    ["chase checking", 200],
  ]) {
    await second.search(String(text));
    await second.sees(COUNT).toEqual([`${count} of 200`]);
  }
  // The new name makes it a new file, so it is read in full, and its rows must be recognised by
  // their content.
  put(inHome("Downloads/quibra/chase-checking/june (1).csv"), STATEMENT);
  await second.sees(".quib-toast").toEqual(["june (1).csv: Imported 0 · 200 dup · 0 skipped"]);
  // Waits until the file is noted as done, so that the rows compared next are those after the
  // whole import.
  await expect
    .poll(() => readFileSync(inData("import-bookmarks.json"), "utf8"))
    .toContain("june (1).csv");
  expect(await second.stored("transactions")).toEqual(worked);
  expect((await second.stored("logs")).filter(({ level }) => level === "ERROR")).toEqual([]);
}, 120_000);

test("a note becomes a Document, and the sample household can be loaded and copied from", async () => {
  // The title comes from the file name, the tags from the block between the dashes, and the body
  // is what follows it.
  put(inHome("Documents/quib/notes/weekly-review.md"), "---\ntags: [money]\n---\nSpend less.");
  const user = await start();
  await expect
    .poll(() => user.stored("documents"))
    .toMatchObject([{ title: "Weekly Review", tags: ["money"], body: "Spend less." }]);

  await user.press("Control+I");
  // Agrees without a dialog, which would hold up the page until someone answered it.
  await user.window.evaluate("void (confirm = () => true)");
  await user.clickOn(".import__demo button");
  await user.sees(".tv-tr").toHaveLength(100);
  expect(await user.stored("accounts")).toHaveLength(5);

  await user.selectRows(1, 2);
  await user.clickOn("[data-id=copy-json]");
  await user.sees(".quib-toast").toEqual(["Copied 2 transactions as JSON"]);
});

test("days and months are read in the order of the user's region", async () => {
  // Keeps the real method, so that the spy can return the true options with nothing but the locale
  // changed.
  const { resolvedOptions } = Intl.DateTimeFormat.prototype;
  // This process is the host, and has its language from its start.
  const asBritish = vi.spyOn(Intl.DateTimeFormat.prototype, "resolvedOptions");
  asBritish.mockReturnValue({
    ...resolvedOptions.call(new Intl.DateTimeFormat()),
    locale: "en-GB",
  });
  // Later tests run in this process too and would otherwise get the British order.
  onTestFinished(() => asBritish.mockRestore());
  put(
    inHome("Downloads/quibra/joint/april.csv"),
    "Date,Description,Amount\n03/04/2026,TESCO,-4.50",
  );
  const user = await start();
  // Read with the day first, 03/04/2026 is April 3. With the month first it would be stored as
  // 2026-03-04.
  await expect.poll(() => user.stored("transactions")).toMatchObject([{ date: "2026-04-03" }]);
});
