/*
 * Runs single rows through the whole engine, with a small model built from test files, and checks
 * which stage decided and what the later passes added. Most tests go through one helper that fills
 * in a row and returns the decided transaction together with the run's statistics. They share one
 * engine, so texts that recur also show that an answer remembered for one row does not leak into
 * another. The order of the stages is tested by giving a row that several of them could answer and
 * then taking away the condition of the first.
 */
import { describe, expect, test } from "vitest";
import { buildClassifier } from "./classifier.ts";
import { ClassificationEngine } from "./engine.ts";
import type { RawTransaction, UserContext } from "./records.ts";
import { modelFiles } from "./test-model.ts";

/**
 * Built once for the file; the test of unsure answers builds its own from other numbers.
 */
const classifier = buildClassifier(modelFiles());
const engine = new ClassificationEngine({ classifier });

/**
 * Classifies one row, by default a payment of 20 on 6 January 2025, and puts the statistics beside
 * its fields. A test names only what it is about; another engine can be passed last.
 */
function classify(row: Partial<RawTransaction>, user?: UserContext, by = engine) {
  const { transactions, stats } = by.classify(
    [{ raw: "", amount: -20, date: "2025-01-06", ...row }],
    user,
  );
  const [transaction] = transactions;
  // Narrows the type for the spread below and makes an empty result fail with a clear message.
  if (!transaction) throw new Error("The row is missing");
  return { ...transaction, stats };
}

describe("the first stage with an answer decides", () => {
  // Fits all of the stages at once: the text holds "Safeway" for a correction and for the rules,
  // and its company id, amount and day agree with the soft match below.
  const charge = { raw: "SAFEWAY CO ID:X123 WEB", amount: -15, date: "2025-03-06" };
  // Holds the amount without its sign, 15 for a charge of -15, and the day of the month from the
  // charge's date.
  const softMatches = [
    {
      ...{ companyId: "X123", amount: 15, dayOfMonth: 6, count: 2 },
      ...{ cat: "Pets", sub: "Veterinary", tags: ["dog"], desc: "Vet" },
    },
  ];
  const to = { category: "Housing", subcategory: "Rent" };

  test("what the user corrected twice", () => {
    const correction = { merchantPattern: "Safeway", count: 2, to };
    const corrected = classify(charge, { corrections: [correction], softMatches });
    expect(corrected).toMatchObject({ cat: "Housing", desc: "Safeway", source: "user_correction" });
    // With a count of 1 the correction is too weak, so the next stage answers: the soft match with
    // Pets, not the rules with Groceries.
    const once = classify(charge, { corrections: [{ ...correction, count: 1 }], softMatches });
    expect(once.cat).toBe("Pets");
  });

  test("a charge that comes back", () => {
    // The soft match itself asks for review, so needsReview is true whatever the threshold says.
    expect(classify(charge, { softMatches })).toMatchObject({
      ...{ type: "PAYPAL_MERCHANT", cat: "Pets", tags: ["dog"], desc: "Vet", needsReview: true },
    });
    // One dollar more is enough to lose the soft match here, and the rules find Safeway in the
    // text.
    expect(classify({ ...charge, amount: -16 }, { softMatches }).cat).toBe("Groceries");
  });

  test("the rules, then the model", () => {
    // Expects the merchant's category, which shows that the rules answered before the model was
    // asked.
    expect(classify({ raw: "SAFEWAY CAFE" })).toMatchObject({ source: "rules", cat: "Groceries" });
    // No rule knows this text, so the model answers. Its name has lost "XXXX12", and because it
    // now differs from the raw text, it is also parsed into "Blue Cafe".
    const modelled = classify({ raw: "XXXX12 BLUE CAFE" });
    expect(modelled).toMatchObject({
      ...{ source: "model", cat: "Dining", sub: "Coffee", desc: "BLUE CAFE", needsReview: false },
      audit: { rulesResult: null, modelResult: { category: "Dining" } },
      parsed: { merchant: "Blue Cafe", format: "pos" },
    });
  });

  test("or none, where the model is unsure or absent", () => {
    // Gives a model whose best answer stays below MIN_CONFIDENCE, so that modelInference drops it.
    const unsure = { Dining: [0, 0], Pets: [0, 0], Taxes: [0, 0], Vacation: [0, 0] };
    // Three ways to end without an answer: no classifier, a tier that does not ask it, and one
    // that is too unsure. All must lead to the same fallback.
    const engines = [
      new ClassificationEngine(),
      new ClassificationEngine({ classifier, environment: { tier: "small" } }),
      new ClassificationEngine({ classifier: buildClassifier(modelFiles(unsure)) }),
    ];
    for (const other of engines) {
      const undecided = { type: "UNKNOWN", cat: "Shopping", confidence: 0, needsReview: true };
      expect(classify({ raw: "BLUE CAFE" }, {}, other)).toMatchObject(undecided);
    }
  });
});

// Both pairs use one text twice with another amount or date. If the whole answer were remembered
// by text, the second of each pair would repeat the first. The Venmo line has a day without a
// year, which must come from the row: 12/30 seen on 2 January belongs to the year before.
test("a known text is judged again by what else the row says", () => {
  const raw = "ATM DEPOSIT OR WITHDRAWAL";
  expect(classify({ raw, amount: 20 }).desc).toBe("ATM Deposit");
  expect(classify({ raw, amount: -20 }).desc).toBe("ATM Withdrawal");
  const uber = "VENMO *UBER 12/30 PURCHASE";
  expect(classify({ raw: uber, date: "2025-01-02" }).date).toBe("2024-12-30");
  expect(classify({ raw: uber, date: "2026-01-02" }).date).toBe("2025-12-30");
});

test("the passes complete the answer", () => {
  const rent = { category: "Housing", subcategory: "Rent" };
  // Written in small letters, while the line has "Ana Silva", so the contact must be found
  // regardless of case.
  const user = { knownContacts: [{ name: "ana silva", reclassifyTo: rent }] };
  const row = { raw: "Zelle payment to Ana Silva", account: "Chase Checking" };
  // The contact changes the category but adds to the history: the audit keeps Transfer and
  // Peer-to-Peer from before. The row still counts under the rules, as they gave the first answer,
  // and the bank's tag comes from the account and stands last.
  expect(classify(row, user)).toMatchObject({
    ...{ type: "ZELLE_OUT", cat: "Housing", sub: "Rent" },
    tags: ["person-payment", "zelle", "chase"],
    audit: {
      reclassifiedBy: "p2p_reclassification",
      reclassifiedFrom: { category: "Transfer", subcategory: "Peer-to-Peer" },
    },
    stats: { total: 1, classifiedByRules: 1, reclassified: 1, needsReview: 1 },
  });
});

// The same line twice: without a soft match the brand behind the PayPal id names the row, and with
// one the user's name and category must survive. The helper's default amount of 20 and day 6 are
// what make the soft match fit.
test("a brand behind PayPal takes no charge from where the user put it", () => {
  const row = { raw: "PAYPAL DES:INST XFER ID:SPOTIFYUSAI INDN:ANA SILVA CO ID:PAYPALSI77 WEB" };
  expect(classify(row)).toMatchObject({ desc: "PayPal — Spotify", sub: "Music" });
  const known = { companyId: "PAYPALSI77", amount: 20, dayOfMonth: 6, count: 2 };
  const softMatches = [{ ...known, cat: "Kids & Family", sub: "Gifts", tags: [], desc: "Ana" }];
  expect(classify(row, { softMatches })).toMatchObject({ desc: "Ana", cat: "Kids & Family" });
});

test("a row that was classified before keeps nothing of it", () => {
  // Carries the fields of an earlier answer, with a name and a category that no stage would give.
  // The raw text is changed too, so the expected "???" can only come from judging the row anew.
  const old = { ...classify({ raw: "BLUE CAFE" }), raw: "???", desc: "Old", cat: "Old" };
  expect(classify(old)).toMatchObject({ source: "model", desc: "???", cat: "Dining" });
  expect(classify(old)).not.toHaveProperty("parsed");
});
