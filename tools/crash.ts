/**
 * `npm run crash -- ROUNDS`: kills the browser at random moments of an import, a restore and a
 * rename. At the next start the store must be as it was before the work, or as it is after it.
 */

import { rmSync } from "node:fs";
import { useOwnHome } from "../tests/home.ts";
import { prepareRounds } from "./crash/rounds.ts";
import { WORKS } from "./crash/works.ts";

const SIZES = { stored: 20_000, incoming: { import: 50_000, restore: 20_000, rename: 0 } };

export default async function crash([count = "9"]: string[]): Promise<void> {
  const rounds = Number(count);
  if (!Number.isInteger(rounds) || rounds < 1) {
    console.error("Say how many rounds: npm run crash -- 30");
    process.exitCode = 1;
    return;
  }
  const home = useOwnHome();
  const playRound = await prepareRounds(SIZES);
  let survived = 0;
  for (let round = 0; round < rounds; round += 1) {
    const work = WORKS[round % WORKS.length] ?? "import";
    // Now and then just after the end, and every other time once more while it recovers.
    const moments = [Math.random() * 1.1];
    if (round % 2 === 0) moments.push(Math.random() / 2);
    const outcome = await playRound(work, moments);
    console.log(`${round + 1}. ${outcome.story}`);
    if (outcome.survived) survived += 1;
  }
  rmSync(home, { recursive: true, force: true });
  if (survived < rounds) process.exitCode = 1;
  console.log(`survived ${survived} of ${rounds}`);
}
