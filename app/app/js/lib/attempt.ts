/**
 * Returns the action's result, or undefined if it throws. The error is logged only if `report` is
 * given, with `report` as its prefix.
 */
export function attempt<T>(action: () => T, report?: string): T | undefined {
  try {
    return action();
  } catch (error) {
    if (report) console.error(report, error);
    return undefined;
  }
}
