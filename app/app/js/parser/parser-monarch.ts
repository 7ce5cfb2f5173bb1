/** Reads the CSV export of the Monarch finance service, with the categories that it gives. */

import { oneLine } from "../lib/text.ts";
import { beginsWithHeader, exportReader, splitTags } from "./export-reader.ts";

/** Monarch's categories in the terms of Quibra's own: category and subcategory. */
export const MONARCH_CAT_MAP: ReadonlyMap<string, readonly [cat: string, sub: string]> = new Map([
  ["Groceries", ["Groceries", "Supermarket"]],
  ["Restaurants & Bars", ["Dining", "Restaurant"]],
  ["Coffee Shops", ["Dining", "Coffee"]],
  ["Shopping", ["Shopping", "Online Retail"]],
  ["Clothing", ["Shopping", "Clothing"]],
  ["Electronics", ["Shopping", "Electronics"]],
  ["Home Improvement", ["Shopping", "Home Improvement"]],
  ["Office Supplies & Expenses", ["Shopping", "Office Supplies"]],
  ["Public Transit", ["Transportation", "Public Transit"]],
  ["Gas", ["Transportation", "Fuel"]],
  ["Auto Maintenance", ["Transportation", "Auto Maintenance"]],
  ["Parking & Tolls", ["Transportation", "Tolls"]],
  ["Taxi & Ride Shares", ["Transportation", "Rideshare"]],
  ["Gas & Electric", ["Utilities", "Electric"]],
  ["Internet & Cable", ["Utilities", "Internet"]],
  ["Phone", ["Utilities", "Phone"]],
  ["Garbage", ["Utilities", "Garbage"]],
  ["Water", ["Utilities", "Water"]],
  ["Entertainment & Recreation", ["Entertainment", "Events/Tickets"]],
  ["Medical", ["Healthcare", "Doctor/Medical"]],
  ["Dentist", ["Healthcare", "Dentist"]],
  ["Insurance", ["Insurance", "Auto Insurance"]],
  ["Business Insurance", ["Insurance", "Home Insurance"]],
  ["Fitness", ["Personal Care", "Gym/Fitness"]],
  ["Personal", ["Personal Care", "Beauty/Cosmetics"]],
  ["Travel & Vacation", ["Vacation", "Lodging"]],
  ["Pets", ["Pets", "Food/Supplies"]],
  ["Gifts", ["Gifts & Donations", "Gifts"]],
  ["Charity", ["Gifts & Donations", "Charity"]],
  ["Education", ["Education", "Tuition"]],
  ["Mortgage", ["Housing", "Mortgage"]],
  ["Rent", ["Housing", "Rent"]],
  ["Interest", ["Banking Fees", "Interest Payment"]],
  ["Financial Fees", ["Banking Fees", "Service Fees"]],
  ["Financial & Legal Services", ["Banking Fees", "Service Fees"]],
  ["Paychecks", ["Income", "Payroll"]],
  ["Other Income", ["Income", "Freelance/Side Income"]],
  ["Business Income", ["Income", "Freelance/Side Income"]],
  ["Transfer", ["Transfer", "Internal"]],
  ["Credit Card Payment", ["Transfer", "CC Payment"]],
  ["Cash & ATM", ["Transfer", "ATM"]],
  ["Check", ["Transfer", "Wire/ACH"]],
  ["Taxes", ["Taxes", "Federal"]],
  ["Loan Repayment", ["Housing", "Mortgage"]],
  ["Advertising & Promotion", ["Shopping", "Office Supplies"]],
  ["Business Utilities & Communication", ["Utilities", "Phone"]],
]);

/**
 * Asks for the same two columns as the `header` of `parseMonarch`, so a change to one belongs in
 * the other too.
 */
export function isMonarch(text: unknown): boolean {
  return beginsWithHeader(text, "merchant", "original statement");
}

/**
 * `readRow` supplies only what is particular to Monarch; the shared reader adds date, balance and
 * account. An account name given by the caller wins over the account column.
 */
export const parseMonarch = exportReader({
  header: ["merchant", "original statement"],
  accountColumn: "account",
  account: "Monarch",
  // The amount arrives parsed and is kept with its sign, unlike in `parseMint`, where a type
  // column decides: -5.25 stays -5.25.
  readRow(cell, amount) {
    const notes = cell("notes");
    const tags = splitTags(cell("tags"));
    // Kept word for word in the row, so a category missing from the map is not lost.
    const monarchCategory = cell("category");
    // The match is exact, capitals included. "Groceries" gives "Groceries" and "Supermarket"; an
    // unknown or empty category falls to the empty list, which leaves both names undefined.
    const [sourceCategory, sourceSub] = MONARCH_CAT_MAP.get(monarchCategory) ?? [];
    const owner = cell("owner");
    // Spreading an empty string or false adds nothing, so an empty cell leaves its key out of the
    // row instead of storing an empty value. `sourceSub` depends on `sourceCategory`, so the two
    // appear together or not at all. The bank's own wording is preferred for `raw`, and the
    // merchant fills in where that cell is empty.
    return {
      raw: oneLine(cell("original statement") || cell("merchant")),
      amount,
      ...(notes && { notes }),
      ...(tags.length > 0 && { tags }),
      ...(monarchCategory && { monarchCategory }),
      ...(sourceCategory && { sourceCategory, sourceSub }),
      ...(owner && { owner }),
    };
  },
});
