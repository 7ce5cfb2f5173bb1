/** Purchases from merchants that the user or the built-in table knows. */

import type { MerchantMatch } from "../match-merchant.ts";
import type { Labels, RawTransaction, StageResult } from "../records.ts";
import { answer, findByFragment, labels } from "./answer.ts";
import { findMerchant } from "./find-merchant.ts";

type MerchantMap = Readonly<Record<string, Labels>>;

export function tryBillPayment(
  { raw }: RawTransaction,
  merchantMap: MerchantMap,
): StageResult | undefined {
  if (!/Bill Payment|DES:(?:ACH|INTERNET)\b/.test(raw)) return undefined;
  const [fragment, merchant] = findByFragment(merchantMap, raw) ?? [];
  return (
    merchant &&
    answer({
      type: "BILL_PAYMENT",
      ...labels(merchant),
      desc: `Bill — ${fragment}`,
      confidence: 0.9,
    })
  );
}

export function tryKnownMerchant(
  { raw }: RawTransaction,
  merchantMap: MerchantMap,
): StageResult | undefined {
  const [fragment, merchant] = findByFragment(merchantMap, raw) ?? [];
  return (
    merchant &&
    answer({
      type: "MERCHANT_PURCHASE",
      ...labels(merchant),
      desc: `Purchase — ${fragment}`,
      confidence: 0.9,
    })
  );
}

export function tryMerchantDB({ raw, amount }: RawTransaction): StageResult | undefined {
  const merchant = findMerchant(raw);
  if (!merchant || (amount > 0 && isEarned(raw, merchant))) return undefined;
  return answer({
    type: "MERCHANT_PURCHASE",
    ...labels(merchant),
    desc: merchant.name,
    confidence: 0.9,
  });
}

/** A merchant that pays somebody is an employer or a buyer, and the tax office pays back. */
function isEarned(raw: string, { cat }: MerchantMatch): boolean {
  return cat === "Taxes" || EARNINGS.test(raw);
}

const EARNINGS =
  /\b(?:PAYROLL|PAYOUT|SALARY|WAGES|EARNINGS|(?:DASHER|DRIVER|FAST|SELLER|SHOPPER) PAY|DIR DEP|EDI PAYM)/i;
