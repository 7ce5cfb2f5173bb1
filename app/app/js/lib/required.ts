/** Throws if a required argument is falsy, typically an element that the caller did not find. */
export function required<T>(value: T, message: string): asserts value is NonNullable<T> {
  if (!value) throw new Error(message);
}
