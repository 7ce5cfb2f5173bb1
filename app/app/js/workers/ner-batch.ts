/** Finds the people, companies and places in short texts, with a model that labels each token. */

import type { NerEntity, NerResult } from "@quibra/sieve";

export interface Token {
  /** "B-PER" begins a person, "I-PER" continues one; "O" is nothing of interest. */
  entity?: string;
  /** Where the token lies in its text. */
  start: number;
  end: number;
  score: number;
}

/** Gives the tokens of each text; of a single text perhaps its tokens alone. */
export type Pipeline = (texts: readonly string[]) => Promise<readonly Token[][] | readonly Token[]>;

const BATCH_SIZE = 16;

/** Answers each text in its place. `known` holds the answers by their text, and gets new ones. */
export async function runBatch(
  texts: readonly string[],
  pipeline: Pipeline,
  known: Map<string, NerResult>,
): Promise<NerResult[]> {
  const unknown = [...new Set(texts)].filter((text) => text && !known.has(text));
  for (let start = 0; start < unknown.length; start += BATCH_SIZE) {
    const chunk = unknown.slice(start, start + BATCH_SIZE);
    const answer = await pipeline(chunk);
    const tokens = isFlat(answer) ? [answer] : answer;
    chunk.forEach((source, index) => {
      known.set(source, { source, entities: aggregateSpans(source, tokens[index] ?? []) });
    });
  }
  return texts.map((source) => known.get(source) ?? { source, entities: [] });
}

function isFlat(answer: readonly Token[][] | readonly Token[]): answer is readonly Token[] {
  return answer.length > 0 && !Array.isArray(answer[0]);
}

interface Span {
  kind: string;
  start: number;
  end: number;
  score: number;
}

/** Joins the tokens of each entity; it is as certain as its weakest token. */
export function aggregateSpans(source: string, tokens: readonly Token[]): NerEntity[] {
  const spans: Span[] = [];
  let open: Span | undefined;
  for (const { entity: label = "", start, end, score } of tokens) {
    const kind = label.replace(/^[BI]-/, "");
    if (label.startsWith("B-") || (open && open.kind !== kind)) {
      open = { kind, start, end, score };
      spans.push(open);
    } else if (open && label.startsWith("I-")) {
      open.end = end;
      open.score = Math.min(open.score, score);
    } else {
      open = undefined;
    }
  }
  return spans.flatMap(({ kind, ...span }) =>
    isEntity(kind) ? { text: source.slice(span.start, span.end), entity: kind, ...span } : [],
  );
}

function isEntity(kind: string): kind is NerEntity["entity"] {
  return ["PER", "ORG", "LOC", "MISC"].includes(kind);
}
