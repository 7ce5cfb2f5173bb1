/** The screen that lists the expense sessions. */

import { button, h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import type { SessionDoc } from "#js/store/expense-sessions.ts";
import { textButton } from "#js/ui/controls.ts";

/**
 * The list passes presses on through these calls and changes nothing itself. A deleted row stays
 * on the screen until `draw` gets a list without it.
 */
export interface SessionListActions {
  create(name: string): void;
  open(id: string): void;
  remove(id: string): void;
}

export function createSessionList({ create, open, remove }: SessionListActions) {
  const newSessionName = h("input", {
    id: "newSessionName",
    class: "quib-field",
    placeholder: "New session name",
    "aria-label": "New session name",
    autocomplete: "off",
  });
  const newSessionBtn = textButton("Create", "primary", {
    id: "newSessionBtn",
    // The name goes out as typed, neither trimmed nor checked, so it can be "".
    onclick: () => create(newSessionName.value),
  });
  const list = h("div", { class: "sessions-list" });

  // Opening and deleting are two buttons side by side, since a button may not contain another one.
  const rowOf = (session: SessionDoc) => {
    const { id, name, status, updatedAt } = session;
    // The time is shown in the language and time zone of the browser.
    const facts = `${status} · updated ${new Date(updatedAt).toLocaleString()}`;
    const props = { "data-session-id": id };
    return h(
      "div",
      { class: "sessions-row", "data-key": id },
      button(
        { class: "session-open", ...props, onclick: () => open(id) },
        h("span", { class: "quib-cut" }, name),
        h("span", { class: "sessions-facts" }, facts),
      ),
      button(
        {
          class: "session-delete quib-icon-btn",
          ...props,
          "data-tip": "Delete",
          "aria-label": `Delete ${name}`,
          onclick: () => remove(id),
        },
        "×",
      ),
    );
  };

  return {
    element: h(
      "div",
      { class: "sessions-screen" },
      h("div", { class: "sessions-bar" }, newSessionName, newSessionBtn),
      list,
    ),

    /** Called when this screen takes the place of the other one. */
    enter(): void {
      // Only entering the screen empties the field. `draw` leaves it alone, so a redraw keeps a
      // name that is half typed.
      newSessionName.value = "";
      newSessionName.focus();
    },

    // Replaces all rows at once. Without sessions the list holds one paragraph instead, so it is
    // not left blank.
    draw(sessions: readonly SessionDoc[]): void {
      const text = "No sessions yet. Create one to start a resumable review workflow.";
      const rows = sessions.length > 0 ? sessions.map(rowOf) : [h("p", {}, text)];
      keepingFocus(list, () => setChildren(list, ...rows));
    },
  };
}
