/**
 * Descriptions as banks write them, the same at every run. This module reads the model's word
 * lists from disk, so it runs in Node; the bench page calls its functions as globals.
 */

import { below, seeded } from "#js/lib/random.ts";
import { createGenerator } from "../model/generate.ts";
import { readWords } from "../model/words.ts";

/** As in the statements of many years: payees come again, and one row in ten brings a new text. */
const NEW_TEXTS = 0.1;

export function descriptions(count: number): string[] {
  const random = seeded(30);
  const generate = createGenerator(readWords(), random, () => true);
  const texts = [generate().text];
  return Array.from({ length: count }, () => {
    if (random() < NEW_TEXTS) texts.push(generate().text);
    return texts[below(random, texts.length)] ?? "";
  });
}

export function newDescriptions(count: number): string[] {
  const generate = createGenerator(readWords(), seeded(31), () => true);
  return Array.from({ length: count }, () => generate().text);
}
