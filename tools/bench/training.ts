/** Offering 100,000 stored rows to the model's training. */

import { Training } from "../../app/app/workspace/js/tools/training/modal.ts";
import type { Figure } from "./figure.ts";
import { READING_ALL } from "./reading-all.ts";
import { atRest, painted, time } from "./time.ts";
import { openWorkspace } from "./workspace.ts";

export const figures: Figure[] = [
  {
    work: "training: open it over 100,000 stored rows, to the first card",
    async measure() {
      await openWorkspace();
      await atRest();
      // The workspace is open and idle before the clock starts, so its own opening isn't counted.
      return time(async () => {
        await Training.openTrainingModal();
        await painted();
        // This runs inside the timed work, after the paint: a modal that opens without a card
        // fails the round instead of giving a short time.
        if (!document.querySelector(".trn-text")) throw new Error("No card is shown.");
      });
    },
    yardstick: READING_ALL,
    goal: 1.5,
    store: "large",
  },
];
