/** Each file of Node tests has a home folder of its own. */

import { rmSync } from "node:fs";
import { afterAll } from "vitest";
import { useOwnHome } from "./home.ts";

const home = useOwnHome();
afterAll(() => rmSync(home, { recursive: true, force: true }));
