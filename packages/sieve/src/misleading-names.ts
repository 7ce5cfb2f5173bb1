/** Names that are in descriptions without being the merchant's. */

/** Phrases that hold a merchant's name, and mean somebody or somewhere else. */
const PHRASES = [
  "AMERICAN FAMILY CARE",
  "CANVAS",
  "CHEVY CHASE",
  "CULVER CITY",
  "DENTAL INS",
  "EAU CLAIRE",
  "(?<![A-Z] )EXPRESS (?!FACTORY|INC|LLC)[A-Z]{3,}",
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
  // Stadiums are called after their sponsors.
  "[\\w'&-]{2,20}(?: [\\w'&-]{2,20})? (?:ARENA|STADIUM)",
  "(?:AMERICAN AIRLINES|CHASE|PETCO|TARGET|WELLS FARGO) (?:CENTER|FIELD|PARK)\\b",
];

/** Where the merchant is: at the end of a line, between its name and the state. */
const TOWNS =
  "(?<=\\S )(?:BURLINGTON|CADILLAC|FIRESTONE|GOODYEAR|HILTON|MARATHON|SINCLAIR|SPEEDWAY)(?= [A-Z]{2}\\b)";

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

/** The end of what banks and card services write before the name, if anything. */
const BEFORE_NAME =
  /(?:^|[^A-Z\s'&,]|\b(?:CARD|CHECKCARD|CRD|DEBIT|FROM|ON|PAY|PAYMENT|POS|PUR|PURCH|PURCHASE|THE|TO|VISA|WITH))\s*$/i;

export function beginsName(textBefore: string): boolean {
  return BEFORE_NAME.test(textBefore);
}
