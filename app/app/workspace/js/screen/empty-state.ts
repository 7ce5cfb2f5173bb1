/** What Transactions shows while there are none. */

import { messageOf } from "@quibra/common";
import { h } from "#js/lib/dom.ts";
import { emptyState as nextStep } from "#js/ui/controls.ts";
import { DataOps } from "../data-ops/data-ops.ts";
import { addNotification } from "../state/notices.ts";
import { getSection, showSection } from "../state/sections.ts";
import { tableSkeleton, tableWrap } from "./table/elements.ts";

const ON_DESKTOP =
  "Import a bank statement, or save it into ~/Downloads/quibra/ACCOUNT/. Its payments appear here.";
const IN_BROWSER = "Import a bank statement, and its payments appear here.";
const IN_DEMO = "Load the sample household to look around.";

export const emptyActions = h(
  "div",
  { id: "emptyActions" },
  nextStep(nextStepText(), ...DataOps.getEmptyStateHTML()),
);
export const emptyState = h(
  "div",
  { id: "emptyState", hidden: true },
  h("h2", { class: "empty-state__title" }, "No transactions yet"),
  emptyActions,
);

function nextStepText(): string {
  if (DataOps.isDemo) return IN_DEMO;
  return globalThis.quib ? ON_DESKTOP : IN_BROWSER;
}

/** Tells why the start has failed, also in place of the rows if these have not been read. */
export function showLoadFailure(error: unknown): void {
  const isLoaded = !tableWrap.ariaBusy;
  const title = isLoaded
    ? "Quibra has not started completely"
    : "Quibra could not load your transactions";
  const body = messageOf(error);
  addNotification({ severity: "error", title, body });
  // The other sections are still blank, and none can be opened after a failed start.
  if (!getSection()) showSection("transactions");
  if (isLoaded) return;
  tableWrap.ariaBusy = null;
  tableSkeleton.ariaHidden = null;
  tableSkeleton.replaceChildren(h("p", { class: "empty-state" }, `${title}: ${body}`));
}
