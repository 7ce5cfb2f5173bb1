/*
 * Runs the conversation list in a real browser page, because focus, key presses and the timing of
 * a pointer press are what is under test. The first test checks the day boundaries of `bucketFor`
 * alone. The others render rows into a stage, act on them, and compare both the rows shown and the
 * calls that reached the spies.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { bucketFor, createConversationList } from "./conversation-list.ts";
import { iconBtn } from "./icon-btn.ts";
import { grab, one, seriousAxeFindings, stage, texts } from "./testing.ts";

test.each([
  ["2025-04-02T09:00", "today"],
  ["2025-03-31T23:59", "yesterday"],
  ["2025-03-25T00:00", "week"],
  ["2025-03-24T23:59", "month"],
  ["2025-03-02T00:00", "month"],
  ["2025-03-01T23:59", "older"],
])("just after midnight on April 1, %s is in the group %s", (time, group) => {
  // Calendar days count here, not hours: 23:59 on March 31 is two minutes earlier but already
  // "yesterday". March 25 is 7 days back and still "week", March 2 is 30 days back and still
  // "month".
  expect(bucketFor(new Date(time), new Date("2025-04-01T00:01"))).toBe(group);
});

test("rows and their actions work from the keyboard, and keep the focus over a render", async () => {
  const [onOpen, onDelete] = [vi.fn(), vi.fn()];
  const list = createConversationList<{ id: string }>(stage(), {
    label: "Conversations",
    emptyText: "None",
    renderRow: ({ id }) => ({
      time: id === "new" ? new Date() : new Date(0),
      pinned: id === "kept",
      content: [id],
      action: iconBtn("x", "Delete", () => onDelete(id)),
    }),
    onOpen,
  });
  const items = [{ id: "new" }, { id: "old" }, { id: "kept" }];
  list.render(items, "new");
  const shown = texts(".conversation-list__label, [role=option]");
  expect(shown).toEqual(["Pinned", "kept", "Today", "new", "Older", "old"]);
  expect(await seriousAxeFindings()).toEqual([]);

  one("[aria-selected=true]").focus();
  await userEvent.keyboard("{ArrowDown}{Enter}{Tab}");
  // The focus is on the Delete button of "old" when this render replaces every row. The next Enter
  // reaches `onDelete` only if the focus moves to the new button of the same item.
  list.render(items, "old");
  await userEvent.keyboard("{Enter}");
  expect([onOpen.mock.calls, onDelete.mock.calls]).toEqual([[[{ id: "old" }]], [["old"]]]);

  list.render([]);
  expect(texts("[role=listbox] [role=option]")).toEqual(["None"]);
});

test("a render between the press and the release costs neither the click nor the render", async () => {
  const onOpen = vi.fn();
  const list = createConversationList<{ id: string }>(stage(), {
    label: "Conversations",
    emptyText: "None",
    renderRow: ({ id }) => ({ time: new Date(), content: [id] }),
    onOpen,
  });
  list.render([{ id: "first" }]);
  const press = await grab(one("[role=option]"));
  list.render([{ id: "first" }, { id: "second" }]);
  await press.release();
  // The held render runs from a timer after the release, so the second row appears a little later
  // and has to be polled for.
  await expect.poll(() => texts("[role=option]")).toEqual(["first", "second"]);
  expect(onOpen.mock.calls).toEqual([[{ id: "first" }]]);
});
