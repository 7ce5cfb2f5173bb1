/** Follows two statements through Home, Accounts and Charts, in the real window. */

import { expect, test } from "vitest";
import { inHome, put } from "../app/testing.ts";
import { startAsUser, useBuild } from "./user.ts";

/** The account held $5,000 before its first row. */
const WITH_BALANCES = `Date,Description,Amount,Balance
2026-03-16,SHELL OIL 5744,-40.00,6860.00
2026-03-01,ACME CORP PAYROLL,2000.00,6900.00
2026-02-02,SAFEWAY #1119,-100.00,4900.00`;

/**
 * Without a balance column the account's figure is the sum of its rows: 55.50 + 4.50 + 400.00 =
 * 460.00 owed.
 */
const WITHOUT_BALANCES = `Date,Description,Amount
2026-03-18,SAFEWAY #1119,-55.50
2026-03-08,STARBUCKS STORE 05722,-4.50
2026-02-10,SAFEWAY #1119,-400.00`;

/** The clocks of Los Angeles change on March 8, within the 30 days before. */
const NOW = "2026-03-20T19:00:00Z";

const folder = useBuild();

/**
 * Both changes need the running window, so they come after the start. Only `new Date()` without
 * arguments gives the fixed time; calls with arguments still build the date they ask for.
 */
async function startIn(timezoneId: string) {
  const user = await startAsUser(folder);
  await (await user.devTools()).send("Emulation.setTimezoneOverride", { timezoneId });
  await user.window.evaluate(`void (Date = new Proxy(Date, {
    construct: (Real, args) => new Real(...(args.length > 0 ? args : ["${NOW}"])),
  }))`);
  return user;
}

const ACCOUNT_LINES = ".cl-row__info-primary, .cl-row__trailing-primary";
const GROUP_FIGURES = ".cl-group-delta, .cl-group-total";
/**
 * Each change compares now with 30 days ago, after the February rows: 6,860 - 4,900 = 1,960, which
 * is 40% of 4,900, and 460 - 400 = 60, which is 15% of 400.
 */
const FIGURES = ["↗ $1,960 (40.0%)", "$6,860.00", "↗ $60 (15.0%)", "$460.00"];

test("the views agree on two statements, and an account's settings survive a restart", async () => {
  const first = await startIn("America/Los_Angeles");
  put(inHome("Downloads/quibra/chase-checking/march.csv"), WITH_BALANCES);
  put(inHome("Downloads/quibra/visa/march.csv"), WITHOUT_BALANCES);
  await first
    .sees(".home-account__name, .home-account > .home-amount")
    .toEqual(["Chase Checking", "$6,860.00", "Visa", "−$460.00"]);
  // First 6,860 - 460 = 6,400 in total, then what went out in March, 40 + 55.50 + 4.50 = 100, and
  // what came in.
  await first.sees(".home-tile__value").toEqual(["$6,400.00", "$100.00", "$2,000.00"]);

  await first.open("accounts");
  await first.sees(ACCOUNT_LINES).toEqual(["Chase Checking", "$6,860.00", "Visa", "$460.00"]);
  await first.sees(GROUP_FIGURES).toEqual(FIGURES);
  await first.clickOn("[data-row-id=Visa] .cl-row__info-primary");
  await first.type("Travel Card");
  await first.clickOn("[name=creditLimit]");
  await first.type("2,000");
  await first.clickOn(".account-editor [type=submit]");
  await first.sees(ACCOUNT_LINES).toContain("Travel Card");
  // Folds the group, which must still be folded after the restart.
  await first.clickOn("[data-group-id=cash] .cl-group-name");

  await first.open("charts");
  await first.clickOn("[data-key='cat Groceries']", { clicks: 2 });
  // One Safeway row is from the first statement and two from the second, so the chart must span
  // both accounts.
  await first.sees(".tv-tr .tv-rich__primary").toEqual(["Safeway", "Safeway", "Safeway"]);
  await first.quit();

  // Here the same instant is already March 21. No row lies near the start of the 30 days, so the
  // figures must not move.
  const second = await startIn("Pacific/Auckland");
  await second.open("accounts");
  await second.sees(GROUP_FIGURES).toEqual(FIGURES);
  await second.sees(".is-collapsed .cl-row__info-primary").toEqual(["Chase Checking"]);
  await second
    .sees(".cl-row:has([data-tip='23% of $2,000.00 limit']) .cl-row__info-primary")
    .toEqual(["Travel Card"]);
  expect((await second.stored("logs")).filter(({ level }) => level === "ERROR")).toEqual([]);
}, 120_000);
