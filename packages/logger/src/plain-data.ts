/**
 * A copy of logged data that a database and JSON can both hold. Errors keep their name,
 * message and stack; functions, page elements, cycles and the like become a text that names them.
 */
export function plainData(value: unknown): unknown {
  return plain(value, new Map());
}

function plain(value: unknown, copies: Map<object, unknown>): unknown {
  if (typeof value === "function") return `[function ${value.name}]`;
  if (typeof value === "symbol" || typeof value === "bigint") return String(value);
  if (typeof value !== "object" || value === null) return value;
  if (copies.has(value)) return copies.get(value);
  copies.set(value, "[circular]");
  const copy = readable(() => plainObject(value, copies));
  copies.set(value, copy);
  return copy;
}

function plainObject(value: object, copies: Map<object, unknown>): unknown {
  if (value instanceof Date) return new Date(value);
  if (value instanceof Error) {
    return { name: value.name, message: value.message, stack: value.stack };
  }
  if (Array.isArray(value) || value instanceof Map || value instanceof Set) {
    return Array.from(value, (item) => plain(item, copies));
  }
  const kind = Object.prototype.toString.call(value);
  if (kind !== "[object Object]") return kind;
  const fields = Object.keys(value).map((key) => [
    key,
    readable(() => plain(Reflect.get(value, key), copies)),
  ]);
  return Object.fromEntries(fields);
}

/** Getters of logged objects may throw. */
function readable(read: () => unknown): unknown {
  try {
    return read();
  } catch {
    return "[unreadable]";
  }
}
