/** The shipped model, read from its files. */

import { readFileSync } from "node:fs";
import { join } from "node:path";
import {
  buildClassifier,
  type ClassifierBundle,
  type ClassifierManifest,
  type TaskName,
} from "@quibra/sieve";

export const MODEL_FOLDER = join(import.meta.dirname, "../../app/app/models");

/**
 * Each call reads the files anew and synchronously; a missing file or malformed JSON throws.
 */
export function readModel(folder = MODEL_FOLDER): ClassifierBundle {
  // A Node Buffer can be a view into a larger pool, whose underlying buffer would bring other
  // bytes along. The copy's buffer has exactly the file's length.
  const bytes = (file: string) => new Uint8Array(readFileSync(join(folder, file))).buffer;
  const json = (file: string) => JSON.parse(readFileSync(join(folder, file), "utf8"));
  const manifest: ClassifierManifest = json("manifest.json");
  // The manifest names the files of each task, while vocab.json and idf.f32 are shared by all
  // three.
  const task = (name: TaskName) => {
    const { n_classes, coef_path, scale_path, intercept_path, classes_path } =
      manifest.models[name];
    return {
      nClasses: n_classes,
      coef: bytes(coef_path),
      scale: bytes(scale_path),
      intercept: bytes(intercept_path),
      classes: json(classes_path),
    };
  };
  return buildClassifier({
    manifest,
    vocab: json("vocab.json"),
    idf: bytes("idf.f32"),
    type: task("type"),
    category: task("category"),
    subcategory: task("subcategory"),
  });
}
