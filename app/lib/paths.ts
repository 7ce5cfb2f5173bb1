/** Where the application keeps its files. The folder's name never changes: the user's records lie in it. */

import { homedir } from "node:os";
import { join } from "node:path";

const FOLDER = "quibra";

/** The per-user data folder. */
export function userDataFolder(): string {
  const home = homedir();
  switch (process.platform) {
    case "darwin":
      return join(home, "Library", "Application Support", FOLDER);
    case "win32":
      return join(process.env.APPDATA || join(home, "AppData", "Roaming"), FOLDER);
    default:
      return join(process.env.XDG_DATA_HOME || join(home, ".local", "share"), FOLDER);
  }
}
