/** Makes up statement lines, with the labels that are right for them. */

import { below, type Random } from "#js/lib/random.ts";
import type { Labels } from "./labels.ts";
import type { Entry, Form, Words } from "./words.ts";

export interface Example {
  labels: Labels;
  text: string;
}

/** How often lines are of each category. */
const CATEGORIES: Record<string, number> = {
  Dining: 30,
  Shopping: 15,
  Groceries: 9,
  Transportation: 9,
  Entertainment: 6,
  Healthcare: 6,
  Vacation: 5,
  "Personal Care": 5,
  Utilities: 5,
  Subscriptions: 4,
  Housing: 4,
  Transfer: 4,
  Income: 4,
  Insurance: 3,
  "Kids & Family": 3,
  Education: 3,
  "Gifts & Donations": 2,
  Pets: 2,
  "Banking Fees": 2,
  Investments: 2,
  Taxes: 1,
};

/** What people call a business without telling what it does. */
const NAMES = [
  "{family}'S",
  "{family}'S",
  "{first}'S",
  "{first}'S",
  "THE {noun}",
  "THE {adjective} {noun}",
  "{adjective} {noun}",
  "{adjective} {noun}",
  "{noun} & {noun}",
  "{noun} & {noun}",
  "{noun} AND {noun}",
  "{noun} {noun}",
  "{place} {noun}",
  "{place}",
  "{family}",
  "{family} & {family}",
  "{first} {family}",
  "{noun}",
];

const LETTERS = [..."ABCDEFGHJKLMNPQRSTUVWXYZ"];
const MONTHS = ["JAN", "FEB", "MAR", "APR", "MAY", "JUN", "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"];
/**
 * The states repeated at the end come up more often, as pick gives each element the same chance:
 * CA stands here three times, WA twice and NV once.
 */
const STATES =
  "AL AK AZ AR CA CO CT DE FL GA HI ID IL IN IA KS KY LA ME MD MA MI MN MS MO MT NE NV NH NJ NM NY " +
  "NC ND OH OK OR PA RI SC SD TN TX UT VT VA WA WV WI WY DC CA TX NY FL CA TX NY FL WA IL PA OH";

/**
 * Fillers may hold placeholders themselves, which fill resolves in turn, so none may lead back to
 * itself. A value that stands twice is picked twice as often.
 */
const FILLERS: Record<string, string[]> = {
  amount: ["{digits:2}.{digits:2}", "{digits:3}.{digits:2}"],
  bank: [
    ..."CHASE|CITI|AMEX|DISCOVER|CAPITAL ONE|BK OF AMER|WELLS FARGO|USAA|PNC|US BANK|ALLY".split(
      "|",
    ),
    ..."BARCLAYS|SYNCHRONY|TD BANK|NAVY FED|FIRST {place} BANK|{place} CREDIT UNION".split("|"),
    ..."{family} BANK|{place} FCU|{place} SAVINGS BANK|BANK OF {place}|MY BANK|LLOYDS|RBC".split(
      "|",
    ),
  ],
  city: ["{place}"],
  company: [
    ..."{family} & {family} LLP|{place} SCHOOL DISTRICT|{place} COUNTY|CITY OF {place}".split("|"),
    ..."{family} CONSTRUCTION|{noun} SYSTEMS INC|{noun} TECHNOLOGIES|{place} HOSPITAL".split("|"),
    ..."{noun} LOGISTICS LLC|STATE OF {place}|{adjective} {noun} INC|{place} UNIVERSITY".split("|"),
    ..."{noun} GROUP|{family} CORP|{noun} SOLUTIONS|{family} MANUFACTURING|{noun}{noun} INC".split(
      "|",
    ),
  ],
  country: ["GB", "FR", "DE", "IT", "ES", "MX", "CAN", "JP", "NLD", "PT", "IRL", "GR"],
  id: ["{letter}{digits:2}{letter}{letter}{digits:3}", "{letter}{letter}{digits:8}", "{digits:9}"],
  letter: LETTERS,
  mask: ["XXXX{digits:4}", "XXXXXXXXXXXX{digits:4}", "X{digits:4}", "XXXXXX{digits:4}"],
  name: NAMES,
  person: ["{first} {family}", "{first} {family}", "{family} {first}", "{family},{first}"],
  phone: ["{digits:3}-{digits:3}-{digits:4}", "{digits:3}-{digits:7}", "{digits:10}"],
  purpose: [
    ..."PAYMENT|PAYMENT|PAYMENT|BILL PAYMT|WEB PMTS|ONLINE PMT|AUTOPAY|BILLPAY|ACH PMT".split("|"),
    ..."BILL PAY|WEB_PAY|EPAY|SPEEDPAY|DIRECT PAY|RECURRING|PURCHASE|EZ-PAY".split("|"),
  ],
  state: STATES.split(" "),
  store: [
    "#{digits:4}",
    "#{digits:3}",
    "{digits:5}",
    "{digits:4}",
    "STORE {digits:5}",
    "# {digits:3}",
  ],
};

/** Purposes that only bills of a category have. */
const PURPOSES: Record<string, string[]> = {
  Education: ["TUITION", "STUDENT LN", "LOAN PYMT"],
  "Gifts & Donations": ["DONATION"],
  Housing: ["MTG PYMT", "MORTGAGE", "RENT", "LOAN PYMT"],
  Insurance: ["INS PREM", "INSURANCE", "PREMIUM", "INS. PREM."],
  "Personal Care": ["CLUB FEES", "DUES"],
  Utilities: ["UTIL PYMT", "UTILITY", "ELEC PYMT", "GAS BILL", "WATER BILL", "CABLE"],
};

/** The words that share their labels. */
interface Section {
  labels: Labels;
  brands: Entry[];
  /** Those of the brands that come up most. */
  wellKnown: Entry[];
  /**
   * Unlike those of brands, the spellings of trades are patterns, in which merchantName fills the
   * placeholders before the name is misspelt.
   */
  trades: Entry[];
  /**
   * Whole statement lines, which need no merchant and no form around them.
   */
  lines: Entry[];
  /** How many of a hundred lines are its. */
  share: number;
}

/** Gives a new line at each call, made of those words alone that are wanted. */
export function createGenerator(
  words: Words,
  random: Random,
  isWanted: (entry: Entry) => boolean,
): () => Example {
  const sections = collectSections(words, isWanted);
  const chance = (percent: number) => random() * 100 < percent;

  // Walks along the values until the weights used up exceed a random part of their sum. With
  // weights 3 and 1 and a random 0.8, rest starts at 3.2, falls to 0.2 and then below zero, so the
  // second is taken. The last value steps in if rest never falls below zero, as when all weights
  // are zero; an empty list throws.
  function pickWeighed<T>(values: readonly T[], weightOf: (value: T) => number): T {
    let rest = random() * values.reduce((sum, value) => sum + weightOf(value), 0);
    const found = values.find((value) => {
      rest -= weightOf(value);
      return rest < 0;
    });
    const value = found ?? values.at(-1);
    if (value === undefined) throw new Error("There is nothing to pick from");
    return value;
  }

  function pick<T>(values: readonly T[]): T {
    const value = values[below(random, values.length)];
    if (value === undefined) throw new Error("There is nothing to pick from");
    return value;
  }

  /** The best-known merchants stand first. */
  function pickEarly<T>(values: readonly T[]): T {
    // Squaring pulls the number towards zero: a random 0.5 becomes 0.25, so the first quarter of
    // the list gets half of the picks. An empty list falls through to pick, which throws.
    return values[Math.floor(random() ** 2 * values.length)] ?? pick(values);
  }

  // Resolves placeholders from the inside out: a filler is filled before it is cut to the length
  // after the colon. FILLERS goes before the word lists, and a name found in neither becomes its
  // own capitals.
  function fill(text: string): string {
    return text.replace(/\{([a-z]+)(?::([^}]+))?\}/g, (_, name: string, detail = "") => {
      // The zeros are only a form for digits to overwrite: "{digits:3}" becomes "000" and then,
      // say, "472".
      if (name === "digits") return digits("0".repeat(Number(detail)));
      if (name === "date") return digits(detail || pick(["04/12", "04/12/24", "240412", "0412"]));
      const filler = fill(pick(FILLERS[name] ?? words.names.get(name) ?? [name.toUpperCase()]));
      return detail ? filler.slice(0, Number(detail)) : filler;
    });
  }

  /** Other digits and another month in the same places. */
  function digits(form: string): string {
    // Each digit is drawn by itself, so "04/12" can become "73/58", which is no real date. Only
    // the first APR is replaced.
    return form.replace(/\d/g, () => String(below(random, 10))).replace("APR", () => pick(MONTHS));
  }

  function merchantName({ labels, brands, wellKnown, trades }: Section): string {
    // A section without brands is always local, one without trades never, and one with both half
    // of the time.
    const isLocal = trades.length > 0 && (brands.length === 0 || chance(50));
    if (!isLocal) {
      const isWellKnown = wellKnown.length > 0 && chance(60);
      return pick((isWellKnown ? pickEarly(wellKnown) : pick(brands)).spellings);
    }
    // Half of all restaurants do not tell what they are.
    const isNameless = labels.sub === "Restaurant" && chance(50);
    return fill(isNameless ? pick(["{restaurant}", "{name}"]) : pick(pick(trades).spellings));
  }

  /** As tills and banks spell it. */
  function misspell(name: string): string {
    // The second chance applies only to the 55% left by the first, so about 5.5% of names get a
    // space: "JOE'S" turns into "JOES" or, more rarely, "JOE S".
    if (chance(45)) name = name.replace("'", "");
    else if (chance(10)) name = name.replace("'", " ");
    if (chance(15)) name = name.replace("&", "AND");
    if (chance(5)) name += pick([" LLC", " INC", " CO", " CORP"]);
    if (chance(4)) name = `THE ${name}`;
    // Spaces go after the company suffix and THE were added but before the place is, so only the
    // place keeps a space in front.
    if (chance(3)) name = name.replaceAll(" ", "");
    if (chance(4)) name += fill(pick([" - {place}", " OF {place}", " {place}"]));
    return name;
  }

  function dress(name: string, section: Section): string {
    const form = pickWeighed(words.forms, (candidate) => shareOf(candidate, section));
    const { text } = pickWeighed(form.templates, ({ weight }) => weight);
    const isCut = chance(35);
    // The merchant, site and purpose must go in before fill runs, as fill knows nothing of the
    // chosen name or section: it would draw a purpose without regard to the category.
    const dressed = text
      .replace(/\{merchant(?::(\d+)(\+?))?\}/g, (_, length?: string, column?: string) => {
        // "{merchant:22}" cuts the name to 22 characters, and "{merchant:22+}" also pads a shorter
        // one with spaces to that width. Without a number, a cut line keeps 22 to 25 characters
        // and another up to 99.
        const cut = name.slice(0, length ? Number(length) : isCut ? 22 + below(random, 4) : 99);
        return column ? cut.padEnd(Number(length)) : cut;
      })
      .replace(/\{site\}/g, `${name.replace(/[^A-Z0-9]/gi, "")}.COM`)
      .replace("{purpose}", () => pick(purposesOf(section.labels)));
    return fill(dressed);
  }

  return () => {
    const section = pickWeighed(sections, ({ share }) => share);
    const { labels, lines } = section;
    // Sections of whole lines hold no brands or trades, so they must skip merchantName, which
    // would find nothing to pick from. Only the first spelling of a line is used.
    const text = lines.length > 0 ? fill(pick(lines).spellings[0] ?? "") : undefined;
    return { labels, text: text ?? dress(misspell(merchantName(section)), section) };
  };
}

function purposesOf({ cat }: Labels): string[] {
  // The category's own purposes stand twice to count double. For Housing, 17 general entries and
  // twice 4 of its own make 25, so RENT comes up in 2 of 25 picks.
  return [...(FILLERS.purpose ?? []), ...(PURPOSES[cat] ?? []), ...(PURPOSES[cat] ?? [])];
}

/** How likely a form is for a purchase of the section. */
function shareOf({ share, kinds }: Form, { labels, share: sectionShare }: Section): number {
  if (kinds.size === 0) return share;
  // A weight for the subcategory goes before one for the whole category. With neither, the form
  // weighs zero for this section.
  const part = kinds.get(`${labels.cat} / ${labels.sub}`) ?? kinds.get(labels.cat) ?? 0;
  const whole = [...kinds.values()].reduce((sum, kind) => sum + kind, 0);
  // Dividing by the section's share makes up for how often the section itself is drawn. A form
  // with share 10 that gives half its weight to a section of share 25 weighs 100 * 10 / 2 / 25 =
  // 20 there; 20% of those 25 lines are 5 in a hundred, half of its 10.
  return (100 * share * part) / whole / sectionShare;
}

function emptySection(labels: Labels): Section {
  // The lists must be new at each call, because collectSections pushes into them.
  return { labels, brands: [], wellKnown: [], trades: [], lines: [], share: 0 };
}

function collectSections(words: Words, isWanted: (entry: Entry) => boolean): Section[] {
  const sections = new Map<string, Section>();
  for (const kind of ["brands", "trades", "lines"] as const) {
    for (const entry of words[kind].filter(isWanted)) {
      const { labels } = entry;
      // Whole lines get sections apart from businesses with the same labels; otherwise the
      // generator, which looks for lines first, would never reach those businesses. Labels must
      // list their keys in one order to share a section.
      const key = `${kind === "lines"}|${Object.values(labels).join("|")}`;
      const section = sections.get(key) ?? emptySection(labels);
      section[kind].push(entry);
      // A well-known brand also stays among the brands, so it can be picked from either list.
      if (entry.isWellKnown) section.wellKnown.push(entry);
      sections.set(key, section);
    }
  }
  // The root, so that a subcategory of few words still comes up.
  const size = ({ brands, trades, lines }: Section) =>
    Math.sqrt(brands.length + trades.length + lines.length);
  const all = [...sections.values()];
  const total = Object.values(CATEGORIES).reduce((sum, often) => sum + often, 0);
  for (const section of all) {
    const { cat } = section.labels;
    const siblings = all.filter(({ labels }) => labels.cat === cat);
    const whole = siblings.reduce((sum, sibling) => sum + size(sibling), 0);
    // Splits the category's part among its sections by size. Dining has 30 of 124, about 24.2%;
    // sections of 100 and 4 entries have sizes 10 and 2, so they get about 20.2 and 4.0. A
    // category missing from CATEGORIES gets zero. The shares may add up to less than 100 if a
    // category has no wanted words, which pickWeighed evens out.
    section.share = (100 * (CATEGORIES[cat] ?? 0) * size(section)) / whole / total;
  }
  return all;
}
