/** Brings backups to files and back, for every front end. */

import { offerDownload } from "../lib/download.ts";
import { exportFile } from "../store/backup-file.ts";
import { readBackup } from "../store/backup-format.ts";

/** The desktop window shows no list of downloads, and the page is not told when one ends. */
export const WHERE_DOWNLOADS_GO = "Look for the backup in your download folder.";

/** Starts the download of a backup, whose name has the UTC day. */
export async function downloadBackup(): Promise<void> {
  const file = await exportFile();
  const utcDay = new Date().toISOString().slice(0, 10);
  offerDownload(`quib-backup-${utcDay}.json`, file);
}

/** Returns what a backup file holds, for `restoreBackup`. Throws if the file is no backup. */
export async function readBackupFile(file: File): Promise<unknown> {
  const backup: unknown = JSON.parse(await file.text());
  readBackup(backup);
  return backup;
}
