/** What the card list shows for one bill. */

import type { BillRow } from "#js/bill-figures.ts";
import { monthlyTotals } from "#js/chart-figures.ts";
import { classes, svg } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import { shortRelativeTime } from "#js/lib/relative-time.ts";
import { iconUrl, resolveMerchantIconSlug } from "#js/merchant-icons.ts";
import { FREQ_LABEL } from "#js/repeats.ts";
import type { CardListRow } from "#js/ui/card-list.ts";
import { picture } from "#js/ui/picture.ts";
import type { Transaction } from "../../data/store-adapter.ts";

/** The measures of the strip of monthly bars, in pixels. */
const BARS = { width: 96, height: 28, gap: 2 };

/**
 * The caller passes one `now` for all rows, so the bars and the relative dates refer to the same
 * moment. A bill without a category shows its cadence alone, as in "Monthly" instead of "Housing ·
 * Monthly".
 */
export function rowBinding(bill: BillRow, now: Date): CardListRow<BillRow> {
  const { merchant, cat, info } = bill;
  const cadence = FREQ_LABEL[info.frequency];
  return {
    id: merchant,
    leading: merchantIconNode(merchant),
    info: { primary: merchant, caption: cat ? `${cat} · ${cadence}` : cadence },
    middle: spendMiniBar(bill.charges, now),
    trailing: {
      primary: `${formatMoney(bill.perMonth)}/mo`,
      secondary: `${info.occurrences}× · last ${shortRelativeTime(info.lastSeen, now)}`,
    },
  };
}

function merchantIconNode(name: string): HTMLElement {
  // A merchant without a known slug gets one made from its name: "Hill Rentals" becomes
  // "hillrentals". A name without any Latin letter or digit leaves an empty slug.
  const slug = resolveMerchantIconSlug(name) ?? name.toLowerCase().replace(/[^a-z0-9]/g, "");
  return picture(iconUrl(slug), name);
}

/** Draws one bar for each of the last twelve months, and a stub for a month without a charge. */
function spendMiniBar(charges: readonly Transaction[], now: Date): SVGElement {
  const sums = monthlyTotals(charges, now).map(({ spend }) => spend);
  // The floor of one cent avoids a division by zero when no month has a charge.
  const largest = Math.max(0.01, ...sums);
  // The gaps lie only between bars, so twelve bars share 96 − 2 × 11 = 74 pixels, about 6.17 each.
  const width = (BARS.width - BARS.gap * (sums.length - 1)) / sums.length;
  const bars = sums.map((sum, index) => {
    // Heights are relative to this bill's own largest month, so they cannot be compared between
    // rows. With a largest month of 1500, a sum of 750 gives 14 pixels.
    const height = Math.max(1, (sum / largest) * BARS.height);
    return svg("rect", {
      class: classes(sum > 0 && "is-charged"),
      x: (index * (width + BARS.gap)).toFixed(2),
      y: (BARS.height - height).toFixed(2),
      width: width.toFixed(2),
      height: height.toFixed(2),
      rx: 1,
    });
  });
  // The viewBox repeats the pixel size, so one unit in the bars is one pixel.
  const { width: fullWidth, height: fullHeight } = BARS;
  const box = { width: fullWidth, height: fullHeight, viewBox: `0 0 ${fullWidth} ${fullHeight}` };
  return svg("svg", { class: "bills-bars", ...box, "aria-hidden": "true" }, ...bars);
}
