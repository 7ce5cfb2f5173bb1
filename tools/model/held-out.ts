import type { Entry } from "./words.ts";

/**
 * One word in twenty is kept from the training, so that there are merchants to check it with. The
 * well-known ones are too many people's to go without.
 */
export function isHeldOut({ spellings: [name = ""], isWellKnown }: Entry): boolean {
  if (isWellKnown) return false;
  let hash = 0;
  for (const letter of name) hash = (hash * 31 + (letter.codePointAt(0) ?? 0)) % 1_000_003;
  return hash % 20 === 0;
}
