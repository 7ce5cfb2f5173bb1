/** The tools that correct one payment, a selection or many at once, in the real window. */

import { expect, test } from "vitest";
import { inHome, put } from "../app/testing.ts";
import { startAsUser, useBuild } from "./user.ts";

const folder = useBuild();

type User = Awaited<ReturnType<typeof startAsUser>>;

const MARCH = ["STARBUCKS 101", "STARBUCKS 102", "SAFEWAY 7", "QUIXO VRENT 31", "QUIXO VRENT 32"];
const APRIL = ["STARBUCKS 103", "SAFEWAY 8"];

/**
 * The index sets both day and amount: "SAFEWAY 7" at index 2 of March becomes "2026-03-12,SAFEWAY
 * 7,-5.50". The day is a 1 followed by the index, so a statement can hold at most ten payees.
 */
function statement(payees: readonly string[], month: string): string {
  const lines = payees.map((payee, index) => `2026-${month}-1${index},${payee},-${index + 3}.50`);
  return ["Date,Description,Amount", ...lines].join("\n");
}

async function choose(user: User, command: string): Promise<void> {
  await user.press("Control+K");
  await user.type(command);
  await user.press("Enter");
}

/** Brings a statement in through the import dialog. */
async function importFile(user: User, file: string): Promise<void> {
  // Interception and handler must both be in place before the click on the drop zone. Otherwise
  // the browser would open its own file dialog, which the test cannot operate.
  const devTools = await user.devTools();
  await devTools.send("Page.setInterceptFileChooserDialog", { enabled: true });
  devTools.on("Page.fileChooserOpened", ({ backendNodeId }) => {
    void devTools.send("DOM.setFileInputFiles", { files: [file], backendNodeId });
  });
  await choose(user, "import csv");
  await user.clickOn("#dropZone");
}

const SHOWN = "#tbody .desc-main";

/**
 * Sorted by numeric id, so that two readings can be compared by position and an id of 10 comes
 * after 9.
 */
async function payments(user: User): Promise<Record<string, unknown>[]> {
  return (await user.stored("transactions")).sort((a, b) => Number(a.id) - Number(b.id));
}

test("what was corrected is stored as it is shown, and the next statement follows the rule", async () => {
  put(inHome("Downloads/quibra/everyday/march.csv"), statement(MARCH, "03"));
  const user = await startAsUser(folder, "--workspace");
  await user.press("Control+3");
  await user.sees(SHOWN).toHaveLength(5);

  await user.clickOn("#tbody tr[data-id='3'] .desc-main");
  await user.clickOn("[data-field=purpose]");
  await user.type("For the party");
  await user.press("Enter");
  // An empty object matches any payment, so this checks the third one and that there are still
  // five.
  await expect
    .poll(() => payments(user))
    .toMatchObject([{}, {}, { parsed: { merchant: "Safeway", purpose: "For the party" } }, {}, {}]);
  await user.press("Escape");

  // Marks two payments and opens the bulk edit for them. Only the two from Starbucks are expected
  // to change.
  for (const key of ["j", "x", "j", "x", "e"]) await user.press(key);
  await user.clickOn("#beditOverlay [value=replace]");
  await user.clickOn("#beditFindInput");
  await user.type("Starbucks");
  await user.clickOn("#beditReplaceInput");
  await user.type("Corner Cafe");
  // Turns the correction into a rule as well. Its effect shows only at the end, on a payment that
  // nobody corrected.
  await user.clickOn("#beditPromoteRule");
  await user.clickOn("#beditApplyBtn");
  const corrected = ["Corner Cafe", "Corner Cafe", "Safeway", "QUIXO VRENT 31", "QUIXO VRENT 32"];
  await user.sees(SHOWN).toEqual(corrected);
  // Taken once the bulk edit is on screen. The undo further down must bring back exactly these
  // records.
  const before = await payments(user);

  // Replaces in three fields at once: the found text, the merchant and the category. The search
  // ignores case, and only the match is replaced, so "QUIXO VRENT 31" becomes "Garage VRENT 31".
  await user.press("Control+Shift+H");
  await user.type("quixo");
  await user.clickOn("#srAddFieldBtn");
  await user.clickOn("#srAddFieldMenu :nth-child(1)");
  await user.clickOn("#srPanel [aria-label='Replace (empty)']");
  await user.type("Quixo");
  await user.clickOn("#srAddFieldBtn");
  await user.clickOn("#srAddFieldMenu :nth-child(2)");
  await user.clickOn("#srPanel [aria-label^='Replace Car Rental']");
  await user.clickOn("#quibPicker [data-key='Airfare']");
  await user.clickOn("#srReplaceInput");
  await user.type("Garage");
  await user.clickOn("#srApplyBtn");
  await user.sees(SHOWN).toEqual([...corrected.slice(0, 3), "Garage VRENT 31", "Garage VRENT 32"]);
  expect((await payments(user)).at(-1)).toMatchObject({
    parsed: { merchant: "Quixo" },
    sub: "Airfare",
  });
  // A single undo has to take back all three fields of both payments, in storage as well as on
  // screen.
  await choose(user, "undo");
  await user.sees(SHOWN).toEqual(corrected);
  await expect.poll(() => payments(user)).toEqual(before);

  await choose(user, "expense sessions");
  await user.clickOn("#newSessionBtn");
  // The letter typed next goes to whatever has the focus, so the test waits until the select has
  // it.
  await user.sees("#wizardSelect:focus").toHaveLength(1);
  // The wizard that begins with this letter.
  await (await user.devTools()).send("Input.dispatchKeyEvent", { type: "char", text: "h" });
  await user.clickOn("#runWizardBtn:enabled");
  await user.clickOn(".categorize-btn");
  await user.clickOn("#catOk");
  // One of the session's two payments is done and offers "Redo". The other is the only one stored
  // that still needs review.
  await user.sees(".categorize-btn").toEqual(["Redo", "Categorize"]);
  const stored = await payments(user);
  expect(stored.filter(({ needsReview }) => needsReview)).toHaveLength(1);
  await user.quit();

  const again = await startAsUser(folder, "--workspace");
  await again.sees(SHOWN).toEqual(corrected);
  expect(await payments(again)).toEqual(stored);
  await choose(again, "expense sessions");
  await again.clickOn(".session-open");
  await again.sees(".categorize-btn").toEqual(["Redo", "Categorize"]);
  await again.press("Escape");

  // This file lies outside the folder that March was read from, so it comes in only through the
  // dialog.
  const april = inHome("april.csv");
  put(april, statement(APRIL, "04"));
  await importFile(again, april);
  // "STARBUCKS 103" is new, yet arrives as "Corner Cafe": the rule was kept over the restart and
  // applied to the import.
  await again.sees(SHOWN).toEqual([...corrected, "Corner Cafe", "Safeway"]);
  expect((await again.stored("logs")).filter(({ level }) => level === "ERROR")).toEqual([]);
});
