/** The rule stage: recognisers that each know one kind of payment by its description. */

import type { RawTransaction, RulesContext, StageResult } from "./records.ts";
import {
  tryATM,
  tryBankTransfer,
  tryCheck,
  tryIncome,
  tryInterest,
  tryIRS,
  tryLoanPayment,
  trySSA,
} from "./rules/bank.ts";
import { tryCCPayment, tryCitiCCPayment } from "./rules/cards.ts";
import { tryBillPayment, tryKnownMerchant, tryMerchantDB } from "./rules/merchants.ts";
import { tryAppleCash, tryPayPal, tryVenmo, tryZelle } from "./rules/people.ts";

export { CC_PAYMENT_PATTERNS } from "./rules/cards.ts";

/** The answer of the first recogniser that has one. */
export function rulesEngine(tx: RawTransaction, ctx: RulesContext): StageResult | undefined {
  return (
    trySSA(tx) ??
    tryIncome(tx, ctx.employers) ??
    tryInterest(tx) ??
    tryCitiCCPayment(tx) ??
    tryCCPayment(tx, ctx.ccPatterns) ??
    tryLoanPayment(tx) ??
    tryBankTransfer(tx) ??
    tryCheck(tx) ??
    tryATM(tx) ??
    tryIRS(tx) ??
    tryZelle(tx) ??
    tryVenmo(tx) ??
    tryAppleCash(tx) ??
    tryPayPal(tx, ctx.paypalMap) ??
    tryBillPayment(tx, ctx.merchantMap) ??
    tryKnownMerchant(tx, ctx.merchantMap) ??
    tryMerchantDB(tx)
  );
}

const BANK_TAGS: readonly (readonly [accountName: RegExp, tag: string])[] = [
  [/amex|american express/i, "amex"],
  [/chase/i, "chase"],
  [/citi(?!zen|es)/i, "citi"],
  [/bofa|bank of america/i, "bofa"],
  [/discover/i, "discover"],
  [/capital one/i, "capital-one"],
];

/** The tag of the bank that an account is named after. */
export function tagBankAccount(account = ""): string | undefined {
  return BANK_TAGS.find(([name]) => name.test(account))?.[1];
}
