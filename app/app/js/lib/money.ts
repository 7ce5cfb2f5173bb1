/** Amounts as the screens show them. */

export interface MoneyFormat {
  /** Which signs are written: the minus alone unless told otherwise. */
  sign?: "minus" | "both" | "none";
  /** Whole dollars, thousands, millions or billions: "$42", "$3K". */
  compact?: boolean;
}

const UNITS = [
  [1e9, "B"],
  [1e6, "M"],
  [1e3, "K"],
] as const;

const withCents = new Intl.NumberFormat(undefined, {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});

export function formatMoney(amount: number, { sign = "minus", compact }: MoneyFormat = {}): string {
  const size = Math.abs(amount);
  const figure = `$${compact ? inWholeUnits(size) : withCents.format(size)}`;
  if (sign === "none") return figure;
  if (amount < 0) return `−${figure}`;
  return sign === "both" ? `+${figure}` : figure;
}

function inWholeUnits(size: number): string {
  const [unit, letter] = UNITS.find(([least]) => size >= least) ?? [1, ""];
  return `${Math.round(size / unit)}${letter}`;
}
