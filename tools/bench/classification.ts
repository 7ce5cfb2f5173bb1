/** Statement rows to classify, the same at every run. */

import type { RawTransaction } from "@quibra/sieve";
import { below, seeded } from "#js/lib/random.ts";
import { createGenerator } from "../model/generate.ts";
import { readWords } from "../model/words.ts";

/** What the bench page does with them. */
export interface ClassificationBench {
  /** How many rows a second, and how many milliseconds for a row whose text is new. */
  classify(
    rows: RawTransaction[],
    newRows: RawTransaction[],
  ): Promise<{ speed: number; newRow: number }>;
}

/** As in the statements of many years: payees come again, and one row in ten brings a new text. */
const NEW_TEXTS = 0.1;

export function rowsToClassify(count: number): RawTransaction[] {
  const random = seeded(30);
  const generate = createGenerator(readWords(), random, () => true);
  const texts = [generate().text];
  return Array.from({ length: count }, () => {
    if (random() < NEW_TEXTS) texts.push(generate().text);
    return rowOf(texts[below(random, texts.length)] ?? "");
  });
}

export function newRowsToClassify(count: number): RawTransaction[] {
  const generate = createGenerator(readWords(), seeded(31), () => true);
  return Array.from({ length: count }, () => rowOf(generate().text));
}

function rowOf(raw: string): RawTransaction {
  return { raw, amount: -12.5, date: "2026-01-02", account: "Chase Checking" };
}
