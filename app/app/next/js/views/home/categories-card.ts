/** The categories that cost the most in the as-of's month. */

import { categoryColor } from "#js/classify/categories.ts";
import type { HomeFigures } from "#js/home-figures.ts";
import { h } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import { card } from "./parts.ts";

export function categoriesCard(categories: HomeFigures["topCategories"]): HTMLElement {
  // The bars are measured against the first category, so the list must come with the largest
  // first: 50 and 20 give 100% and 40%. The fallback of 1 prevents a division by zero if that
  // amount is 0.
  const largest = categories[0]?.[1] || 1;
  const lines = categories.map(([label, amount]) => {
    const color = categoryColor(label) ?? "var(--text-muted)";
    const bar = `width: ${(100 * amount) / largest}%; background: ${color}`;
    return h(
      "li",
      { class: "home-category" },
      h("span", { class: "quib-cut" }, label),
      h("span", { class: "home-category__bar", style: bar }),
      h("span", { class: "home-amount" }, formatMoney(amount)),
    );
  });
  return card("categories", "Top categories", h("ul", {}, ...lines));
}
