/*
 * Runs the statement check on a temporary folder with one small bank statement and its expected
 * result. A spy silences the console and records the summary line, which must agree with the
 * verdict, as must the exit code. The cases edit the statement's text alone, while the expectation
 * stays the same.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import check from "./statements-check.ts";

const EXPECTED = {
  rows: 4,
  first: { date: "2025-03-14", amount: -8, "raw contains": "BAKERY" },
  last: { date: "2025-03-17", amount: -3, "raw contains": "CAFE" },
  sum: -1256.5,
};
const STATEMENT = `Date,Description,Amount
03/14/2025,BAKERY,-8.00
03/15/2025,GARAGE,"-1,240.00"
03/16/2025,KIOSK,-5.50
03/17/2025,CAFE,-3.00`;

// In the fourth case the stored rows add up to -66.00, so -1190.50 is missing, but the reported
// line offers only 1240.00 with either sign: wrong, not refused.
test.each<[string, edits: Record<string, string>, verdict: string]>([
  ["every row as expected", {}, "right"],
  ["an error that the user sees", { Amount: "Betrag" }, "refused"],
  ["reported lines", { "03/14/2025": "?", "03/15/2025": "?" }, "refused"],
  ["a wrong amount beside a reported line", { "03/15/2025": "?", "-5.50": "-55.00" }, "wrong"],
  ["a wrong sign beside a reported line", { "03/15/2025": "?", "-5.50": "5.50" }, "wrong"],
  ["a payment that is silently taken for a summary", { KIOSK: "Subtotal" }, "wrong"],
])("judges %s", async (_, edits, verdict) => {
  const folder = mkdtempSync(join(tmpdir(), "statements-"));
  const log = vi.spyOn(console, "log").mockImplementation(() => {});
  onTestFinished(() => {
    // The exit code belongs to the whole process, and `check` never sets it back, so a 1 would
    // carry over into the next case.
    process.exitCode = undefined;
    log.mockRestore();
    rmSync(folder, { recursive: true });
  });
  const text = Object.entries(edits).reduce((all, [from, to]) => all.replace(from, to), STATEMENT);
  writeFileSync(join(folder, "bank.csv"), text);
  writeFileSync(join(folder, "bank.expected.json"), JSON.stringify(EXPECTED));

  await check([folder]);

  const counts = ["right", "refused", "wrong"].map((name) => `${name} ${Number(name === verdict)}`);
  expect(log).toHaveBeenLastCalledWith(counts.join(", "));
  expect(process.exitCode ?? 0).toBe(verdict === "wrong" ? 1 : 0);
});
