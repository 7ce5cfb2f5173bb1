/** The value, kept between the bounds. The lower one wins where they cross, and for what is no number. */
export function clamp(value: unknown, min: number, max: number): number {
  if (typeof value !== "number" || Number.isNaN(value)) return min;
  return Math.max(min, Math.min(max, value));
}
