/** Draws Home, Accounts and Bills: each when it is opened, and again when its rows have changed. */

import { closeAllDropdowns } from "../kit/dropdown.ts";
import { onNextFrame } from "../kit/frames.ts";
import { closeMenu } from "../kit/menu.ts";
import { dropSecondClick } from "../kit/second-click.ts";
import { renderAccounts } from "../sections/accounts.ts";
import { renderBillsSection } from "../sections/bills.ts";
import { renderHome } from "../sections/home/home.ts";
import { events } from "../state/events.ts";
import { getSection, onSectionChange, type SectionName, setSection } from "../state/sections.ts";
import { state } from "../state/state.ts";
import { mobileList } from "./mobile/list.ts";
import { expandRow } from "./table/detail.ts";
import { topRowOf } from "./table/selection.ts";

const DRAW: Partial<Record<SectionName, () => void>> = {
  home: () => renderHome({ data: state.ALL_DATA }),
  accounts: () => renderAccounts({ data: state.ALL_DATA }),
  bills: () => void renderBillsSection(),
};

let drawnRows = state.ALL_DATA;

/** Called once, after `initSections`. Draws the section that is shown already. */
export function drawSections(): void {
  drawSection();
  onSectionChange(() => {
    // They belong to the section that was left, and a key can change it while they are open.
    closeAllDropdowns();
    closeMenu();
    drawSection();
  });
  events.on("filtered", () => {
    if (state.ALL_DATA !== drawnRows) drawSection();
  });
  events.on("prices", () => {
    if (getSection() === "bills") drawSection();
  });
}

/** Shows the payment in the table with its details open, unless it is filtered out. */
export function _homeNavToTx(txId: number): void {
  const drawnRow = () =>
    state.isMobile ? mobileList.querySelector(`[data-id="${txId}"]`) : topRowOf(txId);
  dropSecondClick();
  setSection("transactions");
  onNextFrame(() => {
    if (!drawnRow()) return;
    expandRow(txId);
    drawnRow()?.scrollIntoView({ block: "center" });
  });
}

function drawSection(): void {
  drawnRows = state.ALL_DATA;
  DRAW[getSection() ?? "transactions"]?.();
}
