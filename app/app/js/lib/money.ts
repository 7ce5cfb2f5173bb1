/** Amounts as the screens show them. */

export interface MoneyFormat {
  /** Which signs are written: the minus alone unless told otherwise. */
  sign?: "minus" | "both" | "none";
  /** "$1,234.50" unless told otherwise, "$1,235" when whole, and "$1K" when compact. */
  form?: keyof typeof FORMS;
}

const UNITS = [
  [1e9, "B"],
  [1e6, "M"],
  [1e3, "K"],
] as const;

const FORMS = { cents: withDecimals(2), whole: withDecimals(0), compact: inWholeUnits };

export function formatMoney(amount: number, format: MoneyFormat = {}): string {
  const { sign = "minus", form = "cents" } = format;
  const figure = `$${FORMS[form](Math.abs(amount))}`;
  if (sign === "none") return figure;
  if (amount < 0) return `−${figure}`;
  return sign === "both" ? `+${figure}` : figure;
}

/** A stored amount, which a backup may have brought in any shape. What is no number counts as 0. */
export function numberOf(value: unknown): number {
  return Number(value) || 0;
}

/** A sum without the dust that adding leaves, which would make a "−$0.00" of nothing. */
export function toCents(amount: number): number {
  return Math.round(amount * 100) / 100 || 0;
}

function withDecimals(digits: number): (size: number) => string {
  const options = { minimumFractionDigits: digits, maximumFractionDigits: digits };
  return new Intl.NumberFormat(undefined, options).format;
}

function inWholeUnits(size: number): string {
  const [unit, letter] = UNITS.find(([least]) => size >= least) ?? [1, ""];
  return `${Math.round(size / unit)}${letter}`;
}
