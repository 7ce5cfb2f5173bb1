/** The kit's page: filters as chips, text and menus, and the other pickers. */

import { h } from "#js/lib/dom.ts";
import { createColumnPicker } from "#js/table/column-picker.ts";
import { createFilterBar } from "#js/table/filter-bar.ts";
import { createFilterMenu } from "#js/table/filter-menu.ts";
import { createFilterTextEntry, markUnreadable } from "#js/table/filter-text-entry.ts";
import { createTableView } from "#js/table/table-view.ts";
import { type InlineSection, openAddFilterMenu } from "#js/ui/add-filter-menu.ts";
import { createDateRangePicker } from "#js/ui/date-picker.ts";
import { COLUMNS, LONG_WORD, paymentFilter } from "./payments.ts";
import { click, opened, type Section } from "./specimen.ts";

/**
 * The chips, both text entries and the filter menu share one filter state, so a filter added or
 * removed through one of them concerns the others too. Only the frame without chips and the
 * add-filter menu get states of their own.
 */
export function showFilters(section: Section): void {
  const { specimen, picture } = section;
  const filterState = paymentFilter();
  filterState.add({ dim: "account", op: "eq", value: "Visa" });
  filterState.add({ dim: "amount", op: "between", value: [10, 50] });
  filterState.add({ dim: "cat", op: "nin", value: ["Dining", "Pets", "Taxes", "Income"] });
  filterState.add({ dim: "desc", op: "contains", value: LONG_WORD });
  createFilterBar(specimen("Chips", { width: "full" }), { filterState });
  createFilterBar(specimen("No chips"), { filterState: paymentFilter(), emptyText: "No filters" });

  const typed = { filterState, defaultDim: "desc", placeholder: "account:visa amount>50" };
  createFilterTextEntry(specimen("Typed"), typed);
  const { el: input } = createFilterTextEntry(specimen("Not understood"), typed);
  // Setting the value from a script fires no input event, so the mark is put on by hand in the
  // next line.
  input.value = "amount:";
  markUnreadable(input, true);

  const menu = createFilterMenu(specimen("Filter menu", { width: 500 }), { filterState });
  // This popup is inside the menu's own element, where opened() would not find it, as that looks
  // only at the children of the body. The one element is copied three times, between the clicks
  // that change it.
  const popup = menu.el.querySelector(".tv-fm-popup");
  menu.open();
  picture("Its dimensions", popup);
  click(menu.el, '[data-dim="account"]');
  picture("Its options", popup);
  // Goes back to the list of dimensions first, since the click before has led into the account's
  // options.
  click(menu.el, ".tv-fm-back", '[data-dim="amount"]');
  picture("Its value", popup);
  menu.close();

  showAddFilterMenu(section, menu.el);
}

const STATUS_SECTION: InlineSection = {
  id: "status",
  label: "Status",
  icon: "check-circle",
  // The section only fills the container it is given. Its pills and checkbox have no listeners, so
  // they show a look and filter nothing.
  body(container) {
    const pills = ["afm-pill is-active", "afm-pill"].map((names, index) =>
      h("button", { class: names }, index === 0 ? "All" : "To review"),
    );
    const box = h("input", { type: "checkbox", checked: true });
    container.append(
      h("div", { class: "afm-pill-row" }, ...pills),
      h("label", { class: "afm-check" }, box, "With transfers"),
    );
  },
};

/**
 * The menu needs an anchor, so a bare button is put into the document for as long as the pictures
 * take, and removed once the menu is closed.
 */
function showAddFilterMenu({ picture }: Section, near: HTMLElement): void {
  const anchor = near.appendChild(h("button"));
  const options = { filterState: paymentFilter(), inlineSections: [STATUS_SECTION] };
  const { el, close } = openAddFilterMenu(anchor, options);
  // Picks a dimension and then clicks on within what that opens. The menu stays open from one
  // visit to the next, so each starts where the last one ended.
  const visit = (dim: string, ...clicks: string[]) => click(el, `[data-dim="${dim}"]`, ...clicks);

  click(el, ".afm-row");
  picture("Add filter", el);
  // nth-of-type counts siblings with the same tag, whatever their class, so another element of
  // that tag before the items would shift the choice.
  visit("cat", ".afm-item", ".afm-subitem:nth-of-type(3)");
  picture("Categories", el);
  visit("tag", ".afm-op-btn:last-child", ".afm-item:nth-of-type(2)");
  picture("Tags", el);
  visit("account", ".afm-item");
  picture("Options", el);
  visit("amount", ".afm-amt-op:last-child");
  picture("Amount", el);
  visit("desc");
  for (const input of el.querySelectorAll("input[type=text]")) {
    for (const value of ["amazon", "prime", LONG_WORD]) {
      // The comma key is what hands over each value. A scripted keydown types nothing, so the
      // value is set first, and the event does not bubble, so it is aimed at the input itself.
      Object.assign(input, { value }).dispatchEvent(new KeyboardEvent("keydown", { key: "," }));
    }
  }
  picture("Text", el);
  close();
  anchor.remove();
}

export function showPickers({ specimen, picture }: Section): void {
  const triggers = specimen("Their buttons", { width: "full" });
  triggers.classList.add("kit-row");

  // The years are given out of order, so the popup shows what the picker makes of that.
  const dates = createDateRangePicker(triggers, { getYears: () => [2026, 2024, 2025] });
  dates.open();
  picture("Dates: a preset", opened(".quib-dp-popup"));
  dates.setValue({ type: "range", year: 2025, from: 2, to: 7 });
  picture("A range", opened(".quib-dp-popup"));
  dates.close();
  const withoutYears = createDateRangePicker(triggers);
  withoutYears.open();
  // A single month is clicked, which leaves the range without its other end.
  click(opened(".quib-dp-popup"), '[data-month="2"]');
  picture("No data, half a range", opened(".quib-dp-popup"));
  withoutYears.destroy();

  // The view is never put on the page; the pickers only need its columns. COLUMNS brings one that
  // is hidden and one that cannot be hidden, and the added one has no label.
  const view = createTableView(h("div"), {
    columns: [...COLUMNS, { key: LONG_WORD, icon: "tag" }],
  });
  createColumnPicker(triggers, { view, icon: "columns-3", chromeless: true });
  createColumnPicker(triggers, { view, icon: "columns-3" });
  const columns = createColumnPicker(triggers, { view });
  columns.open();
  picture("Columns", columns.el.querySelector(".tv-cp-popup"));
  columns.close();
}
