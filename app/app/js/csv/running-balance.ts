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

/** Of rows in the order of booking; the balance stands after each payment, or before it. */
export function countSteps(
  rows: readonly Entry[],
  side: "after" | "before" = "after",
): BalanceSteps {
  const steps = { agreed: 0, opposed: 0 };
  rows.forEach((row, index) => {
    const previous = rows[index - 1];
    if (!previous) return;
    const change = row.balance - previous.balance;
    const { amount } = side === "after" ? row : previous;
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
