/** What a running balance tells about the amounts beside it. */

export interface Entry {
  amount: number;
  balance: number;
}

/** How often the balance changed by exactly the amount: as its sign says, or against it. */
export interface BalanceSteps {
  agreed: number;
  opposed: number;
}

/** Positive where the second row was booked after the first, 0 where that is not known. */
type Order<Row> = (first: Row, second: Row) => number;

export const OLDEST_FIRST = () => 1;
export const NEWEST_FIRST = () => -1;

/** The balance stands after each payment, or before it. */
export function countSteps<Row extends Entry>(
  rows: readonly Row[],
  order: Order<Row>,
  side: "after" | "before" = "after",
): BalanceSteps {
  const steps = { agreed: 0, opposed: 0 };
  rows.forEach((row, index) => {
    const previous = rows[index - 1];
    const direction = previous ? order(previous, row) : 0;
    if (!previous || direction === 0) return;
    const change = direction * (row.balance - previous.balance);
    const { amount } = direction > 0 === (side === "after") ? row : previous;
    if (isZero(amount)) return;
    if (isZero(change - amount)) steps.agreed += 1;
    else if (isZero(change + amount)) steps.opposed += 1;
  });
  return steps;
}

export function exactSteps({ agreed, opposed }: BalanceSteps): number {
  return agreed + opposed;
}

/** Less than half a cent. */
export function isZero(amount: number): boolean {
  return Math.abs(amount) < 0.005;
}
