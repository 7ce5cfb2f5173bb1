/** Welcomes the user at the first start on the desktop, and asks how they found Quibra. */

import { button, type Child, h } from "#js/lib/dom.ts";
import { tabStops } from "#js/lib/focus.ts";
import { icon } from "#js/lib/icons.ts";
import { textButton } from "#js/ui/controls.ts";
import { createOverlay } from "../kit/overlay.ts";
import { press } from "../kit/press.ts";

/**
 * The first of each pair is saved as the answer, the second is shown.
 */
const SOURCES = [
  ["friend", "From a friend"],
  ["search", "With a search engine"],
  ["article", "In an article or a video"],
  ["social", "On social media"],
  ["other", "In another way"],
] as const;
/**
 * Saved like any other answer, so a welcome that was skipped does not come back.
 */
const SKIPPED = "skipped";

/** The workspace is to be seen first. */
const DELAY_MS = 800;

const onboardingSubmit = textButton("Start", "primary", {
  id: "onboardingSubmit",
  disabled: true,
  ...press("submitOnboarding"),
});
/**
 * The shared name makes the radios one group, so the arrow keys move between them. Each is placed
 * in the label at the same index below.
 */
const radios = SOURCES.map(([value]) =>
  h("input", {
    type: "radio",
    name: "onboardingSource",
    value,
    onchange: () => selectOnboardingSource(value),
  }),
);
const options = SOURCES.map(([, label], index) =>
  h("label", { class: "onboarding-option quib-menu-row" }, radios[index], label),
);

/**
 * The position in this list is the index that welcomeGoTo takes, so next(1) in the first step
 * leads to the second.
 */
const steps = [
  step(
    "landmark",
    "Welcome to Quibra",
    h("p", {}, "See where your money goes: every payment of every account, in one place."),
    h("p", {}, "Your records stay on this computer. You need neither an account nor a bank login."),
    next(1),
  ),
  step(
    "upload",
    "Bring in your statements",
    h("p", {}, "Download them from your bank as CSV, OFX or QFX files, and press Import CSV."),
    h("p", {}, "Quibra names the merchants and sorts the payments into categories by itself."),
    next(2),
  ),
  step(
    "heart-handshake",
    "How did you find Quibra?",
    h("div", { role: "radiogroup", "aria-label": "How did you find Quibra?" }, ...options),
    h("p", { class: "welcome-note" }, "Your answer stays on this computer."),
    onboardingSubmit,
  ),
];
const dots = steps.map((_, index) =>
  button({
    class: "welcome-dot",
    "aria-label": `Step ${index + 1} of ${steps.length}`,
    ...press("welcomeGoTo", index),
  }),
);

const welcomeSteps = h("div", { id: "welcomeSteps" }, ...steps);
const panel = h(
  "div",
  { class: "welcome", "aria-label": "Welcome" },
  h("div", { class: "welcome-window" }, welcomeSteps),
  h(
    "footer",
    {},
    h("div", { id: "welcomeDots" }, ...dots),
    textButton("Skip", "ghost", press("dismissOnboarding")),
  ),
);
export const onboardingOverlay = h("div", { id: "onboardingOverlay" }, panel);

/**
 * Escape, Skip and Start all close the overlay and so save here. The promise is kept for
 * dismissOnboarding to wait on.
 */
const onClose = () => {
  saving = saveAnswer();
};
// The welcome comes up on its own, and only once. A press that was meant for the page must not end it.
const overlay = createOverlay(onboardingOverlay, panel, onClose, { staysOpenBeside: true });

let source: string | undefined;
/**
 * Tells a submitted choice from one that was only selected: choosing "friend" and then pressing
 * Escape saves "skipped".
 */
let isSubmitted = false;
let saving: Promise<void> | undefined;

/** Called once, at the end of the start-up. Any stored answer keeps the welcome away. */
export async function maybeShowOnboarding(): Promise<void> {
  const { onboarding } = globalThis.quib ?? {};
  // Without a host that can be asked, as in a plain browser, there is no welcome.
  if (!onboarding?.get || (await onboarding.get())) return;
  setTimeout(() => {
    // Comes before the opening, so the first step is in place and the others are inert when the
    // overlay appears.
    welcomeGoTo(0);
    overlay.open();
  }, DELAY_MS);
}

export function welcomeGoTo(index: number): void {
  // The steps move as one strip: index 2 shifts it by -200%, which brings the third into view.
  welcomeSteps.style.translate = `${-100 * index}%`;
  // Steps out of view are still in the document, and the Tab key would reach their buttons.
  for (const [place, each] of steps.entries()) each.inert = place !== index;
  for (const [place, dot] of dots.entries()) {
    dot.classList.toggle("active", place === index);
    dot.ariaCurrent = place === index ? "step" : null;
  }
  // An index without a step gives an empty list, and then nothing is focused.
  const [first] = steps[index] ? tabStops(steps[index]) : [];
  // The browser would otherwise scroll to where the step still is.
  if (overlay.isOpen()) first?.focus({ preventScroll: true });
}

/**
 * Setting checked from code fires no change event, so this does not call itself through the
 * radios.
 */
export function selectOnboardingSource(value: string): void {
  source = value;
  for (const [index, radio] of radios.entries()) {
    radio.checked = radio.value === value;
    options[index]?.classList.toggle("selected", radio.checked);
  }
  onboardingSubmit.disabled = false;
}

export async function submitOnboarding(): Promise<void> {
  if (source === undefined) return;
  // Has to be set before the overlay closes, because closing is what reads it and saves.
  isSubmitted = true;
  await dismissOnboarding();
}

export async function dismissOnboarding(): Promise<void> {
  overlay.close();
  // The overlay is gone by now. Waiting here only lets the caller know when the save has ended.
  await saving;
}

/** The welcome is closed already: whoever cannot save an answer is asked again at the next start. */
async function saveAnswer(): Promise<void> {
  const answer = isSubmitted && source !== undefined ? source : SKIPPED;
  // A failure is caught and logged here, so the promise that dismissOnboarding awaits does not
  // reject.
  try {
    await globalThis.quib?.onboarding?.save?.(answer);
  } catch (error) {
    console.error("[onboarding] The answer could not be saved:", error);
  }
}

function step(glyph: string, title: string, ...content: Child[]): HTMLElement {
  return h("section", { class: "welcome-step" }, icon(glyph), h("h2", {}, title), ...content);
}

function next(index: number): HTMLElement {
  return textButton("Next", "primary", press("welcomeGoTo", index));
}
