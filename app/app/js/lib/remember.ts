/** Functions with a memory, for answers that hang on their one argument alone. */

interface Memory<Key, Answer> {
  has(key: Key): boolean;
  get(key: Key): Answer | undefined;
  set(key: Key, answer: Answer): unknown;
}

/** Knows its argument by value, and keeps every answer for as long as the function lives. */
export function remember<Key, Answer>(answer: (key: Key) => Answer): (key: Key) => Answer {
  return rememberIn(new Map(), answer);
}

/** Knows the very object, which therefore must not change, and forgets it when everyone has. */
export function rememberFor<Key extends object, Answer>(
  answer: (key: Key) => Answer,
): (key: Key) => Answer {
  return rememberIn(new WeakMap(), answer);
}

function rememberIn<Key, Answer>(memory: Memory<Key, Answer>, answer: (key: Key) => Answer) {
  return (key: Key): Answer => {
    const known = memory.get(key);
    if (known !== undefined || memory.has(key)) return known as Answer;
    const found = answer(key);
    memory.set(key, found);
    return found;
  };
}
