/** How the classification comes to a transaction's category, in short. */

import { messageOf } from "@quibra/common";
import type { CategoryPair, ClassifiedTransaction, ClassifyProfile } from "@quibra/sieve";
import { diagnose } from "#js/classify/classify.ts";
import { DEFAULT_PROFILE } from "#js/classify/default-profile.ts";
import { isPresent } from "#js/lib/records.ts";
import { isBlank } from "#js/lib/text.ts";
import type { Transaction } from "../../../data/store-adapter.ts";

type Verdict = { cat: string; sub: string; conf?: number };
type Texts<Name extends string> = Partial<Record<Name, string>>;

/** Each field is there only where it has something to say. */
export interface TxnDiagnostics {
  source?: string;
  /** "Dining/Coffee" */
  decided?: string;
  conf?: number;
  needsReview?: true;
  tags?: string[];
  rules?: Verdict;
  model?: Verdict;
  reclass?: Texts<"by" | "from">;
  ner?: string;
  parsed?: Texts<
    "format" | "merchant" | "purpose" | "method" | "companyId" | "referenceId" | "individual"
  >;
  extracted?: Texts<string>;
  /** Alone, where the classification failed. */
  error?: string;
}

/**
 * Classifies the transaction afresh from five of its fields. The category stored in the row is not
 * passed on, so `decided` may differ from it. A failure in classifying or in summing up becomes
 * the `error` field, and one bad row cannot stop the list from being drawn.
 */
export function buildDiagnostics(
  tx: Transaction,
  profile: ClassifyProfile = DEFAULT_PROFILE,
): TxnDiagnostics | undefined {
  try {
    // The defaults stand in for undefined only; a null goes on as it is.
    const { raw = "", date = "", amount, account, balance } = tx;
    return summarize(diagnose({ raw, date, amount, account, balance }, profile));
  } catch (error) {
    return { error: messageOf(error) };
  }
}

export function diagnosticsLine(diagnostics: TxnDiagnostics = {}): string {
  const { error, source, decided, conf, reclass, parsed, extracted, ner } = diagnostics;
  if (error) return `error: ${error}`;
  // The company id stands in for a missing merchant. Names A and B come out as "(A,B)", since a
  // template joins an array with bare commas.
  const names = [parsed?.merchant || parsed?.companyId, parsed?.individual].filter(Boolean);
  const fields = Object.entries(extracted ?? {}).map((field) => field.join(":"));
  // The confidence is turned into text here because the filter below drops what is falsy: a 0
  // would vanish, while "0" stays. Tags and the verdicts of rules and model are left out of the
  // line.
  const parts = [
    source,
    decided,
    conf?.toString(),
    reclass?.by && `reclass=${reclass.by}`,
    parsed && `parsed=${parsed.format}${names.length > 0 ? `(${names})` : ""}`,
    extracted && `ext={${fields}}`,
    ner && `ner=${ner}`,
    diagnostics.needsReview && "review",
  ];
  return parts.filter(Boolean).join(" · ");
}

function summarize(result: ClassifiedTransaction): TxnDiagnostics | undefined {
  const { audit, parsed, tags } = result;
  const from = audit.reclassifiedFrom;
  // The order of the fields here is the order of the keys in the result. `needsReview` turns false
  // into undefined, as `compact` would keep a false.
  return compact<TxnDiagnostics>({
    source: result.source,
    decided: `${result.cat || "?"}/${result.sub || "?"}`,
    conf: rounded(result.confidence),
    needsReview: result.needsReview || undefined,
    tags: tags.length > 0 ? tags : undefined,
    rules: verdict(audit.rulesResult),
    model: verdict(audit.modelResult),
    reclass: compact({
      by: audit.reclassifiedBy ?? undefined,
      from: from ? `${from.category}/${from.subcategory}` : undefined,
    }),
    ner: audit.nerDecision === "unchanged" ? undefined : audit.nerDecision,
    parsed: compact({
      format: parsed?.format,
      merchant: parsed?.merchant,
      purpose: parsed?.purpose,
      method: parsed?.method,
      companyId: parsed?.companyId,
      referenceId: parsed?.referenceId,
      individual: parsed?.individualName,
    }),
    extracted: compact({ ...result.extractedFields }),
  });
}

function verdict(result: (CategoryPair & { confidence: number }) | null): Verdict | undefined {
  if (!result) return undefined;
  return { cat: result.category, sub: result.subcategory, conf: rounded(result.confidence) };
}

/**
 * 0.876 becomes 0.88, and 0.9 stays 0.9 because the text "0.90" is read back as a number. What is
 * not finite gives undefined.
 */
function rounded(confidence: number): number | undefined {
  return Number.isFinite(confidence) ? Number(confidence.toFixed(2)) : undefined;
}

/** Without its absent and blank fields; nothing where none is left. */
function compact<Fields extends object>(record: Fields): Fields | undefined {
  // A nested record counts as present whatever it holds, so `summarize` compacts the inner ones
  // first, and an empty one arrives here as undefined.
  const kept = Object.entries(record).filter(
    ([, value]) => isPresent(value) && !isBlank(String(value)),
  );
  return kept.length > 0 ? (Object.fromEntries(kept) as Fields) : undefined;
}
