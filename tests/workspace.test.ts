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
