/*
 * Runs bank descriptions through the functions that split them into fields, tidy merchant names,
 * strip noise and find references. Parsed objects are compared strictly: a field that the text
 * does not supply must be absent, because a key holding undefined would fail. The last test gives
 * very long texts to parsing, extraction, stripping and the rules engine, and limits the time they
 * take together.
 */
import { expect, test } from "vitest";
import {
  fieldExtraction,
  normalizeMerchantName,
  parseDescription,
  stripNoise,
} from "./description.ts";
import { CC_PAYMENT_PATTERNS, rulesEngine } from "./rules.ts";

// A value may contain a colon, as "12:30" does, and an INDN with nothing after it gives no
// individualName. "SOMETHING ELSE" fits no layout and takes its merchant from desc, while a raw
// text equal to desc gives undefined.
test.each([
  [
    "PAYPAL DES:INST XFER ID:SPOTIFYUSAI INDN:ANA SILVA CO ID:PAYPALSI77 web PMT INFO:1",
    {
      ...{ merchant: "Paypal", purpose: "INST XFER", referenceId: "SPOTIFYUSAI" },
      ...{ individualName: "ANA SILVA", companyId: "PAYPALSI77", method: "WEB", format: "ach" },
    },
  ],
  [
    "ACME: EAST DES: RENT ID: 12:30 INDN: CO ID:99 PPD",
    {
      ...{ merchant: "Acme: East", purpose: "RENT", referenceId: "12:30" },
      ...{ companyId: "99", method: "PPD", format: "ach" },
    },
  ],
  [
    "Zelle payment to ANA SILVA for rent; Conf# 0ab1",
    { merchant: "Ana Silva", purpose: "rent", format: "zelle" },
  ],
  ["VENMO *Ana Silva 01/05 PMNT SENT NY", { merchant: "Ana Silva", format: "venmo" }],
  ["Check #1234", { merchant: "Check", referenceId: "1234", format: "check" }],
  [
    "PG&E: ACH Electronic Debit",
    { merchant: "PG&E", purpose: "ACH Electronic Debit", format: "ach" },
  ],
  [
    "Bill Payment CITY WATER CBOL 12 34",
    { merchant: "CITY WATER", purpose: "Bill Payment", format: "ach" },
  ],
  [
    "SQ: CORNER DELI : Debit Card Purchase 9:05 #1234",
    { merchant: "Sq: Corner Deli", purpose: "Debit Card Purchase", format: "pos" },
  ],
  [
    "Cash Withdrawal 12:05 #1234 Citibank ATM 1 MAIN ST",
    {
      ...{ merchant: "Citibank ATM", purpose: "Cash Withdrawal" },
      ...{ referenceId: "1 MAIN ST", format: "pos" },
    },
  ],
  [
    "Transfer to SAVINGS 12:05 #1234 ONLINE Reference # 56",
    { merchant: "Savings", purpose: "Transfer to", referenceId: "56", format: "ach" },
  ],
  ["SOMETHING ELSE", { merchant: "Decided", format: "pos" }],
  ["DECIDED", undefined],
])("takes %j apart", (raw, parsed) => {
  expect(parseDescription({ raw, desc: "DECIDED" })).toStrictEqual(parsed);
});

// A letter after an apostrophe is a capital in O'Reilly but not in Joe's, and an ordinal such as
// 2nd keeps its ending small. The last three names must come back unchanged.
test.each([
  ["TRADER JOE'S", "Trader Joe's"],
  ["O'REILLY AUTO-PARTS 2ND ST.", "O'Reilly Auto-Parts 2nd St."],
  ["CAFÉ ROMÉO", "Café Roméo"],
  ["IKEA", "IKEA"],
  ["eBay", "eBay"],
  ["7-11", "7-11"],
])("writes %s as %s", (name, written) => {
  expect(normalizeMerchantName(name)).toBe(written);
});

// ACH is dropped when it follows a merchant but kept when it is the entire text, so there is still
// something to show.
test.each([
  ["AplPay  CORNER DELI   OAKLAND CA", "CORNER DELI OAKLAND CA"],
  ["CITY WATER DES:BILL PAY ID:1 INDN:ANA SILVA CO ID:1 WEB", "CITY WATER"],
  ["CITY WATER       ACH        WEB ID: 1234567", "CITY WATER"],
  ["TRANSFER XXXXXX1234 Conf# 0ab1", "TRANSFER"],
  ["ACH", "ACH"],
])("shows %j as %j", (raw, shown) => {
  expect(stripNoise(raw)).toBe(shown);
});

// Four digits after the row of X give an accountRef, while five give none. The comma after Etsy is
// not part of the name.
test.each([
  ["Check 1234", "CHECK", { checkNumber: "1234" }],
  ['Zelle payment to Ana Silva for "rent"', "ZELLE_OUT", { personName: "Ana Silva" }],
  ["VENMO *ANA-SILVA", "VENMO_OUT", { personName: "ANA-SILVA" }],
  ["PAYPAL DES:INST XFER ID:Etsy, INDN:ANA", "PAYPAL_MERCHANT", { merchantName: "Etsy" }],
  ["DELI XXXXXXXX1234", "MERCHANT_PURCHASE", { merchantName: "Deli", accountRef: "1234" }],
  ["DELI XXXXXXXX12345", "MERCHANT_PURCHASE", { merchantName: "Deli" }],
])("finds the references of %j", (raw, type, fields) => {
  expect(fieldExtraction({ raw, type, desc: "Deli" })).toStrictEqual(fields);
});

test("long descriptions take no long time", () => {
  const starts = ["", "Zelle payment to ", "VENMO *", "Check", "PAYMENT", "A DES:B ID:C INDN:"];
  const pieces = [" ", "X", '"', "CHASE ", "ATM ", ' for "', " for ", "Conf#", " DES:", "A ID:B "];
  const context = {
    ccPatterns: CC_PAYMENT_PATTERNS,
    paypalMap: {},
    merchantMap: {},
    employers: {},
  };
  // Six starts and ten pieces make 60 texts. The result holds each slow piece once per start, so a
  // failure names the piece but not the start it followed.
  const slow = starts.flatMap((start) =>
    pieces.filter((piece) => {
      // The repeats fill about 50,000 characters, so work that grows with the square of the length
      // would need some 2.5 billion steps and exceed the limit. The ending differs from the
      // repeats, which makes a pattern that has run through them fail late and try its other ways
      // to match.
      const raw = `${start}${piece.repeat(50_000 / piece.length)};!`;
      const isSlow = () => {
        const begin = Date.now();
        rulesEngine({ raw, amount: 1, date: "2025-01-06" }, context);
        parseDescription({ raw, desc: "" });
        fieldExtraction({ raw, type: "", desc: "" });
        stripNoise(raw);
        return Date.now() - begin > 300;
      };
      // A busy machine makes anything slow once.
      return isSlow() && isSlow() && isSlow();
    }),
  );
  expect(slow).toEqual([]);
});
