/** Finds the statements among dropped files and folders. */

import { isSupportedFile } from "./statement-file.ts";

/** Returns the files in the order in which they are listed, those of folders at any depth. */
export async function _gatherDroppedFiles(transfer: DataTransfer): Promise<File[]> {
  // The browser empties both lists when the event's listener first waits.
  const entries = [...transfer.items].flatMap((item) => item.webkitGetAsEntry() ?? []);
  const files = [...transfer.files];
  if (entries.length === 0) return files.filter(({ name }) => isSupportedFile(name));
  const found: File[] = [];
  for (const entry of entries) await _readDropEntry(entry, found);
  return found;
}

/** Adds the statements of the entry to `found`. What cannot be read is left out. */
async function _readDropEntry(entry: FileSystemEntry, found: File[]): Promise<void> {
  if (isFile(entry)) {
    if (!isSupportedFile(entry.name)) return;
    const file = await new Promise<File | undefined>((resolve) =>
      entry.file(resolve, () => resolve(undefined)),
    );
    if (file) found.push(file);
  } else if (isFolder(entry)) {
    for (const child of await childrenOf(entry)) await _readDropEntry(child, found);
  }
}

/** The browser lists only about a hundred entries at a time, and ends with an empty list. */
async function childrenOf(folder: FileSystemDirectoryEntry): Promise<FileSystemEntry[]> {
  const reader = folder.createReader();
  const children: FileSystemEntry[] = [];
  for (;;) {
    const next = await new Promise<FileSystemEntry[]>((resolve) =>
      reader.readEntries(resolve, () => resolve([])),
    );
    if (next.length === 0) return children;
    children.push(...next);
  }
}

function isFile(entry: FileSystemEntry): entry is FileSystemFileEntry {
  return entry.isFile;
}

function isFolder(entry: FileSystemEntry): entry is FileSystemDirectoryEntry {
  return entry.isDirectory;
}
