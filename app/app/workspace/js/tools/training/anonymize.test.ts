/*
 * Checks both ways of putting placeholders into a text: `anonymize`, whose passes are fixed, and
 * `applyRedactions`, whose passes are chosen by flags. Both tables use one list of names. The
 * first also feeds each result back in, because a placeholder must come through later passes
 * unchanged.
 */
import { expect, test } from "vitest";
import { anonymize, applyRedactions, type RedactionFlags } from "./anonymize.ts";

/**
 * "Mail" and "num." also occur inside placeholders, "Anna" begins "Annabelle", and the brackets
 * and the dot have a meaning in patterns.
 */
const NAMES = ["Anna", "Mail", "Annabelle", "Marta2001", "Cruz (Joint)", "num."];

test.each([
  ["REF 123456 X12345Y", "REF $num.6$ X$num.5$Y"],
  ["12 #34 567 8. 9-1 10", "$num.2$ #$num.2$ $num.3$ 8. 9-1 $num.2$"],
  ["555-123-4567 2024-05-01", "555-123-$num.4$ $num.4$-05-01"],
  ["  TO a.b1234@c.example, a@b @c.d ", "TO $email$ a@b @c.d"],
  ["ANNABELLE XANNAX marta2001 CRUZ  (JOINT)", "$name.9$ X$name.4$X $name.9$ $name.13$"],
  ["MAIL me@mail.example NUM.1", "$name.4$ $email$ $name.4$1"],
  ["ANNA1234 ANNA 12", "$name.4$$num.4$ $name.4$ $num.2$"],
])("in %j, addresses, names and digits are replaced", (raw, expected) => {
  const once = anonymize(raw, NAMES);
  expect(once).toBe(expected);
  expect(anonymize(once, NAMES)).toBe(once);
});

type Flag = keyof RedactionFlags;

// In "12/05/24,500" the date goes first, and the "$,500" that then ends the text would pass for an
// amount if placeholders were not skipped.
test.each<[Flag[], string, string]>([
  [["date"], "1/2/24 01-02-2024 2024-05-01 12024-05-01", "$date$ $date$ $date$ 12024-05-01"],
  [["date"], "MAY 5, 2024 September 12 24 Jan-5 2024", "$date$ $date$ Jan-5 2024"],
  [["amount"], "-$1,234.50 $5 1,000.00 3.5 12.345", "$amt$ $amt$ $amt$ 3.5 12.345"],
  [["date", "amount"], "12/05/24,500", "$date$,500"],
  [["pii"], "+15551234567 (555) 123-4567 555.123.4567", "$phone$ $phone$ $phone$"],
  [["pii"], "5551234567 ANNA a@b.example 123456", "$phone$ $name.4$ $email$ 123456"],
  [["ids"], "5551234567 ANNA 7", "$num.10$ ANNA $num.1$"],
  [
    ["ids", "pii", "amount", "date"],
    " 2024-05-01 $12 5551234567 42 ",
    "$date$ $amt$ $phone$ $num.2$",
  ],
  [[], " ANNA 1234 ", "ANNA 1234"],
])("the passes %j turn %j into %j", (flags, raw, expected) => {
  const set = Object.fromEntries(flags.map((flag) => [flag, true]));
  expect(applyRedactions(raw, NAMES, set)).toBe(expected);
});
