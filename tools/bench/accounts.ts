/** The Accounts view over ten years of a household. */

import { mount } from "../../app/app/next/js/views/accounts.ts";
import type { Figure } from "./figure.ts";
import { READING_ALL } from "./reading-all.ts";
import { showView } from "./shell-view.ts";
import { time } from "./time.ts";

export const figures: Figure[] = [
  {
    work: "accounts: open it over 100,000 stored rows",
    // Each round calls this in a newly opened page on the household store, so the clock covers a
    // mount with no view shown before it.
    measure: () => time(() => showView(mount, ".cl-row")),
    yardstick: READING_ALL,
    goal: 1.3,
    store: "household",
  },
];
