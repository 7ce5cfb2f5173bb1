/*
 * Checks what is read from a path alone: intent, format, tags, title and code. The functions under
 * test work on strings, so none of these files has to exist.
 */
import { expect, test } from "vitest";
import {
  codeFromFilename,
  inferFromPath,
  shouldIgnore,
  titleFromPath,
} from "./document-path-rules.ts";

// Prefixes are compared after "./" is cut and backslashes are turned. The inbox rule lists no
// formats, so report.yaml is markdown there, while plan.yml under specs/ is yaml.
test.each<[string, string, string, string[]?]>([
  ["notes/ideas.md", "note", "markdown"],
  ["./notes/deep/Ideas.MD", "note", "markdown"],
  ["docs\\api\\auth\\tokens.md", "doc", "markdown", ["api", "auth"]],
  ["kb/tax.md", "kb", "markdown"],
  ["specs/plan.yml", "spec", "yaml"],
  ["inbox/report.yaml", "imported", "markdown"],
  ["inbox/x.markdown", "imported", "markdown"],
  ["ideas.txt", "note", "plaintext"],
  ["page.htm", "imported", "html"],
])("%s is a %s in %s", (path, intent, format, tags = []) => {
  expect(inferFromPath(path)).toEqual({ intent: [intent], format, tags });
});

test("files that no rule has a place for, and those that are not even looked at", () => {
  // Prefixes are case-sensitive, and a leading dot makes a path ignored only in its last part, so
  // .vault/x.md merely lacks a rule.
  const unplaced = [
    "notes/a.txt",
    "x.markdown",
    "Notes/a.md",
    ".vault/x.md",
    "inbox/a.pdf",
    "inbox/",
  ];
  const ignored = [
    "notes/.a.md",
    "notes/x.md.swp",
    ".git/x.md",
    "docs/node_modules/a/b.md",
    "a.lock",
  ];
  const all = [...unplaced, ...ignored];
  expect(all.filter(inferFromPath)).toEqual([]);
  expect(all.filter(shouldIgnore)).toEqual(ignored);
  expect(inferFromPath("dovets/any.thing")).toEqual({ handler: "dovet-adapter" });
});

// 31 times "a-" is 62 characters, over the limit of 60, so that name stays whole. A code needs
// five characters after "dc-", and w8n2 has four.
test.each([
  ["kb/weekly-review_of-iPhone.md", "Weekly Review Of IPhone", null],
  ["my old-notes.md", "my old-notes", null],
  [`${"a-".repeat(31)}.md`, "a-".repeat(31), null],
  ["-_-.md", "", null],
  ["notes.DC-w8n2k.md", "Notes.DC W8n2k", "DC-w8n2k"],
  ["notes.dc-w8n2.md", "Notes.dc W8n2", null],
  ["task.dv-w8n2k.md", "Task.dv W8n2k", null],
])("the title and code in the name %s", (path, title, code) => {
  expect([titleFromPath(path), codeFromFilename(path)]).toEqual([title, code]);
});
