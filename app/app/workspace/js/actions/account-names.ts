/** Renames and merges accounts. Neither can be undone, and afterwards all accounts are selected. */

import { failureText } from "#js/import/failure-text.ts";
import { addAccount, getAccounts, mergeAccounts, renameAccount } from "#js/store.ts";
import { addNotification } from "../state/notices.ts";
import { loadData } from "./load.ts";

/** Resolves to the number of rows that moved, or to undefined if the user was told of a failure. */
export function renameAcct(oldName: string, newName: string): Promise<number | undefined> {
  return orNotice("Rename failed", async () => {
    const records = await getAccounts();
    const settings = records.find(({ name }) => name === oldName);
    const isNameTaken = records.some(({ name }) => name === newName);
    // The rename drops the type, the bank and the credit limit, so they are copied first.
    if (settings && !isNameTaken) await addAccount({ ...settings, name: newName });
    return renameAccount(oldName, newName);
  });
}

export function mergeAcct(source: string, target: string): Promise<number | undefined> {
  return orNotice("Merge failed", () => mergeAccounts(source, target));
}

/** Reads the rows again in any case, because a part may have been stored before the failure. */
async function orNotice(title: string, change: () => Promise<number>): Promise<number | undefined> {
  let moved: number | undefined;
  try {
    moved = await change();
  } catch (error) {
    addNotification({ severity: "error", title, body: failureText(error) });
  }
  await loadData();
  return moved;
}
