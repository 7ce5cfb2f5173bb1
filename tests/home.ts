import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";

/** Gives this process an empty home folder, so that nothing it does touches the user's data. */
export function useOwnHome(): string {
  const home = mkdtempSync(join(tmpdir(), "quibra-home-"));
  process.env.HOME = home;
  process.env.APPDATA = home;
  delete process.env.XDG_DATA_HOME;
  return home;
}
