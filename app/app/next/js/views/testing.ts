/** What the views' tests share: a view over stored rows, and ways to work in its table. */

import { expect, onTestFinished, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { sampleRow } from "#js/store/sample-rows.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { importTransactions, type TransactionFields } from "#js/store.ts";
import { all, one, stage } from "#js/ui/testing.ts";
import { setState } from "../app-state.ts";
import type { ViewModule } from "../view.ts";

/** It is unmounted when the test ends. */
export function mountOnStage(view: ViewModule, params: Record<string, string> = {}) {
  const host = stage("width: 1000px; height: 690px; overflow: auto");
  const context = { params, navigate: vi.fn(), refresh: vi.fn() };
  const handle = view.mount(host, context);
  onTestFinished(() => {
    handle.unmount?.();
    setState({ filters: [], sortKey: "date", sortDir: "desc" });
  });
  return { host, ...context, ...handle };
}

/** The rows are all that is stored. They have the ids 1, 2, …, and are of one day unless they say otherwise. */
export async function openList(
  view: ViewModule,
  rows: readonly Partial<TransactionFields>[],
  params?: Record<string, string>,
) {
  await deleteDatabase();
  await importTransactions(rows.map(sampleRow));
  const mounted = mountOnStage(view, params);
  await expect.poll(() => all(".tv-table")).toHaveLength(1);
  return mounted;
}

export const shownIds = () => all(".tv-tr").map(({ dataset }) => Number(dataset.key));

export const rowOf = (id: number) => one(`.tv-tr[data-key="${id}"]`);

export async function select(...ids: number[]): Promise<void> {
  for (const [index, id] of ids.entries()) {
    await userEvent.click(rowOf(id), { modifiers: index > 0 ? ["Control"] : [] });
  }
}

/** In the picker that is open. */
export const pickCategory = (query: string) => userEvent.keyboard(`${query}{Enter}`);

export const search = (text: string) => setState({ filters: [text] });
