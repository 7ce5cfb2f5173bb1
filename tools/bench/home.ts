/** The Home view over ten years of a household. */

import { addDays, dayText } from "#js/lib/days.ts";
import { required } from "#js/lib/required.ts";
import { mount } from "../../app/app/next/js/views/home.ts";
import { AN_INSTANT, type Figure } from "./figure.ts";
import { READING_ALL } from "./reading-all.ts";
import { showView } from "./shell-view.ts";
import { atRest, painted, time } from "./time.ts";

export const figures: Figure[] = [
  {
    work: "home: open it over 100,000 stored rows",
    measure: () => time(showHome),
    yardstick: READING_ALL,
    goal: 1.3,
    store: "household",
  },
  {
    work: "home: another as-of, to the repainted view",
    // The date field and the pills go through the same `timeChange`, so opening Home is left out
    // of both figures.
    measure: () =>
      timeChange<HTMLInputElement>(".home-as-of input", (field) => {
        // 400 days back still lies within the ten seeded years, so the new day has rows behind it.
        field.value = dayText(addDays(new Date(), -400));
        // Setting `value` from a script fires no event, so the view would not hear of the new day
        // without this.
        field.dispatchEvent(new Event("change"));
      }),
    yardstick: AN_INSTANT,
    goal: 1,
    store: "household",
  },
  {
    work: "home: another granularity, to the repainted view",
    measure: () => timeChange(".home [aria-pressed=false]", (pill) => pill.click()),
    yardstick: AN_INSTANT,
    goal: 1,
    store: "household",
  },
];

function showHome(): Promise<HTMLElement> {
  return showView(mount, ".home-recent");
}

async function timeChange<Control extends HTMLElement>(
  selector: string,
  use: (control: Control) => void,
): Promise<number> {
  // Opening happens before the clock starts, so only the change and its repaint are counted.
  const host = await showHome();
  const control = host.querySelector<Control>(selector);
  required(control, `Home has no ${selector}`);
  await atRest();
  const before = host.textContent;
  const taken = await time(() => {
    use(control);
    return painted();
  });
  // Only the text is compared. A control that did nothing would otherwise pass as a very fast
  // change.
  if (host.textContent === before) throw new Error("Home did not change.");
  return taken;
}
