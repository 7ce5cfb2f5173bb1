/** A note from its folder to the reader, and a dovet from "Open" to "Done", in the real window. */

import { mkdirSync, rmSync } from "node:fs";
import { expect, test } from "vitest";
import { inHome, put } from "../app/testing.ts";
import { startAsUser, useBuild } from "./user.ts";

/**
 * The 80 paragraphs before the second heading push it out of sight, and the 80 after it leave
 * enough text below for it to be scrolled to the top.
 */
const NOTE = `# Review\n\n${"Spend less.\n\n".repeat(80)}## Next month\n\n${"Save more.\n\n".repeat(80)}`;

const SOURCE = ".tv-tr td:nth-child(5)";
/**
 * Runs in the page and allows the heading to lie up to 20 pixels from the top of the article.
 */
const HEADING_IS_AT_TOP = `(() => {
  const top = (selector) => document.querySelector(selector).getBoundingClientRect().top;
  return Math.abs(top(".reader #next-month") - top(".reader article")) < 20;
})()`;

const folder = useBuild();

test("notes and dovets are read, edited and kept", async () => {
  mkdirSync(inHome("Documents/quib/notes"), { recursive: true });
  const user = await startAsUser(folder);
  await user.open("documents");
  await user.sees(".record-count").toEqual(["0 documents"]);
  const file = inHome("Documents/quib/notes/weekly-review.md");
  // The file appears while the application runs, so it has to be noticed without a restart. The
  // title comes from the file's name, not from the heading "Review".
  put(file, NOTE);
  await user.sees(".record-title").toEqual(["Weekly Review"]);

  await user.clickOn(".tv-tr", { clicks: 2 });
  await user.clickOn('.reader__links [data-level="2"]');
  expect(await user.window.evaluate(HEADING_IS_AT_TOP)).toBe(true);
  await user.press("Escape");

  await user.clickOn(".documents__preview .quib-btn:last-child");
  await user.clickOn("[name=tags]");
  await user.type("money, #home");
  await user.clickOn(".record-form h2");
  // The file changes while the form is open with unsaved tags. Saving must then store the tags
  // without putting back the old text. The tags are split at the comma and lose their "#".
  put(file, "Rewritten.");
  await expect.poll(() => user.stored("documents")).toMatchObject([{ body: "Rewritten." }]);
  await user.clickOn("[type=submit]");
  const edited = { body: "Rewritten.", tags: ["money", "home"] };
  await expect.poll(() => user.stored("documents")).toMatchObject([edited]);
  // Deleting the file does not delete the document. It stays with its text and tags, and its
  // source is marked as stale.
  rmSync(file);
  await user.sees(SOURCE).toEqual(["(stale) weekly-review.md"]);

  await user.clickOn("[data-tab=dovets]");
  await user.sees(".tv-empty p").toEqual(['No dovets yet. Click "+ New dovet" to add one.']);
  await user.sees("[role=tab]:focus").toEqual(["Dovets"]);
  await user.clickOn('[aria-label="New dovet"]');
  await user.type("Call the bank");
  await user.clickOn("[type=submit]");
  await user.sees(".dovet-pill").toEqual(["Open"]);
  await user.clickOn(".record-title", { clicks: 2 });
  await user.window.evaluate('document.querySelector(".reader select").focus()');
  // A focused select picks the option that begins with a typed letter, so "d" chooses "Done". The
  // focus must be set first.
  await (await user.devTools()).send("Input.dispatchKeyEvent", { type: "char", text: "d" });
  await user.sees(".dovet-pill").toEqual(["Done"]);
  await user.press("Escape");
  await user.click("Delete");
  await user.sees(".dovet-pill").toEqual([]);
  await user.clickOn('[aria-label="Show deleted"]');
  await user.clickOn(".record-title");
  await user.click("Restore");
  // No pill is expected in this view after the restore. That the dovet is back, still "Done", is
  // checked after the restart.
  await user.sees(".dovet-pill").toEqual([]);
  await user.quit();

  const again = await startAsUser(folder);
  await again.open("documents");
  await again.sees(SOURCE).toEqual(["(stale) weekly-review.md"]);
  expect(await again.stored("documents")).toMatchObject([edited]);
  await again.clickOn("[data-tab=dovets]");
  await again.sees(".record-title, .dovet-pill").toEqual(["Done", "Call the bank"]);
});
