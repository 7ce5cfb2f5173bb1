/** The Settings view and its backup file, over 100,000 stored rows. */

import { requestResult } from "#js/lib/idb.ts";
import { getDB } from "#js/store.ts";
import { onExport } from "../../app/app/next/js/views/settings/data.ts";
import { mount, TABS } from "../../app/app/next/js/views/settings.ts";
import { AN_INSTANT, type Figure } from "./figure.ts";
import { showView } from "./shell-view.ts";
import { atRest, painted, time } from "./time.ts";

const open = () => showView(mount, ".settings__row");

/** Throws if the work opens the store of transactions. */
async function withoutReading(work: () => Promise<number>): Promise<number> {
  // Keeps the browser's own method, which the replacement below must call to go on working. The
  // prototype is not restored afterwards, which relies on every measurement getting a new page.
  const { objectStore } = IDBTransaction.prototype;
  let hasRead = false;
  // A `function` and not an arrow, because `this` has to be the transaction on which it was
  // called.
  IDBTransaction.prototype.objectStore = function (name) {
    hasRead ||= name === "transactions";
    return objectStore.call(this, name);
  };
  const taken = await work();
  // Reads that start only after the timed work are caught too, without adding to `taken`.
  await atRest();
  if (hasRead) throw new Error("Settings read the transactions.");
  return taken;
}

/**
 * Opens Settings once, untimed, then times each tab by itself. Tabs that take 20, 60 and 35 ms
 * give 60.
 */
async function slowestTab(): Promise<number> {
  const host = await open();
  const times: number[] = [];
  for (const { id } of TABS) {
    await atRest();
    const show = async () => {
      host.querySelector<HTMLElement>(`[data-tab=${id}]`)?.click();
      await painted();
      // The paint before this loop gives the tab a chance to show its loading text. The loop then
      // waits until that text is gone from the whole host.
      while (host.textContent?.includes("Loading")) await painted();
    };
    times.push(await time(show));
    if (id === "help" && !host.querySelector(".help__title")) throw new Error("Help is empty.");
  }
  return Math.max(...times);
}

async function timeExport(): Promise<number> {
  let isOffered = false;
  // The browser saves the file in a process of its own, after the page's work is done.
  HTMLAnchorElement.prototype.click = () => {
    // Stands in for the download, so the flag shows that the export got as far as clicking a link.
    isOffered = true;
  };
  const taken = await time(onExport);
  if (!isOffered) throw new Error("The export offered no file.");
  return taken;
}

export const figures: Figure[] = [
  {
    work: "settings: open it over 100,000 stored rows",
    measure: () => withoutReading(() => time(open)),
    yardstick: AN_INSTANT,
    goal: 1,
    store: "large",
  },
  {
    work: "settings: paint the slowest of its tabs",
    measure: () => withoutReading(slowestTab),
    yardstick: AN_INSTANT,
    goal: 1,
    store: "large",
  },
  {
    work: "settings: export 100,000 rows as a backup",
    measure: timeExport,
    yardstick: {
      name: "getAll and an indented JSON.stringify",
      async measure() {
        // A transaction closes once it has no pending requests and control returns to the event
        // loop, so `getAll` must follow without a wait in between.
        const store = (await getDB()).transaction("transactions").objectStore("transactions");
        return time(async () => JSON.stringify(await requestResult(store.getAll()), null, 2));
      },
    },
    goal: 1.3,
    rounds: 3,
    store: "large",
  },
];
