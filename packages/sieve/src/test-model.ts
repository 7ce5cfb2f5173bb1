import type { ClassifierInputs, RawTask } from "./classifier.ts";

/** Weights of a class for each feature, from -127 to 127. */
type Weights = Record<string, readonly number[]>;

/** A model that knows the n-grams "cafe" and "bank", which count for a tenth of their weights. */
export function modelFiles(
  category: Weights = { Dining: [127, -127], Transfer: [-127, 127] },
): ClassifierInputs {
  const features = ["cafe", "bank"];
  return {
    manifest: {
      format: "quibra-classifier-v1",
      ngram_range: [2, 5],
      vocab_size: features.length,
      models: {} as ClassifierInputs["manifest"]["models"],
    },
    vocab: Object.fromEntries(features.map((feature, index) => [feature, index])),
    idf: Float32Array.of(1, 1).buffer,
    type: task({ MERCHANT_PURCHASE: [127, -127], BANK_TRANSFER: [-127, 127] }),
    category: task(category),
    subcategory: task({ Coffee: [127, -127], Internal: [-127, 127] }),
  };
}

function task(weights: Weights): RawTask {
  const classes = Object.keys(weights);
  return {
    nClasses: classes.length,
    coef: Int8Array.from(Object.values(weights).flat()).buffer,
    scale: Float32Array.from(classes, () => 0.1).buffer,
    intercept: Float32Array.from(classes, () => 0).buffer,
    classes,
  };
}
