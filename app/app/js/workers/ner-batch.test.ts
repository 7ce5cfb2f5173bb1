/*
 * Checks how labelled words are joined into entities, and how texts are batched for the model.
 * `tokens` turns a compact notation into the source text and its token offsets, while a mocked
 * pipeline records what the model would be asked.
 */
import { expect, test, vi } from "vitest";
import { aggregateSpans, type Pipeline, runBatch, type Token } from "./ner-batch.ts";

/** Words with their labels, as "Ana/B-PER Silva/I-PER"; each less certain than the one before. */
function tokens(labelled: string): { source: string; tokens: Token[] } {
  const words = labelled.split(" ").map((word) => word.split("/"));
  let end = -1;
  return {
    source: words.map(([text]) => text).join(" "),
    tokens: words.map(([text = "", entity], index) => {
      // One is added for the space between words. Starting from -1, "Ana" covers 0 to 3 and
      // "Silva" 4 to 9.
      const start = end + 1;
      end = start + text.length;
      return { entity, start, end, score: 0.9 - index / 10 };
    }),
  };
}

// Joined words get the score of the least certain one: Acme 0.8 and Inc 0.7 give 0.7. An I- label
// of another type starts a new entity, and so does one after a gap, but in a text without any B-
// label it yields nothing.
test.each([
  ["Ana/B-PER Silva/I-PER at/O Acme/B-ORG", ["PER Ana Silva 0.8", "ORG Acme 0.6"]],
  ["Ana/B-PER Rui/B-PER", ["PER Ana 0.9", "PER Rui 0.8"]],
  ["Ana/B-PER Acme/I-ORG Inc/I-ORG", ["PER Ana 0.9", "ORG Acme Inc 0.7"]],
  ["Ana/I-PER pays/O Rui/I-PER", []],
  ["Ana/B-PER and/O Rui/I-PER", ["PER Ana 0.9", "PER Rui 0.7"]],
])("the entities of %s", (labelled, expected) => {
  const { source, tokens: labels } = tokens(labelled);
  const entities = aggregateSpans(source, labels);
  expect(
    entities.map(({ entity, text, score }) => `${entity} ${text} ${score.toFixed(1)}`),
  ).toEqual(expected);
});

test("the model sees each text once, sixteen at a time", async () => {
  const label = (text: string) => [{ entity: "B-PER", start: 0, end: text.length, score: 1 }];
  // The result is a flat list for a single text and a list of lists for several. With 17 texts the
  // chunks of 16 and 1 cover both forms.
  const pipeline = vi.fn<Pipeline>(async ([first = "", ...others]) =>
    others.length > 0 ? [first, ...others].map(label) : label(first),
  );
  const texts = Array.from({ length: 17 }, (_, index) => `Person ${index}`);
  const known = new Map();

  // The empty text and the repeated one never reach the model, yet both keep their place in the
  // results.
  const results = await runBatch(["", ...texts, "Person 3"], pipeline, known);
  expect(results.map(({ entities }) => entities[0]?.text)).toEqual([
    undefined,
    ...texts,
    "Person 3",
  ]);
  expect(pipeline.mock.calls.map(([chunk]) => chunk.length)).toEqual([16, 1]);

  // The first run filled `known`, so the same texts are answered from it without another call.
  expect(await runBatch(texts, pipeline, known)).toEqual(results.slice(1, -1));
  expect(pipeline).toHaveBeenCalledTimes(2);
});
