/** Whom of the built-in merchants a whole line means; names alone would often mislead. */

import { isCashFee, withoutHolder } from "../line-patterns.ts";
import { type MerchantMatch, matchMerchantWhere } from "../match-merchant.ts";
import type { MerchantEntry } from "../merchants.ts";
import { rememberByText } from "../remember.ts";

export const findMerchant = rememberByText((raw): MerchantMatch | undefined => {
  const text = withoutHolder(raw).replace(OTHER_NAMES, " ");
  const start = text.replace(BANK_WORDS, "").toUpperCase();
  const merchant = matchMerchantWhere(text, (entry) => isMeant(entry, text, start));
  if (merchant?.sub === "ATM" && isCashFee(text)) return undefined;
  if (merchant?.cat !== "Groceries" && merchant?.cat !== "Shopping") return merchant;
  const [, labels] = DEPARTMENTS.find(([words]) => words.test(text)) ?? [];
  return { ...merchant, ...labels };
});

function isMeant({ p, name, cat }: MerchantEntry, text: string, start: string): boolean {
  // PayPal only carries the money to the merchant that it names.
  if (name === "PayPal") return !/PAYPAL\s*(?:\*|INST XFER|.*IHR EINKAUF)/i.test(text);
  if (ORDINARY_WORDS.has(name)) return start.startsWith(p);
  if (cat === "Banking Fees") return start.trim() === p || FEE.test(text);
  return !(MONEY_BUSINESSES.has(cat) && OTHER_BUSINESS.test(text));
}

/** They hold a merchant's name, and mean somebody or somewhere else. */
const OTHER_NAMES = new RegExp(
  [
    "^OVERDRAFT.*",
    "AMERICAN FAMILY CARE",
    "(?<=\\S )BURLINGTON(?= [A-Z]{2}\\b)",
    "CANVAS",
    "DENTAL INS",
    "EAU CLAIRE",
    "(?<![A-Z] )EXPRESS (?!FACTORY|INC|LLC)[A-Z]{3,}",
    "FIRESTONE (?:GRILL|WALKER)",
    "GROOMING SALON",
    "HILTON HEAD",
    "KAYAKS",
    "LOWE'?S FOODS",
    "MARATHON HEALTH",
    "NORTON HEALTHCARE",
    "PANDORA JEWEL",
    "PET RESORT",
    "SPECTRUM HEALTH",
    "TIDAL WAVE",
    "UNIVERSITY (?:AVE|BLVD|CITY|DR|FED|HE|HOSP|MED|OF \\S+ HEALTH|PARK|PL|ST)\\b",
  ].join("|"),
  "gi",
);

/** Merchants whose names are in many others, so that they count only where a name begins. */
const ORDINARY_WORDS: ReadonlySet<string> = new Set(
  (
    "Acorns|Anthem|BART|Blizzard|Burlington|Canva|Carter's|Casey's|CAVA|Cheddar's|Chili's|Claire's|" +
    "Clipper Card|Denny's|Domino's|Equinox|Express|Fleming's|Hopper|Ingles|Justice|Kaplan|Kayak|" +
    "Loft|LongHorn Steakhouse|Macy's|Marshalls|McDonald's|Michaels|Midas|Nest|Norton|Notion|" +
    "Pandora|Peacock|Ralphs|Ring|Slack|Spectrum|Sprint|Staples|Steam|Tidal|Visible|Wendy's"
  ).split("|"),
);

/** What banks and card services write before the name. */
const BANK_WORDS =
  /^(?:[^A-Z]|(?:ACH|APLPAY|APPLE|AT|AUTHORIZED|AUTOPAY|BILL|CARD|CHECK|CHECKCARD|CONTACTLESS|CREDIT|DATE|DBT|DDA|DEBIT|DIGITAL|ELECTRONIC|EXTERNAL|FROM|GGLPAY|GOOGLE|INTERAC|MASTERCARD|MC|OF|ON|ONLINE|PAY|PAYMENT|PAYPAL|PIN|POINT|POS|PUR|PURCH|PURCHASE|PY|RECURRING|SALE|SIGNATURE|SP|SQ|THE|TO|TRANSACTION|TST|VISA|WEB|WITH|WITHDRAWAL)(?![A-Z]))*/i;

const FEE = /\b(?:CHARGE|FEES?|INTEREST)\b/i;

/** Insurers and banks have many trades, and only one of them is their category. */
const MONEY_BUSINESSES: ReadonlySet<string> = new Set(["Insurance", "Investments"]);
const OTHER_BUSINESS = /\b(?:CREDIT CARD|LOAN|MORTGAGE|MTG|PET|REWARDS|TRANSFER|XFER)\b/i;

const DEPARTMENTS: readonly (readonly [words: RegExp, labels: { cat: string; sub: string }])[] = [
  [/\b(?:FUEL|GAS)\b/i, { cat: "Transportation", sub: "Fuel" }],
  [/\b(?:PHARMACY|RX)\b/i, { cat: "Healthcare", sub: "Pharmacy" }],
  [/\b(?:OPTICAL|VISION)\b/i, { cat: "Healthcare", sub: "Vision" }],
];
