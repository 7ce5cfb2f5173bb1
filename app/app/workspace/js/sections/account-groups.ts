/** The groups of accounts that Home and Accounts list. A press on a group's header folds it. */

import {
  type AccountGroup,
  type AccountStats,
  buildGroups,
  CHANGE_LABEL,
  changeOf,
} from "#js/account-figures.ts";
import { type Bank, inferBank } from "#js/banks.ts";
import { button, classes, h, type Props } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import { readPref, writePref } from "#js/lib/prefs.ts";
import { iconUrl } from "#js/merchant-icons.ts";
import { picture } from "#js/ui/picture.ts";
import { LANGUAGE } from "../model/formats.ts";

/** How one of the two screens shows its groups. */
export interface GroupLook {
  /** The class of a group. Those of its parts begin with it, except the chevron's. */
  name: string;
  chevron: string;
  /** Followed by a group's id, this is the key under which "1" stands for a folded group. */
  storageKey: string;
  /** What makes a press on the header fold the group. */
  pressOn(id: AccountGroup["id"]): Props;
  totalText(total: number): string;
  /** Returns what to show for the change in percent, which is empty if there was no earlier total. */
  shareText(percent: string, total: number): string;
  row(account: AccountStats, isCredit: boolean): HTMLElement;
}

export function accountGroups(accounts: readonly AccountStats[], look: GroupLook): HTMLElement[] {
  return buildGroups(accounts).map((group) => renderGroup(group, look));
}

/** Folds the group or unfolds it, and remembers that. */
export function toggleGroup(root: Element, look: GroupLook, id: string): void {
  const key = look.storageKey + id;
  writePref(key, readPref(key) === "1" ? "0" : "1");
  const groups = [...root.querySelectorAll<HTMLElement>(`.${look.name}`)];
  const group = groups.find(({ dataset }) => dataset.group === id);
  group?.querySelector(`.${look.chevron}`)?.classList.toggle("collapsed");
  const isFolded = group?.querySelector(`.${look.name}-body`)?.classList.toggle("collapsed");
  group?.querySelector("[aria-expanded]")?.setAttribute("aria-expanded", String(!isFolded));
}

/** Returns the logo of the first bank of the catalogue that the name mentions, or its initial. */
export function bankLogo(name: string, catalog: readonly Bank[], className: string): HTMLElement {
  const src = iconUrl(inferBank(name, catalog)?.slug);
  return picture(src, name, { image: className, letter: `${className} ws-letter` });
}

function renderGroup(group: AccountGroup, look: GroupLook): HTMLElement {
  const { id, label, rows, total } = group;
  const { name } = look;
  const isFolded = readPref(look.storageKey + id) === "1";
  const folded = isFolded && "collapsed";
  const header = button(
    {
      class: `${name}-hdr`,
      "aria-expanded": String(!isFolded),
      "data-key": `group-${id}`,
      ...look.pressOn(id),
    },
    h("span", { class: classes(look.chevron, folded), "aria-hidden": "true" }, "›"),
    h("span", { class: `${name}-label` }, label),
    h(
      "span",
      { class: `${name}-delta`, "data-kind": changeOf(group).kind },
      changeText(group, look),
    ),
    h("span", { class: `${name}-caption` }, CHANGE_LABEL),
    h("span", { class: `${name}-total` }, look.totalText(total)),
  );
  const list = rows.map((account) => look.row(account, id === "credit"));
  const body = h("ul", { class: classes(`${name}-body`, folded) }, ...list);
  return h("div", { class: name, "data-group": id }, header, body);
}

/** Returns "↗ $100 (+25.0%)". */
function changeText(group: AccountGroup, { shareText }: GroupLook): string {
  const { arrow, percent } = changeOf(group);
  const size = formatMoney(group.delta, { sign: "none", form: "whole", language: LANGUAGE });
  if (!arrow) return size;
  const share = shareText(percent, group.total);
  const plus = Number(share) > 0 ? "+" : "";
  return `${arrow} ${size}${share && ` (${plus}${share}%)`}`;
}
