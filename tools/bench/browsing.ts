/** The Transactions view over 100,000 stored rows. */

import { setState } from "../../app/app/next/js/app-state.ts";
import { mount } from "../../app/app/next/js/views/transactions.ts";
import { AN_INSTANT, type Figure } from "./figure.ts";
import { READING_ALL } from "./reading-all.ts";
import { showView } from "./shell-view.ts";
import { painted, time } from "./time.ts";

/**
 * Nine letters, so a search gives nine timings. It must stay in lower case, because the check in
 * searchList compares it with lowered row text.
 */
const SEARCH = "starbucks";
/** From seeing the list to the first key, and from key to key, for someone who is quick. */
const [REACH_MS, KEY_MS] = [500, 100];

export const figures: Figure[] = [
  {
    work: "list: open it over 100,000 stored rows",
    measure: () => time(showList),
    yardstick: READING_ALL,
    goal: 1.3,
    store: "large",
  },
  {
    work: "list: the slowest key of a search, to the repainted list",
    measure: searchList,
    yardstick: AN_INSTANT,
    goal: 1,
    store: "large",
  },
];

/**
 * Types the word as growing prefixes, "s", "st", "sta", and times each from the state change to
 * the next paint. The pauses between keys stay outside the clock.
 */
async function searchList(): Promise<number> {
  await showList();
  const taken: number[] = [];
  for (let keys = 1; keys <= SEARCH.length; keys += 1) {
    await new Promise((resolve) => setTimeout(resolve, keys === 1 ? REACH_MS : KEY_MS));
    const press = () => {
      setState({ filters: [SEARCH.slice(0, keys)] });
      return painted();
    };
    taken.push(await time(press));
  }
  // A filter that matches nothing leaves little to paint, and its good figure would hide the
  // failure.
  if (!document.querySelector(".tv-tr")?.textContent?.toLowerCase().includes(SEARCH)) {
    throw new Error("The search found nothing.");
  }
  // The maximum keeps one slow key from vanishing among eight quick ones.
  return Math.max(...taken);
}

function showList(): Promise<HTMLElement> {
  return showView(mount, ".tv-tr");
}
