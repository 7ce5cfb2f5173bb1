/** Questions asked of values that came from outside. */

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** What to show of a caught failure, which may be anything that was thrown. */
export function messageOf(failure: unknown): string {
  return (failure instanceof Error && failure.message) || String(failure);
}
