/**
 * The on-device model: linear classifiers over the character n-grams of a description, one for the
 * type, one for the category and one for the subcategory.
 */

import { rememberByText } from "./remember.ts";

export interface ClassifierManifest {
  format: string;
  ngram_range: [smallest: number, largest: number];
  vocab_size: number;
  models: Record<TaskName, TaskManifest>;
}

export type TaskName = "type" | "category" | "subcategory";

export interface TaskManifest {
  n_classes: number;
  coef_path: string;
  scale_path: string;
  intercept_path: string;
  classes_path: string;
}

/** One task's files as they were read. */
export interface RawTask {
  nClasses: number;
  /** A signed byte for each class and feature, class by class. */
  coef: ArrayBuffer;
  scale: ArrayBuffer;
  intercept: ArrayBuffer;
  classes: readonly string[];
}

export interface ClassifierInputs extends Record<TaskName, RawTask> {
  manifest: ClassifierManifest;
  /** From an n-gram to its feature. */
  vocab: Readonly<Record<string, number>>;
  idf: ArrayBuffer;
}

export interface ClassifierTask {
  nClasses: number;
  /** Feature by feature, so that the weights which a description needs lie side by side. */
  coef: Int8Array;
  scale: Float32Array;
  intercept: Float32Array;
  classes: readonly string[];
}

/** A loaded model. Nothing changes it, so any number of engines can share it. */
export interface ClassifierBundle extends Record<TaskName, ClassifierTask> {
  vocab: ReadonlyMap<string, number>;
  /** The features of a word; descriptions share most of their words. */
  featuresOf(word: string): readonly number[];
  idf: Float32Array;
  nFeat: number;
  ngramRange: readonly [smallest: number, largest: number];
}

export interface ModelPrediction {
  type: string;
  cat: string;
  sub: string;
  /** The lowest of the three. */
  confidence: number;
  confidences: { type: number; cat: number; sub: number };
}

/** The features that a text has, and a value for each. */
export interface FeatureVector {
  indexes: number[];
  values: Float32Array;
}

const FORMAT = "quibra-classifier-v1";

/** Fetches the model's files from a folder and builds the model. */
export async function loadClassifier(baseUrl: string): Promise<ClassifierBundle> {
  const base = baseUrl.endsWith("/") ? baseUrl : `${baseUrl}/`;
  const manifest = await fetchJson<ClassifierManifest>(`${base}manifest.json`);
  checkFormat(manifest);
  const [vocab, idf] = await Promise.all([
    fetchJson<Record<string, number>>(`${base}vocab.json`),
    fetchBytes(`${base}idf.f32`),
  ]);
  const [type, category, subcategory] = await Promise.all([
    fetchTask(base, manifest.models.type),
    fetchTask(base, manifest.models.category),
    fetchTask(base, manifest.models.subcategory),
  ]);
  return buildClassifier({ manifest, vocab, idf, type, category, subcategory });
}

export async function fetchTask(base: string, task: TaskManifest): Promise<RawTask> {
  const [coef, scale, intercept, classes] = await Promise.all([
    fetchBytes(base + task.coef_path),
    fetchBytes(base + task.scale_path),
    fetchBytes(base + task.intercept_path),
    fetchJson<string[]>(base + task.classes_path),
  ]);
  return { nClasses: task.n_classes, coef, scale, intercept, classes };
}

async function fetchJson<T>(address: string): Promise<T> {
  return (await fetchFile(address)).json() as Promise<T>;
}

async function fetchBytes(address: string): Promise<ArrayBuffer> {
  return (await fetchFile(address)).arrayBuffer();
}

async function fetchFile(address: string) {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`classifier: ${address} → ${response.status}`);
  return response;
}

/** Refuses files that do not fit together, so that nothing is read beyond their ends. */
export function buildClassifier(inputs: ClassifierInputs): ClassifierBundle {
  const { manifest, vocab } = inputs;
  checkFormat(manifest);
  const nFeat = manifest.vocab_size;
  const idf = new Float32Array(inputs.idf);
  if (idf.length !== nFeat) {
    throw new Error(`classifier: idf length ${idf.length} ≠ vocab_size ${nFeat}`);
  }
  const isFeature = (index: number) => Number.isInteger(index) && index >= 0 && index < nFeat;
  if (!Object.values(vocab).every(isFeature)) {
    throw new Error(`classifier: vocab index beyond vocab_size ${nFeat}`);
  }
  const indexes = new Map(Object.entries(vocab));
  return {
    vocab: indexes,
    featuresOf: rememberByText((word) =>
      charWbTokens(word, ...manifest.ngram_range).flatMap((token) => indexes.get(token) ?? []),
    ),
    idf,
    nFeat,
    ngramRange: manifest.ngram_range,
    type: buildTask("type", inputs, nFeat),
    category: buildTask("category", inputs, nFeat),
    subcategory: buildTask("subcategory", inputs, nFeat),
  };
}

function checkFormat({ format }: ClassifierManifest): void {
  if (format !== FORMAT) throw new Error(`classifier: unknown format ${format}`);
}

function buildTask(name: TaskName, inputs: ClassifierInputs, nFeat: number): ClassifierTask {
  const { nClasses, classes, ...bytes } = inputs[name];
  const coef = new Int8Array(bytes.coef);
  const scale = new Float32Array(bytes.scale);
  const intercept = new Float32Array(bytes.intercept);
  const isWhole =
    nClasses >= 1 &&
    coef.length === nClasses * nFeat &&
    [scale, intercept, classes].every(({ length }) => length === nClasses);
  if (!isWhole) throw new Error(`classifier: ${name} files do not fit ${nClasses} classes`);
  return { nClasses, coef: byFeature(coef, nClasses, nFeat), scale, intercept, classes };
}

function byFeature(byClass: Int8Array, nClasses: number, nFeat: number): Int8Array {
  const coef = new Int8Array(byClass.length);
  for (let c = 0; c < nClasses; c += 1) {
    const row = byClass.subarray(c * nFeat, (c + 1) * nFeat);
    for (let feature = 0; feature < nFeat; feature += 1) {
      coef[feature * nClasses + c] = row[feature] ?? 0;
    }
  }
  return coef;
}

export function predict(text: string, bundle: ClassifierBundle): ModelPrediction {
  const vector = vectorize(text, bundle);
  const type = scoreTask(vector, bundle.type);
  const cat = scoreTask(vector, bundle.category);
  const sub = scoreTask(vector, bundle.subcategory);
  const confidences = { type: type.confidence, cat: cat.confidence, sub: sub.confidence };
  return {
    type: type.label,
    cat: cat.label,
    sub: sub.label,
    confidence: Math.min(...Object.values(confidences)),
    confidences,
  };
}

/** The text's n-grams that the model knows, weighed by how often they occur and how rare they are. */
export function vectorize(text: string, { idf, featuresOf }: ClassifierBundle): FeatureVector {
  const counts = new Map<number, number>();
  for (const word of text.toLowerCase().split(/\s+/)) {
    for (const index of featuresOf(word)) counts.set(index, (counts.get(index) ?? 0) + 1);
  }
  const weights = Array.from(counts, ([index, n]) => (1 + Math.log(n)) * (idf[index] ?? 0));
  const norm = Math.sqrt(weights.reduce((sum, weight) => sum + weight * weight, 0)) || 1;
  const values = new Float32Array(weights.map((weight) => weight / norm));
  return { indexes: [...counts.keys()], values };
}

/**
 * The n-grams of each word with a blank on either side. A word that is shorter than an n-gram
 * counts once as a whole.
 */
export function charWbTokens(text: string, smallest: number, largest: number): string[] {
  const tokens: string[] = [];
  for (const word of text.toLowerCase().split(/\s+/)) {
    if (!word) continue;
    const padded = ` ${word} `;
    for (let n = smallest; n <= largest; n += 1) {
      if (padded.length <= n) {
        tokens.push(padded);
        break;
      }
      for (let start = 0; start + n <= padded.length; start += 1) {
        tokens.push(padded.slice(start, start + n));
      }
    }
  }
  return tokens;
}

/** The best class, and its share of what all classes reach; each class is judged for itself. */
export function scoreTask(
  { indexes, values }: FeatureVector,
  { nClasses, coef, scale, intercept, classes }: ClassifierTask,
): { label: string; confidence: number } {
  const sums = new Float64Array(nClasses);
  indexes.forEach((index, i) => {
    addWeights(sums, coef, index * nClasses, values[i] ?? 0);
  });
  let top = 0;
  let total = 0;
  const scores = sums.map((sum, c) => Math.fround(sum * (scale[c] ?? 0) + (intercept[c] ?? 0)));
  scores.forEach((score, c) => {
    if (score > (scores[top] ?? 0)) top = c;
    total += likelihood(score);
  });
  return {
    label: classes[top] ?? "",
    confidence: total > 0 ? likelihood(scores[top] ?? 0) / total : 0,
  };
}

/** A function of its own, because it is where a prediction's time goes, and this is compiled best. */
function addWeights(sums: Float64Array, coef: Int8Array, start: number, value: number): void {
  for (let c = 0; c < sums.length; c += 1) {
    sums[c] = (sums[c] ?? 0) + value * (coef[start + c] ?? 0);
  }
}

function likelihood(score: number): number {
  return 1 / (1 + Math.exp(-score));
}
