/** Takes a bank's description apart, and cleans it for display. */

import {
  readCheckNumber,
  readPaypalId,
  readVenmo,
  readZelle,
  singleSpaced,
  splitAt,
} from "./line-patterns.ts";
import { MERCHANTS } from "./merchants.ts";
import type { ClassifiedTransaction, ExtractedFields, ParsedDescription } from "./records.ts";
import { rememberByText } from "./remember.ts";

/** The references in a decided row that later passes ask for. */
export function fieldExtraction({
  raw,
  type,
  desc,
}: Pick<ClassifiedTransaction, "raw" | "type" | "desc">): ExtractedFields {
  // The remembered reader sees only the raw text, so what depends on the type or the decided name
  // is added here, outside of it. Both results below are new objects, so a caller that changes its
  // fields does not change what is remembered for that text.
  const references = readReferences(raw);
  // A PayPal id goes before the decided name. A MERCHANT_PURCHASE called "Safeway" without such an
  // id gets merchantName "Safeway"; with the id SPOTIFYUSAI in the line it keeps SPOTIFYUSAI. An
  // empty name never becomes a field.
  const isNamed = type === "MERCHANT_PURCHASE" && desc !== "" && !references.merchantName;
  return isNamed ? { ...references, merchantName: desc } : { ...references };
}

/**
 * May read nothing but the text, since the answer is kept by text alone. Anything taken from the
 * amount, the date or the user would be wrong for the next row with the same wording.
 */
const readReferences = rememberByText((raw): ExtractedFields => {
  const checkNumber = readCheckNumber(raw);
  // A Zelle line gives the whole name without its memo, a Venmo line only the first word after the
  // star.
  const personName = readZelle(raw)?.name ?? readVenmo(raw)?.label;
  const merchantName = readPaypalId(raw);
  // The four digits must follow the word directly and end there: "XXXX1234" gives "1234", while
  // "CARD 1234" and "XXXX12345" give nothing. The empty list stands in for a failed match, so that
  // taking it apart leaves accountRef undefined.
  const [, accountRef] = /(?:ACCT|CARD|XXXX)(\d{4})\b/i.exec(raw) ?? [];
  // What was not found is left out altogether and not set to undefined, so a test for the key is
  // enough.
  return {
    ...(checkNumber && { checkNumber }),
    ...(personName && { personName }),
    ...(merchantName && { merchantName }),
    ...(accountRef && { accountRef }),
  };
});

/** The parts of a description in one of the forms that banks use; else the decided name alone. */
export function parseDescription({
  raw,
  desc,
}: Pick<ClassifiedTransaction, "raw" | "desc">): ParsedDescription | undefined {
  // The line's own form goes first, and the decided name serves only when no form fits.
  const parsed = parseLine(raw);
  // A copy, because the parsed object is remembered and may be handed out again for another row
  // with the same text.
  if (parsed) return { ...parsed };
  // A name that is empty or equal to the raw text tells no more than the row does, so there is
  // nothing to report.
  if (!desc || desc === raw) return undefined;
  // For example, "XXXX12 BLUE CAFE" fits no form, but with the decided name "BLUE CAFE" it yields
  // the merchant "Blue Cafe".
  return { merchant: normalizeMerchantName(desc), format: "pos" };
}

/**
 * Tries the forms in turn and takes the first that fits. Each parser must answer undefined for a
 * line that is not its own, or the later ones are never reached.
 */
const parseLine = rememberByText((raw): ParsedDescription | undefined => {
  // The patterns below expect exactly one blank between words, so a line with runs of blanks or
  // tabs would fail them without this.
  const line = singleSpaced(raw);
  return parseAch(line) ?? parsePayment(line) ?? parseCiti(line);
});

/**
 * Closes an ACH line and is looked for only in what follows " INDN:". The method must be a whole
 * word, with a blank or the end of the line behind it. It need not stand at the very end of the
 * line.
 */
const ACH_END = / CO ID:(\S+) (WEB|PPD|TEL|CCD|IAT)(?: |$)/i;

/** Splits the line step by step, because one pattern for all of it could take very long on some. */
function parseAch(line: string): ParsedDescription | undefined {
  // Each split hands its rest to the next one, so the labels count only in the order DES, ID,
  // INDN, CO ID. "PAYPAL DES:INST XFER ID:SPOTIFYUSAI INDN:ANA SILVA CO ID:PAYPALSI77 WEB" falls
  // into "PAYPAL", "INST XFER", "SPOTIFYUSAI" and a holder part that begins with "ANA SILVA".
  const [merchant, details = ""] = splitAt(line, / DES:/i);
  const [purpose, references = ""] = splitAt(details, / ID:/i);
  const [referenceId, holder = ""] = splitAt(references, / INDN:/i);
  const end = ACH_END.exec(holder);
  // Also catches lines that lack an earlier label: the missing split leaves an empty rest, the
  // holder ends up empty, and the end cannot match in it.
  if (!end) return undefined;
  // Empty when " CO ID:" follows the INDN label at once; the field is then left out of the result.
  const individualName = holder.slice(0, end.index);
  const [, companyId, method] = end;
  return {
    merchant: normalizeMerchantName(merchant),
    ...(purpose && { purpose: purpose.trim() }),
    ...(referenceId && { referenceId: referenceId.trim() }),
    ...(individualName && { individualName: individualName.trim() }),
    companyId,
    method: method?.toUpperCase(),
    format: "ach",
  };
}

/**
 * Reads payments between people and checks with the same readers that fieldExtraction uses, so
 * both agree on what counts as such a line. The three forms begin with different words, so no line
 * fits two of them.
 */
function parsePayment(line: string): ParsedDescription | undefined {
  const zelle = readZelle(line);
  if (zelle) {
    const { name, memo } = zelle;
    // Only the name is put into ordinary case; the memo is passed on as the payer wrote it.
    return {
      merchant: normalizeMerchantName(name),
      ...(memo && { purpose: memo }),
      format: "zelle",
    };
  }
  const venmo = readVenmo(line);
  // Takes all of the text up to the date, not just the label, and leaves its case alone: "VENMO
  // *UBER 12/30 PURCHASE" gives "UBER".
  if (venmo) return { merchant: venmo.name, format: "venmo" };
  const referenceId = readCheckNumber(line);
  // A check line names nobody, so the merchant is the fixed word "Check" and the number becomes
  // the reference: "Check #1234" gives "1234".
  return referenceId ? { merchant: "Check", referenceId, format: "check" } : undefined;
}

/**
 * The patterns from here on are anchored at both ends, so a line with anything more in front or
 * behind is not taken. In this one the name ends at the colon before the phrase: "ACME: ACH
 * Electronic Debit" gives "ACME" and "ACH Electronic Debit".
 */
const CITI_ACH_PATTERN = /^(.+?): ?(ACH Electronic (?:Debit|Credit))$/i;
/**
 * The payee is what stands between the opening words and CBOL with its two numbers, which are
 * checked but not kept.
 */
const CITI_BILL_PATTERN = /^Bill Payment (.+?) CBOL \d+ \d+$/i;
/**
 * The time and the number behind "#" must be there for the line to count, yet only the shop is
 * captured.
 */
const CITI_POS_PATTERN = /^(.+?): ?Debit Card Purchase \d\d?:\d\d #\d+$/i;
/**
 * Here the useful part comes last: all that follows "Citibank ATM" is the place.
 */
const CITI_ATM_PATTERN = /^Cash Withdrawal \d\d?:\d\d #\d+ Citibank ATM (.+)$/i;
/**
 * Captures three parts: the direction as "Transfer to" or "Transfer from", the other side, and the
 * digits of the reference at the end.
 */
const CITI_TRANSFER_PATTERN =
  /^(Transfer (?:to|from)) (.+?) \d\d?:\d\d #\d+ ONLINE Reference # ?(\d+)$/i;

/**
 * Goes through the five patterns in turn. A failed match is replaced by an empty list, which
 * leaves its names undefined, and since each captured group needs at least one character, testing
 * one name tells whether the whole pattern matched.
 */
function parseCiti(line: string): ParsedDescription | undefined {
  const [, achName, achPurpose] = CITI_ACH_PATTERN.exec(line) ?? [];
  if (achName) {
    return { merchant: normalizeMerchantName(achName.trim()), purpose: achPurpose, format: "ach" };
  }
  const [, payee] = CITI_BILL_PATTERN.exec(line) ?? [];
  // The payee keeps the case it was written in, unlike the names in the other branches that come
  // from the line.
  if (payee) return { merchant: payee, purpose: "Bill Payment", format: "ach" };
  const [, shop] = CITI_POS_PATTERN.exec(line) ?? [];
  if (shop) {
    return {
      merchant: normalizeMerchantName(shop.trim()),
      purpose: "Debit Card Purchase",
      format: "pos",
    };
  }
  const [, place] = CITI_ATM_PATTERN.exec(line) ?? [];
  if (place) {
    // The merchant is fixed, so the place of the machine goes into referenceId, the field that is
    // left for it.
    return {
      merchant: "Citibank ATM",
      purpose: "Cash Withdrawal",
      referenceId: place,
      format: "pos",
    };
  }
  const [, purpose, counterpart, referenceId] = CITI_TRANSFER_PATTERN.exec(line) ?? [];
  // The last form, so a line that fails here has none of the known forms and parseLine remembers
  // undefined for it.
  if (!counterpart) return undefined;
  return { merchant: normalizeMerchantName(counterpart), purpose, referenceId, format: "ach" };
}

/**
 * Display names that equal their own upper case, such as "IKEA", "KFC", "PG&E" or "H-E-B". It is
 * drawn from the names and not from the patterns, so a new merchant written in capitals is covered
 * as soon as it is in the table.
 */
const CAPITAL_NAMES: ReadonlySet<string> = new Set(
  MERCHANTS.map(({ name }) => name).filter((name) => name === name.toUpperCase()),
);

/** A letter that begins a word; after an apostrophe only in names like "O'Reilly". */
const INITIAL = /(?<![\p{L}\d'’])\p{L}|(?<=(?<!\p{L})\p{L}['’])\p{L}/gu;

/** A name in capitals as one writes it, unless it is written in capitals, like IKEA. */
export function normalizeMerchantName(name: string): string {
  // Any small letter means that somebody already chose the case, so the name stays. The set is
  // asked for the whole name only: "IKEA" stays, but "IKEA STORE" becomes "Ikea Store".
  if (name !== name.toUpperCase() || CAPITAL_NAMES.has(name)) return name;
  // Everything is made small first, since the pattern only ever raises letters. "O'REILLY AUTO"
  // becomes "O'Reilly Auto", "TRADER JOE'S" becomes "Trader Joe's", and "24TH" becomes "24th"
  // because a letter after a digit does not begin a word.
  return name.toLowerCase().replace(INITIAL, (letter) => letter.toUpperCase());
}

/** The description without what only the bank needs. */
export function stripNoise(desc: string): string {
  // Steps from the front of the line to single words. The cut at DES takes all the rest with it,
  // so the later steps matter for lines without that label: "SAFEWAY CO ID:X123 WEB" loses " CO
  // ID:X123", then "WEB", and ends as "SAFEWAY".
  const clean = desc
    .replace(/^AplPay\s+/i, "")
    .replace(/\sDES:.*/, "")
    .replace(/Conf#\s*\S+/g, "")
    .replace(/\s(?:CO ID|ID|INDN):\s?[^\s,]+/g, "")
    .replace(/XXXX\w*/g, "")
    .replace(/\b(?:WEB|PPD|TEL|ACH)\b/g, "");
  // The removals leave double blanks behind, which are joined here. If nothing is left, as with
  // "XXXX1234", the text comes back as it was, so a row with a description never gets an empty
  // name.
  return singleSpaced(clean) || desc;
}
