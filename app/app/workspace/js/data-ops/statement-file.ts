/** Reads the files that can be imported: statements, and ZIP archives of Mint and Intuit. */

import { readStatementText } from "@quibra/common";
import type { CsvRow } from "#js/csv/csv-core.ts";
import { extractMintZip } from "#js/parser/parser-mint.ts";

export interface FileContent {
  /** Empty if the archive holds no statement. */
  text: string;
  /** The rows of an Intuit data download, which has no text. */
  intuitParsed?: CsvRow[];
}

export function isSupportedFile(name: string): boolean {
  return /\.(csv|ofx|qfx|zip)$/i.test(name);
}

export function isArchive({ name }: File): boolean {
  return /\.zip$/i.test(name);
}

/** Throws if the file cannot be read or its archive is damaged. */
export async function readStatementFile(file: File): Promise<FileContent> {
  const bytes = new Uint8Array(await file.arrayBuffer());
  if (!isArchive(file)) return { text: readStatementText(bytes) };
  const found = await extractMintZip(bytes);
  if (found?.type === "intuit-json") return { text: "", intuitParsed: found.transactions };
  return { text: found?.text ?? "" };
}
