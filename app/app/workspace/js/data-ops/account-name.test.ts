/*
 * Checks the account names drawn from file names: a bank's name counts only at the very start, a
 * card number keeps its last four digits, and only ".csv" is stripped.
 */
import { expect, test } from "vitest";
import { deriveAccountName } from "./account-name.ts";

test.each([
  ["chase1234_activity.csv", "Chase …1234"],
  ["Chase98765432.qfx", "Chase …5432"],
  ["chase_2026.CSV", "Chase"],
  ["AMEX12345678.csv", "AmEx …5678"],
  ["citi_march.csv", "Citi"],
  ["citizens-bank.csv", undefined],
  ["my chase card.csv", undefined],
  ["varnel-citi-2026-03.csv", "Costco Citi Card"],
  ["varnel-joint-card-2026-03.csv", "Joint Card"],
  ["varnel-citi-2026-03.ofx", undefined],
])("the statement %s belongs to the account %s", (fileName, account) => {
  expect(deriveAccountName(fileName)).toBe(account);
});
