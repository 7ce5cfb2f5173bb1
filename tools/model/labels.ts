/**
 * Labels as the model gives them. Merchant table and rules have finer ones than the category tree,
 * and the model keeps to the tree.
 */

export interface Labels {
  type: string;
  cat: string;
  sub: string;
}

/**
 * Keyed by the subcategory alone, so an entry applies under whatever category it turns up. No
 * target is itself a key, so one lookup settles a name and a second pass would change nothing.
 */
const SUBCATEGORIES: Record<string, string> = {
  Activities: "Activities/Lessons",
  "Activities/Tours": "Entertainment",
  Airline: "Airfare",
  Amusement: "Events/Tickets",
  "Bakery/Dessert": "Coffee",
  "Crafts/Hobby": "Books/Media",
  Cruise: "Lodging",
  Dentist: "Dental",
  Dividends: "Interest",
  "Dues & Fees": "Books & Supplies",
  "Furniture/Decor": "Home Furnishing",
  "Government Benefit": "Government",
  "Gym/Fitness": "Gym",
  HOA: "HOA Fees",
  "Home Maintenance": "Home Repair/Maintenance",
  Hotel: "Lodging",
  "Ice Cream": "Fast Food",
  "Online Learning": "Online Courses",
  Property: "State",
  Refund: "Refunds/Returns",
  "Registration/DMV": "DMV",
  Spa: "Spa/Massage",
  "Sports/Recreation": "Events/Tickets",
  Supplies: "Books & Supplies",
  "Test Prep": "Test Prep & Exams",
  "Water/Sewer": "Water",
};

const TYPES: Record<string, string> = {
  APPLE_CASH_IN: "BANK_TRANSFER",
  APPLE_CASH_OUT: "BANK_TRANSFER",
  BILL_PAYMENT: "MERCHANT_PURCHASE",
  INTEREST: "INCOME",
  LOAN_PAYMENT: "MERCHANT_PURCHASE",
  UNKNOWN: "MERCHANT_PURCHASE",
};

export function toModelLabels({ type, cat, sub }: Labels): Labels {
  // Only a leading PAYPAL_, VENMO_ or ZELLE_ is cut down to the app's name: VENMO_X becomes VENMO,
  // which TYPES then leaves alone. APPLE_CASH_IN does not match, so it is looked up whole and
  // becomes BANK_TRANSFER.
  const [, app = type] = /^(PAYPAL|VENMO|ZELLE)_/.exec(type) ?? [];
  return { type: TYPES[app] ?? app, cat, sub: SUBCATEGORIES[sub] ?? sub };
}
