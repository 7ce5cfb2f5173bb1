/** What the screen writes for conditions and their values. */

import type {
  AmountCondition,
  CategoryValue,
  TableFilterCondition,
  TableFilterSet,
} from "./conditions.ts";

const SIGNS = { gt: ">", lt: "<", eq: "=" };

const { format } = new Intl.NumberFormat("en-US", { maximumFractionDigits: 2 });

/** Returns the label under which the history offers a set. */
export function _labelForTblFilters({ logic, conditions }: TableFilterSet): string {
  return conditions.map(conditionLabel).join(logic === "or" ? " OR " : " AND ");
}

/** Returns "> $50" or, with `dash` between them, both ends of a range. */
export function amountText({ op, values }: AmountCondition, dash: string): string {
  const [first, second] = values.map((value) => `$${format(value)}`);
  if (op === "between") return [first, second].join(dash);
  return `${SIGNS[op]} ${first ?? ""}`;
}

export function categoryText({ cat, sub }: CategoryValue, slash: string): string {
  return sub ? `${cat}${slash}${sub}` : cat;
}

function conditionLabel(condition: TableFilterCondition): string {
  if (condition.field === "amount") return `Amount ${amountText(condition, "–")}`;
  const colon = condition.op === "is" ? ":" : "≠";
  switch (condition.field) {
    case "category": {
      const named = condition.values.filter(({ cat }) => cat);
      return `Category${colon} ${named.map((value) => categoryText(value, "/")).join(", ")}`;
    }
    case "tag":
      return `Tag${colon} ${condition.values.map((tag) => `#${tag}`).join(", ")}`;
    case "text":
      return `Text${colon} ${condition.values.join(", ")}`;
  }
}
