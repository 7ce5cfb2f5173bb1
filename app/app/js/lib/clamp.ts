/** Limits `value` to the range. Returns `min` if `value` is not a number or `min` exceeds `max`. */
export function clamp(value: unknown, min: number, max: number): number {
  if (typeof value !== "number" || Number.isNaN(value)) return min;
  return Math.max(min, Math.min(max, value));
}
