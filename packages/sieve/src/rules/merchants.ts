/** Purchases from merchants that the user or the built-in table knows. */

import { withoutHolder } from "../line-patterns.ts";
import { type MerchantMatch, matchMerchant } from "../match-merchant.ts";
import type { Labels, RawTransaction, StageResult } from "../records.ts";
import { answer, findByFragment, labels } from "./answer.ts";

type MerchantMap = Readonly<Record<string, Labels>>;

export function tryBillPayment(
  { raw }: RawTransaction,
  merchantMap: MerchantMap,
): StageResult | undefined {
  if (!/Bill Payment|DES:(?:ACH|INTERNET)\b/.test(raw)) return undefined;
  return answerOfUser(raw, merchantMap, "BILL_PAYMENT", "Bill");
}

export function tryKnownMerchant(
  { raw }: RawTransaction,
  merchantMap: MerchantMap,
): StageResult | undefined {
  return answerOfUser(raw, merchantMap, "MERCHANT_PURCHASE", "Purchase");
}

function answerOfUser(
  raw: string,
  merchantMap: MerchantMap,
  type: string,
  kind: string,
): StageResult | undefined {
  const [fragment, merchant] = findByFragment(merchantMap, raw) ?? [];
  if (!merchant) return undefined;
  return answer({ type, ...labels(merchant), desc: `${kind} — ${fragment}`, confidence: 0.9 });
}

export function tryMerchantDB({ raw, amount }: RawTransaction): StageResult | undefined {
  const merchant = matchPayee(raw);
  if (!merchant || (amount > 0 && isEarned(raw, merchant))) return undefined;
  return answer({
    type: "MERCHANT_PURCHASE",
    ...labels(merchant),
    desc: merchant.name,
    confidence: 0.9,
  });
}

/** The merchant that a line names, unless it tells of another trade than the merchant's category. */
export function matchPayee(raw: string): MerchantMatch | undefined {
  const merchant = matchMerchant(raw);
  if (!merchant) return undefined;
  const { name, cat } = merchant;
  const text = withoutHolder(raw);
  const isOther =
    (name === "PayPal" && PAYPAL_PAYEE.test(text)) ||
    (["Insurance", "Investments"].includes(cat) && OTHER_TRADE.test(text));
  return isOther ? undefined : merchant;
}

/** PayPal carries the money to somebody whom only the model may know. */
const PAYPAL_PAYEE = /PAYPAL\s*(?:\*|INST XFER|.*IHR EINKAUF)/i;

/** Insurers and brokers have many. */
const OTHER_TRADE =
  /\b(?:CREDIT|LOAN|MORTGAGE|MTG|PAYMT|PENSION|PET|REMIT|REWARDS?|TRANSFER|WITHDRAWAL|XFER)\b/i;

/** A merchant that pays somebody is an employer or a buyer, and the tax office pays back. */
function isEarned(raw: string, { cat }: MerchantMatch): boolean {
  if (/REFUND|RETURN|REVERSAL/i.test(raw)) return cat === "Taxes";
  return cat === "Taxes" || /\bDES:/.test(raw) || EARNINGS.test(raw);
}

const EARNINGS =
  /\b(?:PAYROLL|PAYOUT|SALARY|WAGES|EARNINGS|(?:DASHER|DRIVER|FAST|SELLER|SHOPPER) PAY|DIR DEP|EDI PAYM)/i;
