/** The store that all figures with `store: "large"` read: one imported statement of 100,000 rows. */

import { changeLogCount } from "#js/store/change-log.ts";
import { getTransactionCount } from "#js/store.ts";
import { importStatement } from "./importing.ts";
import { ROWS } from "./statement.ts";
import { atRest } from "./time.ts";

/** Runs once in a bench run, before the first figure that needs the store. */
export async function seedLargeStore(): Promise<void> {
  await importStatement();
}

/** Runs before each measurement. Throws if a figure has changed the rows that the others read. */
export async function openLargeStore(): Promise<void> {
  const counts = [await changeLogCount(), await getTransactionCount()];
  if (counts.some((count) => count !== ROWS)) throw new Error("A figure wrote to the large store.");
  await atRest();
}
