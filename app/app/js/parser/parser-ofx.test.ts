/*
 * Checks how OFX text is recognised and turned into rows, and which transactions are dropped and
 * why. Small builders wrap tag values into a transaction and transactions into a file, and `read`
 * shortens the parsed result to strings that are easy to compare. Tests that need whole rows call
 * `parseOFX` directly.
 */
import { expect, test } from "vitest";
import { isOFX, parseOFX } from "./parser-ofx.ts";

const block = (values: string) => `<STMTTRN>${values}</STMTTRN>`;
const statement = (body: string) => `OFXHEADER:100\n\n<OFX>\n${body}</OFX>`;
const read = (body: string, account?: string) => {
  const { transactions, droppedRows } = parseOFX(statement(body), account);
  return {
    rows: transactions.map((row) => `${row.date} ${row.amount} ${row.raw}`),
    dropped: droppedRows.map((row) => `${row.lineNum} ${row.reason}`),
  };
};

test.each([
  ["OFXHEADER:100\nDATA:OFXSGML", true],
  ['<?xml version="1.0"?><?OFX OFXHEADER="200"?>', true],
  ["<ofx><stmttrn>", true],
  ["<OFX><SIGNONMSGSRSV1>", false],
  ["Date,Amount", false],
])("knows OFX by %s", (text, expected) => expect(isOFX(text)).toBe(expected));

test("describes a payment by name and memo, and by its id where there is neither", () => {
  const start = "<DTPOSTED>20240105<TRNAMT>-5<FITID>";
  const texts = [
    `${start}1<NAME>AT&amp;T<MEMO>at&#38;t`,
    `${start}2<NAME>Caf&#233;<MEMO>\n Rue de l'&Eacute;glise`,
    `${start}3<MEMO>Only a memo`,
    `${start}4`,
    "<DTPOSTED><DTUSER>20240105<TRNAMT>-5",
  ];
  // The 14 characters cut off are the date, the amount -5 and two spaces. The first memo equals
  // the name once decoded, apart from case, so it is not repeated; the second starts after a line
  // break, where an unclosed value has already ended.
  expect(read(texts.map(block).join("\n")).rows.map((row) => row.slice(14))).toEqual([
    "AT&T",
    "Café",
    "Only a memo",
    "4",
    "OFX Transaction",
  ]);
});

test.each([
  ["12,50", 12.5],
  ["-1,234.56", -1234.56],
  ["-1.234,56", -1234.56],
  ["+25.00", 25],
  ["-0.00", 0],
])("reads the amount %s", (text, amount) => {
  const { transactions } = parseOFX(statement(block(`<DTPOSTED>2024-01-05<TRNAMT>${text}`)));
  // `toEqual` tells -0 from 0, so the last case needs the `+ 0` in `readTransaction`.
  expect(transactions.map((row) => row.amount)).toEqual([amount]);
});

test("reports what gives no row", () => {
  // The last block has readable values but no closing tag while others have one, so it may be cut
  // short and is not used.
  const body = [
    block("<DTPOSTED>20120231<TRNAMT>-1<NAME>31 February"),
    block("<DTPOSTED>20120201<TRNAMT>?<NAME>No amount"),
    block("<DTPOSTED>20120201120000[-5:EST]<TRNAMT>-2<NAME>Good"),
    "<STMTTRN><DTPOSTED>20120202<TRNAMT>-3",
  ];
  expect(read(body.join("\n"))).toEqual({
    rows: ["2012-02-01 -2 Good"],
    dropped: ["3 bad-date", "4 missing-amount", "6 unhandled"],
  });
});

test("takes payments for one when account, id, day and amount are the same", () => {
  const payment = (amount: number, more = "") =>
    block(`<DTPOSTED>20240105<TRNAMT>${amount}<FITID>0<NAME>A${more}`);
  const transfer = payment(-7, "<BANKACCTTO><ACCTID>2</BANKACCTTO>");
  // The transfer names account 2 inside its block, which must not change the owner. Otherwise the
  // payments after it would count for account 2, and the -5 on the second line would be dropped as
  // well.
  const accounts = [
    `<ACCTID>1</ACCTID>${transfer}${payment(-5)}${payment(-5)}${payment(-6)}`,
    `<ACCTID>2</ACCTID>${payment(-5)}`,
  ];
  const { rows, dropped } = read(accounts.join("\n"));
  expect(rows.map((row) => row.split(" ")[1])).toEqual(["-7", "-5", "-6", "-5"]);
  expect(dropped).toEqual(["3 repeated"]);
});

test("reads transactions without closing tags up to the end of their list", () => {
  // With no closed transaction, the first block ends at the next `<STMTTRN>` and the second at
  // `</BANKTRANLIST>`, which keeps the later name out.
  const body =
    "<BANKTRANLIST><STMTTRN><DTPOSTED>20240105<TRNAMT>-5<NAME>A\n<STMTTRN><DTPOSTED>20240106" +
    "<TRNAMT>-6<NAME>B\n</BANKTRANLIST><NAME>Bank";
  expect(read(body).rows).toEqual(["2024-01-05 -5 A", "2024-01-06 -6 B"]);
});

test.each([
  ["<ACCTID>123456789012<ACCTTYPE>CHECKING", undefined, "CHECKING …9012"],
  ["<ACCTID>123</ACCTID>", undefined, "Account …123"],
  ["", undefined, "OFX Import"],
  ["<ACCTID>123</ACCTID>", "Joint", "Joint"],
])("names the account of %s", (tags, given, name) => {
  const { transactions } = parseOFX(
    statement(`${tags}${block("<DTPOSTED>20240105<TRNAMT>1")}`),
    given,
  );
  expect(transactions.map((row) => row.account)).toEqual([name]);
});
