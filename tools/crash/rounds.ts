/**
 * Kills the real application's browser in the middle of its work, starts the application again and
 * looks at what it holds. The data lies under the home folder of this process.
 */

import { cpSync, rmSync } from "node:fs";
import { setTimeout as wait } from "node:timers/promises";
import { userDataFolder } from "../../app/lib/paths.ts";
import { prepareApplication, type Running } from "./application.ts";
import type { Sight, Work } from "./works.ts";

export interface Sizes {
  /** Rows in the store when a round begins. */
  stored: number;
  /** Rows in the statement, or the backup. */
  incoming: Record<Work, number>;
}

export interface Outcome {
  survived: boolean;
  /** One line. */
  story: string;
}

/** A share of the time that the work takes when it is left alone, or when the page prints this. */
export type Moment = number | RegExp;

/** At the first moment the work is cut off; at each further one, the start that follows. */
export type PlayRound = (work: Work, moments: Moment[]) => Promise<Outcome>;

export async function prepareRounds(sizes: Sizes): Promise<PlayRound> {
  const data = userDataFolder();
  const original = `${data}-original`;
  const start = await prepareApplication(`${data}-build`);

  const first = await start();
  await first.page.fill(sizes.stored);
  const before = await first.page.look();
  await first.quit();
  cpSync(data, original, { recursive: true });

  function startAfresh(): Promise<Running> {
    rmSync(data, { recursive: true, force: true });
    cpSync(original, data, { recursive: true });
    return start();
  }

  const rehearsals = new Map<Work, { after: Sight; takes: number }>();

  /** Does the work undisturbed, once, to learn how long it takes and what it leaves. */
  async function rehearse(work: Work) {
    const { page, quit } = await startAfresh();
    const begin = performance.now();
    await page.perform(work, sizes.incoming[work]);
    const rehearsal = { takes: performance.now() - begin, after: await page.look() };
    await quit();
    if (rehearsal.after.fingerprint === before.fingerprint) throw new Error(`${work} did nothing`);
    rehearsals.set(work, rehearsal);
    return rehearsal;
  }

  return async (work, moments) => {
    const { after, takes } = rehearsals.get(work) ?? (await rehearse(work));
    let running = await startAfresh();
    let reportedDone = false;
    running.page.perform(work, sizes.incoming[work]).then(
      () => {
        reportedDone = true;
      },
      () => {},
    );
    for (const moment of moments) {
      await (typeof moment === "number" ? wait(moment * takes) : printed(running, moment));
      await running.kill();
      running = await start();
    }

    const found = await running.page.look().catch(unreadable);
    const toasts = await running.window.evaluate("document.body.textContent");
    const recovered = String(toasts).includes("automatically restored");
    // The user tries again, as anybody would.
    await running.page.perform(work, sizes.incoming[work]).catch(unreadable);
    const again = await running.page.look().catch(unreadable);
    await running.quit();

    const isBefore = found.fingerprint === before.fingerprint;
    const faults = [
      !isBefore &&
        found.fingerprint !== after.fingerprint &&
        `${found.rows} rows, of neither state`,
      isBefore && reportedDone && "what was reported as done is lost",
      found.leftovers && "the safety copy is still there",
      again.fingerprint !== after.fingerprint && `done again, it leaves ${again.rows} wrong rows`,
    ].filter(Boolean);
    const state = isBefore ? `as before${recovered ? ", by the recovery" : ""}` : "as after";
    const seconds = (ms: number) => `${(ms / 1000).toFixed(1)} s`;
    const kills = moments
      .map((at) => (typeof at === "number" ? seconds(at * takes) : at))
      .join(", and again after ");
    const verdict = faults.length > 0 ? `FAILED: ${faults.join("; ")}` : state;
    return {
      survived: faults.length === 0,
      story: `${work} of ${seconds(takes)}, killed after ${kills}: ${verdict}`,
    };
  };
}

/** A store that refuses fails its round, not the whole run. */
function unreadable(error: unknown): Sight {
  console.error(error);
  return { rows: 0, fingerprint: "", leftovers: false };
}

function printed({ window }: Running, line: RegExp): Promise<void> {
  return new Promise((resolve) => window.onConsole(({ text }) => line.test(text) && resolve()));
}
