/*
 * Runs queries against an index built once from four small articles, and checks both which are
 * found and their order.
 */
import { expect, test } from "vitest";
import { _buildIndex, searchHelp } from "./help-search.ts";

const article = (id: string, body: string, tags: string[] = []) => {
  return { id, title: id, section: "", tags, version_added: "", body };
};
const ARTICLES = [
  article("one", "The bank must sync."),
  article("two", "Some banks sync, and a bank does not."),
  article("import", "Nothing about ports.", ["CSV"]),
  article("café", "A résumé is split."),
];
const INDEX = _buildIndex(ARTICLES);

// For "bank sync", article two scores 3 (banks, bank, sync) and article one scores 2, so two comes
// first.
test.each([
  ["bank sync", ["two", "one"]],
  ["SYNC!", ["one", "two"]],
  ["port", ["import"]],
  ["csv", ["import"]],
  ["caf sum", ["café"]],
  ["to", []],
  ["constructor", []],
])("finds for %j", (query, ids) => {
  expect(searchHelp(query, ARTICLES, INDEX).map(({ id }) => id)).toEqual(ids);
});
