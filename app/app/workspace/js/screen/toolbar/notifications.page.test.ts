/*
 * Runs the bell, the toasts and the undo button on a real page. Each test starts with one row, no
 * notices and no toasts. Notices and actions are put in through the state and action functions,
 * then the tests press real buttons and read the result from the page or from `NOTIFICATIONS`.
 * Toasts leave with a delay, so their removal is polled for.
 */
import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { click, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { _showActionToast } from "../../actions/action-toast.ts";
import { _undoStack, recordAction } from "../../actions/history.ts";
import { notifToastWrap } from "../../kit/toasts.ts";
import {
  _loadNotifs,
  addNotification,
  clearAllNotifications,
  dismissNotification,
  NOTIFICATIONS,
} from "../../state/notices.ts";
import { row, showRows, state } from "../../testing.ts";

// In a narrower window, buttons of the toolbar move into its overflow menu.
await page.viewport(1280, 800);

beforeEach(async () => {
  await showRows([row(1)]);
  clearAllNotifications();
  // Toasts left by an earlier test would otherwise be found by selectors such as `#notifToastWrap
  // button`.
  notifToastWrap.replaceChildren();
});

/**
 * Gives `false` for a hidden badge and its text for a visible one, so one assertion covers both.
 */
const badge = () => one("#notifBadge").checkVisibility() && one("#notifBadge").textContent;

test("the bell counts what was not seen, and is there while there are notices", async () => {
  expect(one("#notifBtn").checkVisibility()).toBe(false);
  // The markup in the title must come out as plain text, which the list is checked for below.
  const ids = Array.from({ length: 9 }, () => addNotification({ title: "<b>News</b>" }));
  expect(badge()).toBe("9");
  addNotification({ severity: "error", title: "Ten" });
  expect(badge()).toBe("9+");

  await click("#notifBtn");
  expect(badge()).toBe(false);
  // New notices go to the end of the list, so the last two are the ninth "News" and "Ten".
  expect(texts("#notifList .notif-title").slice(-2)).toEqual(["<b>News</b>", "Ten"]);
  expect(await seriousAxeFindings()).toEqual([]);
  await click("#notifList li:first-child button");
  // The first item is the oldest notice. Once it is dismissed, the second id leads the list.
  expect(NOTIFICATIONS[0]?.id).toBe(ids[1]);
  await click("#notifPanel button", "Clear all");
  expect(one("#notifBtn").checkVisibility()).toBe(false);
  const next = addNotification({ title: "More" });
  // Clearing does not restart the ids: ten were given out, so the next is the first plus 10. The
  // count of unseen notices does start again, at 1.
  expect([next, badge()]).toEqual([(ids[0] ?? 0) + 10, "1"]);
});

// In the last case only the entry with a numeric id survives; the number, the null and the string
// id are dropped. The unusable `seq` is made up for by the kept id 4, so the next notice gets 5.
// With nothing kept, ids begin at 1.
test.each([
  ["not json", []],
  ['{"items":5}', []],
  ['{"seq":"x","items":[7,null,{"id":"4"},{"id":4,"title":"Kept"}],"lastSeen":{}}', ["Kept"]],
])("stored notices of the wrong shape are dropped from %s", (stored, titles) => {
  localStorage.setItem("quib_notifs", stored);
  _loadNotifs();
  expect(texts("#notifList .notif-title")).toEqual(titles);
  expect(addNotification({})).toBe(titles.length > 0 ? 5 : 1);
});

test("a notice lasts longer than its toast", async () => {
  const id = addNotification({ title: "News" });
  await click("#notifToastWrap button");
  await expect.poll(() => notifToastWrap.childElementCount).toBe(0);
  expect(NOTIFICATIONS).toHaveLength(1);
  dismissNotification(id);
});

test("the button of an action's toast never undoes anything but that action", async () => {
  // Both actions record that the column was hidden before, so undoing them must hide `week` again,
  // as the last assertion checks.
  const toggle = (description: string) =>
    recordAction("TOGGLE_COLUMN", description, { key: "week", wasHidden: true });
  _undoStack.length = 0;
  toggle("a");
  _showActionToast("First");
  toggle("b");
  // Once b is recorded, the newest action is no longer the one this toast was shown for, so its
  // button must be inert.
  expect(one("#notifToastWrap button", "Undo").closest("[inert]")).not.toBeNull();
  await expect.poll(() => notifToastWrap.childElementCount).toBe(0);

  _showActionToast("Second");
  expect(one("#voptUndo").title).toBe("Undo: b");
  await click("#notifToastWrap button", "Undo");
  expect([one("#voptUndo").title, one("#voptRedo").title]).toEqual(["Undo: a", "Redo: b"]);
  await click("#voptUndo");
  // The second undo goes through a row of the history panel, which covers `undoToIndex` as well as
  // the toast's button.
  await click("#undoPanel button", "a");
  expect(one("#voptUndo").title).toBe("Undo");
  expect(state.hiddenColumns.has("week")).toBe(true);
});
