/** What a running balance tells about the amounts beside it. */

interface Entry {
  amount: number;
  balance: number;
}

export interface BalanceSteps {
  /** How often the balance changed by exactly the row's amount: as its sign says, or against it. */
  agreed: number;
  opposed: number;
}

/** The steps of rows in the order in which they were booked. */
export function countSteps(rows: readonly Entry[]): BalanceSteps {
  let agreed = 0;
  let opposed = 0;
  let before: number | undefined;
  for (const { amount, balance } of rows) {
    const change = balance - (before ?? balance);
    before = balance;
    if (isZero(amount) || isZero(change)) continue;
    if (isZero(change - amount)) agreed += 1;
    else if (isZero(change + amount)) opposed += 1;
  }
  return { agreed, opposed };
}

/** Less than half a cent. */
export function isZero(amount: number): boolean {
  return Math.abs(amount) < 0.005;
}
