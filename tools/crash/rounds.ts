/**
 * Kills the real application's browser in the middle of its work, starts the application again and
 * looks at what it holds. The data lies under the home folder of this process.
 */

import { cpSync, rmSync } from "node:fs";
import { setTimeout as wait } from "node:timers/promises";
import { userDataFolder } from "../../app/lib/paths.ts";
import { prepareApplication, type Running } from "./application.ts";
import { prepareOutside } from "./outside.ts";
import { judge } from "./verdict.ts";
import type { Sight, Work } from "./works.ts";

export interface Sizes {
  /** Rows in the store when a round begins. */
  stored: number;
  /** What `perform` gets as the size of each work. */
  incoming: Record<Work, number>;
}

export function sizesFor(stored: number): Sizes {
  const incoming = { import: stored * 2.5, restore: stored, rename: 0, edit: 0 };
  return { stored, incoming: { ...incoming, answer: 500, family: stored } };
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
  const outside = await prepareOutside();
  const start = await prepareApplication(`${data}-build`);

  outside.reset();
  const first = await start();
  outside.begin("answer", 0);
  await first.page.fill(sizes.stored, outside.relayUrl);
  const before = await first.page.look();
  await first.quit();
  cpSync(data, original, { recursive: true });

  const open = (work: Work) => start(...(work === "edit" ? ["--workspace"] : []));

  function openAfresh(work: Work): Promise<Running> {
    rmSync(data, { recursive: true, force: true });
    cpSync(original, data, { recursive: true });
    outside.reset();
    return open(work);
  }

  function perform({ page }: Running, work: Work): Promise<void> {
    const size = sizes.incoming[work];
    outside.begin(work, size);
    return page.perform(work, size);
  }

  const rehearsals = new Map<Work, { after: Sight; takes: number }>();

  /** Does the work undisturbed, once, to learn how long it takes and what it leaves. */
  async function rehearse(work: Work) {
    const running = await openAfresh(work);
    const begin = performance.now();
    await perform(running, work);
    const rehearsal = { takes: performance.now() - begin, after: await running.page.look() };
    await running.quit();
    if (rehearsal.after.fingerprint === before.fingerprint) throw new Error(`${work} did nothing`);
    rehearsals.set(work, rehearsal);
    return rehearsal;
  }

  return async (work, moments) => {
    const { after, takes } = rehearsals.get(work) ?? (await rehearse(work));
    let running = await openAfresh(work);
    let reportedDone = false;
    perform(running, work).then(
      () => {
        reportedDone = true;
      },
      () => {},
    );
    for (const moment of moments) {
      await (typeof moment === "number" ? wait(moment * takes) : printed(running, moment));
      await running.kill();
      running = await open(work);
    }
    const { page } = running;

    // The family's records are still in their folder, and arrive again by themselves.
    if (work === "family") await page.perform(work, sizes.incoming[work]).catch(console.error);
    const found = await page.look().catch(unreadable);
    const toasts = await running.window.evaluate("document.body.textContent");
    const recovered = String(toasts).includes("automatically restored");
    const wasAsked = work === "answer" && outside.wasAsked();
    const undone = found.undoable > 0 ? await page.undo().then(page.look, unreadable) : undefined;
    // The user tries again, as anybody would.
    await perform(running, work).catch(unreadable);
    const again = await page.look().catch(unreadable);
    await running.quit();

    const sights = { before, after, found, undone, again };
    const { survived, verdict } = judge({ work, ...sights, reportedDone, wasAsked, recovered });
    const seconds = (ms: number) => `${(ms / 1000).toFixed(1)} s`;
    const kills = moments
      .map((at) => (typeof at === "number" ? seconds(at * takes) : at))
      .join(", and again after ");
    return { survived, story: `${work} of ${seconds(takes)}, killed after ${kills}: ${verdict}` };
  };
}

/** A store that refuses fails its round, not the whole run. */
function unreadable(error: unknown): Sight {
  console.error(error);
  return { rows: 0, fingerprint: "", undoable: 0, cutOff: 0, leftovers: false };
}

function printed({ window }: Running, line: RegExp): Promise<void> {
  return new Promise((resolve) => window.onConsole(({ text }) => line.test(text) && resolve()));
}
