/** The list of accounts, under its toolbar button and in the sidebar, and renaming in place. */

import { button, h, setChildren, stop } from "#js/lib/dom.ts";
import { keepingFocus } from "#js/lib/focus.ts";
import { drawIcons, icon } from "#js/lib/icons.ts";
import { addOverlay } from "#js/lib/overlays.ts";
import { renameAcct } from "../../actions/account-names.ts";
import { toggleAcct } from "../../actions/accounts.ts";
import { DropdownButton } from "../../kit/dropdown.ts";
import { press } from "../../kit/press.ts";
import type { AccountEntry } from "../../model/pipeline.ts";
import { state } from "../../state/state.ts";
import { showAcctContextMenu } from "../menus/account-menu.ts";
import { acctSideClearBtn, acctSideList, toggleSidePane } from "../sidebar/accounts.ts";

const SEARCH_PAUSE_MS = 80;

const acctPartial = h("span", { id: "acctPartial", class: "ws-dot", hidden: true });
const acctBtn = button(
  { id: "acctBtn", class: "acct-btn", "aria-label": "Accounts" },
  icon("landmark"),
  acctPartial,
);
const acctSearchInput = h("input", {
  id: "acctSearchInput",
  class: "quib-field",
  type: "text",
  placeholder: "Search accounts…",
  "aria-label": "Search accounts",
  autocomplete: "off",
  spellcheck: "false",
});
const acctList = h("div", { id: "acctList" });
const acctPanel = h(
  "div",
  { id: "acctPanel", role: "dialog", "aria-label": "Accounts" },
  acctSearchInput,
  acctList,
  h(
    "footer",
    {},
    button({ class: "quib-btn quib-btn--ghost", ...press("selectAllAccts") }, "Select all"),
    button({ class: "quib-btn quib-btn--ghost", ...press("clearAllAccts") }, "Clear"),
  ),
);

/** For the toolbar. */
export const acctDropdown = h("div", { id: "acctDropdown" }, acctBtn, acctPanel);

/** The field of the renaming that is under way. */
let renaming: HTMLElement | undefined;

export function wireAccounts(): void {
  DropdownButton({
    wrapEl: acctDropdown,
    btnEl: acctBtn,
    panelEl: acctPanel,
    onOpen() {
      showWholeList();
      acctSearchInput.focus();
    },
    // The search narrows the sidebar's list too, where nothing would tell why. Without a search, the list
    // stays as it is, because the press that closes the dropdown may be on one of its accounts.
    onClose() {
      if (acctSearchInput.value !== "") showWholeList();
    },
  });
  let timer: ReturnType<typeof setTimeout> | undefined;
  acctSearchInput.addEventListener("input", () => {
    clearTimeout(timer);
    timer = setTimeout(filterAcctList, SEARCH_PAUSE_MS);
  });
}

/** Draws everything that shows the accounts, as `state` has them. */
export function renderAccounts(): void {
  filterAcctList();
  updateAcctBtn();
  acctDropdown.hidden = state.ALL_DATA.length === 0;
}

export function filterAcctList(): void {
  renderAcctList(acctSearchInput.value);
}

export function renderAcctList(filter = ""): void {
  acctSideClearBtn.hidden = isWhole();
  // A new list would take the field away, which then loses the focus and commits a half-typed name.
  if (renaming === document.activeElement) return;
  const wanted = filter.toLowerCase();
  const kept = state.ACCOUNTS.filter(({ label }) => label.toLowerCase().includes(wanted));
  for (const list of [acctList, acctSideList]) {
    keepingFocus(list, () => setChildren(list, ...kept.map(item)));
    drawIcons(list);
  }
}

export function updateAcctBtn(): void {
  acctPartial.hidden = isWhole();
}

export function toggleAcctSidePane(): void {
  if (toggleSidePane()) showWholeList();
}

/** Puts a field in the place of the account's name. */
export function startRenameAcct(label: string): void {
  const rows = [acctList, acctSideList].flatMap((list) => [...list.children]);
  const row = rows.find((each) => {
    return each.getAttribute("data-acct-label") === label && each.checkVisibility();
  });
  const name = row?.querySelector(".acct-name");
  if (!row || !name) return;

  const life = new AbortController();
  const { signal } = life;
  const field = h("input", {
    class: "quib-field acct-rename-input",
    type: "text",
    value: label,
    "aria-label": `New name for ${label}`,
    oncontextmenu: stop,
  });
  // The field is removed when it is done, and must not commit once more when it then loses the focus.
  const finish = (newName: string) => {
    if (signal.aborted) return;
    life.abort();
    renaming = undefined;
    void commitRenameAcct(label, newName);
  };
  field.addEventListener("blur", () => finish(field.value), { signal });
  field.addEventListener(
    "keydown",
    (event) => {
      if (event.key === "Enter" && !event.isComposing) finish(field.value);
    },
    { signal },
  );
  // Escape ends the renaming, and not the dropdown around it.
  addOverlay({ el: field, onEscape: () => finish(label) }, signal);
  row.classList.add("is-renaming");
  name.replaceWith(field);
  renaming = field;
  field.focus();
  field.select();
}

export async function commitRenameAcct(oldName: string, newName: string): Promise<void> {
  const wanted = newName.trim();
  // A stored name can have blanks around it, and is unchanged with them.
  if (wanted === "" || [newName, wanted].includes(oldName)) filterAcctList();
  else await renameAcct(oldName, wanted);
}

function showWholeList(): void {
  acctSearchInput.value = "";
  renderAcctList();
}

function isWhole(): boolean {
  return state.ACCOUNTS.every(({ selected }) => selected);
}

function item({ id, label, icon: glyph, selected }: AccountEntry): HTMLElement {
  const rename = { title: "Rename", "aria-label": `Rename ${label}` };
  return h(
    "div",
    {
      class: "acct-item",
      "data-key": id,
      "data-acct-label": label,
      oncontextmenu: (event) => showAcctContextMenu(event, id),
    },
    h(
      "label",
      { class: "quib-menu-row" },
      h("input", { type: "checkbox", checked: selected, onchange: () => toggleAcct(id) }),
      icon(glyph),
      h("span", { class: "acct-name quib-cut", title: label }, label),
    ),
    button(
      { class: "quib-icon-btn", ...rename, ...press("startRenameAcct", label) },
      icon("pencil"),
    ),
  );
}
