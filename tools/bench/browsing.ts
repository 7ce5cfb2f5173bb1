/** The Transactions view over 100,000 stored rows. */

import { h } from "#js/lib/dom.ts";
import { requestResult } from "#js/lib/idb.ts";
import { getDB, getTransactionCount } from "#js/store.ts";
import { setState } from "../../app/app/next/js/app-state.ts";
import { mount } from "../../app/app/next/js/views/transactions.ts";
import "../kit/page-look.ts";
import { importStatement } from "./importing.ts";
import { ROWS } from "./storing.ts";
import { atRest, time } from "./time.ts";

const SEARCH = "starbucks";
/** From seeing the list to the first key, and from key to key, for someone who is quick. */
const [REACH_MS, KEY_MS] = [500, 100];

/** From the mount to the first page, painted. */
export async function openList(): Promise<number> {
  await prepare();
  return time(showList);
}

export async function readAllBare(): Promise<number> {
  await prepare();
  const store = (await getDB()).transaction("transactions").objectStore("transactions");
  return time(() => requestResult(store.getAll()));
}

export async function searchList(): Promise<number> {
  await prepare();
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
  if (!document.querySelector(".tv-tr")?.textContent?.toLowerCase().includes(SEARCH)) {
    throw new Error("The search found nothing.");
  }
  return Math.max(...taken);
}

/** The rows stay for the later rounds; the first, which stores them, does not count. */
async function prepare(): Promise<void> {
  if ((await getTransactionCount()) !== ROWS) await importStatement();
  await atRest();
}

async function showList(): Promise<void> {
  const host = document.body.appendChild(h("div", { style: "height: 100%" }));
  mount(host, { params: {}, navigate() {} });
  while (!host.querySelector(".tv-tr")) await new Promise(requestAnimationFrame);
  await new Promise((resolve) => setTimeout(resolve));
}

/** A timer that is set in a frame runs when that frame has been drawn. */
function painted(): Promise<void> {
  return new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
}
