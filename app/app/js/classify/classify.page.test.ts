/*
 * Runs the classification in a page, first by rules alone and then with the shipped model. The
 * setup makes one load fail and the next succeed, and the loaded model stays in the module's state
 * for the tests that follow. They therefore depend on the setup and cannot run against a fresh
 * module.
 */
import { beforeAll, describe, expect, test, vi } from "vitest";
import {
  buildSoftMatches,
  classifierReady,
  classify,
  diagnose,
  ensureClassifier,
} from "./classify.ts";

const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
const debug = vi.spyOn(console, "debug").mockImplementation(() => {});

const row = { date: "2025-01-06", amount: -20, account: "Chase Checking" };

beforeAll(async () => {
  // Here the page has no models beside it, which the load at the start runs into.
  await expect(ensureClassifier()).resolves.toBeUndefined();
  // A failed load resolves to undefined instead of rejecting, so readiness has to be asked for
  // separately.
  expect(classifierReady()).toBe(false);
  expect(warn).toHaveBeenCalledWith(
    ...["[classify]", "classifier failed to load — rules-only fallback", expect.any(Error)],
  );
  expect(classify({ ...row, raw: "SAFEWAY #12" }).cat).toBe("Groceries");
  expect(classify({ ...row, raw: "THE COPPER KETTLE TAVERN" }).type).toBe("UNKNOWN");

  // A second attempt is possible because the failed load cleared the stored promise. Both calls
  // now share one promise and so one bundle; two undefined results would also make a set of one,
  // which is why readiness is checked next.
  const loads = [ensureClassifier("/app/app/models/"), ensureClassifier("/app/app/models/")];
  expect(new Set(await Promise.all(loads)).size).toBe(1);
  expect(classifierReady()).toBe(true);
});

describe("the shipped model knows by their words", () => {
  test.each([
    ["SQ *HILLCREST ORTHODONTICS SPRINGFIELD IL", "Healthcare", "Dental"],
    ["TST* THE COPPER KETTLE TAVERN", "Dining", "Bar/Brewery"],
    ["CITY OF ELKTON WATER BILL 555-0100", "Utilities", "Water"],
    ["POS DEBIT 1234 MILLER'S AUTO REPAIR DENVER CO", "Transportation", "Auto Maintenance"],
    ["LITTLE ACORNS DAYCARE LLC", "Kids & Family", "Childcare"],
    ["RIVERSIDE VETERINARY CLINIC", "Pets", "Veterinary"],
    ["SUNSET NAILS & SPA", "Personal Care", undefined],
    ["GRAND PLAZA HOTEL LISBOA", "Vacation", "Lodging"],
  ])("%s", (raw, cat, sub) => {
    // `diagnose` is used because its answer carries `source`, which the twelve stored fields do
    // not include.
    const answer = diagnose({ ...row, raw });
    expect(answer).toMatchObject({ source: "model", cat, ...(sub && { sub }), tags: ["chase"] });
  });
});

test("a stored row has its twelve fields alone", () => {
  const stored = classify({ ...row, raw: "XXXX12 RIVERSIDE VETERINARY CLINIC", balance: 5 });
  expect(Object.keys(stored).join(" ")).toBe(
    "date raw amount balance account type cat sub tags desc needsReview parsed",
  );
});

test("on a developer's page the console tells how a row came to its category", () => {
  // The load in the setup reported the ready classifier through `console.debug`, and that call
  // would otherwise be counted here.
  debug.mockClear();
  classify({ ...row, raw: "SAFEWAY #12 OAKLAND" });
  const lines = debug.mock.calls.map((call) => call.join(" "));
  expect(lines).toEqual([
    '[ingest] in raw="SAFEWAY #12 OAKLAND" amount=-20 date=2025-01-06 account="Chase Checking"',
    expect.stringMatching(/^\[ingest:rules\] type=MERCHANT_PURCHASE cat=Groceries .*=0.9$/),
    "[ingest:ach-parser] merchant=Safeway format=pos",
    "[ingest:field-extract] merchantName=Safeway",
    "[ingest:final] confidence=0.9 needsReview=false",
  ]);
});

test("charges that came twice, and that the user has named, are soft matches", () => {
  const charge = { ...row, raw: "PAYPAL CO ID:abc1 WEB", cat: "Pets", sub: "Vet", desc: "Vet" };
  const unnamed = { ...charge, date: "2025-02-07", cat: "Shopping" };
  const stored = [charge, { ...charge, date: "2025-02-06", sub: "" }, unnamed, { ...unnamed }];
  // The two Pets charges fall on January 6 and February 6, which gives day 6 and count 2. The
  // amount -20 is kept as 20, and the empty `sub` of the second does not displace "Vet".
  expect(buildSoftMatches(stored)).toEqual([
    {
      ...{ companyId: "ABC1", amount: 20, dayOfMonth: 6, count: 2 },
      ...{ cat: "Pets", sub: "Vet", tags: [], desc: "Vet" },
    },
  ]);
});
