/**
 * `npm run model:train`: makes up statement lines from the word lists and fits the model that the
 * application ships. It needs Python 3 with scikit-learn, on Debian the package python3-sklearn.
 */

import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { seeded } from "#js/lib/random.ts";
import { createGenerator } from "./model/generate.ts";
import { isHeldOut } from "./model/held-out.ts";
import { MODEL_FOLDER } from "./model/load.ts";
import { readWords } from "./model/words.ts";

const LINES = 450_000;
const SEED = 20;

export default function train(): void {
  const generate = createGenerator(readWords(), seeded(SEED), (entry) => !isHeldOut(entry));
  const lines = Array.from({ length: LINES }, () => {
    const { labels, text } = generate();
    return [labels.type, labels.cat, labels.sub, text].join("\t");
  });
  const folder = mkdtempSync(join(tmpdir(), "quibra-model-"));
  try {
    const file = join(folder, "lines.tsv");
    writeFileSync(file, `${lines.join("\n")}\n`);
    const program = join(import.meta.dirname, "model/train.py");
    execFileSync("/usr/bin/python3", [program, file, MODEL_FOLDER], { stdio: "inherit" });
  } finally {
    rmSync(folder, { recursive: true });
  }
}
