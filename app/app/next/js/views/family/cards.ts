/** The cards that the pane shows when it has no messages to show. */

import { button, type Child, h } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { registerActions } from "#js/registry.ts";

// The registry dispatches every `data-action` of the page, so it must know the invitation's.
const invitations = new WeakMap<HTMLElement, () => void>();
// The handler is registered once, when the module loads, and finds the callback by the button that
// was pressed. The map holds its keys weakly, so a discarded card needs no cleanup, and a button
// without an entry does nothing.
registerActions("family", { invite: (_event, element) => invitations.get(element)?.() });

export function renderOnboarding(onName: (name: string) => void): HTMLElement {
  const input = h("input", {
    class: "family-onboarding__input quib-field",
    id: "family-name-input",
    type: "text",
    required: true,
    placeholder: "e.g. Alex",
    autocomplete: "given-name",
  });

  function onsubmit(event: SubmitEvent): void {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    const name = input.value.trim();
    // `required` accepts a field of blanks, so the trimmed name is tested again. `onName`
    // therefore gets a name that is not empty and has no blanks around it.
    if (name) onName(name);
  }

  const submit = { class: "family-onboarding__cta quib-btn quib-btn--primary", type: "submit" };
  return h(
    "div",
    { class: "family-onboarding" },
    emblem(),
    h("h2", { class: "family-onboarding__title" }, "Welcome to Family chat"),
    h(
      "p",
      { class: "family-onboarding__sub" },
      "A private chat with the people you share your finances with. Messages stay between household members — nothing is sent to a Quib server.",
    ),
    h(
      "form",
      { class: "family-onboarding__form", onsubmit },
      h("label", { for: input.id }, "Your name"),
      input,
      h("button", submit, "Get started"),
    ),
  );
}

export function renderEmptyHousehold(onInvite: () => void): HTMLElement {
  const props = { class: "family-empty__cta quib-btn quib-btn--primary", "data-action": "invite" };
  const invite = button(props, icon("user-plus"), "Invite a member");
  // The callback belongs to this one button, so a card that is drawn again calls the `onInvite` it
  // was given.
  invitations.set(invite, onInvite);
  const card = renderNotice(
    "No conversations yet",
    "Invite the people you share your finances with so you can talk to them right inside Quibra.",
    invite,
  );
  // `renderNotice` begins with the title, so the emblem has to be put in front afterwards.
  card.prepend(emblem());
  return card;
}

/**
 * `step` comes last, and a notice that asks nothing of the user leaves it out.
 */
export function renderNotice(title: string, text: string, step?: Child): HTMLElement {
  return h(
    "div",
    { class: "family-empty" },
    h("h2", { class: "family-empty__title" }, title),
    h("p", { class: "family-empty__sub" }, text),
    step,
  );
}

function emblem(): HTMLElement {
  return h("span", { class: "family-emblem" }, icon("users"));
}
