/** The date field that moves Home's as-of, with the way back to the latest day. */

import { dayFormat, dayText, endOfDay, parseDate } from "#js/lib/days.ts";
import { h } from "#js/lib/dom.ts";
import { textButton } from "#js/ui/controls.ts";

export interface AsOfBar {
  el: HTMLElement;
  show(latest: Date, chosen: Date | undefined): void;
}

const mediumDate = dayFormat({ dateStyle: "medium" });

/** `choose` gets the end of the picked day, or undefined for the latest day. */
export function createAsOfBar(choose: (asOf: Date | undefined) => void): AsOfBar {
  let shownDay = "";
  /** The field reports every digit. Setting its value meanwhile would discard the typed ones. */
  let isTyping = false;

  const field = h("input", {
    type: "date",
    class: "quib-field",
    onkeydown: () => {
      isTyping = true;
    },
    onchange() {
      const day = parseDate(field.value);
      choose(day && endOfDay(day));
    },
    onblur() {
      isTyping = false;
      field.value = shownDay;
    },
  });
  const hint = h("span", { class: "home-as-of__hint" });
  const reset = textButton("", undefined, {
    onclick() {
      // The button is about to disappear.
      field.focus();
      choose(undefined);
    },
  });

  function show(latest: Date, chosen: Date | undefined): void {
    shownDay = dayText(chosen ?? latest);
    if (field.max !== dayText(latest)) field.max = dayText(latest);
    if (!isTyping) field.value = shownDay;
    hint.textContent = `Latest data ${mediumDate(latest)}`;
    hint.hidden = Boolean(chosen);
    reset.textContent = `Latest (${mediumDate(latest)})`;
    reset.hidden = !chosen;
  }

  const el = h("div", { class: "home-as-of" }, h("label", {}, "As of", field), hint, reset);
  return { el, show };
}
