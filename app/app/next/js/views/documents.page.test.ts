/*
 * Runs the documents page in a browser against stored records, from the list and its filters to
 * the editor and the reader. openPage fills the store and mounts the page, and records are then
 * addressed by ids that count from 1 in the order given. Tests act through rows, buttons and
 * fields, and check both the screen and the stored records. To imitate a change from elsewhere,
 * they patch the store directly and, where the page should take notice, call its reload. Writes
 * and reloads end later than the call, so their results are mostly polled.
 */
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { record } from "#js/filter-history.ts";
import { failWrites, recordsIn } from "#js/store/test-database.ts";
import { patchDocument } from "#js/store.ts";
import { createFilterState } from "#js/table/filter-state.ts";
import { openContextMenu } from "#js/ui/context-menu.ts";
import {
  all,
  box,
  click,
  expectGone,
  fail,
  frames,
  loggedErrors,
  one,
  seriousAxeFindings,
  stage,
  texts,
  untilTheEnd,
} from "#js/ui/testing.ts";
import { createRecordList } from "./_shared/workbench/record-list.ts";
import {
  BAD_RECORDS,
  control,
  expectToast,
  fill,
  isReaderOpen,
  openPage,
  press,
  pressIcon,
  storedRecord,
} from "./_shared/workbench/testing.ts";
import * as documentsPage from "./documents.ts";
import { mountOnStage, rowOf, shownIds } from "./testing.ts";

/**
 * Gives the ids 1 to 5 in this order, so kb is on 1 and 5, and id 3 has no intent.
 */
const INTENTS = [["note", "kb"], ["journal"], [], ["other"], ["kb"]].map((intent) => ({ intent }));

/**
 * The row is selected first, because the Edit button belongs to the selected document.
 */
async function edit(id: number): Promise<void> {
  await userEvent.click(rowOf(id));
  await press("Edit");
}

describe("the list", () => {
  // An intent with a tab opens that tab and counts its rows alone. One without a tab, such as kb,
  // becomes a filter on All, so the count reads 2 of 5. Untagged takes in the empty intent of 3
  // and the unlisted one of 4.
  test.each([
    ["anything", "All", [1, 2, 3, 4, 5], "5 documents"],
    ["note", "Notes", [1], "1 document"],
    ["untagged", "All", [3, 4], "2 documents"],
    ["kb", "All", [1, 5], "2 of 5 documents"],
  ])("the intent %s opens %s with the rows %j", async (intent, tab, ids, count) => {
    await openPage("documents", INTENTS, intent);
    expect(texts("[role=tab][aria-selected=true]")).toEqual([tab]);
    expect(shownIds()).toEqual(ids);
    expect(texts(".record-count")).toEqual([count]);
  });

  test("a tab navigates and swaps the body, unless navigating has unmounted the page", async () => {
    const { navigate, unmount } = await openPage("documents", INTENTS);
    await click("[role=tab]", "Notes");
    await expect.poll(shownIds).toEqual([1]);
    // The arrow moves to the tab after Notes and Enter opens it, which gives the second navigation
    // below.
    await userEvent.keyboard("{ArrowRight}{Enter}");
    // From now on navigating takes the page away in the middle of the click, and the tab must not
    // draw a body afterwards.
    navigate.mockImplementation(() => unmount?.());
    await click("[role=tab]", "All");
    expect(navigate.mock.calls.map(([, params]) => params)).toEqual([
      { intent: "note" },
      { intent: "dovets" },
      {},
    ]);
    expect(all(".workbench")).toEqual([]);
  });

  test("a filter from the history excludes by membership", async () => {
    await openPage("documents", INTENTS);
    // Excludes a row if any of its intents is in the list: 1 and 5 go for kb, 4 for other. Row 3
    // has no intent and stays.
    record(JSON.stringify({ predicates: [{ dim: "intent", op: "nin", value: ["kb", "other"] }] }));
    await pressIcon("Filter History");
    await click("[role=menuitem]");
    await expect.poll(shownIds).toEqual([2, 3]);
  });

  test("a source path shows as a file name and a folder", async () => {
    // Each case is a path, its name and its folder. The stale mark goes to both parts, but not to
    // an empty folder. A backslash separates in drive and share paths, yet belongs to the name in
    // a path that starts with a slash.
    const cases = [
      ["<stale:/home/a.md>", "(stale) a.md", "(stale) /home"],
      ["<stale:/a.md>", "(stale) a.md", ""],
      ["C:\\Notes\\a.md", "a.md", "C:\\Notes"],
      ["\\\\nas\\notes\\a.md", "a.md", "\\\\nas\\notes"],
      ["/home/a\\b.md", "a\\b.md", "/home"],
    ];
    // Set before the page opens, so that the source columns are there from the first drawing.
    localStorage.setItem("quib-next-documents-columns", '{"sourcePath":true}');
    await openPage(
      "documents",
      cases.map(([path]) => ({ source: { path } })),
    );
    expect(all(".tv-tr").map((row) => texts("td", row).slice(4))).toEqual(
      cases.map(([, name, folder]) => [name, folder, "Mar 4, 2021"]),
    );
  });

  test.each(["scrolling", "End"])("%s reaches the last of 600 rows at once", async (how) => {
    await openPage("documents", Array(600).fill({}));
    const scroller = one(".tv-scroll");
    rowOf(1).focus();
    if (how === "End") await userEvent.keyboard("{End}");
    else scroller.scrollTop = scroller.scrollHeight;
    await frames();
    // A precision of -1 allows a difference of just under 5 pixels.
    expect(box(rowOf(600)).bottom).toBeCloseTo(box(scroller).bottom, -1);
  });

  test("of two overlapping reads, the one that began last is shown", async () => {
    const options = { name: "test", columns: [], emptyText: "", failureLead: "" };
    const filterState = createFilterState<never>();
    const list = untilTheEnd(createRecordList(stage(), { ...options, filterState }));
    const show = vi.fn();
    const second = Promise.resolve("second");
    // Resolves a frame later than the second read, so the older result arrives last and must be
    // dropped.
    const first = new Promise((resolve) => requestAnimationFrame(() => resolve("first")));
    await Promise.all([list.load(first, show), list.load(second, show)]);
    expect(show.mock.calls).toEqual([["second"]]);
  });

  test("a first read that fails replaces the table with its message", async () => {
    const errors = loggedErrors();
    // Replaced before mounting, because the page starts its first read then.
    vi.spyOn(IDBObjectStore.prototype, "getAll").mockImplementation(fail);
    mountOnStage(documentsPage);
    await expect.poll(() => texts(".view-error")).toEqual(["Failed to load: Failed on purpose"]);
    expect(errors).toContain("[documents] refresh failed");
  });

  test("bad records are listed, previewed, edited and read as text", async () => {
    await openPage("documents", BAD_RECORDS);
    for (const id of BAD_RECORDS.keys()) {
      await edit(id + 1);
      // Editing has moved the focus away, and Enter opens the reader from the row.
      rowOf(id + 1).focus();
      await userEvent.keyboard("{Enter}");
      expect([isReaderOpen(), all(".injected")]).toEqual([true, []]);
      await userEvent.keyboard("{Escape}");
    }
  });
});

describe("a reload", () => {
  test("keeps the filter, the selection and the place in the preview", async () => {
    // Long enough for the preview to scroll to 300.
    const long = { intent: ["kb"], body: "text\n\n".repeat(200) };
    const { reload } = await openPage("documents", [long, {}, {}], "kb");
    await userEvent.click(rowOf(1));
    const preview = one(".documents__preview article");
    preview.scrollTop = 300;
    await patchDocument("1", { tags: ["new"] });
    // Brings a second row under the filter, so the new count shows that the reload is done before
    // the place and focus are checked.
    await patchDocument("2", { intent: ["kb"] });
    reload?.();
    await expect.poll(() => texts(".record-count")).toEqual(["2 of 3 documents"]);
    expect([preview.scrollTop, document.activeElement]).toEqual([300, rowOf(1)]);
    await press("Edit");
    // The editor shows the patched tag, so the selected record was renewed too and not just the
    // list.
    expect(control("tags").value).toBe("new");
  });

  // An open editor or reader holds the reload back, and closing it lets the change through.
  test.each([
    ["Edit", "Close"],
    ["Open", "Back to list"],
  ])("waits from %s until %s", async (open, close) => {
    const { reload } = await openPage("documents", [{}]);
    await userEvent.click(rowOf(1));
    await press(open);
    await patchDocument("1", { title: "Changed" });
    reload?.();
    // A change that must not happen cannot be polled for, so the test gives it half a second to
    // appear.
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(texts(".record-title")).toEqual(["Title 1"]);
    await pressIcon(close);
    await expect.poll(() => texts(".documents__preview h2")).toEqual(["Changed"]);
  });
});

describe("the editor", () => {
  test("Save lays only the edits over what the file has stored meanwhile", async () => {
    // Values that a form does not hand back as they were: a textarea turns the line break into a
    // plain newline, and a tag with a comma looks like two. Neither may count as an edit.
    const old = { body: "old\r\ntext", tags: ["a,b"], intent: ["kb"], source: { path: "/a.md" } };
    await openPage("documents", [old]);
    await edit(1);
    await fill("title", "  Renamed ");
    // Stored while the editor is open. The untouched body must come from here, and the title from
    // the form.
    const fromFile = { body: "new text", originalSha256: "new", source: { path: "<stale:/a.md>" } };
    await patchDocument("1", fromFile);
    await press("Save");
    await expect.poll(() => texts(".documents__preview article")).toEqual(["new text"]);
    const stored = await storedRecord("documents", 1);
    expect(stored).toMatchObject({ ...old, ...fromFile, title: "Renamed" });
    // The label serves the display and must not end up in the stored record.
    expect(stored).not.toHaveProperty("sourceLabel");
  });

  test("a double click on Edit does not close the editor again", async () => {
    await openPage("documents", [{}]);
    await userEvent.click(rowOf(1));
    // The second click falls on whatever the editor has put in that place.
    await userEvent.dblClick(one(".quib-btn", "Edit"));
    expect(document.activeElement).toBe(control("title"));
  });

  test("Create needs a title, and makes one record however often it is pressed", async () => {
    await openPage("documents", []);
    await pressIcon("New document");
    await press("Create");
    expect(document.activeElement).toBe(control("title"));
    await fill("title", "Plan");
    // No name is left between the commas, so the intent falls back to note.
    await fill("intent", " , ");
    // Spaces and the leading # are cut and empty entries dropped, while the repeated a stays: a,
    // b, a.
    await fill("tags", " #a ,, #, b,a");
    const create = one("[type=submit]");
    // Both clicks come in one go, before the first write can end, so the second meets a form that
    // is already saving.
    create.click();
    create.click();
    expect(create.ariaDisabled).toBe("true");
    await expect.poll(() => texts(".is-selected .record-title")).toEqual(["Plan"]);
    expect(await recordsIn("documents")).toMatchObject([
      { intent: ["note"], tags: ["a", "b", "a"], body: "", format: "markdown" },
    ]);
  });

  test("input survives a click on its own row, but not on another", async () => {
    await openPage("documents", [{}, {}]);
    await edit(1);
    await fill("body", "typed");
    await userEvent.click(rowOf(1));
    expect(control("body").value).toBe("typed");
    // Another row closes the editor and gives up the typed text.
    await userEvent.click(rowOf(2));
    expect(all(".record-form")).toEqual([]);
  });

  test("a write that ends late leaves alone what the user has begun since", async () => {
    await openPage("documents", [{}, {}]);
    await edit(1);
    await fill("title", "First");
    // Plain clicks without waiting in between, so the save is still under way when the second
    // editor opens.
    one("[type=submit]").click();
    rowOf(2).click();
    one(".quib-btn", "Edit").click();
    control("body").value = "typing";
    // The new title in the list marks the end of the write. Before that, the check of the body
    // would prove nothing.
    await expect.poll(() => texts(".record-title")).toContain("First");
    expect(control("body").value).toBe("typing");
  });

  test.each(["Save", "Archive", "Delete"])(
    "a failed %s says so and keeps the input",
    async (to) => {
      await openPage("documents", [{}]);
      loggedErrors();
      await edit(1);
      await fill("body", "typed");
      const repair = failWrites("documents");
      // Registered at once, so that the store also recovers if an expectation below fails. On
      // success repair therefore runs twice.
      onTestFinished(repair);
      await press(to);
      await expectToast("Save failed: The disk is broken");
      expect(control("body").value).toBe("typed");
      repair();
      // The same button works on the second try, so the failure has not left the form locked.
      one(".quib-btn", to).click();
      await expectGone(".record-form");
    },
  );

  test("an archived Document shows on request, and a deleted one never", async () => {
    await openPage("documents", [{}, {}]);
    await edit(1);
    await press("Archive");
    await expect.poll(shownIds).toEqual([2]);
    expect(texts(".documents__pane p")).toEqual(["Select a document to preview."]);
    await pressIcon("Show archived");
    await expect.poll(shownIds).toEqual([1, 2]);
    await edit(1);
    await press("Unarchive");
    // The editor stays open after Unarchive, and its button offers Archive again.
    await expect.poll(() => texts(".quib-btn")).toEqual(["Save", "Archive", "Delete"]);
    await press("Delete");
    await expect.poll(shownIds).toEqual([2]);
    // The deleted row had the focus's place, so the focus goes to the row that remains.
    expect(document.activeElement).toBe(rowOf(2));
  });
});

test("the reader covers the list, leaves an Escape to a menu, and returns the focus", async () => {
  await openPage("documents", [{}, { body: "# One *a*\n### Two" }]);
  await edit(1);
  expect(await seriousAxeFindings()).toEqual([]);
  // Leaves the editor of the first row, which was opened for the accessibility check.
  await userEvent.click(rowOf(2));
  await press("Open");
  // Headings of different levels are both listed, and the asterisks stay as plain text.
  expect(texts(".reader__links > *")).toEqual(["One *a*", "Two"]);
  // Inert keeps focus and clicks out of the covered list.
  expect(one(".record-list").inert).toBe(true);
  expect(await seriousAxeFindings()).toEqual([]);
  openContextMenu({ x: 0, y: 0, items: [{ label: "Item" }] });
  // The menu is on top and takes this Escape. The next one closes the reader and puts the focus
  // back on its row.
  await userEvent.keyboard("{Escape}");
  expect(isReaderOpen()).toBe(true);
  await userEvent.keyboard("{Escape}");
  expect([isReaderOpen(), document.activeElement]).toEqual([false, rowOf(2)]);
});
