/** What an account of the sample household is worth, in the real window of either front end. */

import { expect, test } from "vitest";
import { startAsUser, useBuild } from "./user.ts";

const folder = useBuild();

test("each account is worth the same in the shell and in the workspace", async () => {
  const shell = await startAsUser(folder);
  await shell.press("Control+I");
  await shell.window.evaluate("void (confirm = () => true)");
  await shell.clickOn(".import__demo button");
  await shell.sees(".tv-tr").toHaveLength(100);
  await shell.open("accounts");
  const shown = ".cl-row__info-primary, .cl-row__trailing-primary";
  await shell.sees(shown).toHaveLength(10);
  const values = await shell.texts(shown);
  expect(values).toContain("Chase Checking");
  await shell.quit();

  const workspace = await startAsUser(folder, "--workspace");
  await workspace.clickOn("[data-section-target=accounts]");
  await workspace.sees(".bs-name, .bs-balance").toEqual(values);
});
