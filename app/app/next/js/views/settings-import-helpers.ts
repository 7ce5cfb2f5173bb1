/** How the settings name and show the user's note folders. */

export { randomUuid as newRootId } from "#js/lib/uuid.ts";

/** A folder's place, with "~" for the home folder. */
export function formatRootPath(
  root: { path?: string; glob?: string | null } | undefined,
  homeDir: string,
): string {
  const path = (root?.path ?? "") + (root?.glob ? `/${root.glob}` : "");
  // The home of "anna" begins like that of "ann".
  const isInHome = path.startsWith(homeDir) && /^([\\/]|$)/.test(path.slice(homeDir.length));
  return homeDir && isInHome ? `~${path.slice(homeDir.length)}` : path;
}

/** Returns the last component of a path, with either kind of separator. */
export function labelFromPath(path: string): string {
  return path.split(/[\\/]/).findLast(Boolean) ?? "Folder";
}
