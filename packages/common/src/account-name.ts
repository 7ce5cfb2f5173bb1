/**
 * Returns the account that a statement folder stands for: "chase-checking" is "Chase Checking".
 * A name that contains a space is taken as it is. The folder watcher and the Import view must
 * agree on this name, or one folder would fill two accounts.
 */
export function accountNameOfFolder(folder: string): string {
  if (folder.includes(" ")) return folder;
  return folder
    .split("-")
    .map((word) => word.replace(/^./u, (first) => first.toUpperCase()))
    .join(" ");
}
