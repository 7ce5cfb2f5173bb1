/** A few small rounds of `npm run crash`: the real application, with its browser killed. */

import { readFileSync } from "node:fs";
import { beforeAll, expect, test } from "vitest";
import { sourceFiles } from "../tools/check-imports.ts";
import { type PlayRound, prepareRounds } from "../tools/crash/rounds.ts";
import { WORKS } from "../tools/crash/works.ts";

/** A round starts the browser up to four times. */
const timeout = 240_000;

let playRound: PlayRound;

beforeAll(async () => {
  playRound = await prepareRounds({
    stored: 5_000,
    incoming: { import: 10_000, restore: 5_000, rename: 0 },
  });
}, timeout);

test.each(WORKS)("%s survives a kill at a random moment", { timeout }, async (work) => {
  const { survived, story } = await playRound(work, [Math.random()]);
  expect(survived, story).toBe(true);
});

test("a restore that is cut off is undone, also when the undoing is cut off", {
  timeout,
}, async () => {
  const { story } = await playRound("restore", [/\[importJSON\] batch 2\//, 0.1]);
  expect(story).toMatch(/: as before/);
});

test("no module opens a transaction of its own to write, which a crash could make fatal", () => {
  const careless = sourceFiles().filter(
    (file) =>
      !file.endsWith(".test.ts") &&
      /\.transaction\([^)]*"readwrite"/.test(readFileSync(file, "utf8")),
  );
  expect(careless, "see openTransaction in lib/idb.ts").toEqual([]);
});
