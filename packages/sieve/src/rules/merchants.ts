/** Purchases from merchants that the user or the built-in table knows. */

import { isCashFee, withoutHolder } from "../line-patterns.ts";
import { type MerchantMatch, matchMerchant, matchMerchantExcept } from "../match-merchant.ts";
import type { Labels, RawTransaction, StageResult } from "../records.ts";
import { answer, findByFragment, labels } from "./answer.ts";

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
  if (amount > 0 && EARNINGS.test(raw)) return undefined;
  const merchant = findMerchant(withoutHolder(raw));
  return (
    merchant &&
    answer({
      type: "MERCHANT_PURCHASE",
      ...labels(merchant),
      desc: merchant.name,
      confidence: 0.9,
    })
  );
}

/** A merchant that pays somebody is an employer. */
const EARNINGS = /\b(?:PAYROLL|PAYOUT|SALARY|WAGES|EARNINGS|DRIVER PAY)/i;

function findMerchant(text: string): MerchantMatch | undefined {
  // PayPal only carries the money to the merchant behind the star.
  if (/PAYPAL\s*\*/i.test(text)) return matchMerchantExcept(text, "PayPal");
  const merchant = matchMerchant(text);
  if (merchant?.sub === "ATM" && isCashFee(text)) return undefined;
  if (merchant?.name === "Express" && !EXPRESS_STORE.test(text)) return undefined;
  return merchant;
}

/** The fashion shops; "Express" is a part of many other names. */
const EXPRESS_STORE = /(?:^|[\d#*]\s*|\b(?:CARD|DEBIT|PAY|POS|PURCHASE)\s+)EXPRESS(?!\s+[A-Z]{4})/i;
