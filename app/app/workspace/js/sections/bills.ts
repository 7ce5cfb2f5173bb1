/** Subscriptions and bills: the charges that come back, and what they cost in a month and a year. */

import type { PriceChange } from "#js/classify/recurring.ts";
import { type Child, h, setChildren } from "#js/lib/dom.ts";
import { lazyImage } from "#js/lib/icons.ts";
import { plural } from "#js/lib/text.ts";
import { FREQ_LABEL } from "#js/repeats.ts";
import type { Transaction } from "#js/store.ts";
import { _cachedPriceChanges } from "../actions/price-changes.ts";
import {
  _buildBills,
  _groupBills,
  _nextChargeLabel,
  type BillEntry,
  type BillGroup,
} from "../model/bills.ts";
import { state } from "../state/state.ts";
import { _iconUrl, _loadIcons } from "./bill-icons.ts";
import { nothingYet } from "./nothing-yet.ts";

/**
 * This strip and `billsBody` stay on the page for good. Each render only replaces their children.
 */
const billsSummaryStrip = h("div", { id: "billsSummaryStrip" });
const billsBody = h("div", { id: "billsBody" });
/** Nothing in it can be pressed, so the keyboard scrolls it by being on the page itself. */
export const billsPage = h(
  "div",
  { class: "bills-page", role: "region", "aria-label": "Bills", tabindex: 0 },
  billsSummaryStrip,
  billsBody,
);

/**
 * A single element is built once and put back whenever there are no groups, so it must not be
 * altered for one particular render.
 */
const NOTHING_FOUND = nothingYet(
  "No recurring charges detected",
  "Import 3+ months of transactions to see subscriptions and bills here.",
  h("div", { class: "bills-sign", "aria-hidden": "true" }, "📋"),
);

/** Shows the bills among the loaded rows. */
export function renderBillsSection(): Promise<void> {
  // Both values are read at the moment of the call, so a later change to either shows only after
  // another render.
  return renderBillsInline({ data: state.ALL_DATA, priceChanges: _cachedPriceChanges });
}

/**
 * Clears the summary and shows "Loading…" at once, then fills both parts when the icon names are
 * there. With no data it ends with `NOTHING_FOUND` under a summary of zero.
 */
export async function renderBillsInline({
  data = [],
  priceChanges = [],
}: {
  data?: readonly Transaction[];
  priceChanges?: readonly PriceChange[];
} = {}): Promise<void> {
  setChildren(billsSummaryStrip);
  setChildren(billsBody, h("p", { class: "bills-note" }, "Loading…"));
  const bills = _buildBills(data, priceChanges);
  // A failed fetch gives an empty list instead of an error, so the bills still appear. Overlapping
  // calls wait for the same promise and resume in the order they were made, so the data of the
  // latest call is what remains.
  const iconNames = await _loadIcons();
  setChildren(billsSummaryStrip, ...summary(bills));
  const groups = _groupBills(bills).map((group) => renderGroup(group, iconNames));
  setChildren(billsBody, ...(groups.length > 0 ? groups : [NOTHING_FOUND]));
}

/** The section has nothing to close. Markup may still call this. */
export function closeBills(): void {}

/**
 * The yearly figure is twelve times the unrounded monthly sum: 15.5 a month gives "$15.50" and
 * "$186". The count of price changes covers only bills that carry a `priceChange`, and its badge
 * is left out at zero.
 */
function summary(bills: readonly BillEntry[]): Child[] {
  const monthly = monthlyCost(bills);
  const changed = bills.filter(({ priceChange }) => priceChange).length;
  return [
    figure("Monthly Total", dollars(monthly)),
    figure("Annual Est.", `$${(12 * monthly).toFixed(0)}`),
    h(
      "div",
      { class: "bills-count" },
      h("span", {}, plural(bills.length, "recurring charge")),
      changed > 0 && badge(`⚠ ${plural(changed, "price change")}`),
    ),
  ];
}

function figure(caption: string, amount: string): HTMLElement {
  return h(
    "div",
    {},
    h("div", { class: "quib-caption" }, caption),
    h("div", { class: "bills-figure" }, amount),
  );
}

/**
 * The sum in the header is per month even for a group of yearly charges, since `monthlyCost` adds
 * `monthlyAmount` and not the amount charged.
 */
function renderGroup({ title, bills }: BillGroup, iconNames: readonly string[]): HTMLElement {
  return h(
    "div",
    { class: "bills-group" },
    h(
      "div",
      { class: "bills-hdr" },
      h("h2", {}, title),
      h("span", {}, `${dollars(monthlyCost(bills))}/mo`),
    ),
    h("ul", {}, ...bills.map((bill) => renderBill(bill, _iconUrl(bill, iconNames)))),
  );
}

/**
 * `amount` is what one charge costs, and `monthlyAmount` is its share of a month. The second is
 * shown only if the frequency is not monthly, where it would repeat the first. Without a label for
 * the next charge, the note ends after the frequency.
 */
function renderBill(bill: BillEntry, icon: string | undefined): HTMLElement {
  const { desc, amount, monthlyAmount, frequency, priceChange } = bill;
  const next = _nextChargeLabel(bill.lastSeen, bill.intervalDays, new Date());
  return h(
    "li",
    { class: "bills-row" },
    pictureOf(icon),
    h(
      "div",
      { class: "bills-info" },
      h(
        "div",
        { class: "bills-name" },
        h("span", { class: "quib-cut" }, desc),
        priceChange && badge(priceChange.newAmount < priceChange.oldAmount ? "price↓" : "price↑"),
      ),
      h("div", { class: "bills-note" }, FREQ_LABEL[frequency], next && ` · Next: ${next}`),
    ),
    h(
      "div",
      { class: "bills-amounts" },
      h("div", { class: "bills-amount" }, dollars(amount)),
      h("div", { class: "bills-note" }, frequency !== "monthly" && `${dollars(monthlyAmount)}/mo`),
    ),
  );
}

function pictureOf(src: string | undefined): HTMLElement {
  if (!src) return h("span", { class: "bills-icon ws-letter", "aria-hidden": "true" }, "$");
  // The callback removes only the image. The span around it stays, so the row keeps its place for
  // an icon.
  const image = lazyImage(src, () => image.remove());
  return h("span", { class: "bills-icon" }, image);
}

function badge(text: string): HTMLElement {
  return h("span", { class: "bills-badge" }, text);
}

/**
 * Starts from 0, so an empty list costs 0 rather than making `reduce` throw. The summary and the
 * group headers both use it.
 */
function monthlyCost(bills: readonly BillEntry[]): number {
  return bills.reduce((sum, { monthlyAmount }) => sum + monthlyAmount, 0);
}

function dollars(amount: number): string {
  return `$${amount.toFixed(2)}`;
}
