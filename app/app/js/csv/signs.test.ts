/*
 * Checks that money out ends up negative and money in positive, however a file writes its amounts.
 * Small files are built as lines of text and parsed by `read`, which returns the amounts along
 * with the decision and signal of the "sign-convention" diagnostic. The three groups take the
 * sources of evidence in turn: the descriptions, a running balance, and columns with types or
 * marks. Most expectations name the signal too, where descriptions or balances decide, so that a
 * right result reached for the wrong reason still fails.
 */
import { describe, expect, test } from "vitest";
import { below, seeded } from "../lib/random.ts";
import { CsvParser } from "./csv-parser.ts";
import type { CsvSpec } from "./csv-spec.ts";

/** Rows as "description,amount". */
type Rows = readonly string[];

const SHOPS = [
  "HILL BAKERY",
  "GARAGE",
  "SQ *CORNER COFFEE",
  "PINTEREST ADS",
  "ACE SUSPENSION",
  "7-ELEVEN",
  "東京書店",
  "BEACH COACHING",
];

/**
 * Without a "sign-convention" diagnostic, `decision` and `signal` are undefined, and only the
 * amounts can be compared.
 */
function read(lines: readonly string[], spec?: Partial<CsvSpec>) {
  const { transactions, diagnostics } = new CsvParser(spec).parse(lines.join("\n"));
  const verdict = diagnostics.find(({ code }) => code === "sign-convention");
  const amounts = transactions.map((row) => row.amount);
  return { amounts, decision: verdict?.decision, signal: verdict?.signal };
}

function plainFile(rows: Rows): string[] {
  return ["Date,Description,Amount", ...rows.map((row) => `03/14/2025,${row}`)];
}

/**
 * "Trans. Date" together with "Post Date" is what marks a header as a card's. With neither a
 * balance nor a type column here, nothing speaks against that.
 */
function cardFile(rows: Rows): string[] {
  const lines = rows.map((row) => `03/14/2025,03/15/2025,${row}`);
  return ["Trans. Date,Post Date,Description,Amount", ...lines];
}

/** Returns positive purchases that cycle through the first `shops` shops. */
function purchases(count: number, shops = SHOPS.length): string[] {
  // The running number makes each description different even when the shop repeats: `purchases(5,
  // 1)` gives "HILL BAKERY 0" to "HILL BAKERY 4". Every amount is 8.
  return Array.from({ length: count }, (_, index) => `${SHOPS[index % shops]} ${index},8`);
}

/** Rows whose descriptions differ only in a number. */
function numbered(count: number, text: string, rest: string | number): string[] {
  // `rest` may hold more than the amount: "5,Credit" fills two cells.
  return Array.from({ length: count }, (_, index) => `${text} ${index},${rest}`);
}

describe("the descriptions", () => {
  type Case = [name: string, rows: Rows, outcome: "flips" | "keeps", signal: string];

  function check(file: string[], [, rows, outcome, signal]: Case): void {
    // The amount is taken from behind the first comma, so a description in these tables must not
    // contain one.
    const written = rows.map((row) => Number(row.split(",")[1]));
    // Subtracting from 0 keeps a zero amount at 0. A plain minus would give -0, which the matcher
    // tells apart from 0, and the case with rows of zero would fail.
    const amounts = outcome === "flips" ? written.map((amount) => 0 - amount) : written;
    expect(read(file)).toMatchObject({ amounts, signal });
  }

  const MAJORITY = "majority-all-positive";
  const SENDERS = ["ANN", "BOB", "CY", "DI", "ED"];

  // Many cases come in pairs on either side of a limit, so changing a count by one changes what is
  // tested. Beside a negative fee, ten purchases flip and nine do not. Ten purchases against two
  // negative rows are five to one and flip; nine against two are not enough. Ten purchases at only
  // four shops keep their signs, and so do four purchases alone.
  test.each<Case>([
    ["a card's payment", ["SHOP,12", "CAFE,30", "PAYMENT THANK YOU,-50.5"], "flips", "keywords"],
    ["a salary", ["ACME PAYROLL,2000", "E-PAYMENT,-211", "CARD PAYMENT,-99"], "keeps", "income"],
    ["savings", ["INTEREST PAID,1.1", "INTEREST PAID,1.2", "WIRE,5"], "keeps", "income"],
    ["bills and a friend", ["GAS PAYMENT,-120", "TV PAYMENT,-50", "ANN,25"], "keeps", "no-signal"],
    ["DirectPay", ["ANN,25", "BOB,30", "DIRECTPAY WATER,-50"], "keeps", "no-signal"],

    ["a card's fee", ["SHOP,5", "LATE FEE,29"], "flips", "fees"],
    ["a card's interest", ["SHOP,5", "INTEREST CHARGE,2"], "flips", "fees"],
    ["a waived fee", ["SHOP,5", "LATE FEE WAIVED,-29"], "keeps", "no-signal"],
    ["reimbursed fees", ["SHOP,-8", ...numbered(2, "ATM FEE REIMBURSED", 3)], "keeps", "no-signal"],
    ["a positive fee among spending", ["SHOP,-8", "CAFE,-40", "ATM FEE,3"], "keeps", "no-signal"],
    ["a fee against a payment", [...purchases(3), "FEE,-9", "AUTOPAY,-50"], "flips", "keywords"],
    ["a negative fee and nine positive rows", [...purchases(9), "FEE,-15"], "keeps", "fees"],
    ["a negative fee and ten purchases", [...purchases(10), "FEE,-15"], "flips", MAJORITY],

    ["five purchases at one shop", purchases(5, 1), "flips", MAJORITY],
    ["four purchases", purchases(4), "keeps", "no-signal"],
    ["purchases and refunds", [...purchases(10), "RETOUR,-15", "RETOUR,-5"], "flips", MAJORITY],
    ["under five to one", [...purchases(9), "RETOUR,-15", "RETOUR,-5"], "keeps", "no-signal"],
    ["only four sources", [...purchases(10, 4), "RENT,-15"], "keeps", "no-signal"],
    [
      "a business",
      [...numbered(6, "STRIPE TRANSFER", 200), "OWNER DRAW,-1500"],
      "keeps",
      "no-signal",
    ],
    [
      "a business that pays a fee and its card",
      [...numbered(6, "STRIPE TRANSFER", 200), "MONTHLY SERVICE FEE,-15", "AMEX EPAYMENT,-900"],
      "keeps",
      "fees",
    ],
    [
      "many senders",
      [...SENDERS.map((name) => `E-TRANSFER ${name},50`), "RENT,-90"],
      "keeps",
      "no-signal",
    ],
    ["two to one", [...purchases(6), ...numbered(3, "CREDIT UNION CAFE", 4)], "flips", MAJORITY],
    [
      "under two to one",
      [...purchases(5), "DEPOSIT,9", "INTEREST,1", "XFER,5"],
      "keeps",
      "no-signal",
    ],
  ])("under a plain header: %s", (...row) => check(plainFile(row[1]), row));

  // A card's header needs less evidence: two positive purchases flip here, while four do not under
  // a plain header. Contrary evidence still counts, since a positive payment beside the same two
  // purchases leaves the signs alone.
  test.each<Case>([
    ["two purchases", purchases(2), "flips", "card-columns"],
    ["a single row", purchases(1), "keeps", "insufficient-rows"],
    [
      "a payment without a payment word",
      [...purchases(2), "EZPAY STATEMENT BALANCE,-90"],
      "flips",
      "card-columns",
    ],
    [
      "rows of zero",
      [...purchases(2), ...numbered(2, "INTEREST CHARGE", 0)],
      "flips",
      "card-columns",
    ],
    ["as many negative rows", ["SHOP,-8", "SHOP RETURN,8"], "keeps", "no-signal"],
    ["a positive payment", [...purchases(2), "PAYMENT,90"], "keeps", "no-signal"],
    ["a positive DirectPay", [...purchases(2), "DIRECTPAY,90"], "keeps", "no-signal"],
    ["negative DirectPays", ["SHOP,8", ...numbered(2, "DIRECTPAY", -90)], "flips", "keywords"],
  ])("under a card's header: %s", (...row) => check(cardFile(row[1]), row));

  // The hint "inverted" says that purchases are positive. Two purchases under a plain header prove
  // nothing by themselves, so it flips them to -8. In the second file the rows already speak for
  // negative purchases, and the hint must not overrule them.
  test("the caller's hint decides only what they leave open", () => {
    const hinted = (rows: Rows) => read(plainFile(rows), { signConventionHint: "inverted" });
    expect(hinted(purchases(2))).toMatchObject({ amounts: [-8, -8], signal: "caller-hint" });
    expect(hinted(["SHOP,-8", "PAYMENT,8"]).amounts).toEqual([-8, 8]);
  });

  test("one more row never changes the signs of ten or more purchases at five or more shops", () => {
    // Words that can count as evidence for either side, mixed with harmless ones. One to three of
    // them are joined at random, so contradictory descriptions such as "REFUND FEE" occur too.
    const WORDS =
      `ACME ATM FEE FEES REIMBURSED WAIVED WITHDRAWAL SERVICE CHARGE INTEREST PAID PAYMENT
      AUTOPAY DIRECTPAY THANKYOU REFUND CREDIT CR ACH DEPOSIT PAYROLL TRANSFER FROM`.split(/\s+/);
    // The seed is fixed so that a failing round can be repeated. Adding or reordering draws below
    // changes all files after that point.
    const random = seeded(20250314);
    const pick = (texts: readonly string[]) => texts[below(random, texts.length)];
    // At least 0.01, so that no row is without a sign.
    const figure = () => (1 + below(random, 200_000)) / 100;

    for (let round = 0; round < 2000; round += 1) {
      // Half of the files lie right at the limits, where a threshold that is off by one shows.
      const isSmallest = random() < 0.5;
      const count = isSmallest ? 10 : 10 + below(random, 40);
      // There are eight shops, so this gives 5 to 8. As `count` is at least 10, each chosen shop
      // really occurs in the file.
      const shops = isSmallest ? 5 : 5 + below(random, SHOPS.length - 4);
      // The purchases of a file are either all positive or all negative. Both must come out
      // negative, so the test catches a missing flip as well as a wrong one.
      const convention = pick(["", "-"]);
      const spent = Array.from({ length: count }, figure);
      const rows = spent.map(
        (sum, at) => `${SHOPS[at % shops]} ${at},${convention}${sum.toFixed(2)}`,
      );
      const toFile = random() < 0.5 ? plainFile : cardFile;
      const text = Array.from({ length: 1 + below(random, 3) }, () => pick(WORDS)).join(" ");
      const extra = `${text},${pick(["", "-"])}${figure().toFixed(2)}`;
      // Ranges from 0 to `count`, so the extra row may also come first or last.
      const place = below(random, count + 1);

      const expected = spent.map((sum) => -sum);
      const file = toFile(rows.toSpliced(place, 0, extra));
      // The file is read without the extra row first. If this fails, the purchases alone were
      // misjudged; if only the next line fails, the extra row changed the verdict.
      expect(read(toFile(rows)).amounts).toEqual(expected);
      // The extra row's own sign is left open, so it is taken out before comparing. The file's
      // text is the failure message, as the case cannot be seen in the code.
      expect(read(file).amounts.toSpliced(place, 1), file.join("\n")).toEqual(expected);
    }
  });
});

describe("the running balance", () => {
  // With amounts 1, 2 and balances 99, 97, the balance changes by -2 where the amount says 2, so
  // the signs are flipped. In the case with balances before each payment, the step from 100 to 99
  // belongs to the earlier row's -1.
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
  ])("%s", (order, amounts, balances, decision) => {
    const lines = amounts.map((amount, index) => {
      // The title also sets the dates: they rise from day 10 if it starts with "oldest" and fall
      // from day 20 otherwise. Rewording a title can therefore change its file.
      const day = order.startsWith("oldest") ? 10 + index : 20 - index;
      return `01/${day}/2024,PAYMENT,${amount},${balances[index]}`;
    });
    const verdict = read(["Date,Description,Amount,Balance", ...lines]);
    expect(verdict).toMatchObject({ decision, signal: "balance" });
    // All these rows are money out, so even the largest amount must be negative, flipped or not.
    expect(Math.max(...verdict.amounts)).toBeLessThan(0);
  });

  test("days newest first, with the rows of a day oldest first", () => {
    // In order of booking the balances run 95, 94, 92, 90, 86, 83. Neither the file's order nor
    // its reverse gives this; the days have to be turned round while the rows within each day
    // stay.
    const days = ["12,-4,86", "12,-3,83", "11,-2,92", "11,-2,90", "10,-1,95", "10,-1,94"];
    // Only the first comma is replaced, which turns "12,-4,86" into "01/12/2024,SHOP,-4,86".
    const lines = days.map((line) => `01/${line.replace(",", "/2024,SHOP,")}`);
    const verdict = read(["Date,Description,Amount,Balance", ...lines]);
    expect(verdict).toMatchObject({ decision: "unchanged", signal: "balance" });
  });

  test("equal payments of one day decide nothing", () => {
    // Read downwards, each balance falls by 2.50 and agrees with the amount; read upwards, it
    // rises by 2.50 and opposes it. With one date on all rows nothing tells which order is right,
    // so the amounts stay as written.
    const lines = [97.5, 95, 92.5, 90].map((balance) => `01/15/2024,METRO,-2.50,${balance}`);
    const { amounts, decision } = read(["Date,Description,Amount,Balance", ...lines]);
    expect([amounts, decision]).toEqual([[-2.5, -2.5, -2.5, -2.5], "uncertain"]);
  });
});

describe("the columns", () => {
  // These two date columns make a card's header, unless some type contains "deposit".
  const TWO_DATES = "Transaction Date,Posting Date,Type,Description,Amount";
  const posted = (rows: Rows) => rows.map((row) => `01/30/2024,${row}`);

  // "Credit" in all five rows of "Account Type" describes the account, so it must not turn
  // purchases into income. In the longer D/C case only one of four debits is negative, so the
  // column still gives the signs, and the -1 stays -1.
  test.each<[header: string, rows: Rows, amounts: number[]]>([
    ["Date,Description,Debit,Credit", ["ACME PAYMENT,5.00,", "SHOP,,7.00"], [-5, 7]],
    ["Date,Description,Withdrawal", ["SHOP,5.00", "CAFE,7.00"], [-5, -7]],
    ["Date,Description,Amount,Type", ["SHOP,5.00,Sale", "ACME,7.00,Return"], [-5, 7]],
    ["Date,Description,Amount,Indicator,Type", ["A,5.00,Debit,POS", "B,7.00,Credit,ACH"], [-5, 7]],
    ["Date,Description,Amount", ["SHOP,5.00", "CAFE,3.00", "ACME,7.00 CR"], [-5, -3, 7]],
    ["Date,Description,Amount,Account Type", numbered(5, "SHOP", "5,Credit"), [-5, -5, -5, -5, -5]],
    ["Date,Description,Amount,D/C", ["SHOP,5.00,D"], [-5]],
    [
      "Date,Description,Amount,D/C",
      ["OPEN,1.00,", ...numbered(3, "SHOP", "5,D"), "A,7,C", "B,-1,D"],
      [1, -5, -5, -5, 7, -1],
    ],
    ["Date,Description,Amount,Class", ["A,2500.00,2024", "B,7.00,2024"], [2500, 7]],
    [
      "Post Date,Transaction Date,Description,Type,Amount",
      ["01/02/2024,A,Payment,50", "01/02/2024,B,Fee,5"],
      [50, -5],
    ],
  ])("%s", (header, rows, amounts) => {
    expect(read([header, ...posted(rows)]).amounts).toEqual(amounts);
  });

  // One "Deposit" row changes how the others are read: "Payment" is then money out, -80, while on
  // a card it is money in, 80. Where some amounts are negative, the types only help to confirm the
  // signs: negative sales and positive returns stand, the reverse is flipped.
  test.each<[name: string, rows: Rows, amounts: number[]]>([
    [
      "a deposit shows a checking account",
      ["Payment,CITY WATER,80", "Interest,BANK,1", "Deposit,ACME,900"],
      [-80, 1, 900],
    ],
    [
      "a checking account's own types",
      [
        ...numbered(5, "POS,SHOP", 8),
        "ATM Withdrawal,BANK,20",
        "Payment,CITY WATER,80",
        "ATM Deposit,ACME,900",
      ],
      [-8, -8, -8, -8, -8, -20, -80, 900],
    ],
    [
      "a checking account's charges",
      ["Online Payment,GAS,30", "Service Charge,BANK,5", "Deposit,ACME,900"],
      [-30, -5, 900],
    ],
    [
      "money that comes in under a type for spending",
      ["ATM,ATM DEPOSIT,60", "POS,REFUND SHOP,7", "Reversal of Fee,BANK,35", "Deposit,ACME,900"],
      [60, 7, 35, 900],
    ],
    [
      "a deposit keeps signed receipts",
      ["Direct Deposit,ANN,80", "Wire,BOB,70", "POS,SHOP,-5"],
      [80, 70, -5],
    ],
    [
      "interest and transfers occur on cards",
      ["Payment,BANK,80", "Interest,BANK,1", "Transfer,ACME,900"],
      [80, -1, -900],
    ],
    [
      "returns may outnumber negative sales",
      ["Return,SHOP,20", "Return,ACME,10", "Sale,CAFE,-4"],
      [20, 10, -4],
    ],
    ["sales may be positive", ["Sale,SHOP,20", "Sale,ACME,10", "Return,CAFE,-4"], [-20, -10, 4]],
  ])("types beside two dates: %s", (_, rows, amounts) => {
    // `posted` is applied twice because this header begins with two date columns.
    expect(read([TWO_DATES, ...posted(posted(rows))]).amounts).toEqual(amounts);
  });

  // A column counts as marks only if its other cells are blank, so "US" rules it out. The "DR" and
  // the -100 do no harm because balance lines are left out of the judgement. "CR" in every row
  // means money in, unless the file has a balance: then the mark belongs to that, and the steps
  // from 99 to 90 show money going out.
  test.each<[name: string, header: string, rows: Rows, amounts: number[]]>([
    [
      "under a name",
      "Date,Description,Amount,CR",
      ["SHOP,8,", "ACME,90,CR", "CAFE,4, "],
      [-8, 90, -4],
    ],
    ["with short lines", "Date,Description,Amount,", ["SHOP,8", "ACME,90,Cr"], [-8, 90]],
    [
      "beside signed or marked balance lines",
      "Date,Description,Amount,",
      ["Opening Balance,-100,", "SHOP,8,", "ACME,90,CR", "Closing Balance,18,DR"],
      [-8, 90],
    ],
    ["without a header", "", ["SHOP,8.00,", "ACME,90.00,CR"], [-8, 90]],
    ["in every row", "Date,Description,Amount,", numbered(5, "SHOP", "8,CR"), [8, 8, 8, 8, 8]],
    ["but not an empty column", "Date,Description,Amount,", ["ANN,8,", "BOB,9,"], [8, 9]],
    [
      "but not beside signed amounts",
      "Date,Description,Amount,",
      ["A,-8,", "B,9,", "C,7,CR"],
      [-8, 9, 7],
    ],
    ["but not among other texts", "Date,Description,Amount,Land", ["A,8,US", "B,9,CR"], [8, 9]],
    [
      "but not against the types",
      "Date,Description,Amount,Type,Memo",
      ["A,8,Deposit,", "B,9,Debit,CR"],
      [8, -9],
    ],
    [
      "but not on the balance",
      "Date,Description,Amount,Balance,",
      ["A,1,99,CR", "B,2,97,CR", "C,3,94,CR", "D,4,90,CR"],
      [-1, -2, -3, -4],
    ],
  ])('"CR" marks give the signs, %s', (_, header, rows, amounts) => {
    expect(read([header, ...posted(rows)]).amounts).toEqual(amounts);
  });
});
