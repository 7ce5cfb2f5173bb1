/*
 * Runs `importText` and `parseOnly` on small statements and reads the outcome back from the
 * browser's database through the store. The database is deleted before each test, so the counts
 * and ids that a test expects come from its own imports alone. Within a test the imports are
 * awaited one after another, because what a file adds depends on the rows, corrections, aliases
 * and rules stored before it.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { summarizeAccounts } from "../balances.ts";
import { deleteDatabase, failWrites, recordsIn } from "../store/test-database.ts";
import { addAlias } from "../store/user-aliases.ts";
import { addRule, deleteTransactionsByIds, getTransactions, updateTransaction } from "../store.ts";
import { importText, parseOnly } from "./import-text.ts";

beforeEach(deleteDatabase);
// Runs after a failed test too, so a replaced `fetch` or language cannot leak into the next one.
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * Without arguments this gives the header alone, which imports as zero rows. An empty text is
 * rejected instead.
 */
const statement = (...lines: string[]) => ["Date,Description,Amount,Balance", ...lines].join("\n");

const MINT = `"Date","Description","Original Description","Amount","Transaction Type","Category","Account Name","Labels","Notes"
"3/02/2026","Safeway","SAFEWAY 12","9.00","debit","Food","Joint","own","Milk"`;

test("the first file of a start waits for the model", async () => {
  // Taken before the stub is set: a stub that looked up the global `fetch` would call itself.
  const { fetch } = window;
  vi.stubGlobal("fetch", (url: string) => fetch(url.replace("./models/", "/app/app/models/")));
  // The load that began with the page looks for the model where the tests have none.
  const { ensureClassifier } = await import("../classify/classify.ts");
  await ensureClassifier("/nowhere/");
  await importText(statement("2026-03-02,RIVERSIDE VETERINARY CLINIC,-80.00,"));
  expect(await getTransactions()).toMatchObject([{ cat: "Pets", account: "Import" }]);
});

test("equal rows are counted, whatever account they come under", async () => {
  const coffee = "2026-03-02,CAFE,-4.50,";
  // The third file finds both coffees stored under A, so B gains nothing. The fourth has three
  // against two stored, so one is new: "1+2".
  const results = [
    await importText(statement(), "A"),
    await importText(statement(coffee, coffee), "A"),
    await importText(statement(coffee, coffee), "B"),
    await importText(statement(coffee, coffee, coffee), "B"),
  ];
  expect(results.map(({ added, duplicates }) => `${added}+${duplicates}`)).toEqual([
    "0+0",
    "2+0",
    "0+2",
    "1+2",
  ]);
});

/**
 * The balances run 100, 95, 75, 70. Both CAFE rows share day and amount, and differ only in their
 * balance.
 */
const MORNING = ["2026-03-01,PAY,100.00,100.00", "2026-03-02,CAFE,-5.00,95.00"];
const EVENING = ["2026-03-02,BOOKS,-20.00,75.00", "2026-03-02,CAFE,-5.00,70.00"];
const WHOLE = [...MORNING, ...EVENING];

// `slice(1)` leaves only rows of March 2, so dates cannot show which way the file runs, but the
// balances can: 95 - 20 = 75, then 75 - 5 = 70. In the fifth case the later day comes first while
// its own rows run oldest first.
test.each([
  ["oldest first", [WHOLE]],
  ["newest first", [WHOLE.toReversed()]],
  ["of one day, oldest first", [WHOLE.slice(1)]],
  ["of one day, newest first", [WHOLE.slice(1).toReversed()]],
  ["whose days run against their rows", [[...WHOLE.slice(1), ...WHOLE.slice(0, 1)]]],
  ["that overlap", [MORNING.toReversed(), WHOLE.toReversed()]],
])("the account has its last balance after files %s", async (_, files) => {
  for (const lines of files) await importText(statement(...lines), "Checking");
  expect(summarizeAccounts(await getTransactions(), [])).toMatchObject([
    { name: "Checking", balance: 70 },
  ]);
});

test("the reader's region decides where a file leaves the order of day and month open", async () => {
  // Day before month makes 03/04/2026 April 3. Read the American way, it would be March 4.
  vi.spyOn(navigator, "language", "get").mockReturnValue("en-GB");
  const text = statement("03/04/2026,CAFE,-4.50,");
  await importText(text);
  expect([...parseOnly(text).transactions, ...(await getTransactions())]).toMatchObject([
    { date: "2026-04-03" },
    { date: "2026-04-03" },
  ]);
});

test("a file's own accounts count only under an empty name, and its other columns never", async () => {
  // `parseOnly` falls back to "Import" for an empty name, while `importText` does so only for a
  // missing one and so keeps "Joint" below.
  expect(parseOnly(MINT, "").transactions).toMatchObject([{ account: "Import" }]);
  await importText(MINT, "");
  // The changed amount keeps this row from counting as a duplicate of the first, which a new
  // account name would not prevent.
  await importText(MINT.replace("9.00", "8.00"), "Folder");
  const rows = await getTransactions();
  expect(rows.map(({ account, notes, tags }) => [account, notes, tags?.includes("own")])).toEqual([
    ["Joint", undefined, false],
    ["Folder", undefined, false],
  ]);
});

test("aliases, rules and earlier corrections sort the new rows, unless they are left out", async () => {
  const dues = (month: number) => `2026-0${month}-05,QXZ DES:DUES CO ID:123456 PPD,-30.00,`;
  await importText(statement(dues(1), dues(2), "2026-01-09,EMPTIED,-1.00,"));
  for (const id of [1, 2]) await updateTransaction(id, { cat: "Pets", needsReview: false });
  // This row loses its raw text, so the next import also has to cope with a stored row that has
  // none.
  await updateTransaction(3, { raw: undefined, cat: "Pets", needsReview: false });
  const alias = { kind: "raw_substring", pattern: "KVX", aliasName: "Kvx" };
  await addAlias({ ...alias, cat: "Housing", sub: "Rent" });
  await addRule({ pattern: "safeway", cat: "Taxes", sub: "State", tags: ["mine"] });

  const text = statement(dues(3), "2026-03-06,KVX 1,-2.00,", "2026-03-07,SAFEWAY 12,-3.00,");
  const { addedIds } = await importText(text);
  // The store returns the newest payment first, so the rows of March 7, 6 and 5 arrive in that
  // order.
  const [ruled, aliased, learned] = await getTransactions();
  expect([ruled?.cat, ruled?.tags, aliased?.sub, learned?.cat]).toEqual([
    "Taxes",
    expect.arrayContaining(["mine"]),
    "Rent",
    "Pets",
  ]);
  // Ids follow the order of storing, oldest first, which is the reverse of the list above.
  expect(addedIds).toEqual([learned?.id, aliased?.id, ruled?.id]);

  // Were these rows still stored, the second import would count them as duplicates and the old
  // categories would be read again.
  await deleteTransactionsByIds(addedIds);
  await importText(text, "Visa", { builtInOnly: true });
  const [grocer, unknown, repeated] = await getTransactions();
  expect([grocer?.cat, grocer?.tags?.includes("mine")]).toEqual(["Groceries", false]);
  expect(unknown?.sub).not.toBe("Rent");
  expect(repeated?.cat).not.toBe("Pets");
});

test("a file that cannot be read or written stores nothing, and says why", async () => {
  await expect(importText("")).rejects.toThrow(/^Unrecognized format. Supported:/);
  // BOOKS is the third of four rows, so the write fails with others ahead of it, and the empty
  // table shows that none of them stayed.
  onTestFinished(failWrites("transactions", ({ raw }) => raw === "BOOKS"));
  await expect(importText(statement(...WHOLE))).rejects.toThrow("The disk is broken");
  expect(await recordsIn("transactions")).toEqual([]);
});
