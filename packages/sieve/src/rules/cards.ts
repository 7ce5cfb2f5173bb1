/** Payments of card bills, as the paying account and as the card itself shows them. */

import { withoutHolder } from "../line-patterns.ts";
import { withoutMisleadingNames } from "../misleading-names.ts";
import type { RawTransaction, StageResult } from "../records.ts";
import { answer } from "./answer.ts";

/** The issuers of cards; a line that names several belongs to the first. */
export const CC_ISSUERS = [
  "American Express",
  "Chase",
  "Citi",
  "Capital One",
  "Discover",
  "Bank of America",
  "Wells Fargo",
  "Barclays",
  "US Bank",
  "USAA",
  "Navy Federal",
  "TD Bank",
  "PNC",
  "Synchrony",
  "Apple Card",
] as const;

type Issuer = (typeof CC_ISSUERS)[number];

/**
 * What banks write for an issuer where its name is too long: first words and short forms, as far as
 * they name nobody else. "Bank", "American" and "Navy" do.
 */
const SHORT_NAMES: Partial<Record<Issuer, string>> = {
  "American Express": "AMEX|AMERICANEXPRESS",
  Chase: "JPM(?:ORGAN)? ?CHASE",
  Citi: "CITI(?:BANK|CARDS?)",
  "Capital One": "CAPITALONE",
  Discover: "DISCOVERCARD",
  "Bank of America": "BANKOFAMERICA|BK OF AMER|BOFA",
  "Wells Fargo": "WELLS|WF",
  Barclays: "BARCLAYCARD",
  "Navy Federal": "NAVY FED",
  "TD Bank": "TD",
  Synchrony: "SYNCB|SYF",
  "Apple Card": "APPLECARD",
};

const fullNames = CC_ISSUERS.map((issuer) => ({ issuer, pattern: asWord(issuer) }));
const shortNames = CC_ISSUERS.flatMap((issuer) => {
  const written = SHORT_NAMES[issuer];
  return written ? [{ issuer, pattern: asWord(written) }] : [];
});

function asWord(written: string): RegExp {
  return new RegExp(`(?<![A-Z])(?:${written})(?![A-Z])`, "i");
}

export function extractCCIssuer(desc: string): string {
  const text = withoutMisleadingNames(withoutHolder(desc));
  const named = [...fullNames, ...shortNames].find(({ pattern }) => pattern.test(text));
  return named?.issuer ?? (CITI_COMPANY_ID.test(text) ? "Citi" : "Unknown Issuer");
}

/** The payment of a store's card names the store, and its issuer only in the company id. */
const CITI_COMPANY_ID = /\bCO ID:CITI(?!ZEN|ES)/i;

/** Cards show payments in these words, but so do the bills of anybody else. */
const VAGUE_PATTERNS: readonly RegExp[] = [
  /ONLINE PAYMENT/i,
  /AUTOPAY PAYMENT/i,
  /AUTOMATIC PAYMENT/i,
  /(?<!\bT-?)MOBILE PAYMENT/i,
  /DES:EPAYMENT/i,
  /DES:PAYMENT/i,
  /CARD PAYMENT/i,
  /Payment Received/i,
];

/** What may stand between an issuer's name and the word for the payment. */
const BETWEEN = "(?:[\\s:-]|ACH|BANK|CARDS?|CC|CR|CREDIT|DES|E|GSBANK|MOBILE|ONLINE|US|VISA)*";

/** What tells that the bill of a card was paid. */
export const CC_PAYMENT_PATTERNS: readonly RegExp[] = buildCCPatterns();

export function buildCCPatterns(): RegExp[] {
  return [
    /PAYMENT[\s-]*THANK\s*YOU/i,
    ...VAGUE_PATTERNS,
    /CREDIT CARD (?:DES:|BILL |ONLINE )?PAYMENT/i,
    /CARD SRVC (?:BILL )?PAY/i,
    /CC (?:PMT|PAYMENT)/i,
    /CREDIT CRD AUTOPAY/i,
    /APPLECARD\s+GSBANK\s+PAYMENT/i,
    ...CC_ISSUERS.flatMap((issuer) => {
      const name = `(?<![A-Z])(?:${[issuer, SHORT_NAMES[issuer]].filter(Boolean).join("|")})`;
      return [
        // "CHASE AUTOPAY", "CAPITAL ONE DES:CRCARDPMT", "AMEX EPAYMENT"
        new RegExp(
          `${name}${BETWEEN}(?:AUTOPAY|AUTO PAY(?!M)|E?PAY(?:MENT|MN?T)|PY?MT|CREDIT ?CA?RD)`,
          "i",
        ),
        new RegExp(`AUTOPAY\\s+${name}\\s+CREDIT\\s*CARD`, "i"),
      ];
    }),
  ];
}

export function tryCitiCCPayment({ raw }: RawTransaction): StageResult | undefined {
  const isCiti =
    /\b(?:IITCIT\w|CITIPMT\b)/i.test(raw) || /\bCITI\s*CARDS?\b.*\b(?:PAYMENT|PMT)\b/i.test(raw);
  return isCiti ? cardPayment("Citi", 0.92) : undefined;
}

export function tryCCPayment(
  { raw }: RawTransaction,
  ccPatterns: readonly RegExp[],
): StageResult | undefined {
  const isPayment = ccPatterns.some((pattern) => pattern.test(raw) && isTrusted(pattern, raw));
  return isPayment ? cardPayment(extractCCIssuer(raw), 0.95) : undefined;
}

/** The user's own patterns always are. */
function isTrusted(pattern: RegExp, raw: string): boolean {
  if (!CC_PAYMENT_PATTERNS.includes(pattern)) return true;
  if (OTHER_BUSINESS.test(withoutHolder(raw))) return false;
  return !VAGUE_PATTERNS.includes(pattern) || !namesPayee(raw);
}

/** What else issuers of cards take money for, or give it. */
const OTHER_BUSINESS =
  /\b(?:AUTO FIN(?:ANCE)?|CASH ?BACK|FEE|INS(?:URANCE)?|(?:CITI)?(?:LOANS?|MORTGAGE|MTG)|REWARDS?|RWRD)\b/i;

const PAYMENT_WORDS =
  /\b(?:auto(?:matic|pay)?|bill|card|conf|confirmation|credit|customer|des|e?payment|ending|from|id|in|internet|mobile|no|number|on|online|pay|received|ref|reference|thank|the|to|web|you|your)\b/gi;

/** Whether the line names somebody else than an issuer of cards: "CITY WATER DES:PAYMENT". */
function namesPayee(raw: string): boolean {
  const isNamed = /[a-z]{2}/i.test(withoutHolder(raw).replace(PAYMENT_WORDS, ""));
  return isNamed && extractCCIssuer(raw) === "Unknown Issuer";
}

function cardPayment(issuer: string, confidence: number): StageResult {
  return answer({
    type: "CC_PAYMENT",
    cat: "Transfer",
    sub: "CC Payment",
    tags: ["cc-payment"],
    desc: `CC Payment — ${issuer}`,
    confidence,
  });
}
