/** Memoizes pure functions of one argument. */

interface Memory<Key, Answer> {
  has(key: Key): boolean;
  get(key: Key): Answer | undefined;
  set(key: Key, answer: Answer): unknown;
}

/** Caches by the key's value. Nothing is evicted for as long as the returned function lives. */
export function remember<Key, Answer>(answer: (key: Key) => Answer): (key: Key) => Answer {
  return rememberIn(new Map(), answer);
}

/** Caches by object identity. Do not mutate the key. An entry is garbage-collected with its key. */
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
