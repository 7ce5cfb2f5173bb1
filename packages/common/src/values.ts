/** Helpers for values of unknown type. */

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** Returns a message for a caught value, which need not be an `Error`. */
export function messageOf(failure: unknown): string {
  return (failure instanceof Error && failure.message) || String(failure);
}
