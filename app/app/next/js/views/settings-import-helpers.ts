/** How the settings show the user's note folders. */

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
