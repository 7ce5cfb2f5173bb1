/** The Charts, Bills and Subscriptions views over ten years of a household. */

import { required } from "#js/lib/required.ts";
import type { ViewModule } from "../../app/app/next/js/view.ts";
import * as bills from "../../app/app/next/js/views/bills.ts";
import * as charts from "../../app/app/next/js/views/charts.ts";
import * as subscriptions from "../../app/app/next/js/views/subscriptions.ts";
import { AN_INSTANT, type Figure } from "./figure.ts";
import { RECURRING_CHARGES } from "./household-store.ts";
import { READING_ALL } from "./reading-all.ts";
import { showView } from "./shell-view.ts";
import { atRest, painted, time } from "./time.ts";

export const figures: Figure[] = [
  {
    work: "charts: open it over 100,000 stored rows",
    measure: () => time(showCharts),
    yardstick: READING_ALL,
    goal: 1.3,
    store: "household",
  },
  {
    work: "charts: select a category, to the repainted view",
    measure: timeSelection,
    yardstick: AN_INSTANT,
    goal: 1,
    store: "household",
  },
  {
    work: "bills: open it over 100,000 stored rows",
    // The seeded household has one monthly plan for each recurring charge, so at least 100 rows
    // are expected.
    measure: () => timeBillList(bills, RECURRING_CHARGES),
    yardstick: READING_ALL,
    goal: 1.5,
    store: "household",
  },
  {
    work: "bills: open Subscriptions over 100,000 stored rows",
    // The seeding tags every second charge as a subscription, which makes 50 of the 100.
    measure: () => timeBillList(subscriptions, RECURRING_CHARGES / 2),
    yardstick: READING_ALL,
    goal: 1.5,
    store: "household",
  },
];

function showCharts(): Promise<HTMLElement> {
  return showView(charts.mount, ".charts-row");
}

/** Presses Enter, because a click first waits to see whether a second one follows. */
async function timeSelection(): Promise<number> {
  const host = await showCharts();
  // `:nth-child` counts all children of the parent, so this finds a row only where the second
  // child is one.
  const row = host.querySelector(".charts-row:nth-child(2)");
  required(row, "Charts has no second category.");
  await atRest();
  const taken = await time(() => {
    // The event does not bubble by default, so a plain listener on an ancestor would not hear it.
    row.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter" }));
    return painted();
  });
  // Without this check, a key press that selected nothing would pass as a fast repaint.
  required(host.querySelector("[aria-pressed=true]"), "No category was selected.");
  return taken;
}

/**
 * Times the mounting until `.cl-page` has been painted, and counts the rows only after the clock
 * has stopped. More rows than `leastRows` are accepted, but 49 where 50 are due makes it throw, so
 * a half-filled list cannot pass as a quick one. The count covers the whole document, which works
 * because each measurement has a page to itself.
 */
async function timeBillList(view: ViewModule, leastRows: number): Promise<number> {
  const taken = await time(() => showView(view.mount, ".cl-page"));
  const count = document.querySelectorAll(".cl-row").length;
  if (count < leastRows) throw new Error(`Only ${count} of ${leastRows} charges are listed.`);
  return taken;
}
