/*
 * Checks the classifier in three stages: how words are cut into n-grams, what a small model with
 * two features predicts from them, and which model files are turned away. Predictions and refusals
 * begin with files from the same helper, and each refusal replaces some of them while the rest
 * stay valid.
 */
import { describe, expect, test } from "vitest";
import { buildClassifier, type ClassifierInputs, charWbTokens, predict } from "./classifier.ts";
import { modelFiles } from "./test-model.ts";

// Sizes run from 2 to 5, but a word stops at the first size that reaches its padded length: " a "
// has three characters, so it is added whole at size 3, and sizes 4 and 5 add nothing.
test.each([
  ["A", [" a", "a ", " a "]],
  ["  ab\t", [" a", "ab", "b ", " ab", "ab ", " ab "]],
  ["to a", [" t", "to", "o ", " to", "to ", " to ", " a", "a ", " a "]],
  [" ", []],
])("the n-grams of %j", (text, tokens) => {
  expect(charWbTokens(text, 2, 5)).toEqual(tokens);
});

describe("a prediction", () => {
  const model = buildClassifier(modelFiles());

  test("takes the best class of each task, however the text is written", () => {
    const prediction = predict("BLUE  CAFE", model);
    expect(prediction).toMatchObject({ type: "MERCHANT_PURCHASE", cat: "Dining", sub: "Coffee" });
    expect(prediction.confidence).toBeGreaterThan(0.99);
    expect(predict("blue cafe", model)).toEqual(prediction);
    expect(predict("BANK", model)).toMatchObject({ cat: "Transfer", sub: "Internal" });
  });

  // With no features, the scores are just the intercepts. Only a strictly higher score replaces
  // the first class, so a tie keeps it.
  test("of a text without known n-grams is the first class, with an equal share", () => {
    expect(predict("", model)).toMatchObject({ cat: "Dining", confidence: 0.5 });
  });

  test("weighs a repeated n-gram by the logarithm", () => {
    const { cat } = predict("CAFE CAFE BANK", model).confidences;
    // (1 + ln 2) against 1, of length 1, by 127 tenths and their opposite.
    const [cafe, bank] = [1 + Math.log(2), 1];
    const score = (12.7 * (cafe - bank)) / Math.hypot(cafe, bank);
    // The two classes score s and -s, whose likelihoods add up to 1, so the share is the
    // likelihood of s itself: about 4.48 gives 0.989.
    expect(cat).toBeCloseTo(1 / (1 + Math.exp(-score)), 5);
  });
});

describe("model files are refused", () => {
  const files = modelFiles();
  const { manifest, category } = files;
  // The first case also has an empty idf, so its message shows that the format is checked before
  // any length. In the last case all lengths agree at 0, and only the demand for at least one
  // class refuses it.
  const cases: Record<string, [Partial<ClassifierInputs>, message: string]> = {
    "of another format": [
      { manifest: { ...manifest, format: "v2" }, idf: new ArrayBuffer(0) },
      "classifier: unknown format v2",
    ],
    "with too few idf values": [
      { idf: new ArrayBuffer(4) },
      "classifier: idf length 1 ≠ vocab_size 2",
    ],
    "with an n-gram beyond the features": [{ vocab: { cafe: 2 } }, "vocab index"],
    "with too few weights": [{ category: { ...category, coef: new ArrayBuffer(3) } }, "category"],
    "with too few labels": [{ category: { ...category, classes: ["Dining"] } }, "category"],
    "without classes": [
      {
        type: {
          ...{ nClasses: 0, classes: [] },
          ...{ coef: new ArrayBuffer(0), scale: new ArrayBuffer(0), intercept: new ArrayBuffer(0) },
        },
      },
      "type",
    ],
  };

  test.each(Object.entries(cases))("%s", (_, [change, message]) => {
    expect(() => buildClassifier({ ...files, ...change })).toThrow(message);
  });
});
