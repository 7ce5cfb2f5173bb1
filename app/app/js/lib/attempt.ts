/** The action's result, or undefined where it throws. With a `report`, the failure is logged under it. */
export function attempt<T>(action: () => T, report?: string): T | undefined {
  try {
    return action();
  } catch (error) {
    if (report) console.error(report, error);
    return undefined;
  }
}
