/** A few small rounds of `npm run crash`: the real application, with its browser killed. */

import { readFileSync } from "node:fs";
import { beforeAll, expect, test } from "vitest";
import { sourceFiles } from "../tools/check-imports.ts";
import { type PlayRound, prepareRounds, sizesFor } from "../tools/crash/rounds.ts";

/** A round starts the browser up to four times. */
const timeout = 240_000;

let playRound: PlayRound;

beforeAll(async () => {
  const sizes = sizesFor(10_000);
  playRound = await prepareRounds({ ...sizes, incoming: { ...sizes.incoming, import: 10_000 } });
}, timeout);

/** The other works have a file of their own, which runs beside this one. */
const LEDGER_WORKS = ["import", "restore", "rename"] as const;

test.each(LEDGER_WORKS)("%s survives a kill at a random moment", { timeout }, async (work) => {
  const { survived, story } = await playRound(work, [Math.random()]);
  expect(survived, story).toBe(true);
});

test("a restore that is cut off is undone, also when the undoing is cut off", {
  timeout,
}, async () => {
  const { story } = await playRound("restore", [/\] batch \d/, /\] batch \d/]);
  expect(story).toMatch(/: as before, by the recovery$/);
});

test("only openTransaction begins to write: any other way could make a crash fatal", () => {
  const writes = /\.transaction\([^;]*(readwrite|\bmode\b)/;
  const opening = sourceFiles().filter(
    (file) => !file.endsWith(".test.ts") && writes.test(readFileSync(file, "utf8")),
  );
  expect(opening).toEqual(["app/app/js/lib/idb.ts"]);
});
