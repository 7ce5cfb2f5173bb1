/** Rounds of `npm run crash` with what the user does in the workspace, the chat and the family view. */

import { beforeAll, expect, test } from "vitest";
import { type PlayRound, prepareRounds, sizesFor } from "../tools/crash/rounds.ts";

/** A round starts the browser up to four times. */
const timeout = 240_000;

let playRound: PlayRound;

beforeAll(async () => {
  const { stored, incoming } = sizesFor(1000);
  playRound = await prepareRounds({ stored, incoming: { ...incoming, answer: 200, family: 3000 } });
}, timeout);

test.each(["edit", "answer", "family"] as const)(
  "%s survives a kill at a random moment",
  {
    timeout,
  },
  async (work) => {
    const { survived, story } = await playRound(work, [Math.random()]);
    expect(survived, story).toBe(true);
  },
);
