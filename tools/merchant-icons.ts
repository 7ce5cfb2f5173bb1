/**
 * `npm run merchant-icons`: draws the pictures that stand beside payments and accounts, one for each
 * icon that a merchant names, for the banks and for the categories, and lists them in a file beside.
 */

import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { MERCHANTS } from "@quibra/sieve";
import * as glyphs from "lucide";
import * as brands from "simple-icons";
import { CAT_COLORS } from "../app/app/js/classify/categories.ts";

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

/** Names that no merchant has: of banks, and shorter ones for the initials. */
const NAMES = {
  amc: "AMC",
  capitalone: "Capital One",
  cashapp: "Cash App",
  citi: "Citi",
  cvs: "CVS",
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

/** Logos too fine for a small picture; initials on the brand's colour take their place. */
const FINE_LOGOS = [
  "astonmartin",
  "chrysler",
  "coinbase",
  "delta",
  "discover",
  "ferrari",
  "hilton",
  "lamborghini",
  "mclaren",
  "porsche",
  "postmates",
  "stubhub",
  "ticketmaster",
  "venmo",
  "wellsfargo",
];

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
  const names = new Map(Object.entries(NAMES));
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
  const color = logo ? `#${logo.hex}` : NEUTRAL;
  if (!logo || FINE_LOGOS.includes(slug)) return drawInitials(name, color);
  return drawLogo(logo.path, color);
}

function findLogo(slug: string): brands.SimpleIcon | undefined {
  if (WITHOUT_LOGO.includes(slug)) return undefined;
  const name = LOGO_NAMES[slug] ?? slug;
  return Object.values(brands).find((brand) => brand.slug === name);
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

function drawInitials(name: string, color: string): string {
  const words = name.split(/ (?:& )?/, 2);
  const initials = words.map((word) => word.charAt(0).toUpperCase()).join("");
  const font = `font-family="system-ui,sans-serif" font-weight="700" font-size="10.5"`;
  return tile(
    color,
    `<text x="12" y="15.8" fill="${inkOn(color)}" text-anchor="middle" ${font}>${initials}</text>`,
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
