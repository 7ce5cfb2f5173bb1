/** The two front ends over the records of the sample household, in the real window. */

import { expect, test } from "vitest";
import { startAsUser, useBuild } from "./user.ts";

const folder = useBuild();

/**
 * Pairs names with figures, which are compared without their signs: some screens mark what is owed with
 * a minus sign, and others mark what is not owed with a "+".
 */
function valuesOf(texts: readonly string[]): Record<string, string> {
  const sizes = texts.map((text) => text.replace(/^[−+]/, ""));
  return Object.fromEntries(
    sizes.flatMap((name, at) => (at % 2 ? [] : [[name, sizes[at + 1] ?? ""]])),
  );
}

test("both front ends show the same accounts, and each the other's edits", async () => {
  const shell = await startAsUser(folder);
  await shell.press("Control+I");
  await shell.window.evaluate("void (confirm = () => true)");
  await shell.clickOn(".import__demo button");
  await shell.sees(".tv-tr").toHaveLength(100);
  await shell.open("accounts");
  const inAccounts = ".cl-row__info-primary, .cl-row__trailing-primary";
  await shell.clickOn("[data-row-id='Chase Checking'] .cl-row__info-primary");
  await shell.type("Everyday");
  await shell.clickOn(".account-editor [type=submit]");
  await shell.sees(inAccounts).toContain("Everyday");
  const values = valuesOf(await shell.texts(inAccounts));
  await shell.open("home");
  const onHome = ".home-account__name, .home-account > .home-amount";
  await shell.sees(onHome).toHaveLength(10);
  expect(valuesOf(await shell.texts(onHome))).toEqual(values);
  await shell.quit();

  const workspace = await startAsUser(folder, "--workspace");
  // The first view is there before the rest of the start-up has ended.
  await expect.poll(() => workspace.window.evaluate("Boolean(Quib.Sections)")).toBe(true);
  for (const [key, names, figures] of [
    ["Control+2", ".bs-name", ".bs-balance"],
    ["Control+1", "[data-testid=hw-accounts] .hw-name", "[data-testid=hw-accounts] .hw-amount"],
  ] as const) {
    await workspace.press(key);
    await workspace.sees(`${names}, ${figures}`).toHaveLength(10);
    expect(valuesOf(await workspace.texts(`${names}, ${figures}`))).toEqual(values);
  }
  await workspace.press("Control+3");
  await workspace.clickOn("#tbody .desc-main");
  await workspace.clickOn("[data-field=account]", { clicks: 3 });
  await workspace.type("Holiday Fund");
  await workspace.press("Enter");
  await workspace.sees(".detail-account").toEqual(["Holiday Fund"]);
  await workspace.quit();

  const again = await startAsUser(folder);
  await again.open("accounts");
  await again.sees(inAccounts).toContain("Holiday Fund");
});
