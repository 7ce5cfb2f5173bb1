/** Gives each test file a home folder of its own, so that no test touches the user's data. */

import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll } from "vitest";

const home = mkdtempSync(join(tmpdir(), "quibra-home-"));
process.env.HOME = home;
process.env.APPDATA = home;
delete process.env.XDG_DATA_HOME;

afterAll(() => rmSync(home, { recursive: true, force: true }));
