const MOST_TEXTS = 20_000;

/**
 * The same function with a memory: a statement names the same payees again and again. Only for
 * answers that hang on the text alone and that nobody changes.
 */
export function rememberByText<T>(answer: (text: string) => T): (text: string) => T {
  const answers = new Map<string, T>();
  return (text) => {
    const known = answers.get(text);
    if (known !== undefined || answers.has(text)) return known as T;
    if (answers.size >= MOST_TEXTS) answers.clear();
    const found = answer(text);
    answers.set(text, found);
    return found;
  };
}
