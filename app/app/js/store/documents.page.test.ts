/*
 * Exercises Documents through the store's functions, on a database that is deleted before each
 * test. The first test covers filters, archiving and lookup by code. The others offer files to
 * `saveDocumentReconciled` and check which Document each file ends up feeding: the returned action
 * tells how the file was matched, and reading the Document back shows what was stored. The order
 * of calls within a test matters, since a file is matched against what the earlier calls left
 * behind.
 */
import { beforeEach, describe, expect, test } from "vitest";
import * as store from "../store.ts";
import { changeLogCount } from "./change-log.ts";
import { deleteDatabase } from "./test-database.ts";

beforeEach(deleteDatabase);

test("lists by filters, without deleted and archived Documents unless they are asked for", async () => {
  await store.saveDocument({ id: "a", intent: ["note", "kb"], tags: ["tax"] });
  await store.saveDocument({ id: "b", format: "yaml" });
  for (const id of ["c", "d"]) await store.saveDocument({ id, code: "dc-twice" });
  // Two changes to "d" run at once and both must survive. The filters below rely on "d" being
  // archived and deleted.
  await Promise.all([
    store.archiveDocument("c"),
    store.archiveDocument("d"),
    store.softDeleteDocument("d"),
  ]);
  // Empty text means no filter, but an empty list of formats matches nothing. "d" needs both flags
  // to be listed.
  const cases: [store.DocumentFilters, string][] = [
    [{ intent: "", format: "", tag: "" }, "ab"],
    [{ includeArchived: true }, "abc"],
    [{ includeDeleted: true }, "ab"],
    [{ includeDeleted: true, includeArchived: true }, "abcd"],
    [{ intent: "kb", tag: "tax", format: "markdown" }, "a"],
    [{ format: ["yaml", "html"] }, "b"],
    [{ format: [] }, ""],
  ];
  for (const [filters, ids] of cases) {
    const listed = await store.listDocuments(filters);
    expect(listed.map(({ id }) => id).join(""), JSON.stringify(filters)).toBe(ids);
  }
  expect(await store.getDocumentByCode("dc-twice")).toMatchObject({ id: "c" });
  expect(await store.unarchiveDocument("c")).not.toHaveProperty("archivedAt");
  expect(await store.archiveDocument("x")).toBeNull();
});

describe("a file from a watched folder", () => {
  // Offers a file whose digest is derived from its body, so equal bodies count as equal content.
  // `more` overrides the file's metadata, except for `code`, which goes where front matter would
  // put it.
  function offer(
    absolutePath: string,
    body: string,
    more: Partial<store.DocumentFile["fileMeta"]> & { code?: string } = {},
  ) {
    const { code, ...meta } = more;
    const fileMeta = {
      absolutePath,
      body,
      sha256: `#${body}`,
      mtime: 1.5,
      rootId: "notes",
      ...meta,
    };
    return store.saveDocumentReconciled({
      merged: { intent: ["note"], code },
      fileMeta,
      titleFallback: "Plan",
    });
  }

  test("becomes a Document, and a change replaces its body but not the user's title", async () => {
    const { action, id, code } = await offer("/a.md", "one");
    const inserted = await store.getDocument(id);
    expect(action).toBe("inserted");
    expect(inserted).toMatchObject({
      code,
      title: "Plan",
      format: "markdown",
      intent: ["note"],
      tags: [],
      sections: [],
      source: { origin: "imported-file", path: "/a.md", rootId: "notes", mtime: 1.5 },
    });
    await store.saveDocument({ ...inserted, title: "Mine" });
    await store.archiveDocument(id);
    // No Document has the code "dc-new", so the file is matched by its path, even though the
    // Document is archived. The Document keeps its own code and watched folder.
    const changed = await offer("/a.md", "two", { mtime: 2, rootId: "other", code: "dc-new" });
    expect(changed).toEqual({ action: "updated", id, code });
    expect(await store.getDocument(id)).toMatchObject({
      title: "Mine",
      body: "two",
      originalSha256: "#two",
      source: { ...inserted?.source, mtime: 2 },
    });
  });

  test("that has not changed is written only for a new time", async () => {
    const { id } = await offer("/a.md", "one");
    expect(await offer("/a.md", "one")).toMatchObject({ action: "unchanged" });
    // The count is still 1, from the insert, so the repeated offer wrote nothing.
    expect(await changeLogCount()).toBe(1);
    expect(await offer("/a.md", "one", { mtime: 2 })).toMatchObject({ action: "unchanged" });
    expect(await store.getDocument(id)).toMatchObject({ source: { mtime: 2 } });
    // Without a digest the content cannot be compared, so the file is treated as changed.
    expect(await offer("/a.md", "one", { sha256: "" })).toMatchObject({ action: "updated" });
  });

  test("and its copy, arriving at once, feed one Document", async () => {
    const results = await Promise.all(
      ["/a.md", "/a.md", "/b.md"].map((path) => offer(path, "one")),
    );
    // The write lock handles the three offers in order, so the second and third already find the
    // Document that the first one created.
    expect(results.map(({ action }) => action)).toEqual(["inserted", "unchanged", "aliased"]);
    // "/b.md" is only an alias so far, and a file is marked stale only by its main path. The next
    // offer finds the Document through that alias and makes "/b.md" the main path.
    expect(await store.markDocumentFileStale("/b.md")).toBeNull();
    await offer("/b.md", "two");
    expect(await store.listDocuments()).toMatchObject([
      { body: "two", source: { path: "/b.md", aliasPaths: ["/b.md"] } },
    ]);
  });

  test.each(["", " \n"])("that holds only %j is not taken for another such", async (blank) => {
    const first = await offer("/a.md", blank);
    // Both files have the same digest, "#" plus the blank text, so only the test for a blank body
    // keeps them apart.
    expect(await offer("/b.md", blank)).toMatchObject({ action: "inserted" });
    await offer("/b.md", "text");
    expect(await store.getDocument(first.id)).toMatchObject({ body: blank });
  });

  test("is found by its code in a deleted Document, and by nothing else there", async () => {
    const { id } = await offer("/a.md", "one", { code: "dc-given" });
    await store.softDeleteDocument(id);
    expect(await offer("/b.md", "two", { code: "dc-given" })).toMatchObject({
      id,
      action: "updated",
    });
    expect(await store.countDocuments()).toBe(0);
    // The deleted Document now has this very path and digest, but without the code it is passed
    // over and a new one is made.
    expect(await offer("/b.md", "two")).toMatchObject({ action: "inserted" });
  });

  test.each([
    ["one", "unchanged"],
    ["two", "updated"],
  ])(
    "that goes leaves its Document marked until it comes back holding %j",
    async (body, action) => {
      const { id } = await offer("/a.md", "one");
      expect(await store.markDocumentFileStale("/a.md")).toEqual({ id, alreadyStale: false });
      // The stored path is now "<stale:/a.md>", so the plain path no longer matches anything.
      expect(await store.markDocumentFileStale("/a.md")).toBeNull();
      const marked = await store.markDocumentFileStale("<stale:/a.md>");
      expect(marked).toEqual({ id, alreadyStale: true });
      expect(await store.getDocument(id)).toMatchObject({ source: { path: "<stale:/a.md>" } });
      // With "one" the stale path and the digest both match. With "two" only the stale path does,
      // which is the last thing tried.
      expect(await offer("/a.md", body)).toMatchObject({ id, action });
      expect(await store.listDocuments()).toMatchObject([{ id, body, source: { path: "/a.md" } }]);
    },
  );

  test("that was renamed keeps its Document when a new file takes the old name", async () => {
    const { id } = await offer("/a.md", "one");
    await store.markDocumentFileStale("/a.md");
    // The content matches, so "/b.md" becomes an alias of the stale Document. That alias then
    // stops the new "/a.md" from taking the Document over.
    await offer("/b.md", "one");
    expect(await offer("/a.md", "two")).toMatchObject({ action: "inserted" });
    expect(await store.getDocument(id)).toMatchObject({ body: "one" });
  });

  test("that takes the name of a removed file stays with its own Document", async () => {
    const removed = await offer("/a.md", "one");
    const { id } = await offer("/b.md", "two");
    await store.markDocumentFileStale("/a.md");
    await store.markDocumentFileStale("/b.md");
    // Content is tried before a removed file's path, so the body "two" leads to the second
    // Document although the first one once had this name.
    expect(await offer("/a.md", "two")).toMatchObject({ id, action: "aliased" });
    expect(await store.getDocument(removed.id)).toMatchObject({ body: "one" });
  });
});
