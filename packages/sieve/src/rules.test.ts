/*
 * Runs sample statement lines through `rulesEngine` and pins the type, description, category,
 * review flag or date that comes back. Nearly all cases go through `recognise`, which builds a row
 * and a user context with empty maps, so the built-in rules answer alone unless a test passes
 * something the user knows. An expected type or description of `undefined` means that no
 * recogniser answered, which matters as much as a right name, because many lines contain a
 * merchant's or bank's name by accident. The recognisers are asked in a fixed order, so many rows
 * also guard that an earlier one leaves a line to a later one.
 */
import { describe, expect, test } from "vitest";
import { MERCHANTS } from "./merchants.ts";
import type { RawTransaction, RulesContext } from "./records.ts";
import { extractCCIssuer } from "./rules/cards.ts";
import { CC_PAYMENT_PATTERNS, rulesEngine, tagBankAccount } from "./rules.ts";

/**
 * One options object serves both the row and the context: `amount` and `date` are taken out for
 * the row, and the rest goes to the context. The default amount is negative, so a recogniser that
 * wants money coming in, such as `tryIncome`, stays silent unless a test sets the amount.
 */
function recognise(
  raw: string,
  { amount = -20, date = "2025-01-06", ...user }: Partial<RulesContext & RawTransaction> = {},
) {
  // `user` is spread last, so a map or pattern list that a test passes replaces the default as a
  // whole and is not merged with it.
  return rulesEngine(
    { raw, amount, date },
    { ccPatterns: CC_PAYMENT_PATTERNS, paypalMap: {}, merchantMap: {}, employers: {}, ...user },
  );
}

// The sign decides some rows: "INTEREST PAYMENT ON LOAN" at -30 and "PAYCHEX DES:PAYROLL" at -90
// are refused as income, and nothing further down takes them. The loan lines must first get past
// the card recognisers, even with "CO ID:CITI0001" in them. "HOMETOWN LENDER" shows the fallback
// description for a lender that is not known.
test.each([
  ["SSA TREAS 310 DES:XXSOC SEC ID:1 INDN:ANA SILVA", 900, "INCOME", "Social Security Benefit"],
  ["XXSOCIAL SECURITY  FOR ANA SILVA DES:BENEFIT", 900, "INCOME", "Social Security — ANA SILVA"],
  ["ACME CORP DES:PAYROLL ID:1 INDN:ANA SILVA CO ID:1 PPD", 900, "INCOME", "Payroll Deposit"],
  ["Interest Earned", 3, "INTEREST", "Interest Earned"],
  ["INTEREST PAYMENT ON LOAN", -30, undefined, undefined],
  ["NSM DBAMR.COOPER DES:LOAN PAYMT ID:1", -900, "LOAN_PAYMENT", "Mr. Cooper"],
  ["HOMETOWN LENDER DES:LOAN PAYMT ID:1", -900, "LOAN_PAYMENT", "Mortgage Payment"],
  ["Online Banking transfer to SAV 1234", -50, "BANK_TRANSFER", "Online Banking Transfer"],
  ["CHECK # 1234", -50, "CHECK", "Check #1234"],
  ["CHECKCARD 0105 SAFEWAY #12 SAN JOSE CA", -50, "MERCHANT_PURCHASE", "Safeway"],
  ["BKOFAMERICA ATM 01/05 #0001 WITHDRWL MAIN ST", -60, "ATM", "ATM Withdrawal"],
  ["ATM CHECK DEPOSIT ON 01/05", 60, "ATM", "ATM Deposit"],
  ["NON-CHASE ATM FEE-WITHDRAWAL", -3, undefined, undefined],
  ["NON-CHASE ATM WITHDRAW 002034 01/05 WALGREENS", -60, "ATM", "ATM Withdrawal"],
  ["PAYCHEX DES:PAYROLL ID:1", -90, undefined, undefined],
  ["NSM DBAMR.COOPER DES:LOAN PAYMT ID:1 CO ID:CITI0001 PPD", -900, "LOAN_PAYMENT", "Mr. Cooper"],
  ["IRS DES:USATAXPYMT ID:1", -900, "TAX_PAYMENT", "IRS Federal Tax Payment"],
  [
    'Zelle payment to Ana Silva for "Rent"; Conf# 0ab',
    -50,
    "ZELLE_OUT",
    'Zelle → Ana Silva "Rent"',
  ],
  ["Zelle payment from ANA SILVA BACh4k2j3l5m", 50, "ZELLE_IN", "Zelle ← ANA SILVA"],
  ["Zelle payment to Ana Silva for lunch", -50, "ZELLE_OUT", "Zelle → Ana Silva for lunch"],
  ["VENMO *Ana Silva 01/05 PMNT SENT Visa Direct", -50, "VENMO_OUT", "Venmo → Ana"],
  ["VENMO* ANA-SILVA NEW YORK NY", 50, "VENMO_IN", "Venmo ← ANA-SILVA"],
  ["VENMO *CORNER DELI 01/05 PURCHASE NY", -9, "VENMO_PURCHASE", "CORNER via Venmo"],
  ["APPLE CASH SENT MONEY", -10, "APPLE_CASH_OUT", "Apple Cash Payment"],
  ["PAYPAL DES:INST XFER ID:ETSYINC, INDN:ANA", -9, "PAYPAL_MERCHANT", "PayPal — Etsy"],
  ["PAYPAL DES:INST XFER ID:CornerDeli INDN:ANA", -9, "PAYPAL_UNKNOWN", "PayPal — CORNERDELI"],
  ["SOME BILLER DES:BILLPAY ID:1 INDN:WENDY SILVA CO ID:1 PPD", -50, undefined, undefined],
  ["PAYPAL *EBAY US 402-935-7733 CA", -9, "MERCHANT_PURCHASE", "eBay"],
  ["PAYPAL *CORNERDELI", -9, undefined, undefined],
  ["UBER   *EATS HELP.UBER.COM CA", -9, "MERCHANT_PURCHASE", "Uber Eats"],
  ["CHECKCARD 0526 EXPRESS 0412 SAN JOSE CA", -50, "MERCHANT_PURCHASE", "Express"],
  ["CORNER EXPRESS 0412", -50, undefined, undefined],
  ["EXPRESS SCRIPTS 800-282-2881 MO", -50, undefined, undefined],
  ["Electronic Deposit From TARGET CORP PAYROLL", 900, undefined, undefined],
  ["", -50, undefined, undefined],
])("takes %j for what it is", (raw, amount, type, desc) => {
  const result = recognise(raw, { amount });
  // Both fields are read through `?.`, so a line without an answer yields two `undefined` and can
  // share the table with the others.
  expect([result?.type, result?.desc]).toEqual([type, desc]);
});

// Many rows come in pairs that use one word in two roles: "BURLINGTON" is the store at the start
// of a line, but the town after "TARGET 0412". Others show a further word moving a known merchant
// to another category, as "FUEL" does for Kroger and "OPTICAL" for Target. "SOFI BANK DES:LOAN
// PAYMT" gets its labels from the fallbacks of `tryLoanPayment`.
test.each([
  ["TARGET 0412 BURLINGTON VT", "Target", "Shopping"],
  ["BURLINGTON 0412 SAN JOSE CA", "Burlington", "Shopping"],
  ["CORNER CAFE GOODYEAR AZ", undefined, undefined],
  ["MOBILE PURCHASE 0105 MCDONALD'S F1234", "McDonald's", "Dining"],
  ["RONALD MCDONALD HOUSE", undefined, undefined],
  ["STATE TAXI CAB CO", undefined, undefined],
  ["PIER 17 SEAPORT", undefined, undefined],
  ["GOOGLE *FISHDOM", undefined, undefined],
  ["METLIFE STADIUM CONCESSIONS", undefined, undefined],
  ["STATE FARM ARENA ST LOUIS MO", undefined, undefined],
  ["ACH EXPRESS SCRIPTS 800-282-2881 MO", undefined, undefined],
  ["AplPay CORNER EXPRESS 0412", undefined, undefined],
  ["AplPay CORNER CAFE GOODYEAR AZ", undefined, undefined],
  ["AplPay HILTON SF UNION SQUARE", "Hilton", "Vacation"],
  ["UNIVERSITY HOSPITAL CAFE", undefined, undefined],
  ["ZELLE TO DILLARD ANN ON 01/05 REF #RP0AB", "Zelle", "Transfer"],
  ["VENMO *SAFEWAY PHARMACY 01/05 PURCHASE", "Safeway via Venmo", "Healthcare"],
  ["OAK GRILLE HILTON HEAD SC", undefined, undefined],
  ["LITTLE ACORNS DAY CARE", undefined, undefined],
  ["PURCHASE AUTHORIZED ON 01/05 ACORNS INVESTING", "Acorns", "Investments"],
  ["KROGER FUEL CTR 7912", "Kroger", "Transportation"],
  ["TARGET OPTICAL 123", "Target", "Healthcare"],
  ["USAA FUNDS TRANSFER DB", undefined, undefined],
  ["WESTERN UNION 800-325-6000 CO", "Western Union", "Banking Fees"],
  ["OVERDRAFT FEE FOR A TRANSACTION POSTED ON 01/05 COMCAST", undefined, undefined],
  ["CHASE CREDIT CARD ANNUAL FEE", undefined, undefined],
  ["SOFI BANK DES:LOAN PAYMT", "Mortgage Payment", "Housing"],
  ["PAYPAL INST XFER SPOTIFYUSAI WEB ID: 1", "Spotify", "Entertainment"],
])("%j means the merchant %s, and is %s", (raw, desc, cat) => {
  const result = recognise(raw);
  expect([result?.desc, result?.cat]).toEqual([desc, cat]);
});

test("every merchant that is listed under Banking Fees is recognised without a word for a fee", () => {
  const listed = MERCHANTS.filter(({ cat }) => cat === "Banking Fees");
  // Collecting the misses instead of asserting one by one makes a failure list every entry
  // concerned. The added phone number and state contain no word for a fee, so the entry has to be
  // recognised by its own text.
  const missed = listed.filter(({ p }) => !recognise(`${p} 800-555-0100 CO`));
  expect(missed).toEqual([]);
});

test("money from a merchant that pays its people is no purchase, and no tax from the tax office", () => {
  for (const raw of ["DOORDASH DASHER PAY", "EBAY INC DES:PAYMENTS ID:1", "FRANCHISE TAX BOARD"]) {
    // At +90 these lines must fall through every recogniser, although each names a known payee.
    expect(recognise(raw, { amount: 90 })).toBeUndefined();
  }
  // Money in does not rule out a merchant by itself: a refund of 9 still belongs to the store.
  expect(recognise("SAFEWAY #12 REFUND", { amount: 9 })?.desc).toBe("Safeway");
});

describe("card payments", () => {
  // "CHASE SILVA" is the account holder, and Chase precedes Capital One among the issuers, so
  // reading the holder's name would give the wrong bank. "ONLINE PAYMENT 1234567" matches a vague
  // pattern, but without the payment words only digits remain, so nobody else is named and it
  // counts. "CO ID:CITIBBY" gives Citi through the company id alone, since a letter follows "CITI"
  // and the name is no word of its own there.
  test.each([
    ["PAYMENT THANK YOU - WEB", "Unknown Issuer"],
    ["AMEX EPAYMENT    ACH PMT    W1234", "American Express"],
    ["AMEX DES:EPAYMENT ID:1 INDN:ANA FEE CO ID:1 WEB", "American Express"],
    ["AMERICAN EXPRESS DES:ACH PMT ID:A1 INDN:CHASE SILVA CO ID:1 WEB", "American Express"],
    ["CAPITAL ONE DES:CRCARDPMT ID:1 INDN:CHASE SILVA CO ID:1 WEB", "Capital One"],
    ["DISCOVER         E-PAYMENT  1234", "Discover"],
    ["Online Payment 1234567 To Citi Cards 01/05", "Citi"],
    ["BANK OF AMERICA CREDIT CARD Bill Payment", "Bank of America"],
    ["WF Credit Card AUTO PAY 240105", "Wells Fargo"],
    ["BARCLAYCARD US   CREDITCARD 123456789", "Barclays"],
    ["US BANK CREDIT CARD PAYMENT", "US Bank"],
    ["USAA CREDIT CARD PAYMENT", "USAA"],
    ["TD BANK PAYMENT", "TD Bank"],
    ["APPLECARD GSBANK PAYMENT    12345678", "Apple Card"],
    ["ONLINE PAYMENT 1234567", "Unknown Issuer"],
    ["CITIZENS BANK CREDIT CARD PAYMENT", "Unknown Issuer"],
    ["OLD NAVY CREDIT CARD PAYMENT", "Unknown Issuer"],
    ["BEST BUY DES:PAYMENT ID:1 INDN:ANA SILVA CO ID:CITIBBY WEB", "Citi"],
    ["LOWES DES:SYF PAYMNT ID:1 INDN:ANA SILVA CO ID:1 WEB", "Synchrony"],
  ])("%j paid %s", (raw, issuer) => {
    expect(recognise(raw)?.desc).toBe(`CC Payment — ${issuer}`);
    expect(extractCCIssuer(raw)).toBe(issuer);
  });

  // These lines look like card payments but must reach later recognisers or none. "CITY WATER
  // DES:PAYMENT" matches only a vague pattern and names a payee that is no issuer. "CHASE HOME
  // LOAN PAYMENT" names an issuer, but "LOAN" marks other business. "CHASE AUTO PAYMENT" fails
  // because "AUTO PAY" must not be followed by an M.
  test.each([
    ["T-MOBILE PAYMENT BELLEVUE WA", "T-Mobile"],
    ["VENMO DES:PAYMENT ID:1 INDN:ANA SILVA CO ID:1 WEB", "Venmo"],
    ["Online Payment 1234567 To Pacific Gas and Electric 01/05", "PG&E"],
    ["DEBIT CARD PAYMENT, VISA DDA PUR SAFEWAY SAN JOSE", "Safeway"],
    ["Online Payment 1234567 To Corner Plumbing 01/05", undefined],
    ["CITY WATER DES:PAYMENT ID:1 INDN:ANA SILVA CO ID:1 PPD", undefined],
    ["CHASE HOME LOAN PAYMENT", undefined],
    ["CHRYSLER CAPITAL PAYMENT", "Chrysler"],
    ["WELLS FARGO HOME MTG DES:PAYMENT ID:1", undefined],
    ["CITIMORTGAGE DES:PAYMENT ID:1 INDN:ANA SILVA CO ID:CITI0001 PPD", undefined],
    ["CITIZENS WATER DES:PAYMENT ID:1 INDN:ANA SILVA CO ID:CITIZENS PPD", undefined],
    ["GEICO DES:PREM COLL ID:1 INDN:ANA SILVA CO ID:CITI0001 PPD", "GEICO"],
    ["CHASE AUTO PAYMENT", undefined],
    ["CHASE CREDIT CRD RWRD RDM", "Chase"],
  ])("%j is none", (raw, desc) => {
    // A card payment's description begins with "CC Payment", so comparing the description is
    // enough to rule that type out.
    expect(recognise(raw)?.desc).toBe(desc);
  });
});

test.each([
  ["Ana Silva", true],
  ["Ana's Nail Salon", false],
  ["BRIGHT HOMES", false],
])("a Zelle payment to %s needs review: %s", (name, needsReview) => {
  expect(recognise(`Zelle payment to ${name}`)?.needsReview).toBe(needsReview);
});

// The description holds only month and day, so the year comes from the booking date and may be the
// one before or after: 12/30 booked on 2025-01-02 falls in 2024, and 01/02 booked on 2024-12-31 in
// 2025. 02/29 stands because 2024 is a leap year, while 02/30 and 13/45 are no days and give no
// override.
test.each([
  ["12/30", "2025-01-02", "2024-12-30"],
  ["01/02", "2024-12-31", "2025-01-02"],
  ["02/29", "2024-03-01", "2024-02-29"],
  ["02/30", "2024-03-01", undefined],
  ["13/45", "2024-03-01", undefined],
  ["01/02", "", undefined],
])("a Venmo purchase of %s, booked on %j, was made on %s", (day, date, made) => {
  const result = recognise(`VENMO *UBER ${day} PURCHASE NEW YORK`, { date });
  // The merchant is recognised in each row, so an unreadable day costs only the override.
  expect(result).toMatchObject({ desc: "Uber via Venmo", tags: ["venmo"] });
  expect(result?.dateOverride).toBe(made);
});

test("the user's patterns for card payments need no further sign", () => {
  const raw = "HOMETOWN CU LOANS AND CARDS PMT";
  // Built-in patterns are told from the user's by object identity, so the spread keeps the same
  // `RegExp` objects. "LOANS" would block a built-in pattern here, but the added one skips that
  // check.
  const ccPatterns = [...CC_PAYMENT_PATTERNS, /CU LOANS AND CARDS/];
  expect(recognise(raw)).toBeUndefined();
  expect(recognise(raw, { ccPatterns })?.type).toBe("CC_PAYMENT");
});

describe("what the user knows", () => {
  const water = { cat: "Utilities", sub: "Water", tags: ["essential"] };

  test("comes before the built-in merchants, in the order of the map", () => {
    // The line holds both keys, and the first entry of the map wins. Its key is found in either
    // case and appears in the description as the user wrote it.
    const merchantMap = { "City Water": water, safeway: { ...water, sub: "Garbage" } };
    const result = recognise("CITY WATER AT SAFEWAY", { merchantMap });
    expect(result).toMatchObject({ ...water, desc: "Purchase — City Water" });
    // The result must own its tag list, or a later change to it would reach into the user's map.
    expect(result?.tags).not.toBe(water.tags);
    expect(recognise("Bill Payment CITY WATER", { merchantMap })?.desc).toBe("Bill — City Water");
    // "DES:PAYMENT" is also a vague sign of a card payment, so this line has to pass
    // `tryCCPayment` before the user's map is asked.
    expect(recognise("CITY WATER DES:PAYMENT ID:1", { merchantMap })?.sub).toBe("Water");
  });

  test("names employers and PayPal's ids", () => {
    const employers = { "acme corp": "Acme" };
    const income = recognise("ACME CORP DES:PAYROLL ID:1", { amount: 900, employers });
    expect(income?.desc).toBe("Payroll — Acme");

    const person = { name: "Ana", cat: "Transfer", sub: "Peer-to-Peer", tags: [] };
    // The two contacts differ only in name and category, and "Transfer" against "Dining" is what
    // makes one a person to review and the other a merchant.
    const paypalMap = { ANASILVA: person, CORNERDELI: { ...person, name: "Deli", cat: "Dining" } };
    const paid = (id: string) => recognise(`PAYPAL DES:INST XFER ID:${id}`, { paypalMap });
    expect(paid("AnaSilva")).toMatchObject({ type: "PAYPAL_PERSON", needsReview: true });
    // The comma after the id must not prevent its being found in the map.
    expect(paid("CORNERDELI,")).toMatchObject({ type: "PAYPAL_MERCHANT", needsReview: false });
  });
});

// An account that names two banks gets the tag that comes first in `BANK_TAGS`, so Chase wins over
// Citi. "Citizens" contains "citi" but is excluded by the lookahead.
test.each([
  ["My Chase and Citi accounts", "chase"],
  ["Citizens Bank", undefined],
  ["CITIBANK", "citi"],
  [undefined, undefined],
])("the account %j has the tag %s", (account, tag) => {
  expect(tagBankAccount(account)).toBe(tag);
});
