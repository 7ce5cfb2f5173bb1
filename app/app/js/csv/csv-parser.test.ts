/*
 * Runs small CSV texts through the whole parser and checks which lines become transactions, which
 * are dropped and for what reason. It begins with the two steps below the parser, splitting a line
 * and choosing the delimiter, then covers the sorting of lines, the finding of columns with and
 * without a header, the date order, and the diagnostics. Rows and dropped lines are compared as
 * short strings, so a case pins the value and the line number together. A line the parser cannot
 * place has to turn up as dropped, not as a guessed transaction.
 */
import { describe, expect, test } from "vitest";
import { detectDelimiter, tokenize } from "./csv-core.ts";
import { CsvParser } from "./csv-parser.ts";
import type { CsvSpec } from "./csv-spec.ts";

/**
 * Flattens transactions to "date amount raw" and dropped rows to "line reason", and keeps the rest
 * of the result for tests that look at `fatal`, `spec` or `diagnostics`. Amounts print as numbers,
 * so -4.50 is expected as -4.5.
 */
function parse(lines: string[], spec?: Partial<CsvSpec>) {
  const result = new CsvParser(spec).parse(lines.join("\n"));
  return {
    ...result,
    rows: result.transactions.map((row) => `${row.date} ${row.amount} ${row.raw}`),
    dropped: result.droppedRows.map((row) => `${row.lineNum} ${row.reason}`),
  };
}

// A quote opens a quoted cell only as the cell's very first character; after a blank or other text
// it is an ordinary character, and the comma behind it still splits. A quote that is never closed
// takes in the rest of the line.
test.each([
  ["a,", ["a", ""]],
  ["", [""]],
  ['"a, ""b""",c', ['a, "b"', "c"]],
  ['5" pipe,b', ['5" pipe', "b"]],
  [' "a,b"', [' "a', 'b"']],
  ['"a,b', ["a,b"]],
])("splits %s", (line, cells) => expect(tokenize(line)).toEqual(cells));

test("takes the delimiter that most lines have equally often", () => {
  expect(detectDelimiter("a;b;c;1,50\na;b;c;2,50")).toBe(";");
  // One of each is a tie, which goes to the comma.
  expect(detectDelimiter("a,b;c")).toBe(",");
  // The tab occurs once in both lines, the comma in the first alone.
  expect(detectDelimiter("Name\tvon, bis\nx\t1")).toBe("\t");
});

describe("decides what each line is", () => {
  const HEADER = "Date,Description,Amount,Running Bal.";
  const COFFEE = "01/02/2024,COFFEE SHOP,-4.50,100.00";
  const COFFEE_ROW = "2024-01-02 -4.5 COFFEE SHOP";

  // Doubtful lines are dropped rather than guessed at. The comma in "HARDWARE, 12 MAIN ST" can be
  // mended because a single cell looks like the amount, but in "PIER, 39,-6.00," the 39 might be
  // one too. "Total" is accepted as a trailing total only when it equals the sum of the rows, here
  // -4.50; with -5.00 the line stays unhandled. A repeated header is not listed as dropped, yet it
  // ends the section, so the "#1234" line below it has no row to continue.
  test.each<[string, string[], rows: string[], dropped: string[]]>([
    ["blank cells", [",,,"], [], ["2 empty"]],
    ["a continued description", [COFFEE, ",#1234  SEATTLE,,"], [`${COFFEE_ROW} #1234 SEATTLE`], []],
    [
      "a new section, which continues nothing",
      [COFFEE, "DATE, description,Amount,running bal.", ",#1234,,"],
      [COFFEE_ROW],
      ["4 bad-date"],
    ],
    ["a label of a balance", ["Beginning balance,,,1000.00"], [], ["2 summary"]],
    [
      "opening and closing balances, but no payment that begins like one",
      [
        "01/01/2024,Opening Balance,104.50,104.50",
        "01/02/2024,CLOSING BALANCE TRANSFER,-4.50,100.00",
        "01/31/2024,Closing balance as of 31 January,100.00,100.00",
        "Closing balance of all accounts,,,100.00",
      ],
      ["2024-01-02 -4.5 CLOSING BALANCE TRANSFER"],
      ["2 summary", "4 summary", "5 summary"],
    ],
    ["the label of a total with a date", ["01/31/2024,Total fees,-3.00,"], [], ["2 summary"]],
    [
      "a merchant whose name begins with Total",
      ["01/05/2024,TOTAL PAINT SUPPLY,-30.00,970.00"],
      ["2024-01-05 -30 TOTAL PAINT SUPPLY"],
      [],
    ],
    ["cells too many at the end", [`${COFFEE},,,`], [COFFEE_ROW], []],
    ["a cell too few", ["01/02/2024,COFFEE,-4.50"], [], ["2 unhandled"]],
    [
      "an unquoted comma in the description",
      ["01/02/2024,HARDWARE, 12 MAIN ST,-12.00,88.00", "01/03/2024,HARDWARE, 12 MAIN ST,-13.00,"],
      ["2024-01-02 -12 HARDWARE 12 MAIN ST", "2024-01-03 -13 HARDWARE 12 MAIN ST"],
      [],
    ],
    [
      "a comma in the description, and figures on both sides of it",
      [COFFEE, "01/06/2024,PIER, 39,-6.00,", "01/06/2024,ACME, INC,-6.00,89.00,"],
      [COFFEE_ROW],
      ["3 unhandled", "4 unhandled"],
    ],
    [
      "line breaks in a quoted description",
      ['01/03/2024,"Zelle payment', "for the", 'rent",-500.00,1200.00', "01/04/2024,X"],
      ["2024-01-03 -500 Zelle payment for the rent"],
      ["5 unhandled"],
    ],
    [
      "a stray quote before a line of no date",
      ['01/03/2024,"Zelle', "note", COFFEE],
      [COFFEE_ROW],
      ["2 unhandled", "3 unhandled"],
    ],
    [
      "a total of all rows at the end",
      [COFFEE, "01/31/2024,Total,-4.50,"],
      [COFFEE_ROW],
      ["3 trailing-total"],
    ],
    ["a wrong total", [COFFEE, "01/31/2024,Total,-5.00,"], [COFFEE_ROW], ["3 unhandled"]],
    ["no date, but an amount", [COFFEE, ",COFFEE,-4.50,95.50"], [COFFEE_ROW], ["3 bad-date"]],
    ["no amount", ["01/02/2024,COFFEE,n/a,"], [], ["2 missing-amount"]],
    ["no text at all", ["01/02/2024, ,-4.50,"], [], ["2 missing-desc"]],
  ])("%s", (_, lines, rows, dropped) => {
    const result = parse([HEADER, ...lines]);
    expect(result.rows).toEqual(rows);
    expect(result.dropped).toEqual(dropped);
  });

  test("a balance's label in a later column, unless it is only a payment's memo", () => {
    const { rows, dropped } = parse([
      "Date,Number,Description,Memo,Amount,Type",
      "01/01/2024,1,Opening Balance,,500.00,",
      "01/02/2024,2,ACME CARD,Closing balance,-5.00,",
      "01/31/2024,3,,,495.00,Closing Balance",
    ]);
    expect(rows).toEqual(["2024-01-02 -5 ACME CARD Closing balance"]);
    expect(dropped).toEqual(["2 summary", "4 summary"]);
  });

  // A single empty cell beyond the header's width is harmless. With "PIER, 39" the description's
  // comma adds another cell, and the trailing comma must not hide that the cells have shifted.
  test.each([
    ["Date,Description,Amount", "SHOP,-5.00", "PIER,-6.00,", []],
    ["Date,Description,Amount", "SHOP,-5.00", "PIER, 39,-6.00,", ["4 unhandled"]],
    ["Date,Description,Amount,", "SHOP,-5.00,", "PIER, 39,-6.00,", ["4 unhandled"]],
    ["Date,Description,Debit,Credit", "SHOP,5.00,", "PIER, 39,6.00,", ["4 unhandled"]],
  ])("one trailing comma under %s: %s, then %s", (header, usual, odd, dropped) => {
    const result = parse([header, ...[usual, usual, odd].map((line) => `01/02/2024,${line}`)]);
    expect(result.dropped).toEqual(dropped);
    expect(result.rows.slice(2)).toEqual(dropped.length > 0 ? [] : ["2024-01-02 -6 PIER"]);
  });

  test("a quoted line break in the last column", () => {
    const lines = ["Date,Amount,Description", '01/16/2024,-30.00,"HARDWARE', 'STORE"'];
    expect(parse(lines).rows).toEqual(["2024-01-16 -30 HARDWARE STORE"]);
  });

  // Unlike a comma before the amount, the surplus cells here are not joined to the description,
  // and the line must show up among the dropped.
  test("an extra cell where the last column is a text: visibly unhandled", () => {
    const lines = ["Date,Amount,Description", "01/16/2024,-30.00,HARDWARE, 12 MAIN ST, SEATTLE"];
    expect(parse(lines)).toMatchObject({ rows: [], dropped: ["2 unhandled"] });
  });
});

describe("finds the columns", () => {
  // A blank description falls back to another text column, such as "DEBIT" under Details. A memo
  // that differs only in case is not added, while a reference is put behind the description.
  test.each([
    ["Details,Posting Date,Description,Amount", "DEBIT,01/02/2024,ACME,-5.00", "ACME"],
    ["Details,Posting Date,Description,Amount", "DEBIT,01/02/2024, ,-5.00", "DEBIT"],
    ["Date,Merchant,Description,Memo,Amount", "01/02/2024, ,ACME,Acme,-5.00", "ACME"],
    [
      "Date,Reference,Transaction Details,Amount",
      "01/02/2024,0012,ACME STORE,-5.00",
      "ACME STORE 0012",
    ],
    ["Date,Kind,Memo,Amount", "01/02/2024,Card,ACME STORE,-5.00", "ACME STORE"],
  ])("of %s", (header, line, raw) => {
    expect(parse([header, line]).rows).toEqual([`2024-01-02 -5 ${raw}`]);
  });

  // In the balance case each balance plus its row's amount gives the next balance: 100.00 - 5.00 =
  // 95.00, then 95.00 - 7.50 = 87.50. That shows which column is which, and 15-01 settles day
  // first. The last three cases leave the money columns open and must give no rows at all.
  test.each([
    ["a date and a reference", ["01/02/2024,01/03/2024,100234,ACME,-5.00"], ["2024-01-02 -5 ACME"]],
    [
      "a balance before the amount",
      [
        "02-01-2013,SHOP,100.00,-5.00",
        "03-01-2013,ACME,95.00,-7.50",
        "15-01-2013,CAFE,87.50,-1.00",
      ],
      ["2013-01-02 -5 SHOP", "2013-01-03 -7.5 ACME", "2013-01-15 -1 CAFE"],
    ],
    [
      "a shop's number, which is no date",
      ["01/02/2024,-5.00,MARKET 1234,Dining"],
      ["2024-01-02 -5 MARKET 1234"],
    ],
    ["columns that alternate", ["01/02/2024,SHOP,5.00,", "01/03/2024,ACME,,7.50"], []],
    ["a third column of money", ["01/02/2024,SHOP,5.00,0.00,100.00"], []],
    ["numbers without decimals alone", ["01/02/2024,SHOP,1041"], []],
  ])("without a header: %s", (_, lines, rows) => {
    expect(parse(lines).rows).toEqual(rows);
  });

  test("without a header: the description, not the category", () => {
    const line = "3/14/2025,Hill,HILL 0042 4471 MAIN ST,8.00,debit,Home Improvement,Checking";
    expect(parse([line]).rows).toEqual(["2025-03-14 -8 HILL 0042 4471 MAIN ST"]);
  });

  // The description is the same in all four rows while the other column changes each time, so
  // variety alone must not pick the column. These are references, ids and dates, however much they
  // look like text.
  test.each([
    "TXN000#",
    "REF 000#",
    "Reference: AT25000#",
    "Process Date 03/1#/2025",
    "a#f3c-bead-9#",
    "Mar #, 2025 10:00 AM",
  ])("without a header: one repeated description, not a column of %s", (other) => {
    // The quotes keep "Mar 1, 2025 10:00 AM" in one cell in spite of its comma.
    const lines = ["1", "2", "3", "4"].map(
      (day) => `3/1${day}/2025,-2.75,METRO FARE,"${other.replaceAll("#", day)}"`,
    );
    expect(parse(lines).rows[0]).toBe("2025-03-11 -2.75 METRO FARE");
  });

  test("in spite of commas that outnumber the semicolons", () => {
    // Each line has four commas but three semicolons, so a bare count would choose wrongly.
    const lines = [1, 2, 3].map((day) => `0${day}.01.2024;-5,00;95,00;REWE, Markt 1, Kiel`);
    const { rows } = parse(["Date;Amount;Balance;Description", ...lines]);
    expect(rows[0]).toBe("2024-01-01 -5 REWE, Markt 1, Kiel");
  });

  test("as the caller knows them", () => {
    const lines = ["ACME,x,01/02/2024,-5.00"];
    // Column numbers start at 0: the date is the third cell, the amount the fourth.
    const forceRoles = { dateCol: 2, amountCol: 3, descCol: 0 };
    expect(parse(lines, { forceRoles, forcePositional: true }).rows).toEqual([
      "2024-01-02 -5 ACME",
    ]);
    // With a header, forcing one role leaves the others to be found by name, and the forced column
    // wins over the longer text.
    const header = "Date,Text one,Text two,Amount";
    const named = parse([header, "01/02/2024,A,LONGER TEXT,-5.00"], { forceRoles: { descCol: 1 } });
    expect(named.rows).toEqual(["2024-01-02 -5 A"]);
  });
});

test("reads the order of the dates from the whole file", () => {
  // The first twelve rows have days 1 to 9 and could be read either way. Only the thirteenth, the
  // 25th, settles day first, so looking at just the opening rows would turn 1 February into 2
  // January.
  const early = Array.from({ length: 12 }, (_, index) => `0${(index % 9) + 1}/02/2024,SHOP,-1.00`);
  const { rows, dropped } = parse(["Date,Description,Amount", ...early, "25/02/2024,SHOP,-1.00"]);
  expect(rows.at(0)).toBe("2024-02-01 -1 SHOP");
  expect(dropped).toEqual([]);
});

test("tells what it found out, and stops where there is nothing to read", () => {
  // `rowIdx` and `headerIdx` count from 0, unlike the line numbers of dropped rows, so the header
  // on the second line is 1.
  expect(parse(["Account 12", "Date;Amount;Payee"])).toMatchObject({
    transactions: [],
    diagnostics: [{ level: "info", code: "header-found", rowIdx: 1 }],
    spec: { delimiter: ";", header: { headerIdx: 1 } },
  });
  expect(parse([" ", ""])).toMatchObject({ fatal: { reason: "empty_input" }, diagnostics: [] });
  expect(parse(["a,b"])).toMatchObject({ fatal: { reason: "no_header_found" }, diagnostics: [] });
});

test("tries the next strategy when one fails, and says why", () => {
  // Claims every line and then throws. The error must not escape from the parser: the line ends as
  // unhandled, and the message is kept in a trace entry that names the strategy and the line.
  const failing = {
    id: "failing",
    applies: () => true,
    apply: () => {
      throw new Error("not today");
    },
  };
  const { dropped, diagnostics } = parse(["Date,Amount", "01/02/2024,1"], {
    strategies: [failing],
  });
  expect(dropped).toEqual(["2 unhandled"]);
  expect(diagnostics[1]).toEqual({
    level: "trace",
    code: "strategy-apply-threw",
    strategy: "failing",
    lineNum: 2,
    message: "not today",
  });
});
