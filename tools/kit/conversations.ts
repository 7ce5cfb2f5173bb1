/** The kit's page: the list of conversations and the composer's text field. */

import { addDays } from "#js/lib/days.ts";
import { h } from "#js/lib/dom.ts";
import { createConversationList } from "#js/ui/conversation-list.ts";
import { createGrowingField } from "#js/ui/growing-field.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { LONG_WORD } from "./payments.ts";
import { type Section, tell } from "./specimen.ts";

/**
 * Ages are in days before today, so the list falls into the same spans whenever the page is
 * opened.
 */
const CONVERSATIONS = [
  { id: "Household", age: 40, pinned: true },
  { id: "Where did my money go?", age: 0 },
  { id: LONG_WORD, age: 0 },
  { id: "A grocery budget", age: 1 },
  { id: "Last year's holiday", age: 200 },
];

/**
 * Taken from the data, where only one entry has pinned; in the others the type allows it to be
 * absent, so renderRow can read it from each.
 */
type Conversation = (typeof CONVERSATIONS)[number];

export function showConversations({ specimen }: Section): void {
  function list(caption: string, items: Conversation[], hasActions = false): void {
    const host = specimen(caption, { width: 280, boxed: true });
    const { render } = createConversationList<Conversation>(host, {
      label: caption,
      emptyText: "No conversations yet",
      // The time is worked out from the age on each rendering: an age of 1 gives this moment
      // yesterday.
      renderRow: ({ id, age, pinned }) => ({
        time: addDays(new Date(), -age),
        pinned,
        content: [h("span", { class: "quib-cut" }, id)],
        action: hasActions ? iconBtn("trash-2", "Delete", () => tell(`Delete ${id}`)) : undefined,
      }),
      // The caller keeps track of the open conversation, so the list is rendered again with the
      // new id. render is assigned by the time a row can be clicked.
      onOpen: ({ id }) => render(items, id),
    });
    // Starts with the second entry open; an empty list has none, and the id is then undefined.
    render(items, items[1]?.id);
  }

  function field(caption: string, text: string): void {
    const el = createGrowingField({
      label: caption,
      placeholder: "Message…",
      maxHeight: 120,
      sendKey: "enter",
      onSend: () => tell(el.value),
    });
    el.value = text;
    specimen(caption, { width: 280, boxed: true }).append(h("div", { class: "kit-padded" }, el));
  }

  list("By day", CONVERSATIONS);
  list("With an action", CONVERSATIONS, true);
  list("Empty", []);
  field("Empty field", "");
  field("Grown field", `Milk\nBread\n${LONG_WORD}`);
}
