/*
 * Runs notes through the ingestor into IndexedDB, then compares the reported actions with the
 * Documents that are stored. Paths and text are made up, so no file is read. Each test starts from
 * a deleted database, because an action such as "unchanged" or "aliased" depends on what earlier
 * calls have stored.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { deleteDatabase, failWrites } from "#js/store/test-database.ts";
import { ingestBatch, ingestDocumentFile, markFileStale } from "./document-ingestor.ts";
import { listDocuments, softDeleteDocument } from "./store-adapter.ts";

beforeEach(deleteDatabase);

/**
 * The hash depends on the text alone, so notes at different paths with equal text look like copies
 * of one file.
 */
function note(relativePath: string, fileText = "Text") {
  return {
    absolutePath: `/root/${relativePath}`,
    relativePath,
    fileText,
    sha256: `of ${fileText}`,
  };
}

test("front matter shapes a Document when it is made, and later only the body follows", async () => {
  const first = "---\ntitle: Plan\ntags: [b]\n---\nOne";
  expect(await ingestDocumentFile(note("docs/a/x.dc-w8n2k.md", first))).toMatchObject({
    action: "inserted",
    code: "dc-w8n2k",
  });
  const second = "---\ntitle: Other\nintent: kb\ncode: dc-zzzzz\n---\nTwo";
  await ingestDocumentFile(note("docs/a/x.dc-w8n2k.md", second));
  // "doc" and the tag "a" come from the path docs/a/, "b" from the first front matter. The second
  // one's title, intent and code leave no trace.
  expect(await listDocuments()).toMatchObject([
    { title: "Plan", code: "dc-w8n2k", intent: ["doc"], tags: ["a", "b"], body: "Two" },
  ]);
});

test("a batch is counted by what became of each file, and goes on after a failure", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  onTestFinished(failWrites("documents", ({ title }) => title === "Broken"));
  // In order: a failed write counted as skipped, inserted, unchanged, aliased for having the text
  // of weekly-review.md, inserted although empty, updated, dovet.
  const tally = await ingestBatch([
    note("broken.md", "Other"),
    note("notes/weekly-review.md"),
    note("notes/weekly-review.md"),
    note("kb/copy.md"),
    note("--.md", ""),
    note("--.md", "Filled"),
    note("dovets/task.md"),
  ]);
  expect(tally).toEqual({
    inserted: 2,
    updated: 1,
    unchanged: 1,
    aliased: 1,
    skipped: 1,
    dovet: 1,
  });
  const titles = (await listDocuments()).map(({ title }) => title);
  expect(titles.sort()).toEqual(["Untitled", "Weekly Review"]);
});

// The checks run in order. dovets/a.pdf fails on its extension before the dovet rule is looked up,
// while .txt is supported but has no format under notes/.
test.each([
  [{ ...note("a.md"), fileText: undefined }, "missing-fields"],
  [note("notes/.a.md"), "unsupported-path"],
  [note("dovets/a.pdf"), "unsupported-path"],
  [note("notes/a.txt"), "no-rule-match"],
])("%o is skipped", async (message, reason) => {
  expect(await ingestDocumentFile(message)).toEqual({ action: "skipped", reason });
});

test("files are found without reading all Documents, but never in one that has lost them", async () => {
  const notes = [note("a.md", "A"), note("b.md", "B"), note("c.md", "C")];
  await ingestBatch(notes.slice(0, 1));
  const readsOfAll = vi.spyOn(IDBObjectStore.prototype, "getAll");
  // The first pass finds a.md and inserts two; the second finds all three, which makes four
  // unchanged.
  expect(await ingestBatch([...notes, ...notes])).toMatchObject({ inserted: 2, unchanged: 4 });
  expect(
    readsOfAll.mock.contexts.filter((store) => (store as IDBObjectStore).name === "documents"),
  ).toEqual([]);

  await softDeleteDocument((await listDocuments()).find(({ body }) => body === "A")?.id ?? "");
  expect(await ingestDocumentFile(note("a.md", "A"))).toMatchObject({ action: "inserted" });
  await markFileStale("/root/b.md");
  expect(await ingestDocumentFile(note("b.md", "New"))).toMatchObject({ action: "updated" });
});
