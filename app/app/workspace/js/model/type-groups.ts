/** The groups of transaction types that the quick filters, the filter bar and the palette offer. */

export interface TypeGroup {
  /** The id of the group's check box in the filter panel. */
  id: string;
  types: readonly string[];
  label: string;
}

export const TYPE_GROUPS: readonly TypeGroup[] = [
  { id: "f_zelle", types: ["ZELLE_OUT", "ZELLE_IN"], label: "Zelle" },
  {
    id: "f_paypal",
    types: ["PAYPAL_MERCHANT", "PAYPAL_PERSON", "PAYPAL_UNKNOWN"],
    label: "PayPal",
  },
  { id: "f_venmo", types: ["VENMO_OUT", "VENMO_IN"], label: "Venmo" },
  { id: "f_cc", types: ["CC_PAYMENT"], label: "Credit Card" },
  { id: "f_income", types: ["INCOME", "INTEREST"], label: "Income" },
  { id: "f_needs", types: ["UNKNOWN"], label: "Needs Review" },
];
