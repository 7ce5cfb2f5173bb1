/**
 * `npm run model:check`: how often the shipped model is right about businesses that it never saw.
 * `npm run model:check -- FILE` asks the whole engine about real payments instead: on each line a
 * description, a tab and the right categories with bars between them.
 */

import { readFileSync } from "node:fs";
import { AUTO_ACCEPT_THRESHOLD, ClassificationEngine, predictWithClassifier } from "@quibra/sieve";
import { seeded } from "#js/lib/random.ts";
import { createGenerator } from "./model/generate.ts";
import { isHeldOut } from "./model/held-out.ts";
import { readModel } from "./model/load.ts";
import { readWords } from "./model/words.ts";

const LINES = 5_000;
/**
 * A fixed seed asks every model about the same lines, so the figures of two models can be
 * compared. It differs from the 20 of the training.
 */
const SEED = 21;
const MOST_CONFUSIONS = 15;

export default function check([file]: string[]): void {
  if (file) checkPayments(file);
  else checkUnseen();
}

function checkUnseen(): void {
  const bundle = readModel();
  const generate = createGenerator(readWords(), seeded(SEED), isHeldOut);
  const answers = Array.from({ length: LINES }, () => {
    const { labels, text } = generate();
    return { labels, prediction: predictWithClassifier(text, bundle) };
  });
  // All four figures are shares of the same answers. They overlap, so they do not add up to 100.
  const share = (isCounted: (answer: (typeof answers)[number]) => boolean) =>
    percent(answers.filter(isCounted).length, LINES);
  console.log(`Of ${LINES} made-up payments to businesses that were kept from the training:`);
  console.log(
    `type right         ${share(({ labels, prediction }) => prediction.type === labels.type)}`,
  );
  console.log(
    `category right     ${share(({ labels, prediction }) => prediction.cat === labels.cat)}`,
  );
  console.log(
    `subcategory right  ${share(({ labels, prediction }) => prediction.sub === labels.sub)}`,
  );
  // Counts right and wrong answers alike, whereas checkPayments looks at the flags of the wrong
  // ones alone.
  const flagged = share(({ prediction }) => prediction.confidence < AUTO_ACCEPT_THRESHOLD);
  console.log(`flagged for review ${flagged}`);
}

function checkPayments(file: string): void {
  // A line without a tab, such as a blank one, drops out here and does not count towards the
  // total.
  const payments = readFileSync(file, "utf8")
    .split(/\r?\n/)
    .filter((line) => line.includes("\t"))
    .map((line) => {
      const [raw = "", categories = ""] = line.split("\t");
      // "Dining|Groceries" accepts either category. The trim clears only the two ends, so the bars
      // must stand without spaces around them.
      return { raw, right: categories.trim().split("|") };
    });
  const rows = payments.map(({ raw, right }) => {
    // The file tells no amounts, but an income always came in.
    return { raw, amount: right.includes("Income") ? 20 : -20, date: "2025-01-15" };
  });
  const engine = new ClassificationEngine({ classifier: readModel() });
  // The index ties each answer to its payment, which needs the engine to return one transaction
  // for each row, in the order of the rows. Right answers become empty lists, which flatMap drops.
  const wrong = engine.classify(rows).transactions.flatMap(({ cat, needsReview }, i) => {
    const right = payments[i]?.right ?? [];
    return right.includes(cat) ? [] : [{ confusion: `${right.join("|")} → ${cat}`, needsReview }];
  });

  const counts = new Map<string, number>();
  for (const { confusion } of wrong) counts.set(confusion, (counts.get(confusion) ?? 0) + 1);
  // The sort is stable, so confusions with equal counts stay in the order in which they first came
  // up.
  const worst = [...counts].sort(([, a], [, b]) => b - a).slice(0, MOST_CONFUSIONS);
  for (const [confusion, count] of worst) console.log(`${String(count).padStart(5)}  ${confusion}`);

  const right = percent(payments.length - wrong.length, payments.length);
  const flagged = percent(wrong.filter(({ needsReview }) => needsReview).length, wrong.length);
  console.log(`right ${right} of ${payments.length}, flagged ${flagged} of the wrong ones`);
}

/**
 * Rounds to whole percents, so 2 of 3 gives 67%. A whole of zero gives 0% instead of NaN, as when
 * no answer was wrong or the file holds no payments.
 */
function percent(part: number, whole: number): string {
  return `${whole > 0 ? Math.round((100 * part) / whole) : 0}%`;
}
