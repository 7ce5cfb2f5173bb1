/*
 * Feeds statement text to `parseCSV` and the format checks and compares the rows, reader names,
 * errors and duplicates that come back. The first two tests run over the same samples: one
 * compares values under the sample's region, the other passes an account but no region and so
 * looks only at account and format. The rest use short texts of their own.
 */
import { describe, expect, test } from "vitest";
import { detectFormat, isWellsFargo, parseCSV } from "./parser.ts";
import { SAMPLE_STATEMENTS } from "./sample-statements.ts";

describe("reads statements laid out like those of many banks", () => {
  test.each(SAMPLE_STATEMENTS)("$layout", ({ text, region, rows }) => {
    const read = (source: string) =>
      parseCSV(source, undefined, region).transactions.map((row) => [
        row.date,
        row.amount,
        row.raw,
      ]);
    expect(read(text)).toEqual(rows);
    // A byte order mark, Windows line ends and a final line break must not change the rows.
    expect(read(`\uFEFF${text.replaceAll("\n", "\r\n")}\r\n`)).toEqual(rows);
  });
});

test("names the reader and puts the caller's account on every row", () => {
  const results = SAMPLE_STATEMENTS.map(({ text }) => parseCSV(text, "Joint"));
  // The Mint and Monarch samples name an account themselves, "Checking", and the caller's name
  // must win over it.
  expect(
    new Set(results.flatMap((result) => result.transactions.map((row) => row.account))),
  ).toEqual(new Set(["Joint"]));
  // The list follows the order of the samples, so adding or moving a sample changes it too.
  expect(results.map((result) => result.format)).toMatchInlineSnapshot(`
    [
      "chase",
      "bofa",
      "bofa",
      "wellsfargo",
      "bofa",
      "navyfederal",
      "regions",
      "generic",
      "generic",
      "generic",
      "generic",
      "ofx",
      "ofx",
      "mint",
      "monarch",
    ]
  `);
});

test("says what it cannot read", () => {
  expect(() => parseCSV("\n \n")).toThrow(/^Unrecognized format\..*\(parse failed: empty_input\)$/);
  expect(() => parseCSV("Dear customer,\nyour statement is ready.")).toThrow("no_header_found");
  expect(() => parseCSV("OFXHEADER:100\nDATA:OFXSGML")).toThrow("OFX parse error: no_ofx_tag");
});

test("keeps equal rows, and lists all but the first of them", () => {
  const row = "01/02/2024,BUS FARE,-2.75\n";
  const csv = parseCSV(`Date,Description,Amount\n${row}${row}${row}01/02/2024,Bus fare,-2.75`);
  expect(csv.transactions).toHaveLength(4);
  // Rows two and three repeat the first; the fourth differs in letter case and is not listed.
  expect(csv.suspiciousDuplicates).toEqual(csv.transactions.slice(1, 3));

  const fare = (id: number) =>
    `<STMTTRN><DTPOSTED>20240102<TRNAMT>-2.75<FITID>${id}<NAME>BUS FARE</STMTTRN>`;
  const ofx = parseCSV(`OFXHEADER:100\n<OFX>${fare(1)}${fare(2)}</OFX>`);
  // Differing FITID values do not keep the second payment off the list.
  expect(ofx.suspiciousDuplicates).toEqual([ofx.transactions[1]]);
});

test.each([
  ["Trans. Date,Post Date,Description,Amount,Category", "discover"],
  ["Details,Posting Date,Description,Amount,Type,Balance,Check or Slip #", "chase"],
  ["Date,Amount,Payee", null],
  ["Date;Description;Amount", null],
])("takes %s for the header of %s", (header, bank) => {
  expect(detectFormat(`${header}\r\n`)).toBe(bank);
});

test("knows the five columns of an export without a header line", () => {
  expect(isWellsFargo('01/15/2024,"-1,045.00",*,,ACME')).toBe(true);
  // Only four cells, one short of the five required.
  expect(isWellsFargo("01/15/2024,-45.00,*,ACME")).toBe(false);
});
