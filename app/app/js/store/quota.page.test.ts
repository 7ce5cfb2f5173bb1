/** In the web build the browser sets a quota, which may run out before the disk does. */

import type {} from "@vitest/browser-playwright";
import { afterAll, beforeAll, expect, test } from "vitest";
import { cdp } from "vitest/browser";
import * as store from "../store.ts";
import { readRestoreMark } from "./ledger.ts";
import { sampleRows } from "./sample-rows.ts";

const { origin } = location;
const QUOTA = 3_000_000;

/** These rows take twice the quota, and their random notes cannot be compressed. */
const tooMany = sampleRows(600, 2).map((row) => ({
  ...row,
  notes: String.fromCharCode(...crypto.getRandomValues(new Uint8Array(10_000))),
}));

let before: store.Transaction[];

beforeAll(async () => {
  // The browser caches the free space that it saw during earlier tests, so reset the origin.
  await cdp().send("Storage.clearDataForOrigin", { origin, storageTypes: "all" });
  await cdp().send("Storage.overrideQuotaForOrigin", { origin, quotaSize: QUOTA });
  await store.storeNewRows(sampleRows(100));
  before = await store.getTransactions();
});

afterAll(async () => {
  await cdp().send("Storage.overrideQuotaForOrigin", { origin });
});

test.each([
  ["an import", () => store.storeNewRows(tooMany)],
  ["a restore", () => store.importJSON({ transactions: tooMany })],
])("%s that finds no room says so, and leaves what was there", async (_, work) => {
  await expect(work()).rejects.toMatchObject({ name: "QuotaExceededError" });
  expect(await store.getTransactions()).toEqual(before);
  expect(await readRestoreMark()).toBeUndefined();
});
