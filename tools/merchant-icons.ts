/**
 * `npm run merchant-icons`: draws the pictures that stand beside payments and accounts, one for each
 * icon that a merchant names, for the banks and for the categories, and lists them in a file beside.
 */

import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { MERCHANTS } from "@quibra/sieve";
import * as glyphs from "lucide";
import * as brands from "simple-icons";
import { CAT_COLORS } from "#js/classify/categories.ts";

const FOLDER = join(import.meta.dirname, "../app/app/data/icons/merchants");
/** From each icon's name to its file. */
const LIST = `${FOLDER}.json`;

const LIGHT = "#fff";
const DARK = "#1c1917";
const NEUTRAL = "#78716c";

/** Things that have no brand: their category, whose colour they take, and a glyph. */
const THINGS: Record<string, [category: string, glyph: glyphs.IconNode]> = {
  atm: ["Transfer", glyphs.Banknote],
  castatetax: ["Taxes", glyphs.Landmark],
  dmv: ["Transportation", glyphs.IdCard],
  hoa: ["Housing", glyphs.Houses],
  interest: ["Income", glyphs.Percent],
  internaltransfer: ["Transfer", glyphs.ArrowLeftRight],
  irs: ["Taxes", glyphs.Landmark],

  "cat-groceries": ["Groceries", glyphs.ShoppingBasket],
  "cat-dining": ["Dining", glyphs.Utensils],
  "cat-shopping": ["Shopping", glyphs.ShoppingBag],
  "cat-transportation": ["Transportation", glyphs.Car],
  "cat-utilities": ["Utilities", glyphs.Plug],
  "cat-entertainment": ["Entertainment", glyphs.Clapperboard],
  "cat-healthcare": ["Healthcare", glyphs.HeartPulse],
  "cat-insurance": ["Insurance", glyphs.ShieldCheck],
  "cat-personalcare": ["Personal Care", glyphs.Scissors],
  "cat-vacation": ["Vacation", glyphs.TreePalm],
  "cat-businesstravel": ["Business Travel", glyphs.BriefcaseBusiness],
  "cat-subscriptions": ["Subscriptions", glyphs.CalendarSync],
  "cat-pets": ["Pets", glyphs.PawPrint],
  "cat-kidsfamily": ["Kids & Family", glyphs.Baby],
  "cat-giftsdonations": ["Gifts & Donations", glyphs.Gift],
  "cat-education": ["Education", glyphs.GraduationCap],
  "cat-housing": ["Housing", glyphs.House],
  "cat-bankingfees": ["Banking Fees", glyphs.ReceiptText],
  "cat-income": ["Income", glyphs.HandCoins],
  "cat-investments": ["Investments", glyphs.ChartLine],
  "cat-transfer": ["Transfer", glyphs.Send],
  "cat-taxes": ["Taxes", glyphs.Landmark],

  "sub-ccpayment": ["Transfer", glyphs.CreditCard],
  "sub-coffee": ["Dining", glyphs.Coffee],
  "sub-electric": ["Utilities", glyphs.Zap],
  "sub-fuel": ["Transportation", glyphs.Fuel],
  "sub-gym": ["Personal Care", glyphs.Dumbbell],
  "sub-mortgage": ["Housing", glyphs.HousePlus],
  "sub-parking": ["Transportation", glyphs.SquareParking],
  "sub-payroll": ["Income", glyphs.Wallet],
  "sub-peertopeer": ["Transfer", glyphs.Handshake],
  "sub-pharmacy": ["Healthcare", glyphs.Pill],
  "sub-rent": ["Housing", glyphs.KeyRound],
  "sub-rideshare": ["Transportation", glyphs.CarTaxiFront],
  "sub-streaming": ["Entertainment", glyphs.TvMinimalPlay],
};

/** Banks that are no merchant's. */
const BANKS = {
  capitalone: "Capital One",
  cashapp: "Cash App",
  citi: "Citi",
};

/** Logos that go by another name than our icon. */
const LOGO_NAMES: Record<string, string> = {
  aldi: "aldisud",
  applecard: "apple",
  appstore: "apple",
  booking: "bookingdotcom",
  hotelscom: "hotelsdotcom",
  max: "hbomax",
  youtubetv: "youtube",
};

/** Icons whose name belongs to another brand among the logos. */
const WITHOUT_LOGO = ["longhorn", "lucid", "spectrum"];

/** Logos that blur or say nothing when small; letters on the brand's colour take their place. */
const FINE_LOGOS = [
  "aldi",
  "americanexpress",
  "astonmartin",
  "autozone",
  "cadillac",
  "chrysler",
  "coinbase",
  "delta",
  "discover",
  "duolingo",
  "emirates",
  "fedex",
  "ferrari",
  "headspace",
  "hilton",
  "ikea",
  "jetblue",
  "lamborghini",
  "lidl",
  "mclaren",
  "nissan",
  "porsche",
  "postmates",
  "skillshare",
  "stubhub",
  "ticketmaster",
  "usps",
  "venmo",
  "wellsfargo",
  "zara",
];

/** Letters for names whose initials say too little, or would be taken for another brand. */
const LETTERS: Record<string, string> = {
  alaskaairlines: "AS",
  aldi: "ALDI",
  allegiantair: "A",
  americanexpress: "AMEX",
  autozone: "AZ",
  avis: "AVIS",
  bjsrestaurant: "BJ",
  chickfila: "CFA",
  citi: "CITI",
  comcast: "XF",
  delta: "DL",
  disneyplus: "D+",
  gap: "GAP",
  innout: "INO",
  jetblue: "JB",
  lidl: "LIDL",
  staples: "ST",
  stubhub: "SH",
  tjmaxx: "Maxx",
  vrbo: "VRBO",
  walgreens: "WG",
  wholefoods: "W",
  zara: "ZARA",
};

/** Colours of brands without a logo, and of a few whose letters read better on another than its. */
const COLORS: Record<string, string> = {
  adobe: "#eb1000",
  alaskaairlines: "#01426a",
  allegiantair: "#00569d",
  amazon: "#ff9900",
  amazonmusic: "#25d1da",
  amazonprime: "#0f79af",
  amc: "#d6001c",
  avis: "#d4002a",
  barnesandnoble: "#2a5c4b",
  bestbuy: "#0046be",
  bestwestern: "#0033a0",
  bluecross: "#0078c1",
  budget: "#ff7900",
  canva: "#7d2ae8",
  capitalone: "#004977",
  chevron: "#0066b2",
  chickfila: "#dd0031",
  chipotle: "#451400",
  chrysler: "#1b365d",
  citi: "#056dae",
  comcast: "#6138f5",
  costco: "#e31837",
  cvs: "#cc0000",
  disneyplus: "#113ccf",
  dominos: "#006491",
  enterprise: "#00853e",
  eventbrite: "#f05537",
  fiveguys: "#da291c",
  footlocker: "#c8102e",
  frontierairlines: "#006643",
  gap: "#002868",
  geico: "#00529b",
  grubhub: "#ff8000",
  hawaiianairlines: "#413691",
  hertz: "#ffd100",
  holidayinn: "#216342",
  homedepot: "#f96302",
  hulu: "#1ce783",
  innout: "#d50032",
  kaiser: "#006ba6",
  legostore: "#da291c",
  lowes: "#012169",
  marshalls: "#00539f",
  mclaren: "#ff8000",
  microsoftstore: "#0067b8",
  mobil: "#d71920",
  national: "#006f44",
  nordstrom: "#000000",
  pandaexpress: "#d02b2e",
  petsmart: "#005eb8",
  pge: "#0f6db4",
  pizzahut: "#c8102e",
  popeyes: "#ff7d00",
  primevideo: "#0f79af",
  rei: "#2f5d3a",
  ross: "#005eb8",
  safeway: "#e8112d",
  sephora: "#000000",
  seveneleven: "#008061",
  slack: "#4a154b",
  spectrum: "#0073d1",
  spiritairlines: "#ffec00",
  staples: "#cc0000",
  subway: "#007f3b",
  tjmaxx: "#c8102e",
  traderjoes: "#ce1127",
  turo: "#593cfb",
  venmo: "#0074de",
  vrbo: "#1668e3",
  walgreens: "#e31837",
  walmart: "#0053e2",
  wendys: "#e2203d",
  wholefoods: "#00674b",
  xbox: "#107c10",
};

export default async function drawMerchantIcons(): Promise<void> {
  const files: Record<string, string> = {};
  rmSync(FOLDER, { recursive: true, force: true });
  mkdirSync(FOLDER, { recursive: true });
  for (const [slug, name] of [...iconNames()].sort()) {
    const file = `${slug}.svg`;
    writeFileSync(join(FOLDER, file), draw(slug, name));
    files[slug] = file;
  }
  writeFileSync(LIST, `${JSON.stringify(files, null, 2)}\n`);
}

/** Every icon with the shortest name of those that share it. */
function iconNames(): Map<string, string> {
  const names = new Map(Object.entries(BANKS));
  for (const slug of Object.keys(THINGS)) names.set(slug, slug);
  for (const { icon, name } of MERCHANTS) {
    if (icon && name.length < (names.get(icon)?.length ?? Infinity)) names.set(icon, name);
  }
  return names;
}

function draw(slug: string, name: string): string {
  const thing = THINGS[slug];
  if (thing) return drawThing(...thing);
  const logo = findLogo(slug);
  const color = COLORS[slug] ?? (logo ? `#${logo.hex}` : NEUTRAL);
  if (logo && !FINE_LOGOS.includes(slug)) return drawLogo(logo.path, color);
  return drawLetters(LETTERS[slug] ?? initials(name), color);
}

function findLogo(slug: string): brands.SimpleIcon | undefined {
  if (WITHOUT_LOGO.includes(slug)) return undefined;
  const name = LOGO_NAMES[slug] ?? slug;
  // The notices of a build name one license for all logos.
  return Object.values(brands).find((brand) => brand.slug === name && !brand.license);
}

function drawLogo(path: string, color: string): string {
  return tile(color, `<path fill="${inkOn(color)}" transform="${PLACED}" d="${path}"/>`);
}

function drawThing(category: string, glyph: glyphs.IconNode): string {
  const color = CAT_COLORS[category] ?? NEUTRAL;
  const lines = glyph.map(([tag, attributes]) => {
    const pairs = Object.entries(attributes).map(([name, value]) => ` ${name}="${value}"`);
    return `<${tag}${pairs.join("")}/>`;
  });
  // Lines need more contrast than the broad shapes of logos.
  const pen = `fill="none" stroke="${inkOn(color, 0.25)}" stroke-width="2.25"`;
  const ends = `stroke-linecap="round" stroke-linejoin="round"`;
  return tile(color, `<g ${pen} ${ends} transform="${PLACED}">${lines.join("")}</g>`);
}

/** Of one or two words; a short word in capitals stays whole, as in "CVS Pharmacy". */
function initials(name: string): string {
  const [first = "", second = ""] = name.split(/ (?:& )?/);
  if (first.length <= 4 && first === first.toUpperCase()) return first;
  return (first.charAt(0) + second.charAt(0)).toUpperCase();
}

/** At most four letters; the more, the smaller. */
function drawLetters(letters: string, color: string): string {
  const size = 14.5 - 2 * letters.length;
  const font = `font-family="system-ui,sans-serif" font-weight="700" font-size="${size}"`;
  const place = `x="12" y="${(12 + 0.36 * size).toFixed(1)}" text-anchor="middle"`;
  // White keeps a contrast of 4.5 to 1 up to this limit.
  const ink = inkOn(color, 0.18);
  return tile(
    color,
    `<text ${place} fill="${ink}" ${font}>${letters.replace("&", "&amp;")}</text>`,
  );
}

/** Logos and glyphs are drawn on 24 units, and leave a margin on their tile. */
const PLACED = "translate(4 4)scale(.6667)";

function tile(color: string, content: string): string {
  // The hairline keeps a black tile's shape on a dark ground.
  const edge = `stroke="#fff" stroke-opacity=".2"`;
  const ground = `<rect x=".5" y=".5" width="23" height="23" rx="5.5" fill="${color}" ${edge}/>`;
  const frame = `xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" aria-hidden="true"`;
  return `<svg ${frame}>${ground}${content}</svg>`;
}

/** White, or dark on colours lighter than `limit`, which goes from 0 to 1. */
function inkOn(color: string, limit = 0.36): string {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map(
    (at) => (Number.parseInt(color.slice(at, at + 2), 16) / 255) ** 2.2,
  );
  return 0.21 * red + 0.72 * green + 0.07 * blue < limit ? LIGHT : DARK;
}
