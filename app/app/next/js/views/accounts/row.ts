/** Renders the parts of one account's row. */

import {
  type AccountGroup,
  type AccountStats,
  bankSlugFor,
  formatBalance,
  typeLabelFor,
  utilization,
} from "#js/account-figures.ts";
import { h, svg } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import { relativeTime } from "#js/lib/relative-time.ts";
import { iconUrl } from "#js/merchant-icons.ts";
import type { CardListRow } from "#js/ui/card-list.ts";
import { picture } from "#js/ui/picture.ts";

const WIDTH = 140;
const HEIGHT = 36;
const INSET = 3;

/** Each band holds the utilisations up to its bound. */
const BANDS = [
  [0.3, "low"],
  [0.5, "medium"],
  [0.75, "high"],
] as const;

export function rowBinding(
  stats: AccountStats,
  group: AccountGroup,
  onSetLimit: () => void,
): CardListRow<AccountStats, AccountGroup> {
  const { name, balance, sparkline, creditLimit } = stats;
  const isCredit = group.id === "credit";
  const lacksLimit = isCredit && creditLimit === 0;
  return {
    id: name,
    leading: picture(iconUrl(bankSlugFor(stats)), name),
    info: {
      primary: name,
      caption: typeLabelFor(stats, isCredit),
      captionAction: lacksLimit ? { label: "Set credit limit", onClick: onSetLimit } : null,
    },
    middle: h(
      "div",
      { class: "account-trend" },
      sparklineSvg(sparkline, isCredit),
      isCredit && utilizationBar(balance, creditLimit),
    ),
    trailing: {
      primary: formatBalance(balance, isCredit),
      secondary: relativeTime(stats.lastDate, new Date()),
    },
  };
}

/**
 * An `inverted` line shows the size of the values, so that it rises when a debt grows. The colour
 * follows the signed values either way: more debt is bad news, and more money is good news.
 */
function sparklineSvg(values: readonly number[], inverted: boolean): SVGElement {
  const heights = inverted ? values.map(Math.abs) : values;
  const box = { width: WIDTH, height: HEIGHT, viewBox: `0 0 ${WIDTH} ${HEIGHT}` };
  const line =
    values.length < 2
      ? svg("line", { x1: 4, x2: WIDTH - 4, y1: HEIGHT / 2, y2: HEIGHT / 2 })
      : svg("polyline", { points: pointsOf(heights), "data-tone": toneOf(values) });
  return svg("svg", { class: "account-sparkline", ...box, "aria-hidden": "true" }, line);
}

function pointsOf(values: readonly number[]): string {
  const min = Math.min(...values);
  const range = Math.max(...values) - min || 1;
  const points = values.map((value, index) => {
    const x = INSET + (index * (WIDTH - 2 * INSET)) / (values.length - 1);
    const y = HEIGHT - INSET - ((value - min) / range) * (HEIGHT - 2 * INSET);
    return `${x.toFixed(1)},${y.toFixed(1)}`;
  });
  return points.join(" ");
}

function toneOf(values: readonly number[]): "flat" | "good" | "bad" {
  const [first = 0] = values;
  const change = (values.at(-1) ?? 0) - first;
  if (Math.abs(change) / (Math.abs(first) || 1) < 0.01) return "flat";
  return change > 0 ? "good" : "bad";
}

function utilizationBar(balance: number, creditLimit: number): HTMLElement | undefined {
  const used = utilization(balance, creditLimit);
  if (used === undefined) return undefined;
  const band = BANDS.find(([bound]) => used <= bound)?.[1] ?? "critical";
  const tip = `${Math.round(used * 100)}% of ${formatMoney(creditLimit)} limit`;
  const fill = h("div", { "data-band": band });
  fill.style.width = `${(Math.min(used, 1) * 100).toFixed(1)}%`;
  const props = { class: "account-utilization", "data-tip": tip, role: "img", "aria-label": tip };
  return h("div", props, fill);
}
