/** The workspace in the real window, over the records that the shell has stored. */

import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { inData, inHome, put } from "../app/testing.ts";
import { startAsUser, useBuild } from "./user.ts";

const folder = useBuild();

type User = Awaited<ReturnType<typeof startAsUser>>;

/** One payment for each day from `first` to `last` of May, no two alike. */
function may(first: number, last: number): string {
  const lines = Array.from({ length: last - first + 1 }, (_, index) => {
    const day = String(first + index).padStart(2, "0");
    return `2026-05-${day},${day.endsWith("0") ? "SAFEWAY" : "STARBUCKS"} #${day},-${first + index}.25`;
  });
  return ["Date,Description,Amount", ...lines].join("\r\n");
}

const statement = (name: string) => inHome("Downloads/quibra/everyday", name);

async function errorsOf(user: User): Promise<unknown[]> {
  return (await user.stored("logs")).filter(({ level }) => level === "ERROR");
}

const COUNT = "#hStatCount";

test("both front ends show the same records, and overlapping statements are stored once", async () => {
  put(statement("early-may.csv"), may(1, 10));
  const shell = await startAsUser(folder);
  await expect.poll(() => shell.stored("transactions")).toHaveLength(10);
  await shell.quit();

  // Both are found while the workspace starts, and both hold the days 11 to 15.
  put(statement("mid-may.csv"), may(6, 15));
  put(statement("late-may.csv"), may(11, 25));
  const workspace = await startAsUser(folder, "--workspace");
  await workspace.sees(COUNT).toEqual(["25"]);
  await workspace.sees("#tbody tr[data-id]").toHaveLength(25);
  expect(await workspace.stored("transactions")).toHaveLength(25);
  const bookmarks = () => readFileSync(inData("import-bookmarks.json"), "utf8");
  await expect.poll(bookmarks).toContain("late-may.csv");
  expect(bookmarks()).toContain("mid-may.csv");
  expect(await errorsOf(workspace)).toEqual([]);
  await workspace.quit();

  const again = await startAsUser(folder);
  await again.open("transactions");
  await again.sees(".txn-stat:first-child").toEqual(["25"]);
});

/** Opens the workspace, and shows the table once the page knows its sections. */
async function openWorkspace(): Promise<User> {
  const user = await startAsUser(folder, "--workspace");
  await user.sees("#viewName").not.toEqual([""]);
  await user.press("Control+3");
  await user.sees("#viewName").toEqual(["Transactions"]);
  return user;
}

/** Chooses an entry of the menu that a right click on the first such element opens. */
async function chooseInMenuOf(user: User, selector: string, entry: string): Promise<void> {
  const devTools = await user.devTools();
  const point = await user.window.evaluate(`(() => {
    const box = document.querySelector("${selector}").getBoundingClientRect();
    return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
  })()`);
  const press = { ...(point as { x: number; y: number }), button: "right", clickCount: 1 } as const;
  for (const type of ["mousePressed", "mouseReleased"] as const) {
    await devTools.send("Input.dispatchMouseEvent", { type, ...press });
  }
  await user.click(entry);
}

test("an edit of many payments is undone after a restart, and a rule reaches the shell", async () => {
  const payees = ["STARBUCKS", "SAFEWAY", "STARBUCKS", "SHELL OIL", "STARBUCKS"];
  const lines = payees.map((payee, index) => `2026-05-0${index + 1},${payee},-${index + 4}.50`);
  put(statement("may.csv"), ["Date,Description,Amount", ...lines].join("\r\n"));
  const first = await openWorkspace();
  await first.sees("#tbody tr[data-id]").toHaveLength(5);
  const before = await first.stored("transactions");

  await chooseInMenuOf(first, "#tbody .desc-main", "Filter by Merchant");
  await first.sees(COUNT).toEqual(["3"]);
  await first.clickOn(".header-check");
  await first.clickOn("#bulkCategorize");
  await first.clickOn("#bulkBarCatDropdown [data-sub=Lodging]");
  await first.sees("#tbody .cat-pill").toEqual(Array(3).fill("Vacation · Lodging"));
  await first.clickOn(".header-check");
  await first.clickOn("#bulkTag");
  await first.clickOn("#bulkBarTagInput");
  await first.type("Road Trip");
  await first.press("Enter");
  const tagged = expect.objectContaining({ cat: "Vacation", tags: ["road-trip"] });
  const stored = () => first.stored("transactions");
  await expect.poll(stored).toEqual([tagged, before[1], tagged, before[3], tagged]);
  await first.quit();

  const second = await openWorkspace();
  await second.sees(COUNT).toEqual(["5"]);
  await second.clickOn("#voptUndo");
  // This also undoes the tag, which is newer.
  await second.clickOn("#undoPanel .quib-menu-row:nth-of-type(2)");
  await expect.poll(() => second.stored("transactions")).toEqual(before);
  await second.quit();

  const third = await openWorkspace();
  await third.sees("#tbody tr[data-id]").toHaveLength(5);
  expect(await third.stored("transactions")).toEqual(before);
  await chooseInMenuOf(third, "#tbody .desc-main", "Create Rule…");
  await third.click("Save rule");
  await third.sees("#notifToastWrap").toEqual([expect.stringContaining("Updated 3 transactions")]);
  await third.quit();

  const shell = await startAsUser(folder);
  await shell.open("transactions");
  const groceries = expect.stringContaining("Groceries · Supermarket");
  const rows = [groceries, expect.stringContaining("Fuel"), groceries, groceries, groceries];
  await shell.sees(".tv-tr").toEqual(rows);
});

test("all totals agree through filters, a tag, its undo and a merge of accounts", async () => {
  put(statement("may.csv"), may(1, 12));
  put(inHome("Downloads/quibra/holiday/june.csv"), may(19, 22).replaceAll("-05-", "-06-"));
  const user = await openWorkspace();
  await user.clickOn("#sidebarToggleBtn");
  await seesEverywhere(user, 16);

  await user.clickOn("#pivotBtn");
  await user.clickOn("#pivotContent [title=Dining]");
  await seesEverywhere(user, 14);
  await user.clickOn("#tblFltBtn");
  await user.click("Amount");
  await user.clickOn("#tblAmtVal1");
  await user.type("10");
  await user.press("Enter");
  await seesEverywhere(user, 5);

  const tagged = async () =>
    (await user.stored("transactions")).filter(({ tags }) => String(tags) === "treat");
  await user.clickOn("#tagAddBtn");
  await user.clickOn("#bulkTagInput");
  await user.type("treat");
  await user.press("Enter");
  await expect.poll(tagged).toHaveLength(5);
  await user.clickOn("#cmdSidebarBtn");
  await user.clickOn("#cmdInput");
  await user.type("undo");
  await user.press("Enter");
  await expect.poll(tagged).toHaveLength(0);
  await seesEverywhere(user, 5);

  const devTools = await user.devTools();
  devTools.on("Page.javascriptDialogOpening", () => {
    const answer = { accept: true, promptText: "Everyday" };
    void devTools.send("Page.handleJavaScriptDialog", answer);
  });
  await chooseInMenuOf(user, "#acctSideList [data-acct-label=Holiday]", "Merge into…");
  await user.sees("#acctSideList .acct-item").toHaveLength(1);
  await seesEverywhere(user, 5);
  await user.quit();

  const again = await openWorkspace();
  await seesEverywhere(again, 16);
  const accounts = (await again.stored("transactions")).map(({ account }) => account);
  expect(new Set(accounts)).toEqual(new Set(["Everyday"]));
});

/** Waits until the summary, the table and the category tree all have this many payments. */
async function seesEverywhere({ texts }: User, count: number): Promise<void> {
  const counts = async () => {
    const rows = await texts("#tbody tr[data-id]");
    const totals = await texts("#catTree > .cat-row .pane-figures");
    const inTree = totals.map((text) => Number(/\((\d+)\)$/.exec(text)?.[1]));
    return [...(await texts(COUNT)).map(Number), rows.length, inTree.reduce((a, b) => a + b, 0)];
  };
  await expect.poll(counts).toEqual([count, count, count]);
}
