/** The screen for the steps of a session, with the groups of the current step. */

import { ALL_WIZARDS, type SessionCluster, type Wizard } from "@quibra/sessions";
import { button, classes, h, setChildren } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { formatMoney } from "#js/lib/money.ts";
import type { SessionDoc, SessionStepDoc } from "#js/store/expense-sessions.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { fillInSteps } from "../../kit/long-list.ts";
import { offer } from "./select.ts";

/**
 * The screen only reports what the user did. Its owner does the work and then calls `draw` with
 * the new state.
 */
export interface StepActions {
  leave(): void;
  addStep(): void;
  goToStep(id: string): void;
  chooseWizard(wizard: Wizard | null): void;
  runWizard(): void;
  categorize(cluster: SessionCluster): void;
}

/**
 * `step` must be one of `steps`, since its chip is found by comparing ids.
 */
export interface ShownSession {
  session: SessionDoc;
  steps: readonly SessionStepDoc[];
  /** The current step. */
  step: SessionStepDoc;
}

/** The height of a group whose texts need no second line, in pixels. */
const ROW_HEIGHT = 54;

/**
 * Looked up by the status of a step, so a new status needs a mark here.
 */
const MARKS = { completed: "✓", stale: "!", open: "○" };

/**
 * The elements are made once and `draw` refills them, so the select and the scroll position of the
 * list last from one draw to the next.
 */
export function createStepView(actions: StepActions) {
  const { leave, addStep, goToStep, chooseWizard, runWizard, categorize } = actions;

  const name = h("h3", { class: "quib-cut" });
  const chips = h("div", { class: "step-chips" });
  const wizardSelect = h("select", {
    id: "wizardSelect",
    class: "quib-field",
    // The option "Choose…" has the value "", which matches no wizard and so gives null. That takes
    // the wizard off the step.
    onchange: () => chooseWizard(ALL_WIZARDS.find((each) => each === wizardSelect.value) ?? null),
  });
  const runWizardBtn = textButton("Run wizard", "primary", {
    id: "runWizardBtn",
    onclick: runWizard,
  });
  const clusterList = h("div", { id: "clusterList" });
  // The step drawn last, which tells a redraw of the same step from a move to another one.
  let shownStepId = "";

  const element = h(
    "div",
    { class: "sessions-screen" },
    h(
      "div",
      { class: "sessions-bar" },
      textButton("← All sessions", "ghost", { id: "backToListBtn", onclick: leave }),
      name,
      textButton("+ Add step", undefined, { id: "addStepBtn", onclick: addStep }),
      textButton("Pause", undefined, { id: "closeSessionBtn", onclick: leave }),
    ),
    chips,
    h(
      "div",
      { id: "stepBody" },
      h("div", { class: "sessions-bar" }, labelled("Wizard", wizardSelect), runWizardBtn),
      clusterList,
    ),
  );

  // A step without a title shows its wizard, such as "tags", and one with neither shows "Scope".
  function chipOf(step: SessionStepDoc, isCurrent: boolean): HTMLElement {
    const { id, status, title, wizard } = step;
    return button(
      {
        class: "step-chip",
        "data-step-id": id,
        "data-key": id,
        "aria-current": isCurrent && "step",
        onclick: () => goToStep(id),
      },
      `${MARKS[status]} ${title || wizard || "Scope"}`,
    );
  }

  // A finished group keeps a working button, so its category can be changed later.
  function clusterRow(cluster: SessionCluster, isDone: boolean): HTMLElement {
    const { id, label } = cluster;
    const word = isDone ? "Redo" : "Categorize";
    return h(
      "div",
      { class: classes("sessions-row", isDone && "is-done"), "data-key": id },
      h(
        "div",
        { class: "cluster-text" },
        h("div", { class: "quib-cut" }, label),
        h("div", { class: "sessions-facts" }, factsOf(cluster)),
      ),
      button(
        {
          class: "quib-btn categorize-btn",
          "data-cluster-id": id,
          "aria-label": `${word} ${label}`,
          // Hands over the group as it was drawn, which may be older than what is stored.
          onclick: () => categorize(cluster),
        },
        word,
      ),
    );
  }

  return {
    element,

    /** Called when this screen takes the place of the other one. */
    enter: () => wizardSelect.focus(),

    draw({ session, steps, step }: ShownSession): void {
      // Within `draw`, `actions` means what was applied in this step, not the callbacks given to
      // `createStepView`.
      const { wizard, clusters, actions } = step;
      name.textContent = session.name;
      // The chips are built anew on each draw, which would otherwise lose the focus of the one
      // just pressed.
      keepingFocus(chips, () =>
        setChildren(chips, ...steps.map((each) => chipOf(each, each.id === step.id))),
      );
      // Setting the select on each draw also undoes a choice that could not be stored.
      offer(wizardSelect, "Choose…", ALL_WIZARDS, wizard);
      runWizardBtn.disabled = wizard === null;

      // Only another step starts at the top. After a group is categorised the same step is drawn
      // again, and the user keeps their place. The comparison has to come before the id is
      // updated.
      if (step.id !== shownStepId) clusterList.scrollTop = 0;
      shownStepId = step.id;
      // A group is done once an action names its id. With two groups and an action for the first,
      // the buttons read "Redo" and "Categorize".
      const done = new Set(actions.map(({ clusterId }) => clusterId));
      keepingFocus(clusterList, () =>
        fillInSteps(clusterList, clusters, (cluster) => clusterRow(cluster, done.has(cluster.id)), {
          element: clusterList,
          rowHeight: ROW_HEIGHT,
        }),
      );
      if (clusters.length === 0) clusterList.append(h("p", {}, emptyText(wizard)));
    },
  };
}

/**
 * The subcategory counts only along with a category: "Dining" and "Coffee" give "Dining · Coffee",
 * while "Coffee" alone gives no suggestion at all.
 */
function factsOf({ memberCount, totalAmount, suggestedCat, suggestedSub }: SessionCluster): string {
  const total = formatMoney(totalAmount, { form: "whole", language: "en-US" });
  const suggested = [suggestedCat, suggestedCat && suggestedSub].filter(Boolean).join(" · ");
  const facts = `${memberCount} txns · ${total}`;
  return suggested ? `${facts} · suggested: ${suggested}` : facts;
}

/**
 * Names the user's next move: pick a wizard first, then run it.
 */
function emptyText(wizard: Wizard | null): string {
  return wizard ? "Click Run wizard to compute clusters." : "Pick a wizard above to see clusters.";
}
