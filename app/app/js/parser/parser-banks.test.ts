/*
 * Tests the readers named after banks, then the older interface of the generic parser, and last
 * the header detection that both can draw on for signs and columns. Small statements written out
 * here show which sign, account and column each result gets.
 */
import { expect, test } from "vitest";
import { parseAmex, parseBofaTracked, parseChase, parseWellsFargo } from "./parser-banks.ts";
import { parseGenericCSV, prescan } from "./parser-generic.ts";
import { detectBankHints, detectHeaderRow } from "./parser-handlers.ts";

const CARD = "Date,Description,Amount\n01/02/2024,SHOP,12.00\n01/03/2024,CAFE,3.00";

test("readers named after banks know the bank's signs, columns and account", () => {
  // The same two amounts keep their sign for Chase and are negated for AmEx. A name that is passed
  // in replaces the bank's own.
  expect(parseChase(CARD).map((row) => [row.amount, row.account])).toEqual([
    [12, "Chase"],
    [3, "Chase"],
  ]);
  expect(parseAmex(CARD, "Gold").map((row) => [row.amount, row.account])).toEqual([
    [-12, "Gold"],
    [-3, "Gold"],
  ]);
  // The fifth cell, which should hold the description, is empty, so the fourth, "1041", is used.
  expect(parseWellsFargo("01/15/2024,-45.00,*,1041,")).toMatchObject([
    { raw: "1041", amount: -45 },
  ]);
  expect(parseChase("no statement")).toEqual([]);
  expect(parseBofaTracked(undefined)).toEqual({ transactions: [], droppedRows: [] });
});

test("the older shape of a parse tells its layout flat, and each error once", () => {
  const errors: string[] = [];
  const result = parseGenericCSV(`${CARD}\n13/45/2024,X,1`, "Card", (error) =>
    errors.push(error.reason),
  );
  expect(result.spec).toMatchObject({
    headerRow: 0,
    dateCol: 0,
    descCol: 1,
    amountCol: 2,
    debitCol: null,
  });
  // Only the added line, with its month of 13, gives an error.
  expect(errors).toEqual(["bad_month"]);
  expect(prescan(CARD)).toMatchObject({ headerFields: ["Date", "Description", "Amount"] });
  expect(prescan("")).toEqual({ error: "empty_input" });
});

test("headers give hints of their bank", () => {
  expect(detectBankHints(["Card Member", "Account #", "Clearing Date", "Purchased By"])).toEqual({
    signFlip: true,
  });
  expect(detectBankHints(["Date", "Amount"])).toEqual({});
  // The second row wins although the first has a date and an amount column too. The index counts
  // from 0.
  expect(
    detectHeaderRow([
      ["Date", "Credit"],
      ["Date", "Debit"],
    ])?.headerIdx,
  ).toBe(1);
});
