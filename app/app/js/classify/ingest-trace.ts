/** On a developer's own page, tells at the console how each imported row came to its category. */

import type { ClassifiedTransaction, RawTransaction } from "@quibra/sieve";

/** Never in the desktop application. */
export const ingestTraceActive =
  typeof window !== "undefined" &&
  !globalThis.quib &&
  ["localhost", "127.0.0.1"].includes(window.location?.hostname);

export function traceCsvParsed(row: RawTransaction & { type?: string }): void {
  if (!ingestTraceActive) return;
  const { date, amount, raw, account, type } = row;
  console.debug("[csv]", `parsed ${pairs({ date, amount, raw, account, type })}`);
}

/**
 * The check comes before the lines are built, so outside a developer's page a call costs no
 * formatting.
 */
export function traceIngest(transaction: ClassifiedTransaction): void {
  if (!ingestTraceActive) return;
  for (const [tag, text] of ingestLines(transaction)) console.debug(`[${tag}]`, text);
}

/** A line's tag and text. */
type Line = [tag: string, text: string];

/**
 * Builds the lines without printing them or asking whether tracing is active. Their order follows
 * the stages: input, decision, parsed and extracted fields, reclassification, final state.
 */
export function ingestLines(transaction: ClassifiedTransaction): Line[] {
  const { raw, amount, date, account, type, cat, sub, desc, tags } = transaction;
  const { confidence, needsReview, parsed, extractedFields, audit } = transaction;
  const { rulesResult, modelResult, reclassifiedBy: by, reclassifiedFrom } = audit;
  const lines: Line[] = [["ingest", `in ${pairs({ raw, amount, date, account })}`]];

  // When both results exist, the rules' one is told and the model's is left out.
  const decided = rulesResult ?? modelResult;
  if (decided) {
    const labels = { type, cat: decided.category, sub: decided.subcategory, desc };
    const told = rulesResult ? { ...labels, tags } : labels;
    const stage = rulesResult ? "rules" : "model";
    lines.push([`ingest:${stage}`, pairs({ ...told, confidence: decided.confidence })]);
  }
  if (parsed) lines.push(["ingest:ach-parser", pairs(parsed)]);
  if (Object.keys(extractedFields).length > 0) {
    lines.push(["ingest:field-extract", pairs(extractedFields)]);
  }
  if (by) {
    // Stays undefined when no earlier labels were recorded, and `pairs` then leaves `from` out.
    // The `to` part uses the transaction's own labels, which are the final ones.
    const from = reclassifiedFrom && `${reclassifiedFrom.category}/${reclassifiedFrom.subcategory}`;
    lines.push(["ingest:reclassify", pairs({ by, from, to: `${cat}/${sub}` })]);
  }
  lines.push(["ingest:final", pairs({ confidence, needsReview })]);
  return lines;
}

/**
 * Writes the values in the order of their keys and drops those whose text is empty. `{ confidence:
 * 0.9, needsReview: false, sub: undefined }` becomes `confidence=0.9 needsReview=false`: false and
 * 0 survive, since the filter sees them as text.
 */
function pairs(values: object): string {
  return Object.entries(values)
    .map(([name, value]) => [name, format(value)])
    .filter(([, text]) => text)
    .map((pair) => pair.join("="))
    .join(" ");
}

/** Empty for what is not worth a word. */
function format(value: unknown): string {
  if (Array.isArray(value)) return value.length > 0 ? `[${value.join(",")}]` : "";
  // The second condition lets null through to the next line, where it becomes empty text instead
  // of "null".
  if (typeof value === "object" && value) return JSON.stringify(value);
  const text = String(value ?? "");
  return /\s/.test(text) ? `"${text}"` : text;
}
