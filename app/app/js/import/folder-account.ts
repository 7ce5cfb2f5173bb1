/** Tells which account a statement folder stands for. */

import { type AccountSidecar, accountNameOfFolder, isRecord } from "@quibra/common";
import { textOf } from "../lib/records.ts";

/** What to show while there are no import folders, and what the user can do about it. */
export const NO_FOLDERS = [
  "No import folders found.",
  "Create ~/Downloads/quibra/ with bank subfolders to get started.",
] as const;

/** Parses a folder's sidecar, which may be edited by hand. One of the wrong shape counts as none. */
export function parseSidecar(meta: unknown): AccountSidecar {
  const { accountName, owner, accountType } = isRecord(meta) ? meta : {};
  return {
    accountName: textOf(accountName),
    ...(textOf(owner) && { owner: textOf(owner) }),
    ...(textOf(accountType) && { accountType: textOf(accountType) }),
  };
}

/** Returns the name in the sidecar, or else the folder's own name made readable. */
export function accountOfFolder(folder: { name: string; meta: unknown }): string {
  return parseSidecar(folder.meta).accountName || accountNameOfFolder(folder.name);
}
