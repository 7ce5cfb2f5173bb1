/** The records that go into the classification, through its stages and out of it. */

/** A statement row. Whatever else it carries is carried on. */
export interface RawTransaction {
  /** The description as the bank wrote it. */
  raw: string;
  /** Negative is money out. */
  amount: number;
  /** "YYYY-MM-DD" */
  date: string;
  account?: string;
  balance?: number;
}

/** What a category label stands for in the user's own maps. */
export interface Labels {
  cat: string;
  sub: string;
  tags: readonly string[];
}

export interface PaypalContact extends Labels {
  name: string;
}

/** What a caller tells about the user. Maps are tried in their key order. */
export interface ClassifyProfile {
  /** A piece of a payroll line, and the employer's name. */
  payrollEmployers?: Readonly<Record<string, string>>;
  /** By PayPal id in upper case. */
  paypalMerchants?: Readonly<Record<string, PaypalContact>>;
  /** By a piece of the description. */
  knownMerchants?: Readonly<Record<string, Labels>>;
  ccPaymentPatterns?: readonly RegExp[];
  softMatches?: readonly SoftMatch[];
}

/** A charge that came back with the same company, amount and day of the month. */
export interface SoftMatch {
  /** In upper case. */
  companyId: string;
  /** Without its sign. */
  amount: number;
  dayOfMonth: number;
  cat: string;
  sub: string;
  tags: readonly string[];
  desc: string;
  /** How many stored transactions are alike. */
  count: number;
}

/** A `ClassifyProfile` in the engine's terms, with what only callers of the engine itself supply. */
export interface UserContext {
  corrections?: readonly UserCorrection[];
  softMatches?: readonly SoftMatch[];
  ccPaymentPatterns?: readonly RegExp[];
  paypalContacts?: Readonly<Record<string, PaypalContact>>;
  knownMerchants?: Readonly<Record<string, Labels>>;
  knownEmployers?: Readonly<Record<string, string>>;
  knownContacts?: readonly KnownContact[];
}

export interface CategoryPair {
  category: string;
  subcategory: string;
}

export interface UserCorrection {
  merchantPattern: string;
  /** How many times the user made it. */
  count: number;
  to: CategoryPair;
}

export interface KnownContact {
  name: string;
  reclassifyTo?: CategoryPair;
}

/** What the recognisers of the rule stage know besides the row. */
export interface RulesContext {
  ccPatterns: readonly RegExp[];
  paypalMap: Readonly<Record<string, PaypalContact>>;
  merchantMap: Readonly<Record<string, Labels>>;
  employers: Readonly<Record<string, string>>;
}

/** The answer of the stage that decides a row. */
export interface StageResult {
  type: string;
  cat: string;
  sub: string;
  /** The result's own list. */
  tags: string[];
  desc: string;
  needsReview: boolean;
  /** From 0 to 1. */
  confidence: number;
  source: "user_correction" | "rules" | "model";
  /** A truer date than the row's, found in the description. */
  dateOverride?: string;
}

export interface ClassifiedTransaction extends RawTransaction, StageResult {
  extractedFields: ExtractedFields;
  /** Absent when the description has no known form. */
  parsed?: ParsedDescription;
  audit: ClassificationAudit;
}

export interface ClassificationAudit {
  rulesResult: (CategoryPair & { confidence: number }) | null;
  modelResult: (CategoryPair & { confidence: number }) | null;
  /** The last pass that changed the category after the decision. */
  reclassifiedBy: string | null;
  /** The category before that change. */
  reclassifiedFrom: CategoryPair | null;
  nerDecision?: string;
}

export interface ClassificationStats {
  total: number;
  classifiedByUserCorrection: number;
  classifiedByRules: number;
  classifiedByModel: number;
  /** Rows for which the model was asked and had no answer. */
  modelSkipped: number;
  /** A row can count twice. */
  reclassified: number;
  needsReview: number;
  avgConfidence: number;
  durationMs: number;
  environmentTier: string;
}

/** The parts of a bank's description. */
export interface ParsedDescription {
  merchant: string;
  purpose?: string;
  referenceId?: string;
  individualName?: string;
  companyId?: string;
  /** "WEB", "PPD", "TEL", "CCD" or "IAT" */
  method?: string;
  format: "ach" | "zelle" | "venmo" | "check" | "pos";
}

export interface ExtractedFields {
  checkNumber?: string;
  personName?: string;
  merchantName?: string;
  /** The last four digits of an account or card. */
  accountRef?: string;
  memo?: string;
}

/** What is stored of a classified transaction. */
export interface ClassifiedRow {
  date: string;
  raw: string;
  amount: number;
  balance: number;
  account: string;
  type: string;
  cat: string;
  sub: string;
  tags: string[];
  desc: string;
  needsReview: boolean;
  parsed?: ParsedDescription;
}

export function emptyAudit(): ClassificationAudit {
  return { rulesResult: null, modelResult: null, reclassifiedBy: null, reclassifiedFrom: null };
}

export function toClassifiedRow(tx: ClassifiedTransaction): ClassifiedRow {
  return {
    date: tx.date,
    raw: tx.raw,
    amount: tx.amount,
    balance: tx.balance ?? 0,
    account: tx.account ?? "",
    type: tx.type,
    cat: tx.cat,
    sub: tx.sub,
    tags: tx.tags,
    desc: tx.desc,
    needsReview: tx.needsReview,
    ...(tx.parsed && { parsed: tx.parsed }),
  };
}
