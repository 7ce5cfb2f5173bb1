/** Net worth at the end of each month or year, from the first transaction to the last. */

import type { BalanceStep } from "./balances.ts";
import { dayFormat, endOfMonth, monthsBetween } from "./lib/days.ts";
import { sumMoney } from "./lib/money.ts";

export type Granularity = "month" | "year";

/** The three lists have one entry for each period, oldest first. */
export interface NetWorthSeries {
  series: number[];
  labels: string[];
  /** 23:59:59 on each period's last day. */
  periodEnds: Date[];
  granularity: Granularity;
}

const LABELS: Record<Granularity, (date: Date) => string> = {
  month: dayFormat({ month: "short", year: "2-digit" }),
  year: (date) => String(date.getFullYear()).padStart(4, "0"),
};

export function netWorthSeries(
  steps: readonly BalanceStep[],
  granularity: Granularity,
): NetWorthSeries {
  const periodEnds = periodEndsOf(steps, granularity);
  const series = netWorthAt(steps, periodEnds);
  return { series, labels: periodEnds.map(LABELS[granularity]), periodEnds, granularity };
}

/** Returns what all accounts together are worth at each of the moments, which must ascend. */
export function netWorthAt(steps: readonly BalanceStep[], moments: readonly Date[]): number[] {
  const values = new Map<string, number>();
  let next = 0;
  return moments.map((moment) => {
    const limit = moment.getTime();
    for (let step = steps[next]; step && step.date.getTime() <= limit; step = steps[next]) {
      values.set(step.account, step.value);
      next += 1;
    }
    return sumMoney([...values.values()], (value) => value);
  });
}

/** Returns the index of the period that holds `moment`, or of the nearest one. */
export function periodAt({ periodEnds }: NetWorthSeries, moment: Date): number {
  const index = periodEnds.findIndex((end) => end.getTime() >= moment.getTime());
  return index < 0 ? periodEnds.length - 1 : index;
}

function periodEndsOf(steps: readonly BalanceStep[], granularity: Granularity): Date[] {
  const [first, last] = [steps[0]?.date, steps.at(-1)?.date];
  if (!first || !last) return [];
  if (granularity === "month") {
    const length = monthsBetween(first, last) + 1;
    return Array.from({ length }, (_, index) => endOfMonth(first, index));
  }
  const length = last.getFullYear() - first.getFullYear() + 1;
  const toDecember = 11 - first.getMonth();
  return Array.from({ length }, (_, index) => endOfMonth(first, toDecember + 12 * index));
}
