/*
 * Takes one mounted page through a failed load, a load with one row and a load with none. The
 * steps build on each other, as the successful load has to clear what the failure left.
 */
import { expect, test } from "vitest";
import { one, texts } from "#js/ui/testing.ts";
import { NOTIFICATIONS } from "../state/notices.ts";
import { showFirstSection } from "../state/sections.ts";
import { row, showRows } from "../testing.ts";
import { showLoadFailure } from "./empty-state.ts";
import { mountSkeleton } from "./skeleton.ts";

test("a failed load takes the place of the endless placeholder, until a load succeeds", async () => {
  mountSkeleton();
  showFirstSection();
  showLoadFailure(new Error("The database is locked"));
  const reason = one("#tableSkeleton p");
  expect(reason.checkVisibility()).toBe(true);
  expect(reason.textContent).toContain("The database is locked");
  expect(NOTIFICATIONS).toMatchObject([{ severity: "error", body: "The database is locked" }]);

  await showRows([row(1)]);
  expect(one("#tableSkeleton").checkVisibility()).toBe(false);
  expect(texts("#tbody tr")).toHaveLength(1);

  // Reading no rows is a success too, so it ends in the empty state, with the search hidden.
  await showRows([]);
  const isVisible = (selector: string) => one(selector).checkVisibility();
  expect(["#emptyState", "#searchDropdown"].map(isVisible)).toEqual([true, false]);
});
