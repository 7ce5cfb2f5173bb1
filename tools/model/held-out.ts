import type { Entry } from "./words.ts";

/** One word in twenty is kept from the training, so that there are merchants to check it with. */
export function isHeldOut({ spellings: [name = ""] }: Entry): boolean {
  let hash = 0;
  for (const letter of name) hash = (hash * 31 + (letter.codePointAt(0) ?? 0)) % 1_000_003;
  return hash % 20 === 0;
}
