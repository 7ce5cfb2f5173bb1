/** Throws where a caller left out what it must give: mostly an element that it did not find. */
export function required<T>(value: T, message: string): asserts value is NonNullable<T> {
  if (!value) throw new Error(message);
}
