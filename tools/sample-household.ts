/**
 * The Varnels, a made-up household: fourteen months of their statements up to a given day, as a
 * backup. The same day gives the same file. Their payments are sorted as those of any import are.
 */

import { ClassificationEngine, type RawTransaction, toClassifiedRow } from "@quibra/sieve";
import { addDays, daysBetween, dayText, monthsBetween } from "#js/lib/days.ts";
import { toCents } from "#js/lib/money.ts";
import { below, type Random, seeded } from "#js/lib/random.ts";
import { readModel } from "./model/load.ts";

const MONTHS = 14;

/**
 * These names tie the payment tables to ACCOUNTS and OPENING_BALANCES, so a row's account has to
 * be one of them.
 */
const CHECKING = "Chase Checking";
const SAVINGS = "Capital One Savings";
const BROKERAGE = "Robinhood Brokerage";
const AMEX = "Amex Blue Card";
const CITI = "Costco Citi Card";

/** The cards' statements tell no balance. */
const OPENING_BALANCES = { [CHECKING]: 7_420.18, [SAVINGS]: 18_250, [BROKERAGE]: 31_900 };

const ACCOUNTS = [
  { name: AMEX, type: "Credit Card", bankSlug: "americanexpress", creditLimit: 12_000 },
  { name: SAVINGS, type: "Savings", bankSlug: "capitalone" },
  { name: CHECKING, type: "Checking", bankSlug: "chase" },
  { name: CITI, type: "Credit Card", bankSlug: "citi", creditLimit: 8_000 },
  { name: BROKERAGE, type: "Brokerage", bankSlug: "robinhood" },
];

/** Always the same, or anything between two bounds. */
type Amount = number | [number, number];
type Payment = Pick<RawTransaction, "raw" | "amount"> & { account: string };
type StatementRow = Payment & { date: string };

/**
 * The first ID is derived from the company number, so it stays the same from month to month:
 * 1133133497 % 99991 gives 35485.
 */
const debit = (name: string, purpose: string, company: number) =>
  `${name} DES:${purpose} ID:${company % 99_991} INDN:MARA VARNEL CO ID:${company} PPD`;

// biome-ignore format: reads as a table
const MONTHLY: [day: number, account: string, raw: string, amount: Amount][] = [
  [1, CHECKING, debit("MR COOPER", "MORTGAGE", 9200503036), -2_486.12],
  [2, CHECKING, debit("BRIGHT HORIZONS", "TUITION", 1042949680), -1_150],
  [3, CHECKING, "ONLINE TRANSFER TO SAV ...4471", -500],
  [3, SAVINGS, "ONLINE TRANSFER FROM CHK ...2208", 500],
  [4, AMEX, "SPOTIFY USA 877-778-1161 NY", -19.99],
  [6, CHECKING, debit("GEICO", "AUTO INS", 3530075853), -168.4],
  [8, CITI, "COMCAST XFINITY 800-934-6489 PA", -89.99],
  [9, CHECKING, debit("PG&E", "WEB ONLINE", 5940742640), [-96, -238]],
  [11, CITI, "PLANET FITNESS CLUB FEES 844-880-7180", -24.99],
  [12, AMEX, "APPLE.COM/BILL ICLOUD 866-712-7753 CA", -9.99],
  [15, CHECKING, debit("LINDEN SCHOOL DIST", "PAYROLL", 1946000385), 2_940.55],
  [16, CHECKING, debit("ROBINHOOD", "FUNDS", 1464364776), -400],
  [16, BROKERAGE, "ONLINE TRANSFER FROM CHK ...2208", 400],
  [18, CITI, "VERIZON WIRELESS PAYMENTS 800-922-0204", -142.6],
  [20, CHECKING, debit("NELNET", "STUDENT LN", 2953775816), -412.35],
  [22, CHECKING, debit("CALIFORNIA WATER", "UTIL PMT", 1940362795), [-58, -94]],
  [24, AMEX, "DISNEY PLUS 888-905-7888 CA", -15.99],
  [28, SAVINGS, "INTEREST EARNED", [61, 78]],
];

/** Its last two charges are higher, which is what a change of price is known by. */
const PRICE_STEP = { day: 14, raw: "NETFLIX.COM 866-579-7172 CA", before: -15.49, after: -17.99 };

const WAGES = { account: CHECKING, raw: debit("HALVORSEN LABS", "PAYROLL", 9111111101) };

/** Each is paid off on this day, with what was owed at the month's start. */
const CARD_PAYMENTS = [
  { day: 21, card: AMEX, raw: debit("AMERICAN EXPRESS", "ACH PMT", 1133133497) },
  { day: 25, card: CITI, raw: debit("CITI CARD ONLINE", "PAYMENT", 1911718107) },
];

// biome-ignore format: reads as a table
const NOW_AND_THEN: [aMonth: number, account: string, raw: string, amount: Amount][] = [
  [4, AMEX, "TRADER JOE'S #231 OAKLAND CA", [-28, -132]],
  [3, AMEX, "SAFEWAY #1119 OAKLAND CA", [-14, -118]],
  [1.5, AMEX, "WHOLE FOODS MARKET OAKLAND CA", [-18, -86]],
  [2, CITI, "COSTCO WHSE #0118 SAN LEANDRO CA", [-84, -296]],
  [7, AMEX, "STARBUCKS STORE 05722 OAKLAND CA", -5.95],
  [3, AMEX, "PEET'S COFFEE #02504 BERKELEY CA", [-4, -13]],
  [2, CITI, "CHIPOTLE 1893 EMERYVILLE CA", [-12, -41]],
  [1.5, CITI, "DOORDASH*THAI BASIL 855-973-1040 CA", [-31, -68]],
  [1.5, AMEX, "TST* OSTERIA BELLAVIA OAKLAND CA", [-58, -146]],
  [3, CITI, "CHEVRON 0092847 OAKLAND CA", [-38, -72]],
  [1, AMEX, "UBER *TRIP HELP.UBER.COM CA", [-11, -39]],
  [1, CITI, "FASTRAK CSC 877-229-8655 CA", -25],
  [4, AMEX, "AMAZON.COM AMZN.COM/BILL WA", [-9, -124]],
  [0.3, AMEX, "AMAZON.COM REFUND AMZN.COM/BILL WA", [12, 64]],
  [2, CITI, "TARGET 00027672 EMERYVILLE CA", [-16, -148]],
  [0.7, CITI, "THE HOME DEPOT #0627 EMERYVILLE CA", [-12, -210]],
  [1, CITI, "CVS/PHARMACY #09876 OAKLAND CA", [-6, -48]],
  [0.3, CITI, "LAKESHORE DENTAL GROUP OAKLAND CA", [-45, -260]],
  [0.8, CITI, "PETSMART #1342 ALBANY CA", [-24, -82]],
  [0.4, AMEX, "AMC THEATRES 0416 EMERYVILLE CA", [-32, -64]],
  [0.2, AMEX, "SOUTHWEST AIRLINES 800-435-9792 TX", [-280, -860]],
  [0.2, AMEX, "MARRIOTT PORTLAND DOWNTOWN OR", [-310, -720]],
  [0.8, CHECKING, "ZELLE PAYMENT TO IRENE OKAFOR", -80],
  [0.5, CHECKING, "ATM WITHDRAWAL 3200 LAKESHORE AVE OAKLAND CA", -100],
  // Nothing tells what these are, so they end up in the review queue.
  [0.5, CITI, "SQ *J OYELARAN", [-15, -70]],
  [0.5, AMEX, "KVX HOLDINGS 4471", [-20, -95]],
  [0.4, CITI, "SP QUILLON", [-25, -110]],
];

/**
 * Rows are made first, then given balances, then classified, so the engine sees them as a bank's
 * file would give them. Only the day of the given time is used, also in exportedAt, which keeps
 * two backups of one day equal.
 */
export function sampleHousehold(today = new Date()) {
  const engine = new ClassificationEngine({ classifier: readModel() });
  const { transactions } = engine.classify(withBalances(statementRows(today)));
  return {
    version: 2,
    exportedAt: `${dayText(today)}T00:00:00.000Z`,
    transactions: transactions.map(toClassifiedRow),
    accounts: ACCOUNTS,
    overrides: [],
  };
}

/** Oldest first. */
function statementRows(today: Date): StatementRow[] {
  // The fixed seed makes the draws repeatable. They are taken in order from one sequence, so a
  // line added to a table or moved within it can change the amounts and days of whatever is drawn
  // later.
  const random = seeded(20_140_707);
  // Date carries months below zero into earlier years, and days past the month's end into the next
  // month. For 26 December 2026 the month is 11 - 14 = -3, October 2025, and the start is the
  // 27th.
  const start = new Date(today.getFullYear(), today.getMonth() - MONTHS, today.getDate() + 1);
  const rows: StatementRow[] = [];
  // Both ends count, so today's payments are included.
  for (let elapsed = 0; elapsed <= daysBetween(start, today); elapsed += 1) {
    const day = addDays(start, elapsed);
    // Wages come on the third day and every fourteenth day after it. For the occasional payments,
    // a line with 4 a month has a chance of 4/30 each day, about 13%, and comes at most once a
    // day. The filter draws for all lines before the map draws any amounts.
    const payments = [
      ...(elapsed % 14 === 2 ? [{ ...WAGES, amount: 2_784.31 }] : []),
      ...monthlyPayments(day, today, random),
      ...cardPayments(day, rows),
      ...NOW_AND_THEN.filter(([aMonth]) => random() < aMonth / 30).map(
        ([, account, raw, amount]) => ({ account, raw, amount: pick(amount, random) }),
      ),
    ];
    // Added only after the whole day is worked out, so cardPayments sees the rows of earlier days
    // alone.
    rows.push(...payments.map((payment) => ({ ...payment, date: dayText(day) })));
  }
  return rows;
}

function monthlyPayments(day: Date, today: Date, random: Random): Payment[] {
  const { raw, before, after } = PRICE_STEP;
  // Counts the charges still to come after this one, up to today. This month's is left out while
  // its day is ahead: on 1 March, the charge of 14 February has 1 - 1 = 0 after it, and January's
  // has one. Both cost 17.99, and December's, with two, costs 15.49.
  const laterCharges = monthsBetween(day, today) - (today.getDate() < PRICE_STEP.day ? 1 : 0);
  const price = laterCharges < 2 ? after : before;
  // A due day has to exist in every month. One of 31 would be passed over in the shorter months,
  // and the payment would no longer look monthly.
  return [...MONTHLY, [PRICE_STEP.day, AMEX, raw, price] as const]
    .filter(([due]) => due === day.getDate())
    .map(([, account, raw, amount]) => ({ account, raw, amount: pick(amount, random) }));
}

function cardPayments(day: Date, rows: readonly StatementRow[]): Payment[] {
  // Dates are compared as text below, which works because year, month and day stand in that order
  // at fixed widths.
  const monthStart = dayText(new Date(day.getFullYear(), day.getMonth(), 1));
  return CARD_PAYMENTS.filter((due) => due.day === day.getDate()).flatMap(({ card, raw }) => {
    // Earlier payments to the card are in this sum too, so only the unpaid rest is left. With 500
    // spent in May and paid in June, and 300 spent in June, July's sum is -500 + 500 - 300, and
    // 300 is owed.
    const before = rows.filter(({ account, date }) => account === card && date < monthStart);
    const owed = -toCents(before.reduce((sum, { amount }) => sum + amount, 0));
    // Nothing is due in the first calendar month, which has no rows before it, nor when refunds
    // outweigh the purchases.
    if (owed <= 0) return [];
    // The same sum leaves checking and reaches the card, so the two rows cancel out across the
    // accounts.
    return [
      { account: CHECKING, raw, amount: -owed },
      { account: card, raw: "AUTOPAY PAYMENT - THANK YOU", amount: owed },
    ];
  });
}

/**
 * Needs the rows oldest first, because each balance builds on the one before it in the same
 * account.
 */
function withBalances(rows: readonly StatementRow[]): RawTransaction[] {
  // A fresh map for each call, so the opening balances themselves stay as they are.
  const balances = new Map(Object.entries(OPENING_BALANCES));
  return rows.map((row) => {
    const before = balances.get(row.account);
    // The cards have no opening balance, so their rows pass through without one.
    if (before === undefined) return row;
    // This is the balance after the payment: 7,420.18 in checking less a mortgage of 2,486.12
    // gives 4,934.06. Rounding at each step keeps floating-point errors from adding up.
    const balance = toCents(before + row.amount);
    balances.set(row.account, balance);
    return { ...row, balance };
  });
}

/**
 * A fixed amount returns before anything is drawn, so it does not advance the random sequence.
 */
function pick(amount: Amount, random: Random): number {
  if (typeof amount === "number") return amount;
  const [from, to] = amount;
  // Drawn in whole cents, and the span keeps its sign. For [-96, -238] it is -14,200 cents, so a
  // draw of -5,000 gives -96 - 50 = -146.
  return toCents(from + below(random, (to - from) * 100) / 100);
}
