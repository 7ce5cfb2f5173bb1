/** The categories and subcategories that the screens show, pick and filter by, in their order. */

export interface CategoryNode {
  /**
   * Becomes the key in CAT_COLORS and VALID_CATEGORIES, so it must be unique in the tree: of two
   * equal labels, `Object.fromEntries` would keep the last one's entry.
   */
  label: string;
  /**
   * Not unique: Groceries and Income share "#4ade80", so a color cannot be turned back into a
   * category.
   */
  color: string;
  subs: readonly SubcategoryNode[];
}

export interface SubcategoryNode {
  /** Unique within its category only. */
  label: string;
}

// biome-ignore format: reads as a table
export const CATEGORY_TREE: readonly CategoryNode[] = [
  category("Groceries", "#4ade80",
    "Supermarket", "Specialty/Organic", "Wholesale Club", "Convenience Store"),
  category("Dining", "#fb923c",
    "Restaurant", "Fast Food", "Coffee", "Pizza", "Food Delivery", "Bar/Brewery"),
  category("Shopping", "#f97316",
    "Online Retail", "Department Store", "Clothing", "Electronics", "Home Improvement",
    "Sporting Goods", "Books/Media", "Office Supplies", "Alcohol/Liquor", "Shipping/Postage"),
  category("Transportation", "#60a5fa",
    "Fuel", "Auto Maintenance", "Parking", "Tolls", "Public Transit", "Rideshare", "DMV",
    "Auto Loan", "EV Charging"),
  category("Utilities", "#fbbf24",
    "Electric", "Internet", "Phone", "Garbage", "Water", "Natural Gas"),
  category("Entertainment", "#22d3ee",
    "Streaming", "Music", "Gaming", "Movies/Theater", "Events/Tickets"),
  category("Healthcare", "#f472b6",
    "Pharmacy", "Doctor/Medical", "Dental", "Vision", "Mental Health", "Urgent Care/ER"),
  category("Insurance", "#c084fc",
    "Auto Insurance", "Medical Insurance", "Home Insurance", "Life Insurance"),
  category("Personal Care", "#fb7185",
    "Gym", "Fitness Classes", "Beauty/Cosmetics", "Salon/Barber", "Spa/Massage",
    "Dry Cleaning/Laundry"),
  category("Vacation", "#34d399",
    "Airfare", "Lodging", "Car Rental", "Airport Transfer", "Dining", "Entertainment"),
  category("Business Travel", "#2dd4bf",
    "Airfare", "Lodging", "Car Rental", "Ground Transport", "Meals", "Conference/Events"),
  category("Subscriptions", "#67e8f9",
    "Membership", "Software/Apps", "News/Media"),
  category("Pets", "#fcd34d",
    "Food/Supplies", "Veterinary"),
  category("Kids & Family", "#a3e635",
    "Childcare", "Supplies/Toys", "Activities/Lessons", "Summer Camp", "School Fees"),
  category("Gifts & Donations", "#f9a8d4",
    "Gifts", "Charity"),
  category("Education", "#818cf8",
    "Tuition", "Student Loans", "Online Courses", "Books & Supplies", "Test Prep & Exams"),
  category("Housing", "#a78bfa",
    "Mortgage", "Rent", "HOA Fees", "Home Repair/Maintenance", "Property Tax",
    "Home Furnishing"),
  category("Banking Fees", "#94a3b8",
    "Interest Payment", "Service Fees", "Late Fees"),
  category("Income", "#4ade80",
    "Payroll", "Interest", "Government", "Refunds/Returns", "Rewards/Cashback",
    "Freelance/Side Income"),
  category("Investments", "#86efac",
    "Brokerage", "Retirement", "Savings", "529/Education Savings", "Crypto"),
  category("Transfer", "#64748b",
    "Peer-to-Peer", "CC Payment", "ATM", "Wire/ACH", "Check", "Internal"),
  category("Taxes", "#a855f7",
    "Federal", "State"),
];

/**
 * Computed once, when the module loads, from the finished tree. It is an ordinary object that also
 * inherits from `Object.prototype`, so labels from stored rows should be looked up through
 * `categoryColor`.
 */
export const CAT_COLORS: Readonly<Record<string, string>> = Object.fromEntries(
  CATEGORY_TREE.map(({ label, color }) => [label, color]),
);

/** Returns undefined for a label that is not in the tree, which stored rows may have. */
export function categoryColor(label: string): string | undefined {
  // Without the own-property check, a label such as "constructor" would give an inherited function
  // instead of undefined.
  return Object.hasOwn(CAT_COLORS, label) ? CAT_COLORS[label] : undefined;
}

/** The subcategories of each category. */
export const VALID_CATEGORIES: Readonly<Record<string, readonly string[]>> = Object.fromEntries(
  CATEGORY_TREE.map(({ label, subs }) => [label, subs.map((sub) => sub.label)]),
);

/**
 * Flattening drops the category, so membership does not prove that a pair belongs together: "Fuel"
 * is in the set whatever category a row has. To check a pair, look in VALID_CATEGORIES under its
 * category.
 */
export const ALL_SUBCATEGORIES: ReadonlySet<string> = new Set(
  Object.values(VALID_CATEGORIES).flat(),
);

/** Their transactions count as income in reports, whatever the sign of the amount. */
export const INCOME_CATS: ReadonlySet<string> = new Set(["Income", "Investments", "Transfer"]);

/**
 * Must stay a function declaration. CATEGORY_TREE calls it further up while the module is still
 * loading, which works because declarations are hoisted; a `const` arrow function here would throw
 * a ReferenceError.
 */
function category(label: string, color: string, ...subs: string[]): CategoryNode {
  // Keeps the order of the arguments, which is the order on the screens: `category("Taxes",
  // "#a855f7", "Federal", "State")` gets the subs `[{ label: "Federal" }, { label: "State" }]`.
  return { label, color, subs: subs.map((sub) => ({ label: sub })) };
}
