/*
 * Runs whole imports against a test database and checks what is left behind: stored rows, the
 * import history, notices and log lines. Most tests build a small CSV text, pass it through
 * `importFile` and read the rows back with `getTransactions`. The notices land in one shared
 * array, which is emptied, like the database, before each test, so duplicates can only come from
 * imports within the same test. The last two tests call `checkImportWarnings` directly and need no
 * stored rows.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { setFlag } from "#js/classify/flags.ts";
import { importText } from "#js/import/import-text.ts";
import { deleteDatabase, failWrites, recordsIn } from "#js/store/test-database.ts";
import { addAlias } from "#js/store/user-aliases.ts";
import { getTransactions } from "#js/store.ts";
import type { Notice } from "../state/notices.ts";
import { ctx } from "./context.ts";
import { checkImportWarnings } from "./import-notices.ts";
import { _importOneFile, type ImportRequest, loadBatchProfile } from "./pipeline.ts";

const notices: Notice[] = [];

// Rows left by an earlier test would count as duplicates and would also feed the profile that
// `loadBatchProfile` builds from stored transactions.
beforeEach(async () => {
  await deleteDatabase();
  // Emptied in place, because the callback below pushes into this same array.
  notices.length = 0;
  ctx.addNotification = (notice) => notices.push(notice);
  // A plain format, so that the expected texts do not depend on how the page shortens amounts.
  ctx.fmtCompact = (amount) => `$${amount}`;
  ctx.mintOnboardingShown = false;
});

/**
 * Loads the profile anew for each call, so a second import in a test takes the rows of the first
 * into account. `request` is spread last and can replace any default, such as the mode or the
 * rules.
 */
async function importFile(text: string, request: Partial<ImportRequest> = {}) {
  const { profile } = await loadBatchProfile();
  const file = { name: "june.csv" };
  return _importOneFile({ file, text, profile, rules: [], mode: "single", ...request });
}

/**
 * Each line needs four fields; one that ends in a comma leaves the balance empty.
 */
const statement = (...lines: string[]) => ["Date,Description,Amount,Balance", ...lines].join("\n");

/**
 * Both rows carry the same category, but only the first has a tag and an owner. That lets one
 * import show when the category of the export is used and when it is not.
 */
const MONARCH = [
  "Date,Merchant,Category,Account,Original Statement,Notes,Amount,Tags,Owner",
  '2026-03-02,Zed,Travel & Vacation,Joint,ZZQ 4471,Trip,-80.00,"trip work",Mara',
  "2026-03-03,Safeway,Travel & Vacation,Visa,SAFEWAY #1119 OAKLAND CA,,-9.00,,",
].join("\n");

test("a statement gives the rows that the shell stores, in the same order", async () => {
  const text = statement(
    "2026-03-03,CAFE,-5.00,70.00",
    "2026-03-03,BOOKS,-20.00,75.00",
    "2026-03-02,SAFEWAY #1119 OAKLAND CA,-5.00,95.00",
    "2026-03-01,ZELLE PAYMENT TO IRENE OKAFOR,-80.00,100.00",
  );
  // The times of creation and change differ from run to run, so they are left out of the
  // comparison.
  const stored = async () =>
    (await recordsIn("transactions")).map(({ createdAt: _, updatedAt, ...row }) => row);
  await importText(text, "Everyday");
  const fromShell = await stored();
  // Without this, the second import would meet its own rows as duplicates, and the comparison
  // would only see the rows of the first.
  await deleteDatabase();
  await importFile(text, { accountName: "Everyday" });
  // `lastModifiedBy` is blanked on both sides, so the two ways in may differ there but in no other
  // remaining field.
  expect((await stored()).map((row) => ({ ...row, lastModifiedBy: "" }))).toEqual(
    fromShell.map((row) => ({ ...row, lastModifiedBy: "" })),
  );
});

test("an export's category wins over none, and its tags and owner are kept", async () => {
  await importFile(MONARCH);
  // The newest row comes first: Safeway is of March 3, the trip of March 2.
  const [groceries, trip] = await getTransactions();
  expect(trip).toMatchObject({ cat: "Vacation", sub: "Lodging", needsReview: false });
  // The single field "trip work" is split at the space into two tags.
  expect(trip).toMatchObject({ owner: "Mara", tags: ["trip", "work"] });
  // The export files this row under travel too, but the shop is recognised by its text, and that
  // outweighs the category of the export.
  expect(groceries).toMatchObject({ cat: "Groceries" });
  expect(trip).not.toHaveProperty("audit");
  expect(trip).not.toHaveProperty("extractedFields");
});

// The expected accounts follow the order of `getTransactions`, newest first, so "Visa" stands
// before "Joint".
test.each([
  ["by default", { accountName: "Generic CSV" }, ["Visa", "Joint"]],
  ["unless the user names one", { accountName: "Ours", isNameGiven: true }, ["Ours", "Ours"]],
])("an export keeps its accounts apart %s", async (_, request, accounts) => {
  await importFile(MONARCH, request);
  expect((await getTransactions()).map(({ account }) => account)).toEqual(accounts);
  // The history names the import as a whole, even when its rows are stored under accounts of their
  // own.
  expect(await recordsIn("import_history")).toMatchObject([{ account: request.accountName }]);
});

test("rows that come without an account take the name of the import", async () => {
  // No name is passed here, so the row falls back to the label of the detected format, which is
  // "BofA" in the result below.
  await importFile(statement("2026-03-02,CAFE,-4.50,"));
  await importFile(statement("2026-03-03,CAFE,-4.50,"), { accountName: "Visa" });
  const accounts = (await getTransactions()).map(({ account }) => account);
  expect(accounts).toEqual(["Visa", "BofA"]);
});

test("the user's rules and names for people decide, and the entity model cannot overrule a rule", async () => {
  setFlag("ner_enrichment", true);
  onTestFinished(() => void setFlag("ner_enrichment", false));
  // Stands in for the constructor of the worker, so a call shows that the entity model was
  // started.
  const started = vi.fn();
  vi.stubGlobal("Worker", started);
  onTestFinished(() => void vi.unstubAllGlobals());
  const alias = { kind: "zelle_name", pattern: "Irene Okafor", aliasName: "Piano lessons" };
  await addAlias({ ...alias, cat: "Education", sub: "Tuition", tags: ["music"] });
  const rules = [{ pattern: "acme", cat: "Housing", sub: "Rent", tags: ["mine"] }];
  await importFile(
    statement(
      "2026-03-01,ZELLE PAYMENT TO IRENE OKAFOR,-80.00,",
      "2026-03-02,ZELLE PAYMENT TO ACME LLC,-900.00,",
    ),
    { rules },
  );
  // The payment to ACME is the later one and comes first. `arrayContaining` leaves room for tags
  // added by other steps.
  expect(await getTransactions()).toMatchObject([
    { cat: "Housing", sub: "Rent", tags: expect.arrayContaining(["mine"]) },
    { cat: "Education", desc: "Piano lessons", tags: expect.arrayContaining(["music"]) },
  ]);
  // The rule settles one row and the alias the other, so nothing is left to ask the model.
  expect(started).not.toHaveBeenCalled();
  // The same payee without the rule does start the worker. This proves that the flag and the stub
  // work, and that the check above could have failed.
  await importFile(statement("2026-03-03,ZELLE PAYMENT TO ACME LLC,-900.00,"));
  expect(started).toHaveBeenCalled();
});

test("a failed record in the history does not make stored rows a failed import", async () => {
  // `failWrites` takes effect at once; what it returns is run at the end to let writes through
  // again.
  onTestFinished(failWrites("import_history"));
  const { result } = await importFile(statement("2026-03-02,CAFE,-4.50,"));
  expect(result.added).toBe(1);
});

test("a file offered again fills neither the notices nor the log", async () => {
  const lines = Array.from({ length: 300 }, (_, row) => `2026-03-02,SHOP ${row},-4.50,`);
  // "soon" is no date, so these 300 lines are dropped by the parser, while the unchanged ones are
  // duplicates of the first import.
  const unreadable = lines.map((line) => line.replace("2026-03-02", "soon"));
  await importFile(statement(...lines));
  notices.length = 0;
  const log = vi.spyOn(console, "log");
  onTestFinished(() => log.mockRestore());
  const { totalSkipped } = await importFile(statement(...lines, ...unreadable), { mode: "multi" });
  // Only the duplicates are counted; the 300 unreadable lines never became rows and are told in
  // their own notice.
  expect(totalSkipped).toBe(300);
  // The order is fixed by the import: dropped rows are reported after parsing, duplicates only
  // after storing.
  expect(notices.map(({ title }) => title)).toEqual([
    "300 rows skipped in june.csv",
    "300 duplicates in june.csv",
  ]);
  const body = notices[0]?.body?.split("\n") ?? [];
  expect([body.length, body.at(-1)]).toEqual([21, "… and 280 more"]);
  for (const kind of ["Dropped", "Duplicate"]) {
    // Counts each kind by the start of its line. 300 of each occurred, and the log takes 100 of a
    // kind.
    const told = log.mock.calls.filter(([text]) => String(text).startsWith(`[Import] ${kind} `));
    expect(told).toHaveLength(100);
  }
});

// The header "Date,Amount" lacks the columns of Chase, so only the file name tells the second case
// from the third. 999 and 1000 lie on either side of the limit.
test.each([
  ["a file without rows", "a.csv", 0, ["No transactions found"]],
  ["a full export of Chase", "chase.csv", 1000, ["Chase export may be truncated"]],
  ["a full export of another bank", "a.csv", 1000, ["Large import — possible truncation"]],
  ["an ordinary file", "a.csv", 999, []],
])("%s is warned about where that helps", (_, name, count, titles) => {
  expect(checkImportWarnings(name, "Date,Amount", count).map(({ title }) => title)).toEqual(titles);
});

test("large payments that repeat are pointed out, unless they explain themselves", () => {
  // Each group tests one condition: the first has two payments at the limit and one below, the
  // second stays just under it, and the third is large enough but explains itself.
  const rows = [
    ...[-1000, 5, 1000].map((amount) => ({ raw: "KVX HOLDINGS", amount })),
    ...[-999.99, -999.99].map((amount) => ({ raw: "RENT", amount })),
    ...[2000, 2000].map((amount) => ({ raw: "Acme payroll", amount })),
  ];
  // Seven rows are neither none nor 1000, so no warning about the count joins this notice.
  expect(checkImportWarnings("a.csv", "", rows.length, rows)).toEqual([
    {
      severity: "info",
      title: "Large recurring payment: KVX HOLDINGS",
      body: "2 payments totalling $2000 — review category/subcategory.",
    },
  ]);
});
