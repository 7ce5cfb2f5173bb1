/** The modules in this folder that export figures, in the order in which they are measured. */
export const GROUPS = [
  "opening.ts",
  "parsing.ts",
  "storing.ts",
  "importing.ts",
  "browsing.ts",
  "listing.ts",
  "home.ts",
  "spending.ts",
  "accounts.ts",
  "classifying.ts",
  "chatting.ts",
  "family.ts",
  "documents.ts",
  "settings.ts",
];
