/** Names that are in descriptions without being the merchant's. */

/** The words that banks and card services write before a merchant's name. */
const BANK_WORD = `(?:${[
  "ACH|APLPAY|AUTOPAY|BILLPAY|CARD|CHECKCARD|CHKCARD|CRD|DBT|DDA|DEBIT|EFT|FROM|GGLPAY|ON|PAY",
  "PAYMENT|PENDING|PMT|POS|PREAUTHORIZED|PUR|PURCH|PURCHASE|RECURRING|REFUND|RETURN|THE|TO|VISA",
  "WITH|WITHDRAWAL",
].join("|")})`;

/** A name can begin at the start of a line, or after a number, a sign or one of the bank's words. */
const NAME_START = `(?:^|[^A-Z\\s'&,]|\\b${BANK_WORD})\\s*`;

const STREET_TYPE =
  "(?:AVE(?:NUE)?|BLVD?|BOULEVARD|CIR(?:CLE)?|DR(?:IVE)?|LANE|LN|PARKWAY|PKWY|PL(?:ACE)?|RD|ROAD|" +
  "ST(?!\\.? (?:LOUIS|PAUL|PETE))|STREET|WAY|WY)\\b";

/** "ARENA BLVD" is an address, not a venue. */
const VENUE_STREET = `(?:ARENA|STADIUM)\\s+${STREET_TYPE}`;

/** Phrases that hold a merchant's name, and mean somebody or somewhere else. */
const PHRASES = [
  "AMERICAN FAMILY CARE",
  "CANVAS",
  "CHEVY CHASE",
  "CULVER CITY",
  "DENTAL INS",
  "EAU CLAIRE",
  `EXPRESS(?<=${NAME_START}EXPRESS) (?!FACTORY|INC|LLC|${VENUE_STREET})[A-Z]{3,}`,
  "FIRESTONE (?:GRILL|WALKER)",
  "HARDEEVILLE",
  "HILTON HEAD",
  "KAYAKS",
  "LAST RESORT",
  "LOWE'?S FOODS",
  "MARATHON HEALTH",
  "MCLAREN (?:HEALTH|HOSP|MED)",
  "NATIONWIDE CHILD",
  "NORTON HEALTHCARE",
  "PANDORA JEWEL",
  "PROGRESSIVE (?:DENTAL|LEASING|PHYSICAL)",
  "RONALD MCDONALD",
  "SOUTHWEST AIR COND",
  "SPECTRUM HEALTH",
  "TIDAL WAVE",
  "UNIVERSITY (?:FCU|FED|HE|HOSP|MED|OF \\S+ (?:FCU|HEALTH|HOSP|MED))",
  "UNIVERSITY (?:AVE|BLVD|BOOK\\w*|CITY|DR|PARK|PARKING|PIZZA|PL|ST|VILLAGE)\\b",
  "(?:DOG|GROOMING|PET) (?:RESORT|SALON|SPA)",
  "(?:PET|VETERINARY) URGENT CARE",
  // Stadiums are named after their sponsors. After a house number the word begins an address.
  `[\\w'&-]{2,20}(?: [\\w'&-]{2,20})? (?=ARENA|STADIUM)(?<!\\d )(?!${VENUE_STREET})(?:ARENA|STADIUM)`,
  "(?:AMERICAN AIRLINES|CHASE|PETCO|TARGET|WELLS FARGO) (?:CENTER|FIELD|PARK)\\b",
];

/** A town stands between a merchant's name and the state, so more than the bank's words precede it. */
const TOWNS =
  "(?<=\\S )(?:BURLINGTON|CADILLAC|FIRESTONE|GOODYEAR|HILTON|MARATHON|SINCLAIR|SPEEDWAY)" +
  `(?= [A-Z]{2}\\b)(?<!^(?:${BANK_WORD} )+[A-Z]+)`;

const PATTERN = new RegExp(`\\b(?:${[...PHRASES, TOWNS].join("|")})`, "gi");

export function withoutMisleadingNames(text: string): string {
  return text.replace(PATTERN, " ");
}

/** Merchants whose names are in many others, so that they count only where a name begins. */
export const ORDINARY_WORDS: ReadonlySet<string> = new Set(
  (
    "Acorns|Anthem|BART|Blizzard|Burlington|Canva|Carter's|Casey's|CAVA|Cheddar's|Chili's|Claire's|" +
    "Clipper Card|Denny's|Dillard's|Domino's|Equinox|Express|Fleming's|Hopper|Ingles|Justice|Kaplan|" +
    "Kayak|Loft|LongHorn Steakhouse|Macy's|Marshalls|McDonald's|Michaels|Midas|Nest|Norton|Notion|" +
    "Pandora|Peacock|Ralphs|Ring|Slack|Spectrum|Sprint|Staples|Steam|Tidal|Visible|Wendy's"
  ).split("|"),
);

const BEFORE_NAME = new RegExp(`${NAME_START}$`, "i");

export function beginsName(textBefore: string): boolean {
  return BEFORE_NAME.test(textBefore);
}
