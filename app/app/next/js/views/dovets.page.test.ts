/*
 * Drives the Dovets page in a browser and checks both what it shows and what it stores. Each test
 * seeds the store through `openPage`, where records get the ids 1, 2, 3 in the order given, then
 * acts through clicks and keys. Writes finish some time after the action that caused them, so
 * stored results are polled for. The change log count shows how many writes took place, which the
 * final record alone cannot tell.
 */
import { describe, expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import { record } from "#js/filter-history.ts";
import { changeLogCount } from "#js/store/change-log.ts";
import { failWrites } from "#js/store/test-database.ts";
import { all, click, loggedErrors, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { THEMES } from "../theme-registry.ts";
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
import { STATUSES } from "./dovets/rows.ts";
import { rowOf, shownIds } from "./testing.ts";

const DELETED = { deletedAt: "2021-01-01T00:00:00Z" };
/**
 * Adds a missing status and an unknown one to the known statuses, to cover records the page could
 * not have produced from its own choices.
 */
const ALL_STATUSES = [...STATUSES, undefined, "odd"].map((status) => ({ status }));

/**
 * Looks at the record with id 1 only, and only at the fields named, so other fields may differ
 * unnoticed.
 */
const expectStored = (fields: object) =>
  expect.poll(() => storedRecord("dovets", 1)).toMatchObject(fields);

describe("the list", () => {
  test("counts by the stored status, and sorts by the stored code", async () => {
    await openPage("dovets", [...ALL_STATUSES, { legacyId: "A-1" }, DELETED]);
    // The first number is 9: the eight records of `ALL_STATUSES` plus the one with a `legacyId`.
    // The deleted record is left out.
    expect(texts(".record-count")).toEqual(["9", "4", "1", "1", "1"]);
    // Positions six to eight hold the last known status, the missing one, which is shown as Open,
    // and the unknown one, which is shown as it is.
    expect(texts(".dovet-pill").slice(5, 8)).toEqual(["Archived", "Open", "odd"]);
    await click(".tv-th");
    expect(texts(".tv-td.record-code").slice(-2)).toEqual(["c-8", "A-1"]);
  });

  test("offers the assignees of deleted dovets too, and finds free text in titles", async () => {
    await openPage("dovets", [{ assignee: "Zoe" }, {}, { assignee: "amy", ...DELETED }]);
    await pressIcon("Add Filter");
    await click(".quib-menu-row", "Assignee");
    // The pattern also fixes the order. By plain character codes "Zoe" would come before "amy", so
    // the names must be sorted without regard to case.
    await expect.poll(() => document.body.textContent).toMatch(/amy.*Zoe/);
    await pressIcon("Add Filter");
    // Puts the text into the filter history, from where the menu below applies it as a filter.
    record("title 2");
    await pressIcon("Filter History");
    await click("[role=menuitem]");
    expect(shownIds()).toEqual([2]);
  });

  test.each(THEMES)("has readable pills and no serious axe finding in $label", async (theme) => {
    const { className } = document.body;
    // The body outlives the test, so its class is put back even if an expectation fails.
    onTestFinished(() => void document.body.setAttribute("class", className));
    document.body.className = theme.bodyClass;
    await openPage("dovets", ALL_STATUSES);
    // Opens the panel, so that the axe check covers it along with the table.
    await userEvent.click(rowOf(2));
    expect(await seriousAxeFindings()).toEqual([]);
  });

  test("shows bad records as text in the table, the panel and the reader", async () => {
    await openPage("dovets", BAD_RECORDS);
    for (const id of BAD_RECORDS.keys()) {
      // `keys()` counts from 0, while record ids count from 1.
      rowOf(id + 1).focus();
      await userEvent.keyboard("{Enter}");
      expect([isReaderOpen(), all(".injected")]).toEqual([true, []]);
      await userEvent.keyboard("{Escape}");
    }
  });
});

test("a deleted dovet stays deleted when saved, and Restore brings it back", async () => {
  // The single tag `a,b` contains the separator of the tags field. It would turn into two tags if
  // an untouched field were parsed again on saving.
  await openPage("dovets", [{ ...DELETED, status: "odd", tags: ["a,b"] }, {}]);
  await pressIcon("Show deleted");
  await expect.poll(shownIds).toEqual([1]);
  await userEvent.click(rowOf(1));
  await fill("assignee", " Sam ");
  await press("Save");
  // Saving in the panel turns the unknown status into `open`. The reader differs: it leaves `odd`
  // alone unless that field is changed.
  await expectStored({ ...DELETED, assignee: "Sam", status: "open", tags: ["a,b"] });
  await expect.poll(() => texts(".dovet-pill")).toEqual(["Open"]);
  await press("Restore");
  // This view lists deleted dovets only, so the restored one drops out and the panel closes with
  // it.
  await expect.poll(shownIds).toEqual([]);
  expect(one(".dovets__panel").hidden).toBe(true);
  expect(await storedRecord("dovets", 1)).not.toHaveProperty("deletedAt");
  // A restore that is a save adds one entry to the change log, and not two.
  expect(await changeLogCount()).toBe(2);
});

describe("the reader", () => {
  async function read(dovet: object = {}) {
    const page = await openPage("dovets", [dovet]);
    // The first click opens the panel over this cell.
    await userEvent.dblClick(one(".tv-td:last-child"));
    expect(isReaderOpen()).toBe(true);
    return page;
  }

  test("saves each changed field, and takes two Escapes from a field", async () => {
    await read();
    await fill("assignee", " Sam ", ".reader");
    await userEvent.selectOptions(control("status", ".reader"), "Done");
    await fill("tags", "#a, b", ".reader");
    await userEvent.keyboard("{Escape}");
    await expectStored({ assignee: "Sam", status: "done", tags: ["a", "b"] });
    // The first Escape saves and leaves the reader open, with the text as typed although the
    // stored tags are already `a` and `b`. The tidied text appears in the panel after closing.
    expect([isReaderOpen(), control("tags", ".reader").value]).toEqual([true, "#a, b"]);
    await userEvent.keyboard("{Escape}");
    expect(isReaderOpen()).toBe(false);
    await expect.poll(() => control("tags").value).toBe("a, b");
  });

  test("saves nothing for fields that were only visited, but does save on the way out", async () => {
    await read({ status: "odd", tags: ["a,b"] });
    // Moving the focus on makes each field lose it unchanged, which must not write. The single
    // change log entry expected below belongs to the assignee.
    for (const name of ["status", "tags", "assignee"]) control(name, ".reader").focus();
    await fill("assignee", "Sam", ".reader");
    await pressIcon("Back to list");
    await expectStored({ assignee: "Sam", status: "odd", tags: ["a,b"] });
    await expect.poll(changeLogCount).toBe(1);
  });

  test("saves the field that has the focus when the page is unmounted", async () => {
    const { unmount } = await read();
    await fill("tags", "late", ".reader");
    // Nothing has taken the focus from the field yet, so unmounting itself has to save the value.
    unmount?.();
    await expectStored({ tags: ["late"] });
  });

  test("shows a field again whose save failed as the reader closed", async () => {
    await read();
    loggedErrors();
    const repair = failWrites("dovets");
    // Repairs the store even if the test fails early. On success `repair` runs twice, so a second
    // call must do no harm.
    onTestFinished(repair);
    await fill("tags", "typed", ".reader");
    await pressIcon("Back to list");
    await expect.poll(() => control("tags", ".reader").ariaInvalid).toBe("true");
    repair();
    await userEvent.keyboard("{Enter}");
    await userEvent.click(control("tags", ".reader"));
    await userEvent.tab();
    await expectStored({ tags: ["typed"] });
  });

  test("leaves the panel's input alone when a double click opens it", async () => {
    await openPage("dovets", [{}]);
    await userEvent.click(rowOf(1));
    await fill("body", "typed");
    // The first of the two clicks lands on the row that is already selected, and must not redraw
    // the panel over the typed text.
    await userEvent.dblClick(rowOf(1));
    expect([isReaderOpen(), control("body").value]).toEqual([true, "typed"]);
  });

  test("reports a failed save, and tries again when the field is left again", async () => {
    await read();
    loggedErrors();
    const repair = failWrites("dovets");
    onTestFinished(repair);
    const status = control("status", ".reader");
    await userEvent.selectOptions(status, "Done");
    await expectToast("Save failed: The disk is broken");
    expect([status.value, status.ariaInvalid]).toEqual(["done", "true"]);
    repair();
    // The value is not changed again: leaving the field is enough to retry, because the failed
    // value still counts as unsaved.
    status.focus();
    await userEvent.tab();
    await expectStored({ status: "done" });
  });
});
