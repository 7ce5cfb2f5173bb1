/*
 * Checks how a model's answer changes an already classified payment, and when it must leave the
 * payment alone. The tests build a fresh transaction with payment, since nerEnrichment changes the
 * one it is given, and a model answer with found. The source of that answer has to equal the name
 * under test, or its entities are ignored. The cases follow the order in which the decisions are
 * tried: company, then memo, then cardholder.
 */
import { expect, test } from "vitest";
import { isNerCandidate, type NerEntity, nerEnrichment } from "./ner.ts";
import { type ClassifiedTransaction, type ExtractedFields, emptyAudit } from "./records.ts";

/**
 * Spreads the changes last, so they win over the defaults: an outgoing Zelle payment that still
 * needs review.
 */
function payment(
  extractedFields: ExtractedFields,
  changes: Partial<ClassifiedTransaction> = {},
): ClassifiedTransaction {
  return {
    ...{ date: "2024-05-06", raw: "", amount: -40, type: "ZELLE_OUT", cat: "Transfer" },
    ...{ sub: "Peer-to-Peer", tags: ["zelle"], desc: "Zelle", needsReview: true, confidence: 0.7 },
    ...{ source: "rules", extractedFields, audit: emptyAudit() },
    ...changes,
  };
}

/** The model's answer: what it found in the text, each at its place. */
function found(
  source: string,
  ...parts: [entity: NerEntity["entity"], text: string, score?: number][]
) {
  const entities = parts.map(([entity, text, score = 0.9]) => {
    // The text must occur in the source, and its first occurrence counts. "Ana Silva" in "To Ana
    // Silva for dinner" gets start 3 and end 12.
    const start = source.indexOf(text);
    return { entity, text, start, end: start + text.length, score };
  });
  return { source, entities };
}

test("the model is asked about payments between people and about doubtful ones", () => {
  const certain = { needsReview: false };
  // The type alone is enough here, and two lines below the review flag alone is enough.
  expect(isNerCandidate(payment({}, certain))).toBe(true);
  expect(isNerCandidate(payment({}, { ...certain, type: "MERCHANT_PURCHASE" }))).toBe(false);
  expect(isNerCandidate(payment({}, { type: "MERCHANT_PURCHASE" }))).toBe(true);
});

test("a payment sent to a business becomes a purchase", () => {
  const transaction = payment({ personName: "Bright Homes LLC", accountRef: "1234" });
  // The answer holds no entities, so the ending LLC decides by itself.
  expect(nerEnrichment(transaction, found("Bright Homes LLC"))).toBe("reroute-org");
  // The strict comparison also fails if personName stays behind as an undefined key. The
  // accountRef has to survive the move.
  expect(transaction).toStrictEqual({
    ...payment({ merchantName: "Bright Homes LLC", accountRef: "1234" }),
    ...{ type: "MERCHANT_PURCHASE", cat: "Shopping", sub: "Services", desc: "Bright Homes LLC" },
    ...{ confidence: 0.85, needsReview: false },
    audit: {
      ...emptyAudit(),
      reclassifiedBy: "ner-org-reroute",
      reclassifiedFrom: { category: "Transfer", subcategory: "Peer-to-Peer" },
      nerDecision: "reroute-org",
    },
  });
});

// A score of 0 leaves the decision to the ending: "Co." counts, but the "co" of "Disco" follows a
// letter. The threshold of 0.7 is inclusive. A check is no peer payment, and a positive amount is
// money received.
test.each<[name: string, score: number, changes: Partial<ClassifiedTransaction>, isOrg: boolean]>([
  ["Acme Co.", 0, {}, true],
  ["Club Disco", 0, {}, false],
  ["Bright Homes", 0.7, {}, true],
  ["Bright Homes", 0.69, {}, false],
  ["Bright Homes LLC", 0.9, { type: "CHECK" }, false],
  ["Bright Homes LLC", 0.9, { type: "ZELLE_IN", amount: 40 }, false],
])("%s, a company by %d, with %o: %s", (personName, score, changes, isOrg) => {
  const transaction = payment({ personName }, changes);
  const decision = nerEnrichment(transaction, found(personName, ["ORG", personName, score]));
  expect(decision).toBe(isOrg ? "reroute-org" : "unchanged");
  expect(transaction.audit.nerDecision).toBe(decision);
});

// A person may start at index 2 at the latest, and "To " puts the name at 3. "Forest" begins with
// "for" but a letter follows, "-Jones" continues the name, and a lone dash leaves an empty memo.
test.each<[text: string, person: string, memo: string | undefined]>([
  ["Ana Silva for dinner", "Ana Silva", "dinner"],
  ["Ana Silva for 2 tickets", "Ana Silva", "2 tickets"],
  ['Ana Silva - "May rent"', "Ana Silva", "May rent"],
  ["To Ana Silva for dinner", "Ana Silva", undefined],
  ["Ana Silva and Rui", "Ana Silva", undefined],
  ["Ana Silva Forest", "Ana Silva", undefined],
  ["Ana Silva-Jones", "Ana Silva", undefined],
  ["Ana Silva -", "Ana Silva", undefined],
])("the memo of %s", (personName, person, memo) => {
  const transaction = payment({ personName });
  const decision = nerEnrichment(transaction, found(personName, ["PER", person]));
  expect(decision).toBe(memo ? "split-memo" : "unchanged");
  expect(transaction.extractedFields).toEqual(memo ? { personName: person, memo } : { personName });
});

// Cutting from the middle leaves two spaces, which become one. A name that is all person would
// leave nothing, and "JOE" would leave "'S PIZZA", so both stay whole.
test.each<[text: string, person: string, shop: string]>([
  ["CORNER DELI ANA SILVA", "ANA SILVA", "CORNER DELI"],
  ["CORNER ANA SILVA DELI", "ANA SILVA", "CORNER DELI"],
  ["ANA SILVA", "ANA SILVA", "ANA SILVA"],
  ["JOE'S PIZZA", "JOE", "JOE'S PIZZA"],
])("the shop in %s", (merchantName, person, shop) => {
  // Without a personName the company and memo steps decline, so the cardholder step is reached.
  const transaction = payment({ merchantName }, { type: "MERCHANT_PURCHASE" });
  const decision = nerEnrichment(transaction, found(merchantName, ["PER", person]));
  expect(decision).toBe(shop === merchantName ? "unchanged" : "strip-cardholder");
  expect(transaction.extractedFields).toEqual({ merchantName: shop });
});
