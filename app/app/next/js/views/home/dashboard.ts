/**
 * Lays out Home and holds its as-of. The date field and the chart stay on the page while the figures
 * around them are rendered again, so that they keep the focus and what has been typed.
 */

import { type History, summarize } from "#js/home-figures.ts";
import { h } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import type { Transaction } from "../../data/store-adapter.ts";
import { accountsCard } from "./accounts-card.ts";
import { createAsOfBar } from "./as-of-bar.ts";
import { categoriesCard } from "./categories-card.ts";
import { createChartCard } from "./chart-card.ts";
import { recentCard } from "./recent-card.ts";
import { createTiles } from "./tiles.ts";

export interface DashboardActions {
  navigate(view: string): void;
  edit(row: Transaction): void;
}

export interface Dashboard {
  el: HTMLElement;
  /** Shows newly loaded rows, and keeps the chosen as-of. */
  show(history: History): void;
  destroy(): void;
}

export function createDashboard({ navigate, edit }: DashboardActions): Dashboard {
  let history: History | undefined;
  /** Without a chosen as-of, the figures follow the latest transaction. */
  let chosen: Date | undefined;

  const asOfBar = createAsOfBar(choose);
  const chart = createChartCard(choose);
  const tiles = createTiles(navigate);
  const cards = h("div", { class: "home-cards" });
  const el = h("div", { class: "home-page" }, asOfBar.el, tiles.el, chart.el, cards);

  function choose(asOf: Date | undefined): void {
    chosen = asOf;
    render();
  }

  function render(): void {
    if (!history) return;
    const asOf = chosen ?? history.latest;
    const figures = summarize(history, asOf);
    asOfBar.show(history.latest, chosen);
    tiles.show(figures, asOf);
    keepingFocus(cards, () =>
      cards.replaceChildren(
        recentCard(figures.recent, edit),
        accountsCard(figures.groups),
        categoriesCard(figures.topCategories),
      ),
    );
    chart.show(history.steps, asOf);
  }

  function show(loaded: History): void {
    history = loaded;
    render();
  }

  return { el, show, destroy: chart.destroy };
}
