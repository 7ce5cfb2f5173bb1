/** The merchant, icons and colour that a payment is shown with. */

import { categoryColor } from "#js/classify/categories.ts";
import { textOf } from "#js/lib/records.ts";
import { merchantIn, namedMerchantIconSlug, resolveCategoryIconSlug } from "#js/merchant-icons.ts";
import { parsedMerchantOf } from "#js/row-fields.ts";

const NO_CATEGORY_COLOR = "#6b6b78";

/** Returns the merchant stored with the row, or else the known one that its description matches. */
export function _merchantName(row: { parsed?: unknown; desc?: unknown }): string | undefined {
  return parsedMerchantOf(row) || merchantIn(textOf(row.desc))?.name;
}

/** Only a description that is a merchant's name has the merchant's icon; others get a category's. */
export function _merchantIconSlug(desc: string, cat: string, sub: string): string | undefined {
  return namedMerchantIconSlug(desc) ?? resolveCategoryIconSlug(cat, sub);
}

export function catColor(cat: string): string {
  return categoryColor(cat) ?? NO_CATEGORY_COLOR;
}

/** Returns the name of the subcategory's glyph in the icon set, or else of the category's. */
export function categoryGlyph(cat: string, sub: string): string | undefined {
  return _SUB_ICON.get(sub) ?? _CAT_ICON.get(cat);
}

/** Returns the names of all glyphs that `categoryGlyph` can return. */
export function categoryGlyphs(): string[] {
  return [...new Set([..._CAT_ICON.values(), ..._SUB_ICON.values()])];
}

// biome-ignore format: reads as a table
const _CAT_ICON = new Map(Object.entries({
  Groceries: "shopping-cart", Dining: "utensils", Shopping: "shopping-bag", Transportation: "car",
  Utilities: "zap", Entertainment: "tv", Healthcare: "heart-pulse", Insurance: "shield",
  "Personal Care": "sparkles", Vacation: "plane", "Business Travel": "briefcase",
  Subscriptions: "repeat", Pets: "dog", "Kids & Family": "baby", "Gifts & Donations": "gift",
  Education: "graduation-cap", Housing: "home", "Banking Fees": "landmark", Income: "wallet",
  Investments: "trending-up", Transfer: "arrow-left-right", Taxes: "receipt",
}));

// biome-ignore format: reads as a table
const _SUB_ICON = new Map(Object.entries({
  // Groceries
  Supermarket: "shopping-cart", "Specialty/Organic": "leaf", "Wholesale Club": "warehouse",
  "Convenience Store": "store",
  // Dining
  Restaurant: "utensils", "Fast Food": "flame", Coffee: "coffee", Pizza: "pizza",
  "Food Delivery": "bike", "Bar/Brewery": "beer",
  // Shopping
  "Online Retail": "globe", "Department Store": "store", Clothing: "shirt", Electronics: "cpu",
  "Home Improvement": "hammer", "Sporting Goods": "trophy", "Books/Media": "book-open",
  "Office Supplies": "paperclip", "Alcohol/Liquor": "wine", "Shipping/Postage": "package",
  // Transportation
  Fuel: "fuel", "Auto Maintenance": "wrench", Parking: "square-parking", Tolls: "milestone",
  "Public Transit": "train-front", Rideshare: "car", DMV: "file-text", "Auto Loan": "credit-card",
  "EV Charging": "plug-zap",
  // Utilities
  Electric: "lightbulb", Internet: "wifi", Phone: "smartphone", Garbage: "trash-2",
  Water: "droplets", "Natural Gas": "flame",
  // Entertainment
  Streaming: "play", Music: "music", Gaming: "gamepad-2", "Movies/Theater": "film",
  "Events/Tickets": "ticket",
  // Healthcare
  Pharmacy: "pill", "Doctor/Medical": "stethoscope", Dental: "smile", Vision: "eye",
  "Mental Health": "brain", "Urgent Care/ER": "siren",
  // Insurance
  "Auto Insurance": "car", "Medical Insurance": "heart-pulse", "Home Insurance": "home",
  "Life Insurance": "shield-check",
  // Personal Care
  Gym: "dumbbell", "Fitness Classes": "activity", "Beauty/Cosmetics": "sparkles",
  "Salon/Barber": "scissors", "Spa/Massage": "flower-2", "Dry Cleaning/Laundry": "shirt",
  // Vacation
  Airfare: "plane", Lodging: "bed", "Car Rental": "car", "Airport Transfer": "bus",
  Dining: "utensils", Entertainment: "camera",
  // Business Travel
  "Ground Transport": "bus", Meals: "utensils", "Conference/Events": "users",
  // Subscriptions
  Membership: "badge", "Software/Apps": "app-window", "News/Media": "newspaper",
  // Pets
  "Food/Supplies": "bone", Veterinary: "stethoscope",
  // Kids & Family
  Childcare: "baby", "Supplies/Toys": "blocks", "Activities/Lessons": "music",
  "Summer Camp": "tent", "School Fees": "school",
  // Gifts & Donations
  Gifts: "gift", Charity: "heart-handshake",
  // Education
  Tuition: "graduation-cap", "Student Loans": "banknote", "Online Courses": "monitor",
  "Books & Supplies": "book-open", "Test Prep & Exams": "clipboard-check",
  // Housing
  Mortgage: "home", Rent: "key", "HOA Fees": "building-2", "Home Repair/Maintenance": "hammer",
  "Property Tax": "landmark", "Home Furnishing": "sofa",
  // Banking Fees
  "Interest Payment": "percent", "Service Fees": "file-text", "Late Fees": "clock",
  // Income
  Payroll: "banknote", Interest: "percent", Government: "landmark",
  "Refunds/Returns": "rotate-ccw", "Rewards/Cashback": "coins",
  "Freelance/Side Income": "briefcase",
  // Investments
  Brokerage: "bar-chart-2", Retirement: "piggy-bank", Savings: "piggy-bank",
  "529/Education Savings": "graduation-cap", Crypto: "bitcoin",
  // Transfer
  "Peer-to-Peer": "send", "CC Payment": "credit-card", ATM: "banknote", "Wire/ACH": "building-2",
  Check: "file-check", Internal: "repeat",
  // Taxes
  Federal: "landmark", State: "map-pin",
}));
