/*
 * Renders card lists in a browser page and checks their text, their collapsed groups and the
 * activation of rows. Most tests share `GROUPS`, whose values are chosen to be awkward, and redraw
 * through `update` to see what survives. What is collapsed is compared both on the page and in
 * `localStorage`.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { h } from "../lib/dom.ts";
import { type CardListGroup, createCardList } from "./card-list.ts";
import { all, click, one, stage, texts } from "./testing.ts";

/**
 * "constructor" is a name that every plain object inherits, so a careless lookup of the stored
 * state would find it collapsed. The markup in the label must appear as text, and the delta of 0
 * must not be taken for a missing one.
 */
const GROUPS: CardListGroup<number>[] = [
  { id: "constructor", label: "<b>Cash</b>", rows: [0], delta: 0, deltaKind: "neg", total: "$5" },
  { id: "credit", label: "Cards", deltaLabel: "" },
];

const collapsed = () =>
  all(".cl-group:has(.cl-group-body.is-collapsed)").map((el) => el.dataset.groupId);

test("takes the host's place, shows what is present as text, and says when it is empty", () => {
  const host = stage();
  host.append("Before");
  const list = createCardList(host, {
    groups: GROUPS,
    // 0 and false are values to show; only null and undefined leave a part out.
    renderRow: (id) => ({ id, leading: "<", info: { caption: false }, trailing: { primary: 0 } }),
  });
  expect(texts(".cl-group-hdr > *")).toEqual(["›", "<b>Cash</b>", "0", "", "$5", "›", "Cards", ""]);
  expect([texts("[data-row-id='0'] > *"), texts(".is-neg")]).toEqual([
    ["<", "false", "", "0"],
    ["0"],
  ]);
  // Without groups the list becomes empty; it does not keep the earlier ones.
  list.update();
  expect(host.textContent).toBe("Nothing here yetNothing to show yet.");
});

test("a group stays collapsed, by the pointer or the keyboard, under its own key", async () => {
  localStorage.setItem("groups", '{"old":true}');
  const list = createCardList(stage(), { groups: GROUPS, collapsedStorageKey: "groups" });
  expect(collapsed()).toEqual([]);
  await click(".cl-group-name", "Cards");
  one(".cl-group-chev").focus();
  await userEvent.keyboard("{Enter}");
  list.update(GROUPS);
  expect([collapsed(), one(".cl-row").checkVisibility()]).toEqual([
    ["constructor", "credit"],
    false,
  ]);
  // No new focus is needed, because the redraw gave it back to the same group's chevron. Opening
  // the group deletes its entry instead of storing false, and the unknown "old" entry is kept.
  await userEvent.keyboard(" ");
  expect(localStorage.getItem("groups")).toBe('{"old":true,"credit":true}');
});

test("Enter in the caller's own editor presses nothing of the list that it redraws", async () => {
  const list = createCardList(stage(), { groups: GROUPS });
  // The redraw removes the editor during the key press. If a chevron got the focus then, the same
  // Enter would press it and collapse its group.
  const editor = h("input", { onkeydown: () => list.update(GROUPS) });
  one(".cl-row").after(editor);
  await userEvent.type(editor, "{Enter}");
  expect([editor.isConnected, collapsed()]).toEqual([false, []]);
});

test("stored text that cannot be read collapses nothing, and is left alone", async () => {
  localStorage.setItem("groups", "{");
  createCardList(stage(), { groups: GROUPS, collapsedStorageKey: "groups" });
  // The group still collapses on the page; only the storing is skipped.
  await click(".cl-group-name", "Cards");
  expect([collapsed(), localStorage.getItem("groups")]).toEqual([["credit"], "{"]);
});

test("a row is activated by a double click or by Enter, and never by its caption's action", async () => {
  const [onRowActivate, onClick, onListClick] = [vi.fn(), vi.fn(), vi.fn()];
  const renderRow = () => ({
    info: { primary: "Visa", captionAction: { label: "Edit", onClick } },
  });
  const { el } = createCardList(stage(), { groups: GROUPS, renderRow, onRowActivate });
  el.addEventListener("click", onListClick);
  await userEvent.dblClick(one(".cl-row__info-caption-action"));
  expect([onClick.mock.lastCall, onListClick.mock.calls]).toEqual([[0, GROUPS[0]], []]);
  // The two clicks of a double click do not activate the row, but the `dblclick` event does. Enter
  // then clicks the focused button with a `detail` of 0, which makes the second call.
  await userEvent.dblClick(one(".cl-row__info-primary"));
  await userEvent.keyboard("{Enter}");
  expect(onRowActivate.mock.calls).toEqual([
    [0, GROUPS[0]],
    [0, GROUPS[0]],
  ]);
});
