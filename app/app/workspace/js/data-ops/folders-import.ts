/** Imports a statement of an account folder, which the host reads. */

import type { AccountSidecar, ImportFileInfo } from "@quibra/common";
import { withContent } from "#js/import/host-file.ts";
import { importText } from "#js/import/import-text.ts";
import { tellUnreadable } from "../actions/auto-import.ts";
import { recordAction } from "../actions/history.ts";
import { addNotification } from "../state/notices.ts";

/**
 * Stores the new payments of the file, and tells the user of them. Returns their number. Throws if
 * the file cannot be read or its payments cannot be stored.
 */
export async function importFolderFile(
  { name, path }: ImportFileInfo,
  { accountName, owner }: AccountSidecar,
): Promise<number> {
  const file = withContent(await globalThis.quib?.folders?.importFile?.(path));
  if ("error" in file) throw new Error(file.error);
  const options = { builtInOnly: true, owner };
  const result = await importText(file.content, accountName, options);
  const { added, addedIds, duplicates, unreadable } = result;
  tellUnreadable(name, unreadable);
  if (added === 0) return 0;
  addNotification({
    severity: "info",
    title: `Imported ${added} transactions`,
    body: `From ${name}. ${duplicates} duplicates skipped.`,
  });
  const description = `Folder import ${accountName} / ${name} (${added} rows)`;
  recordAction("IMPORT_CSV", description, { accountName, addedIds, addedCount: added });
  return added;
}
