/** The menus of the conditions that were in force before: beside the filter bar, and in the toolbar. */

import { button, type Child, h, setChildren } from "#js/lib/dom.ts";
import { moveFocus } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { iconBtn } from "#js/ui/icon-btn.ts";
import { reuseSet } from "../../actions/conditions.ts";
import {
  getByFrequency,
  getRecent,
  type TableFilterHistoryEntry,
} from "../../actions/table-filter-history.ts";
import { DropdownButton } from "../../kit/dropdown.ts";
import { press } from "../../kit/press.ts";

const NAME = "Filter history";

/** The keys of the drawn entries. An item knows only its position among them. */
let _tblHistIdxMap: string[] = [];

/**
 * Both menus draw the same history and differ in where they stand. Only the button in the toolbar
 * gets an id.
 */
const barMenu = createMenu("tblFltHistPanel");
const toolbarMenu = createMenu("tblFltHistPanelTb", "tblFltHistTbBtn");

/** Stands beside the filter bar. */
export const barHistory = barMenu.wrapEl;

/** For the toolbar. */
export const tblFltHistBtnWrap = toolbarMenu.wrapEl;
tblFltHistBtnWrap.id = "tblFltHistBtnWrap";

export function _toggleTblHistDropdown(source?: "toolbar"): void {
  (source === "toolbar" ? toolbarMenu : barMenu).toggle();
}

/** Puts the conditions of an entry in force. The entry is given by its position or by its key. */
export function _applyTblHistItem(idxOrKey: number | string): void {
  // A string of digits counts as a position just as a number does, so a key has to contain
  // something else.
  const isPosition = /^\d+$/.test(String(idxOrKey));
  // Both menus share this map, so positions refer to the menu that was drawn last. One beyond the
  // end gives undefined, finds no entry and changes nothing.
  const key = isPosition ? _tblHistIdxMap[Number(idxOrKey)] : idxOrKey;
  const entry = [...getRecent(), ...getByFrequency()].find((each) => each.key === key);
  if (!entry) return;
  // The item does not say which menu it was pressed in, so both are closed.
  for (const menu of [barMenu, toolbarMenu]) menu.close();
  reuseSet(entry.filters);
}

function createMenu(id: string, buttonId?: string): DropdownButton {
  const btnEl = iconBtn("history", NAME);
  btnEl.classList.add("tbl-flt-hist-btn");
  btnEl.ariaHasPopup = "menu";
  if (buttonId) btnEl.id = buttonId;
  const panelEl = h("div", {
    id,
    class: "tbl-flt-hist-panel",
    role: "menu",
    "aria-label": NAME,
    onkeydown: (event) => void moveFocus(event, itemsOf(panelEl), "column"),
  });
  return DropdownButton({
    wrapEl: h("div", {}, btnEl, panelEl),
    btnEl,
    panelEl,
    align: "right",
    onOpen() {
      // Drawn at each opening, and before the focus is set, because the items to focus do not
      // exist until then.
      _renderTblFilterHistory(panelEl);
      panelEl.classList.add("visible");
      (itemsOf(panelEl)[0] ?? panelEl).focus();
    },
    onClose: () => panelEl.classList.remove("visible"),
  });
}

function itemsOf(panel: HTMLElement): HTMLElement[] {
  return [...panel.querySelectorAll("button")];
}

function _renderTblFilterHistory(panel: HTMLElement): void {
  const [recent, often] = [getRecent(), getByFrequency()];
  // Must follow the order of the groups below. With three recent entries the first one used often
  // has position 3, which is why that group starts at recent.length.
  _tblHistIdxMap = [...recent, ...often].map(({ key }) => key);
  const none = h("div", { role: "menuitem", "aria-disabled": "true" }, "No filter history yet");
  setChildren(
    panel,
    ...group("Recent", "clock", recent, 0),
    ...group("Used often", "repeat", often, recent.length),
    recent.length === 0 && none,
  );
  drawIcons(panel);
}

function group(
  heading: string,
  glyph: string,
  entries: readonly TableFilterHistoryEntry[],
  from: number,
): Child[] {
  // An empty list leaves out its heading too.
  if (entries.length === 0) return [];
  // The index starts at 0 in each group, so "from" is added to make it a position in the shared
  // map.
  const items = entries.map(({ label, count }, index) =>
    button(
      { class: "quib-menu-row", role: "menuitem", ...press("_applyTblHistItem", from + index) },
      icon(glyph),
      h("span", { class: "tbl-flt-name quib-cut", title: label }, label || "(unnamed filter)"),
      h("span", { class: "tbl-flt-count" }, `${count}×`),
    ),
  );
  const caption = h("div", { class: "quib-caption", "aria-hidden": "true" }, heading);
  return [h("div", { role: "group", "aria-label": heading }, caption, ...items)];
}
