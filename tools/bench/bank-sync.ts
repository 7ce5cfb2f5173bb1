/** A sync with a linked bank, whose service answers at once, over 100,000 stored rows. */

import { slices } from "#js/lib/lists.ts";
import { sampleRows } from "#js/store/sample-rows.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import {
  deleteTransactionsByIds,
  getTransactionCount,
  importTransactions,
  storeNewRows,
} from "#js/store.ts";
import { countStored } from "../../app/app/workspace/js/data-ops/bank-connect.ts";
import {
  type PlaidTransaction,
  saveLinkedAccounts,
  syncAllAccounts,
} from "../../app/app/workspace/js/data-ops/bank-link.ts";
import type { Figure } from "./figure.ts";
import { ROWS } from "./statement.ts";
import { atRest, time } from "./time.ts";

const SYNCED = 10_000;
/** The aggregator's largest page. */
const PAGE = 500;

export const figures: Figure[] = [
  {
    work: "bank sync of 10,000 rows",
    measure: () =>
      timeAdding(async () => {
        answerInPages();
        const item = { item_id: "1", institution_name: "First", accounts: [], connected_at: "" };
        await saveLinkedAccounts([{ ...item, cursor: "0" }]);
        return () => syncAllAccounts("user", countStored().store);
      }),
    yardstick: {
      name: "storing finished rows",
      measure: () =>
        timeAdding(async () => {
          const rows = newRows();
          return () => storeNewRows(rows);
        }),
    },
    goal: 1.5,
    rounds: 3,
    store: "scratch",
  },
];

/** Times the work that `prepare` returns, and removes the rows that it has added. */
async function timeAdding(prepare: () => Promise<() => Promise<unknown>>): Promise<number> {
  if ((await getTransactionCount()) !== ROWS) {
    await deleteDatabase();
    await importTransactions(sampleRows(ROWS));
  }
  const work = await prepare();
  await atRest();
  const taken = await time(work);
  if ((await getTransactionCount()) !== ROWS + SYNCED) throw new Error("Not all rows were stored.");
  const { addedIds } = await importTransactions(sampleRows(1));
  const last = addedIds[0] ?? 0;
  await deleteTransactionsByIds(Array.from({ length: SYNCED + 1 }, (_, index) => last - index));
  return taken;
}

/** Payments that are not stored yet, on days that have others. */
function newRows() {
  return sampleRows(SYNCED, 2).map(({ date = "", raw = "", amount }, index) => ({
    ...{ date, raw: `${raw} ${index}`, desc: raw, amount, account: "First" },
    ...{ source: "plaid", plaid_id: `t${index}`, cat: "Other", sub: "" },
  }));
}

/** Takes the place of the network. The cursor is the number of the next page. */
function answerInPages(): void {
  const pages = slices(newRows(), PAGE).map((rows) =>
    rows.map(
      ({ date, raw, desc, amount, plaid_id }): PlaidTransaction => ({
        ...{ date, merchant_name: raw, name: desc, amount: -amount, transaction_id: plaid_id },
      }),
    ),
  );
  globalThis.fetch = async (_url, options) => {
    const next = Number(JSON.parse(String(options?.body)).cursor) + 1;
    const has_more = next < pages.length;
    return Response.json({ added: pages[next - 1], next_cursor: String(next), has_more });
  };
}
