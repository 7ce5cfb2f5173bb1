/** The chip that says what the assistant may see, and the popover in which the user changes it. */

import { setActiveContextMode } from "#js/chat/chat-tools.ts";
import {
  type ContextMode,
  MODE_AGGREGATES,
  MODE_PROMPT_ONLY,
  MODE_RAW_LINES,
} from "#js/chat/chat-types.ts";
import { button, h } from "#js/lib/dom.ts";
import { icon } from "#js/lib/icons.ts";
import { type OpenedPopover, openPopover } from "#js/lib/popover.ts";

export interface SharingChip {
  el: HTMLElement;
  /**
   * Does nothing if the popover was never opened.
   */
  closePopover(): void;
}

/**
 * The Record type demands a label for each mode, so a new mode without one does not compile.
 */
const LABELS: Record<ContextMode, string> = {
  [MODE_PROMPT_ONLY]: "No data shared",
  [MODE_AGGREGATES]: "Summary on",
  [MODE_RAW_LINES]: "Raw rows on",
};

const TITLE = "Context shared";

/** A new chip shares nothing, and applies that at once, also to a turn that is still running. */
export function createSharingChip(): SharingChip {
  const label = h("span");
  const el = button(
    {
      class: "chat-chip",
      "data-tip": "Privacy & Context",
      "aria-haspopup": "dialog",
      "aria-expanded": "false",
      onclick: togglePopover,
    },
    icon("shield"),
    label,
  );
  // The two boxes hold the choice, and the mode, the label and the highlight are derived from
  // them.
  const summary = h("input", { type: "checkbox", onchange: applyChoice });
  const rawRows = h("input", { type: "checkbox", onchange: applyChoice });
  // Built once and handed over at each opening, so the boxes keep their ticks while the popover is
  // closed.
  const dialog = h(
    "div",
    { class: "chat-sharing", role: "dialog", "aria-label": TITLE },
    h("div", { class: "quib-caption" }, TITLE),
    renderOption(
      summary,
      "Include current view summary",
      "Top categories + monthly totals (no merchant names, no rows).",
    ),
    renderOption(
      rawRows,
      "Include raw rows (advanced)",
      "Lets the assistant fetch matching transactions when answering.",
    ),
  );
  let popover: OpenedPopover | undefined;

  function applyChoice(): void {
    rawRows.disabled = !summary.checked;
    // Without this, unticking the summary and ticking it again would share raw rows that the user
    // had not chosen anew.
    rawRows.checked &&= summary.checked;
    const sharing = rawRows.checked ? MODE_RAW_LINES : MODE_AGGREGATES;
    // The summary decides first: without it the mode is prompt only, whatever the other box says.
    const mode = summary.checked ? sharing : MODE_PROMPT_ONLY;
    setActiveContextMode(mode);
    label.textContent = LABELS[mode];
    el.classList.toggle("is-active", summary.checked);
  }

  function togglePopover(): void {
    // The popover can also close by other means, which leaves this variable set. The aborted
    // signal tells that case apart, so the next click opens it again.
    if (popover && !popover.signal.aborted) popover.close();
    else {
      popover = openPopover(dialog, {
        anchor: el,
        trigger: el,
        side: "above",
        closesOnEscape: false,
      });
    }
  }

  // Creating the boxes fires no change event, so the first state is applied by hand. This also
  // fills the empty label and disables the raw rows.
  applyChoice();
  return { el, closePopover: () => popover?.close() };
}

function renderOption(box: HTMLInputElement, name: string, explanation: string): HTMLElement {
  const text = h("span", {}, name, h("small", {}, explanation));
  return h("label", { class: "quib-menu-row" }, box, text);
}
