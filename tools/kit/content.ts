/** The kit's page: charts, cards and documents. */

import { svg } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import { type CardListGroup, type CardListRow, createCardList } from "#js/ui/card-list.ts";
import { createMdViewer } from "#js/ui/md-viewer/md-viewer.ts";
import { createPivotChart, type PivotChartOptions } from "#js/ui/pivot-chart.ts";
import "../../app/app/workspace/css/charts.css";
import { withIncome } from "../../app/app/workspace/js/model/rows.ts";
import {
  classicCharts,
  renderCashFlowChart,
  renderDonutChart,
  renderTrendChart,
} from "../../app/app/workspace/js/screen/charts/classic.ts";
import { state } from "../../app/app/workspace/js/state/state.ts";
import { CHART_LOOK, LONG_WORD, logo, payments } from "./payments.ts";
import { click, opened, type Section, tell } from "./specimen.ts";

/**
 * Each chart is opened, clicked into the state to show, copied and closed before the next one
 * starts. The copy stays in its frame after the real popover has closed.
 */
export function showCharts({ specimen, picture }: Section): void {
  const triggers = specimen("Their buttons", { width: "full" });
  // The caller's options come last, so they win over the shared look and the caption.
  const chart = (caption: string, options: PivotChartOptions, ...clicks: string[]) => {
    const { open, close } = createPivotChart(triggers, {
      ...CHART_LOOK,
      title: caption,
      ...options,
    });
    open();
    // click() looks up each selector only when its turn comes, so a later one may name something
    // that an earlier click has drawn. The popover is then looked up again for the picture.
    click(opened(".pc-popup"), ...clicks);
    picture(caption, opened(".pc-popup"));
    close();
  };
  const txns = payments(200);
  // The selector asks for a .pc-sub right after another one, so the click lands on the header in
  // the second of them.
  chart("Bars", { txns, topN: 5 }, ".pc-sub + .pc-sub .pc-sub-hdr");
  chart("Donuts", { txns, topN: 2, subPivotTopN: 1, variant: "pie", icon: "chart-pie" });
  chart("Merchants", { txns, initialDim: "merchant" }, ".pc-show-more");
  chart("Empty", {});
}

/** The workspace draws these only when they are called for, and nothing calls for them yet. */
export function showClassicCharts({ specimen }: Section): void {
  // The renderers are called without arguments, so the payments have to be in the workspace's
  // shared state before they run.
  state.filtered = payments(600).map((payment) => withIncome({ ...payment, raw: payment.desc }));
  for (const render of [renderDonutChart, renderTrendChart, renderCashFlowChart]) render();
  specimen("Of the workspace", { width: "full" }).append(classicCharts);
  classicCharts.hidden = false;
}

interface Account {
  name: string;
  slug?: string;
  balance: number;
}

/**
 * The totals are ready-made text, so a changed balance needs a changed total too: 4480.1 + 8000
 * makes $12,480.10. The second group has no rows.
 */
const GROUPS: CardListGroup<Account>[] = [
  {
    id: "cash",
    label: "Cash",
    total: "$12,480.10",
    delta: "+$320.00",
    deltaKind: "pos",
    deltaLabel: "this month",
    rows: [
      { name: "Chase Checking", slug: "chase", balance: 4480.1 },
      { name: LONG_WORD, balance: 8000 },
    ],
  },
  { id: "credit", label: "Credit Cards", total: "−$812.44", delta: "−$95.20", deltaKind: "neg" },
];

export function showCards({ specimen }: Section): void {
  const onRowActivate = ({ name }: Account) => tell(name);
  const options = { groups: GROUPS, renderRow: accountRow, onRowActivate };
  const { el } = createCardList(specimen("Comfortable", { width: 600 }), options);
  click(el, ".cl-group:last-child .cl-group-hdr");
  createCardList(specimen("Compact", { width: 600 }), { ...options, density: "compact" });
  createCardList(specimen("Empty", { width: 320 }), { emptyText: "Import a statement to begin." });
}

function accountRow({ name, slug, balance }: Account): CardListRow<Account> {
  // With y growing downwards, going from 18 to 3 in a box 20 high draws a line that rises.
  const line = {
    points: "0,18 20,12 40,15 60,6 80,9 100,3",
    fill: "none",
    stroke: "var(--accent)",
  };
  const captionAction = { label: "Set a limit", onClick: () => tell("Set a limit") };
  // The slug decides the row's shape: Chase Checking gets its logo and the line, while the account
  // without a slug gets its first letter and an action in the caption.
  return {
    leading: slug ? logo(slug) : name[0],
    info: { primary: name, caption: "Checking", captionAction: slug ? null : captionAction },
    middle: slug ? svg("svg", { viewBox: "0 0 100 20", height: 24 }, svg("polyline", line)) : null,
    trailing: { primary: formatMoney(balance), secondary: "2 days ago" },
  };
}

/**
 * The backticks are escaped because the document is itself a template literal, which also lets
 * LONG_WORD be filled in.
 */
const DOCUMENT = `# The household's year
What we **agreed**, *more or less*, ~~and then forgot~~. See [the plan](#the-plan), \`budget.csv\`
or [the web](https://example.com). ${LONG_WORD}

## The plan
1. Put the rent aside first
   - even in December
2. Look at the subscriptions

> A ledger that is pleasant to read every day.

| Month | Saved | Note |
|:--|--:|:-:|
| January | $320.00 | good |
| February | $1,095.20 | better |

---
### A sum
\`\`\`text
1200 + 340 = <1540>
\`\`\``;

export function showDocuments({ specimen }: Section): void {
  createMdViewer(specimen("Markdown", { width: 600, boxed: true })).setContent(DOCUMENT);
  createMdViewer(specimen("Empty", { width: 280, height: 140, boxed: true }));
  // Throws whatever it is given. The angle brackets in the message show whether the viewer prints
  // an error as text or as markup.
  const renderer = () => {
    throw new Error("The kit's own, to show <this>");
  };
  createMdViewer(specimen("Failed", { width: 280, boxed: true }), { renderer }).setContent("Text");
}
