/** The workspace's import dialog, and a backup that brings everything back, in the real window. */

import { readdirSync } from "node:fs";
import { expect, test } from "vitest";
import { inHome, put } from "../app/testing.ts";
import { startAsUser, useBuild } from "./user.ts";

const folder = useBuild();

type User = Awaited<ReturnType<typeof startAsUser>>;

const MONTHS = ["01", "02", "03"];

/** Three payments of the month. */
function statement(shop: string, month: string): string {
  // The day also serves as shop number and amount, so each row of a month differs: SAFEWAY in
  // January starts with "2026-01-03,SAFEWAY #03,-03.50".
  const lines = ["03", "12", "27"].map((day) => `2026-${month}-${day},${shop} #${day},-${day}.50`);
  return ["Date,Description,Amount", ...lines].join("\n");
}

/** A year's folder with one for each account, and more files in it than the browser lists at once. */
function putStatements(): string {
  // Two files for each of three months, with three rows each, give the 6 files and 18 rows that
  // the dialog must report.
  for (const month of MONTHS) {
    put(inHome(`Bank/2026/chase/chase4471_${month}.csv`), statement("SAFEWAY", month));
    put(inHome(`Bank/2026/other/zz-${month}.csv`), statement("STARBUCKS", month));
  }
  // Chromium hands out a dropped folder in batches of at most 100 entries. This one holds 123 with
  // its three statements, so reading a single batch would leave some out.
  for (let page = 0; page < 120; page += 1) put(inHome(`Bank/2026/other/letter-${page}.txt`));
  return inHome("Bank");
}

/** Drops a file or folder on the middle of the element, once it is in sight. */
async function dropOn(user: User, selector: string, path: string): Promise<void> {
  // Looks again in each frame until the topmost element at the centre belongs to the target, so a
  // dialog that is still moving or covered is waited for. The element itself must already exist: a
  // null on the first look rejects the promise.
  const centre = (await user.window.evaluate(`new Promise(function look(resolve) {
    const element = document.querySelector("${selector}");
    const { x, y, width, height } = element.getBoundingClientRect();
    const centre = { x: x + width / 2, y: y + height / 2 };
    if (element.contains(document.elementFromPoint(centre.x, centre.y))) resolve(centre);
    else requestAnimationFrame(() => look(resolve));
  })`)) as { x: number; y: number };
  const devTools = await user.devTools();
  const data = { items: [], files: [path], dragOperationsMask: 1 };
  // The order matters, as a browser delivers the drop only where the page has accepted the drag
  // before it.
  for (const type of ["dragEnter", "dragOver", "drop"] as const) {
    await devTools.send("Input.dispatchDragEvent", { type, ...centre, data });
  }
}

/**
 * Opens the command palette, types part of a command's name and takes the match that Enter picks,
 * so the text must be clear enough to put the right command first.
 */
async function choose(user: User, command: string): Promise<void> {
  await user.press("Control+K");
  await user.type(command);
  await user.press("Enter");
}

const STATUS = "#importStatus";
const COUNT = "#hStatCount";

test("a folder is imported, taken back and imported again, and a backup outlives its removal", async () => {
  const user = await startAsUser(folder, "--workspace");
  const devTools = await user.devTools();
  const questions: string[] = [];
  devTools.on("Page.javascriptDialogOpening", ({ message }) => {
    // Keeps the first line of the question only, as the s flag lets the pattern run over all the
    // lines after it.
    questions.push(message.replace(/\n.*/s, ""));
    // An open dialog blocks the page, so every one is accepted at once and the list is checked at
    // the end.
    void devTools.send("Page.handleJavaScriptDialog", { accept: true });
  });
  const bank = putStatements();

  await choose(user, "import csv");
  // Beside the drop zone, nothing takes the files.
  await dropOn(user, "#importTitle", bank);
  await dropOn(user, "#dropZone", bank);
  await user.sees(STATUS).toEqual([expect.stringMatching(/^6 files \(18 rows\)/)]);
  // Index 5 is the last of the six files. The triple click selects the account name that is there,
  // so that typing replaces it, and this one file makes a third account.
  await user.clickOn("[data-ifl-idx='5']", { clicks: 3 });
  await user.type("Visa");
  await user.clickOn("#importAllBtn");
  await user.sees(STATUS).toEqual([expect.stringMatching(/^Done! 18 added.*\(3 accounts\)$/)]);
  const accounts = async () =>
    new Set((await user.stored("transactions")).map(({ account }) => account));
  expect(await accounts()).toEqual(new Set(["Chase …4471", "BofA", "Visa"]));
  await user.press("Escape");
  await user.sees(COUNT).toEqual(["18"]);

  await choose(user, "undo");
  // The undo has to take back the whole import. Rows left behind would make the second import
  // count them as duplicates and add fewer than 18.
  await expect.poll(() => user.stored("transactions")).toEqual([]);
  await choose(user, "import csv");
  await dropOn(user, "#dropZone", bank);
  await user.clickOn("#importAllBtn");
  await user.sees(COUNT).toEqual(["18"]);
  await user.press("Escape");
  // Taken after the second import, which is the state the backup holds. Whole rows are compared
  // with it after the restart, not just their number.
  const before = await user.stored("transactions");

  await choose(user, "export backup");
  // toISOString gives the day in UTC, so the expected name doesn't follow the local date.
  const name = `quib-backup-${new Date().toISOString().slice(0, 10)}.json`;
  await expect.poll(() => readdirSync(inHome("Downloads"))).toContain(name);
  await choose(user, "remove all");
  await expect.poll(() => user.stored("transactions")).toEqual([]);
  // Gives the restore something to replace: the count must go from 3 to 18, while a restore that
  // merely added would reach 21.
  put(inHome("Downloads/quibra/everyday/april.csv"), statement("CAFE", "04"));
  await user.sees(COUNT).toEqual(["3"]);

  await devTools.send("Page.setInterceptFileChooserDialog", { enabled: true });
  devTools.on("Page.fileChooserOpened", ({ backendNodeId }) => {
    const files = [inHome("Downloads", name)];
    void devTools.send("DOM.setFileInputFiles", { files, backendNodeId });
  });
  await choose(user, "import backup");
  await user.sees(COUNT).toEqual(["18"]);
  // The exact list also shows that neither the undo nor the imports asked anything.
  expect(questions).toEqual(["Remove ALL data?", "Replace all data?"]);
  await user.quit();

  // A new start can only show what was really stored, not what the first window still held in
  // memory.
  const again = await startAsUser(folder, "--workspace");
  await again.sees(COUNT).toEqual(["18"]);
  expect(await again.stored("transactions")).toEqual(before);
  expect((await again.stored("logs")).filter(({ level }) => level === "ERROR")).toEqual([]);
}, 120_000);
