/** The questions that are asked above the sessions: for a category, and for a new step. */

import { ALL_WIZARDS, type SessionTransaction, type Wizard } from "@quibra/sessions";
import { h } from "#js/lib/dom.ts";
import { alphabetical } from "#js/lib/text.ts";
import { labelled, textButton } from "#js/ui/controls.ts";
import { createLayer } from "./layer.ts";
import { dismissSessions, isSessionsOnTop } from "./overlay.ts";
import { offer } from "./select.ts";

export interface Labels {
  cat: string;
  /** "" for none. */
  sub: string;
}

/**
 * The title may be "", as the dialog leaves it optional.
 */
export interface NewStep {
  title: string;
  wizard: Wizard;
}

/**
 * What ask() needs to show one dialog. The type parameter ties the result of read() to what the
 * caller's promise resolves to.
 */
interface Question<Answer> {
  /** Names the dialog and its buttons. */
  id: string;
  title: string;
  fields: HTMLElement[];
  submitLabel: string;
  /** Returns undefined if something is still missing. The dialog then stays open. */
  read(): Answer | undefined;
}

/** Offers the categories of the payments, and the suggested one. */
export function askCategory(
  transactions: readonly SessionTransaction[],
  suggestion: { cat: string | null; sub: string | null },
): Promise<Labels | undefined> {
  const subsOf = new Map<string, Set<string>>();
  // The suggestion goes first, so its category is offered even if no payment has it. With
  // Food/Snacks suggested and payments in Food/Lunch and in Travel without a subcategory, this
  // gives Food with Snacks and Lunch, and Travel with none.
  for (const { cat, sub } of [suggestion, ...transactions]) {
    if (!cat) continue;
    const subs = subsOf.get(cat) ?? new Set();
    if (sub) subs.add(sub);
    subsOf.set(cat, subs);
  }

  const catPick = h("select", { id: "catPick", class: "quib-field", onchange: offerSubs });
  const subPick = h("select", { id: "subPick", class: "quib-field" });
  // The category has to be offered before offerSubs() runs, which reads the selected value.
  offer(catPick, "— select —", sorted(subsOf.keys()), suggestion.cat);
  offerSubs();

  function offerSubs(): void {
    // The suggested subcategory is preselected only under its own category. Once the user picks
    // another category, the choice falls back to none.
    const isSuggested = catPick.value === suggestion.cat;
    const subs = sorted(subsOf.get(catPick.value) ?? []);
    offer(subPick, "— none —", subs, isSuggested ? suggestion.sub : null);
  }

  return ask({
    id: "cat",
    title: "Choose category",
    fields: [labelled("Category", catPick), labelled("Subcategory", subPick)],
    submitLabel: "Apply",
    read: () => (catPick.value ? { cat: catPick.value, sub: subPick.value } : undefined),
  });
}

export function askStep(): Promise<NewStep | undefined> {
  const placeholder = "e.g. Groceries review";
  const stepTitle = h("input", {
    id: "stepTitle",
    class: "quib-field",
    placeholder,
    autocomplete: "off",
  });
  const stepWizard = h("select", { id: "stepWizard", class: "quib-field" });
  offer(stepWizard, "— select —", ALL_WIZARDS);
  return ask({
    id: "step",
    title: "Add step",
    fields: [labelled("Title (optional)", stepTitle), labelled("Wizard", stepWizard)],
    submitLabel: "Add step",
    read() {
      // The lookup narrows the select's string to a Wizard. While the placeholder is selected it
      // finds nothing, and the undefined keeps the dialog open.
      const wizard = ALL_WIZARDS.find((name) => name === stepWizard.value);
      return wizard && { title: stepTitle.value.trim(), wizard };
    },
  });
}

/** Resolves to undefined if the user cancels. Escape dismisses the sessions too. */
async function ask<Answer>(question: Question<Answer>): Promise<Answer | undefined> {
  // While the question was being prepared, the user may have dismissed the sessions or asked again.
  if (!isSessionsOnTop()) return undefined;
  const { id, title, fields, submitLabel, read } = question;

  // The promise is settled by finish(), whether through a valid submit, Cancel or the layer's
  // callback. A promise settles only once, so if finish() runs again, the first answer stands.
  return new Promise((resolve) => {
    const form = h(
      "form",
      {
        class: "sessions-question",
        "aria-label": title,
        onsubmit(event) {
          // Without this the browser would submit the form itself and leave the page.
          event.preventDefault();
          const answer = read();
          if (answer) finish(answer);
        },
      },
      h("h2", {}, title),
      ...fields,
      h(
        "footer",
        {},
        textButton("Cancel", "ghost", { id: `${id}Cancel`, onclick: () => finish() }),
        textButton(submitLabel, "primary", { id: `${id}Ok`, type: "submit" }),
      ),
    );
    const element = h("div", { class: "sessions-question-layer" }, form);
    // The question is finished before the sessions are dismissed, so its own layer is closed
    // before the one beneath it. Ways of closing other than Escape leave the sessions open.
    const layer = createLayer(element, form, (how) => {
      finish();
      if (how === "escape") dismissSessions("escape");
    });
    layer.open();

    function finish(answer?: Answer): void {
      layer.close();
      element.remove();
      resolve(answer);
    }
  });
}

function sorted(names: Iterable<string>): string[] {
  return alphabetical(names, (name) => name);
}
