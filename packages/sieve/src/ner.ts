/** What a language model's view of a payee tells about a payment that was already classified. */

import type { ClassifiedTransaction } from "./records.ts";

export interface NerEntity {
  /** The part of the source from `start` up to `end`. */
  text: string;
  entity: "PER" | "ORG" | "LOC" | "MISC";
  start: number;
  end: number;
  /** From 0 to 1. */
  score: number;
}

/** The people, companies and places found in a text, in their order. */
export interface NerResult {
  source: string;
  entities: readonly NerEntity[];
}

export type NerDecision = "reroute-org" | "split-memo" | "strip-cardholder" | "unchanged";

const NER_SCORE_THRESHOLD = 0.7;

/** A business may hide behind a payee of these. */
const PEER_PAYMENT_TYPES = new Set([
  "ZELLE_OUT",
  "ZELLE_IN",
  "VENMO_OUT",
  "VENMO_IN",
  "PAYPAL_PERSON",
  "UNKNOWN",
]);

const ORG_SUFFIX_RE = /(?<!\p{L})(LLC|L\.L\.C|INC|CORP|PC|P\.C|LTD|CO)\.?$/iu;

/** Whether it is worth asking the model. */
export function isNerCandidate({ needsReview, type }: ClassifiedTransaction): boolean {
  return needsReview || PEER_PAYMENT_TYPES.has(type);
}

/** Changes the transaction in place, and notes the decision in its audit. */
export function nerEnrichment(transaction: ClassifiedTransaction, ner: NerResult): NerDecision {
  const decision = decide(transaction, ner);
  transaction.audit = { ...transaction.audit, nerDecision: decision };
  return decision;
}

function decide(transaction: ClassifiedTransaction, ner: NerResult): NerDecision {
  if (tryRerouteOrg(transaction, ner)) return "reroute-org";
  if (trySplitMemo(transaction, ner)) return "split-memo";
  if (tryStripCardholder(transaction, ner)) return "strip-cardholder";
  return "unchanged";
}

/** Money sent to a business was a purchase. Money that came from one was not. */
function tryRerouteOrg(transaction: ClassifiedTransaction, ner: NerResult): boolean {
  const { type, amount, cat, sub, audit } = transaction;
  const { personName, ...otherFields } = transaction.extractedFields;
  if (!personName || amount > 0 || !PEER_PAYMENT_TYPES.has(type)) return false;
  if (!ORG_SUFFIX_RE.test(personName.trim()) && !find("ORG", personName, ner)) return false;
  Object.assign(transaction, {
    type: "MERCHANT_PURCHASE",
    cat: "Shopping",
    sub: "Services",
    desc: personName,
    confidence: 0.85,
    needsReview: false,
    extractedFields: { ...otherFields, merchantName: personName },
    audit: {
      ...audit,
      reclassifiedBy: "ner-org-reroute",
      reclassifiedFrom: { category: cat, subcategory: sub },
    },
  } satisfies Partial<ClassifiedTransaction>);
  return true;
}

/** "Ana Silva for dinner" is a name and a memo. */
function trySplitMemo({ extractedFields }: ClassifiedTransaction, ner: NerResult): boolean {
  const { personName = "" } = extractedFields;
  const person = findPerson(personName, ner);
  if (!person || person.start > 2) return false;
  const rest = personName.slice(person.end).trim();
  if (!/^((for|re)(?!\p{L})|[-:;(])/iu.test(rest)) return false;
  const memo = rest.replace(/^for\s+/i, "").replace(/^["'\-:;\s]+|"$/g, "");
  if (!memo) return false;
  extractedFields.personName = person.text.trim();
  extractedFields.memo = memo;
  return true;
}

/** "CORNER DELI ANA SILVA" is a shop and the holder of the card. */
function tryStripCardholder({ extractedFields }: ClassifiedTransaction, ner: NerResult): boolean {
  const { merchantName = "" } = extractedFields;
  const person = findPerson(merchantName, ner);
  if (!person) return false;
  const shop = merchantName.slice(0, person.start) + merchantName.slice(person.end);
  const name = shop.replace(/\s{2,}/g, " ").trim();
  if (!name) return false;
  extractedFields.merchantName = name;
  return true;
}

/** The first person in this name, unless cutting it out leaves a stump: "Joe's", "Smith-Jones". */
function findPerson(name: string, ner: NerResult): NerEntity | undefined {
  const person = find("PER", name, ner);
  return person && /^['’-]?\p{L}/u.test(name.slice(person.end)) ? undefined : person;
}

function find(
  kind: NerEntity["entity"],
  name: string,
  { source, entities }: NerResult,
): NerEntity | undefined {
  if (source !== name) return undefined;
  return entities.find(({ entity, score }) => entity === kind && score >= NER_SCORE_THRESHOLD);
}
