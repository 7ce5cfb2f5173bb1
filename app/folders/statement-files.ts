/** Statement files on the disk: where they are looked for, how they are known, and how they are read. */

import type { Dirent } from "node:fs";
import { readFile, stat } from "node:fs/promises";
import { basename, join } from "node:path";
import { readStatementText } from "@quibra/common";
import type { Desktop } from "../desktop/types.ts";
import { entriesOf } from "./folder-scan.ts";

export interface StatementRoot {
  id: string;
  label: string;
  path: string;
}

export const STATEMENT_EXTENSIONS = ["csv", "ofx", "qfx"];

/** Paths are in the home folder. */
const DEFAULT_ROOTS: (StatementRoot & { platform?: NodeJS.Platform })[] = [
  { id: "tx-downloads", label: "Downloads", path: "Downloads/quibra" },
  {
    id: "tx-icloud",
    label: "iCloud Accounts",
    path: "Library/Mobile Documents/com~apple~CloudDocs/quibra/accounts",
    platform: "darwin",
  },
];

/** The folders that hold a folder for each account, whether they exist or not. */
export function getTransactionRoots(desktop: Pick<Desktop, "platform" | "paths">): StatementRoot[] {
  return DEFAULT_ROOTS.filter(({ platform }) => !platform || platform === desktop.platform).map(
    ({ id, label, path }) => ({ id, label, path: join(desktop.paths.home, path) }),
  );
}

export function isSupportedImportFile(path: string): boolean {
  return STATEMENT_EXTENSIONS.some((extension) => path.toLowerCase().endsWith(`.${extension}`));
}

/** All that bears a statement's name in a folder, hidden or not, file or not. */
export function statementsIn(folder: string): Dirent[] {
  return entriesOf(folder).filter(({ name }) => isSupportedImportFile(name));
}

export async function readStatementFile(path: string): Promise<{ name: string; content: string }> {
  // Reading a pipe or a device might never end.
  if (!(await stat(path)).isFile()) throw new Error(`${path} is not a file`);
  return { name: basename(path), content: readStatementText(await readFile(path)) };
}
