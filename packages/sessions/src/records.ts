/** The records that the page and the phone app exchange. */

export interface SessionTransaction {
  id: string;
  /** The description to show, or "". */
  desc: string;
  /** The description as the bank wrote it, or "". */
  raw: string;
  /** A negative amount is money going out. */
  amount: number;
  /** An ISO 8601 date, or milliseconds since 1970. */
  date: string | number;
  account: string;
  cat?: string;
  sub?: string;
  tags?: readonly string[];
  needsReview?: boolean;
}

/** Says which payments a step covers. An empty list, null and "All" set no condition. */
export interface SessionScope {
  /** Set if the scope was copied from the parent step. It does not affect the filter. */
  inheritFromParent: boolean;
  /** Both ends of the range are inclusive. */
  dateRangeStart: string | number | null;
  dateRangeEnd: string | number | null;
  accounts: readonly string[];
  categories: readonly string[];
  /** A payment needs only one of these. */
  tags: readonly string[];
  directionFilter: "All" | "Debits" | "Credits";
  needsReviewOnly: boolean;
  textFilters: readonly TextFilter[];
  /** Affects only the scope's hash. */
  fingerprintFilter: string | null;
  merchantFilter: string | null;
}

export interface TextFilter {
  term: string;
  mode: "has" | "has not";
}

export const EMPTY_SCOPE: SessionScope = {
  inheritFromParent: true,
  dateRangeStart: null,
  dateRangeEnd: null,
  accounts: [],
  categories: [],
  tags: [],
  directionFilter: "All",
  needsReviewOnly: false,
  textFilters: [],
  fingerprintFilter: null,
  merchantFilter: null,
};

export const ALL_WIZARDS = ["merchant", "similarity", "tags", "hybrid"] as const;

/** A way to group payments. */
export type Wizard = (typeof ALL_WIZARDS)[number];

export interface SessionCluster {
  /** The same group has the same id whenever and wherever it is computed. */
  id: string;
  label: string;
  memberIds: string[];
  memberCount: number;
  /** The sum of the members' absolute amounts. */
  totalAmount: number;
  suggestedCat: string | null;
  suggestedSub: string | null;
  /** The share of the members that already have the suggested category and subcategory. */
  suggestedConfidence: number;
  /** The hybrid wizard keeps the name of the wizard that formed the group. */
  wizard: Wizard;
  /** What the members have in common. */
  signal: string;
}
