/**
 * `npm run crash -- ROUNDS ROWS`: kills the browser at random moments of its work. At the next start
 * the records must be as they were before the work, or as they are after it.
 */

import { rmSync } from "node:fs";
import { useOwnHome } from "../tests/home.ts";
import { prepareRounds, sizesFor } from "./crash/rounds.ts";
import { WORKS } from "./crash/works.ts";

export default async function crash([count = "12", rows = "20000"]: string[]): Promise<void> {
  const [rounds, stored] = [Number(count), Number(rows)];
  if (![rounds, stored].every((number) => Number.isInteger(number) && number > 0)) {
    console.error("Say how many rounds, and of how many rows: npm run crash -- 30 20000");
    process.exitCode = 1;
    return;
  }
  const home = useOwnHome();
  const { log } = console;
  // What the host tells its console would bury the results.
  console.log = () => {};
  const playRound = await prepareRounds(sizesFor(stored));
  const results = WORKS.map((work) => ({ work, survived: 0, played: 0 }));
  for (let round = 0; round < rounds; round += 1) {
    const result = results[round % results.length];
    if (!result) break;
    // Now and then just after the end, and every other time once more while it recovers.
    const moments = [Math.random() * 1.1];
    if (result.played % 2 === 0) moments.push(Math.random() / 2);
    const { survived, story } = await playRound(result.work, moments);
    log(`${round + 1}. ${story}`);
    result.played += 1;
    if (survived) result.survived += 1;
  }
  console.log = log;
  rmSync(home, { recursive: true, force: true });
  const survived = results.reduce((sum, result) => sum + result.survived, 0);
  if (survived < rounds) process.exitCode = 1;
  const each = results.map(({ work, survived, played }) => `${work} ${survived} of ${played}`);
  log(`survived ${survived} of ${rounds}: ${each.join(", ")}`);
}
