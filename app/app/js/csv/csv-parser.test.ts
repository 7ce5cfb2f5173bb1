import { describe, expect, test } from "vitest";
import { detectDelimiter, tokenize } from "./csv-core.ts";
import { CsvParser } from "./csv-parser.ts";
import type { CsvSpec } from "./csv-spec.ts";

function parse(lines: string[], spec?: Partial<CsvSpec>) {
  const result = new CsvParser(spec).parse(lines.join("\n"));
  return {
    ...result,
    rows: result.transactions.map((row) => `${row.date} ${row.amount} ${row.raw}`),
    dropped: result.droppedRows.map((row) => `${row.lineNum} ${row.reason}`),
    sign: result.diagnostics.find((diagnostic) => diagnostic.code === "sign-convention"),
  };
}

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
  expect(detectDelimiter("a,b;c")).toBe(",");
  expect(detectDelimiter("Name\tvon, bis\nx\t1")).toBe("\t");
});

describe("decides what each line is", () => {
  const HEADER = "Date,Description,Amount,Running Bal.";
  const COFFEE = "01/02/2024,COFFEE SHOP,-4.50,100.00";
  const COFFEE_ROW = "2024-01-02 -4.5 COFFEE SHOP";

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

  test("a quoted line break in the last column", () => {
    const lines = ["Date,Amount,Description", '01/16/2024,-30.00,"HARDWARE', 'STORE"'];
    expect(parse(lines).rows).toEqual(["2024-01-16 -30 HARDWARE STORE"]);
  });

  test("an extra cell where the last column is a text: visibly unhandled", () => {
    const lines = ["Date,Amount,Description", "01/16/2024,-30.00,HARDWARE, 12 MAIN ST, SEATTLE"];
    expect(parse(lines)).toMatchObject({ rows: [], dropped: ["2 unhandled"] });
  });
});

describe("finds the columns", () => {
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
    ["columns that take turns", ["01/02/2024,SHOP,5.00,", "01/03/2024,ACME,,7.50"], []],
    ["a third column of money", ["01/02/2024,SHOP,5.00,0.00,100.00"], []],
    ["numbers without decimals alone", ["01/02/2024,SHOP,1041"], []],
  ])("without a header: %s", (_, lines, rows) => {
    expect(parse(lines).rows).toEqual(rows);
  });

  test("in spite of commas that outnumber the semicolons", () => {
    const lines = [1, 2, 3].map((day) => `0${day}.01.2024;-5,00;95,00;REWE, Markt 1, Kiel`);
    const { rows } = parse(["Date;Amount;Balance;Description", ...lines]);
    expect(rows[0]).toBe("2024-01-01 -5 REWE, Markt 1, Kiel");
  });

  test("as the caller knows them", () => {
    const lines = ["ACME,x,01/02/2024,-5.00"];
    const forceRoles = { dateCol: 2, amountCol: 3, descCol: 0 };
    expect(parse(lines, { forceRoles, forcePositional: true }).rows).toEqual([
      "2024-01-02 -5 ACME",
    ]);
    const header = "Date,Text one,Text two,Amount";
    const named = parse([header, "01/02/2024,A,LONGER TEXT,-5.00"], { forceRoles: { descCol: 1 } });
    expect(named.rows).toEqual(["2024-01-02 -5 A"]);
  });
});

function fives(count: number, type: string): string[] {
  return Array.from({ length: count }, (_, index) => `SHOP ${index},5,${type}`);
}

function sales(count: number): [text: string, amount: number][] {
  return Array.from({ length: count }, (_, index) => [`STRIPE ${index}`, 200 + index]);
}

describe("finds the signs", () => {
  const amountsOf = (lines: string[], spec?: Partial<CsvSpec>) => {
    const { transactions, sign } = parse(lines, spec);
    return [transactions.map((row) => row.amount), sign?.decision, sign?.signal];
  };
  const plain = (rows: [text: string, amount: number][]) => [
    "Date,Description,Amount",
    ...rows.map(([text, amount], index) => `01/${10 + index}/2024,${text},${amount}`),
  ];
  const purchases = (count: number) =>
    plain(Array.from({ length: count }, (_, index) => [`SHOP ${index}`, index + 1]));

  test("from payments among purchases", () => {
    const card = plain([
      ["SHOP", 12],
      ["CAFE", 30],
      ["PAYMENT THANK YOU", -50.5],
    ]);
    expect(amountsOf(card)).toEqual([[-12, -30, 50.5], "flipped", "keywords"]);
    const account = plain([
      ["ACME PAYROLL", 2000],
      ["DISCOVER E-PAYMENT", -211],
      ["CARD PAYMENT", -99],
    ]);
    expect(amountsOf(account)).toEqual([[2000, -211, -99], "unchanged", "income"]);
  });

  test.each<[string, [text: string, amount: number][], decision: string]>([
    [
      "bills and a friend",
      [
        ["ELECTRIC PAYMENT", -120],
        ["WATER PAYMENT", -50],
        ["VENMO", 25],
      ],
      "uncertain",
    ],
    [
      "savings",
      [
        ["INTEREST PAID", 1.1],
        ["INTEREST PAID", 1.2],
        ["WIRE", 5],
      ],
      "unchanged",
    ],
    ["a business", [...sales(6), ["BANK FEE", -15]], "unchanged"],
    [
      "a card's fee",
      [
        ["SHOP", 5],
        ["LATE FEE", 29],
      ],
      "flipped",
    ],
    [
      "a waived fee",
      [
        ["SHOP", 5],
        ["LATE FEE WAIVED", -29],
      ],
      "uncertain",
    ],
    ["purchases and refunds", [...sales(10), ["RETOUR", -15]], "flipped"],
  ])("from the words of %s", (_, rows, decision) => {
    expect(amountsOf(plain(rows))[1]).toBe(decision);
  });

  test("from purchases alone, when there are enough of them or the header tells of a card", () => {
    expect(amountsOf(purchases(5))).toEqual([
      [-1, -2, -3, -4, -5],
      "flipped",
      "majority-all-positive",
    ]);
    expect(amountsOf(purchases(2))).toEqual([[1, 2], "uncertain", "no-signal"]);
    expect(amountsOf(purchases(2), { signConventionHint: "inverted" })[0]).toEqual([-1, -2]);
    const [, ...rows] = purchases(2).map((line) => `01/09/2024,${line}`);
    const card = ["Trans. Date,Post Date,Description,Amount", ...rows];
    expect(amountsOf(card)).toEqual([[-1, -2], "flipped", "card-columns"]);
  });

  test.each([
    ["oldest first", [-1, -2, -3, -4], [99, 97, 94, 90], "unchanged"],
    ["oldest first, turned round", [1, 2, 3, 4], [99, 97, 94, 90], "flipped"],
    ["newest first", [-4, -3, -2, -1], [90, 94, 97, 99], "unchanged"],
    ["newest first, turned round", [4, 3, 2, 1], [90, 94, 97, 99], "flipped"],
    ["oldest first, before each payment", [-1, -2, -3, -4], [100, 99, 97, 94], "unchanged"],
    [
      "newest first, the newest still open",
      [-4, -3, -2, -1, -5],
      ["", 94, 97, 99, 100],
      "unchanged",
    ],
  ])("from the running balance, %s", (order, amounts, balances, decision) => {
    const lines = amounts.map((amount, index) => {
      const day = order.startsWith("oldest") ? 10 + index : 20 - index;
      return `01/${day}/2024,PAYMENT,${amount},${balances[index]}`;
    });
    const verdict = amountsOf(["Date,Description,Amount,Balance", ...lines]);
    expect(verdict.slice(1)).toEqual([decision, "balance"]);
    expect(Math.max(...(verdict[0] as number[]))).toBeLessThan(0);
  });

  test("from the running balance of days that run back, with rows that run on", () => {
    const days = ["12,-4,86", "12,-3,83", "11,-2,92", "11,-2,90", "10,-1,95", "10,-1,94"];
    const lines = days.map((line) => `01/${line.replace(",", "/2024,SHOP,")}`);
    const verdict = amountsOf(["Date,Description,Amount,Balance", ...lines]);
    expect(verdict.slice(1)).toEqual(["unchanged", "balance"]);
  });

  test("from equal payments of one day: not at all", () => {
    const lines = [97.5, 95, 92.5, 90].map((balance) => `01/15/2024,METRO,-2.50,${balance}`);
    const [amounts, decision] = amountsOf(["Date,Description,Amount,Balance", ...lines]);
    expect([amounts, decision]).toEqual([[-2.5, -2.5, -2.5, -2.5], "uncertain"]);
  });

  test.each([
    ["Date,Description,Debit,Credit", ["ACME PAYMENT,5.00,", "SHOP,,7.00"], [-5, 7]],
    ["Date,Description,Withdrawal", ["SHOP,5.00", "CAFE,7.00"], [-5, -7]],
    ["Date,Description,Amount,Type", ["SHOP,5.00,Sale", "ACME,7.00,Return"], [-5, 7]],
    ["Date,Description,Amount,Indicator,Type", ["A,5.00,Debit,POS", "B,7.00,Credit,ACH"], [-5, 7]],
    ["Date,Description,Amount", ["SHOP,5.00", "CAFE,3.00", "ACME,7.00 CR"], [-5, -3, 7]],
    ["Date,Description,Amount,Account Type", [...fives(5, "Credit")], [-5, -5, -5, -5, -5]],
    ["Date,Description,Amount,D/C", ["SHOP,5.00,D"], [-5]],
    [
      "Date,Description,Amount,D/C",
      ["OPEN,1.00,", ...fives(3, "D"), "A,7,C", "B,-1,D"],
      [1, -5, -5, -5, 7, -1],
    ],
    ["Date,Description,Amount,Class", ["A,2500.00,2024", "B,7.00,2024"], [2500, 7]],
    [
      "Post Date,Transaction Date,Description,Type,Amount",
      ["01/02/2024,A,Payment,50", "01/02/2024,B,Fee,5"],
      [50, -5],
    ],
  ])("from the columns of %s", (header, lines, amounts) => {
    const dated = lines.map((line, index) => `01/${20 + index}/2024,${line}`);
    expect(amountsOf([header, ...dated])[0]).toEqual(amounts);
  });
});

test("reads the order of the dates from the whole file", () => {
  const early = Array.from({ length: 12 }, (_, index) => `0${(index % 9) + 1}/02/2024,SHOP,-1.00`);
  const { rows, dropped } = parse(["Date,Description,Amount", ...early, "25/02/2024,SHOP,-1.00"]);
  expect(rows.at(0)).toBe("2024-02-01 -1 SHOP");
  expect(dropped).toEqual([]);
});

test("tells what it found out, and stops where there is nothing to read", () => {
  expect(parse(["Account 12", "Date;Amount;Payee"])).toMatchObject({
    transactions: [],
    diagnostics: [{ level: "info", code: "header-found", rowIdx: 1 }],
    spec: { delimiter: ";", header: { headerIdx: 1 } },
  });
  expect(parse([" ", ""])).toMatchObject({ fatal: { reason: "empty_input" }, diagnostics: [] });
  expect(parse(["a,b"])).toMatchObject({ fatal: { reason: "no_header_found" }, diagnostics: [] });
});

test("tries the next strategy when one fails, and says why", () => {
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
