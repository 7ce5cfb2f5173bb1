/** Made-up payments for the kit's page, with the columns and dimensions that a list gives them. */

import { CAT_COLORS, CATEGORY_TREE } from "#js/classify/categories.ts";
import { h } from "#js/lib/dom.ts";
import { formatMoney } from "#js/lib/money.ts";
import { below, seeded } from "#js/lib/random.ts";
import { createFilterState, type FilterState } from "#js/table/filter-state.ts";
import { createInCellIcon, createRichCell } from "#js/table/rich-cell.ts";
import type { ColumnDefinition } from "#js/table/table-view.ts";
import type { PivotChartOptions } from "#js/ui/pivot-chart.ts";

export interface Payment {
  id: number;
  date: string;
  desc: string;
  cat: string;
  sub: string;
  amount: number;
  account: string;
  tags: string[];
  needsReview: boolean;
}

/**
 * An absolute path, which works because the kit's server has the folder above tools as its root.
 */
export const ICONS = "/app/app/data/icons/merchants/";
export const LONG_WORD = "Donaudampfschifffahrtsgesellschaftskapitänswitwenrentenversicherung";

/**
 * Name, category, subcategory, the largest amount and, for some, the slug of a logo. Negative
 * amounts are spending and positive ones income.
 */
const MERCHANTS = [
  ["Whole Foods", "Groceries", "Specialty/Organic", -120, "wholefoods"],
  ["Costco", "Groceries", "Wholesale Club", -260, "costco"],
  ["Starbucks", "Dining", "Coffee", -12, "starbucks"],
  ["Luigi's Trattoria", "Dining", "Restaurant", -140],
  ["Shell", "Transportation", "Fuel", -70, "shell"],
  ["Uber", "Transportation", "Rideshare", -35, "uber"],
  ["Netflix", "Entertainment", "Streaming", -20, "netflix"],
  ["Delta", "Vacation", "Airfare", -240, "delta"],
  ["Target", "Shopping", "Department Store", -90, "target"],
  ["City Water", "Utilities", "Water", -60],
  [LONG_WORD, "Insurance", "Life", -80],
  ["Varnel & Co. payroll", "Income", "Salary", 1500],
] as const;

const ACCOUNTS = ["Chase Checking", "Visa", "Savings"];
const TAGS = ["holiday", "Work", "kids", LONG_WORD];
/**
 * Merchants without a slug are kept with undefined, so looking one up gives the same as an unknown
 * name.
 */
const SLUGS = new Map<string, string | undefined>(
  MERCHANTS.map(([name, , , , slug]) => [name, slug]),
);

/** The newest first, over three years at most. */
export function payments(count: number): Payment[] {
  // Each call starts again from the same seed, so equal counts give equal payments and pictures
  // can be compared. The draws are taken in a fixed order; one added in between changes all the
  // values after it.
  const random = seeded(20260101);
  const pick = <T>(choices: readonly T[]) => choices[below(random, choices.length)];
  return Array.from({ length: count }, (_, id) => {
    const [desc, cat, sub, most] = pick(MERCHANTS) ?? MERCHANTS[0];
    // Goes back a day per payment from 30 June 2026, or less when there are more than 1000. Of
    // 100,000 payments, 100 share each day and the last is 999 days back. Date.UTC turns days
    // below 1 into earlier months.
    const day = new Date(Date.UTC(2026, 5, 30 - Math.floor(id * Math.min(1, 1000 / count))));
    // The amount lies between 20% and 100% of the merchant's largest, rounded to cents: −120 gives
    // −24.00 to −120.00.
    return {
      id,
      date: day.toISOString().slice(0, 10),
      desc,
      cat,
      sub,
      amount: Math.round(most * (20 + 80 * random())) / 100,
      account: pick(ACCOUNTS) ?? "",
      tags: TAGS.filter(() => random() < 0.15),
      needsReview: random() < 0.2,
    };
  });
}

export const COLUMNS: ColumnDefinition<Payment>[] = [
  { key: "date", label: "Date", width: 104, align: "right", icon: "calendar-1", hideable: false },
  { key: "desc", label: "Description", icon: "list", format: (_, row) => merchantCell(row) },
  {
    key: "cat",
    label: "Category",
    width: "20%",
    icon: "tag",
    format: (_, row) => categoryCell(row),
  },
  { key: "account", label: "Account", width: 130, icon: "landmark", hidden: true },
  {
    key: "amount",
    label: "Amount",
    width: 104,
    align: "right",
    icon: "hash",
    // A zero amount counts as incoming.
    className: ({ amount }) => (amount < 0 ? "kit-out" : "kit-in"),
    format: (_, { amount }) => formatMoney(amount),
  },
];

/**
 * Makes a new state on each call, so frames share filters only where they pass the same one on.
 */
export function paymentFilter(): FilterState<Payment> {
  return createFilterState<Payment>({
    dims: {
      cat: {
        label: "Category",
        type: "cat-tree",
        icon: "folder",
        subDim: "sub",
        tree: CATEGORY_TREE,
      },
      sub: { label: "Subcategory", type: "string", hidden: true },
      desc: { label: "Description", type: "string", icon: "list" },
      account: { label: "Account", type: "enum", icon: "landmark", options: ACCOUNTS },
      amount: {
        label: "Amount",
        type: "number",
        icon: "hash",
        // Compares sizes without the sign, so "over 50" finds a payment of −70 as well as an
        // income of 1500.
        accessor: (row) => Math.abs(row.amount),
      },
      tag: {
        label: "Tag",
        type: "tag-list",
        icon: "tag",
        options: TAGS,
        // The value may be one tag or a list, and flat() makes a list of either. For "nin" the
        // match has to be false: a payment tagged "kids" fails against ["kids", "Work"], and one
        // without tags passes.
        test: ({ tags }, { op, value }) =>
          tags.some((tag) => [value].flat().includes(tag)) === (op !== "nin"),
      },
    },
  });
}

export const CHART_LOOK: PivotChartOptions = {
  iconBaseUrl: ICONS,
  colorFor: (key) => CAT_COLORS[key] ?? "#6b6b78",
  // Any dimension other than the category is looked up by merchant name, and gives undefined where
  // there is no logo.
  iconSlugFor: (key, dim) => (dim === "category" ? categorySlug(key) : SLUGS.get(key)),
};

export function logo(slug: string): HTMLElement {
  return h("img", { src: `${ICONS}${slug}.svg`, alt: "" });
}

function merchantCell({ desc, needsReview }: Payment): HTMLElement {
  const slug = SLUGS.get(desc);
  // Without a slug src stays undefined, so no address of a missing file is built.
  const leading = { src: slug && `${ICONS}${slug}.svg` };
  return createRichCell({ leading, status: needsReview, primary: desc });
}

function categoryCell({ cat }: Payment): HTMLElement {
  return createInCellIcon({ src: `${ICONS}${categorySlug(cat)}.svg`, label: cat, title: cat });
}

/**
 * Lowercases first, as the replacement keeps only a to z and would drop capitals: "Food & Drink"
 * becomes cat-fooddrink.
 */
function categorySlug(category: string): string {
  return `cat-${category.toLowerCase().replace(/[^a-z]/g, "")}`;
}
