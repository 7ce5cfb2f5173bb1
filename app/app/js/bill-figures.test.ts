/*
 * Builds small histories of charges and checks which bills come out of them, at what monthly cost
 * and in what order. The rows pass through the same steps as real ones: they get ids, are sorted
 * newest first, and go to `buildRows`, whose result is compared directly or after grouping. The
 * last test covers the separate question of whether a row is a subscription.
 */
import { expect, test } from "vitest";
import { buildRows, createSubscriptionTest, groupBills } from "./bill-figures.ts";
import { addDays, dayText } from "./lib/days.ts";
import { toCents } from "./lib/money.ts";
import { descending } from "./lib/text.ts";
import { type Oddity, oddRow } from "./odd-rows.ts";
import { dayOf } from "./row-fields.ts";
import { sampleRow } from "./store/sample-rows.ts";
import type { TransactionFields } from "./store.ts";

/** Three charges, `every` days apart, the first of them `start` days into 2023. */
function charges(desc: string, price: number, every = 30, start = 0): TransactionFields[] {
  return [0, 1, 2].map((index) => {
    // Counted in days, not calendar months: with the defaults the charges fall on January 1,
    // January 31 and March 2.
    const date = dayText(addDays(new Date(2023, 0, 1), start + index * every));
    // The sign is flipped, so a positive price is a debit and the -900 of "Salary" is income.
    return sampleRow({ desc, date, amount: -price });
  });
}

function billsOf(...rows: TransactionFields[]) {
  // Ids follow the order of the arguments and are set before sorting, as charges are matched to
  // their bills by id.
  const stored = rows.map((row, id) => ({ ...row, id }));
  return buildRows(stored.sort((a, b) => descending(dayOf(a), dayOf(b))));
}

// Income and a charge seen only twice give no bill. Costs are price times monthly factor: 50 ×
// 2.17 = 108.5 for "Biweekly", 120 / 12 = 10 for "Annual".
test("each cadence has its group and its monthly cost, and the dearest comes first", () => {
  const bills = billsOf(
    ...charges("Annual", 120, 365),
    ...charges("Twice a year", 120, 182),
    ...charges("Quarterly", 90, 91),
    ...charges("Irregular", 7, 20),
    ...charges("Weekly", 10, 7),
    ...charges("Biweekly", 50, 14),
    ...charges("Monthly", 15.49),
    ...charges("Bimonthly", 40, 61),
    ...charges("Salary", -900),
    ...charges("Only twice", 5).slice(1),
  );
  const listed = groupBills(bills).map(({ label, rows }) => [
    label,
    ...rows.map(({ merchant, perMonth }) => `${merchant} ${toCents(perMonth)}`),
  ]);
  expect(listed).toEqual([
    ["Monthly", "Bimonthly 20", "Monthly 15.49"],
    ["Weekly", "Biweekly 108.5", "Weekly 43.3"],
    ["Yearly", "Twice a year 20", "Annual 10"],
    ["Other", "Quarterly 30", "Irregular 7"],
  ]);
});

test("a bill spans accounts, and takes its name and category from the newest charges", () => {
  // Applied from the oldest charge to the newest. The newest has no category, so the one before it
  // supplies "Utilities", while the name is still the newest, "GAS".
  const changes = [
    { cat: "Old" },
    { cat: "Utilities", account: "Joint" },
    { cat: "", desc: "GAS" },
  ];
  const rows = charges("Gas", 40).map((row, index) => ({ ...row, ...changes[index] }));
  expect(billsOf(...rows, sampleRow({ desc: undefined }))).toMatchObject([
    { merchant: "GAS", cat: "Utilities", info: { occurrences: 3 } },
  ]);
});

// The charges at 10 fall on days 0, 30 and 60. A later price that starts on day 90 ends them, but
// one that starts on day 60 does not, because the start must come strictly after the last charge.
test.each([
  ["a new price replaces the old one", charges("STREAM", 12, 30, 90), [12]],
  ["two charges at a new price do not yet", charges("Stream", 12, 30, 90).slice(1), [10]],
  [
    "only the last of three prices counts",
    [...charges("Stream", 12, 30, 90), ...charges("Stream", 8, 30, 180)],
    [8],
  ],
  [
    "a plan that began on the day of the last charge is another",
    charges("Stream", 12, 30, 60),
    [12, 10],
  ],
  ["another merchant ends nothing", charges("Stream|Plus", 12, 30, 90), [12, 10]],
])("%s", (_, later, costs) => {
  expect(billsOf(...charges("Stream", 10), ...later).map(({ perMonth }) => perMonth)).toEqual(
    costs,
  );
});

test("a subscription has the tag, or a text that names a tagged merchant", () => {
  const isSubscription = createSubscriptionTest();
  const passes = (fields: Partial<TransactionFields>) =>
    isSubscription({ id: 1, ...sampleRow(fields) });
  expect(passes({ raw: "HILL RENTALS", tags: ["subscription"] })).toBe(true);
  expect(passes({ raw: "NETFLIX.COM", tags: [] })).toBe(true);
  expect(passes({ raw: "", desc: "Netflix" })).toBe(true);
  // The raw text decides when there is one; `desc` is consulted only if it is empty.
  expect(passes({ raw: "HILL RENTALS", desc: "Netflix" })).toBe(false);
  const odd: Oddity[] = ["tags that are no list", "descriptions that are no text"];
  expect(odd.map(oddRow).filter(isSubscription)).toEqual([]);
});
