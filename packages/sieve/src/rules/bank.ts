/** Incomes, and what a bank does by itself: interest, loans, transfers, checks, cash and taxes. */

import { isFee, readCheckNumber, singleSpaced } from "../line-patterns.ts";
import type { RawTransaction, StageResult } from "../records.ts";
import { answer, findByFragment } from "./answer.ts";
import { matchPayee } from "./merchants.ts";

export function trySSA({ raw }: RawTransaction): StageResult | undefined {
  if (!/SOCIAL SECURITY|\bSSA\s*TREAS/i.test(raw)) return undefined;
  // The pattern expects single spaces, and banks pad with more, so the line is collapsed first.
  // The name ends at " DES:" or at the end of the line: "SOCIAL SECURITY  FOR ANA SILVA
  // DES:BENEFIT" gives "ANA SILVA". Without a match, `?? []` leaves the recipient undefined and
  // the general description is used.
  const [, recipient] = /SOCIAL SECURITY FOR (.+?)(?: DES:|$)/i.exec(singleSpaced(raw)) ?? [];
  return answer({
    type: "INCOME",
    cat: "Income",
    sub: "Government Benefit",
    tags: ["income", "government", "ssa"],
    desc: recipient ? `Social Security — ${recipient}` : "Social Security Benefit",
    confidence: 0.95,
  });
}

export function tryIncome(
  { raw, amount }: RawTransaction,
  employers: Readonly<Record<string, string>>,
): StageResult | undefined {
  // Payroll that goes out is not the user's income; an amount of zero still passes.
  if (amount < 0 || !/DES:PAYROLL|DIRECT DEP/i.test(raw)) return undefined;
  // If several keys occur in the line, the first in the map's order names the employer.
  const [, employer] = findByFragment(employers, raw) ?? [];
  return answer({
    type: "INCOME",
    cat: "Income",
    sub: "Payroll",
    tags: ["income"],
    desc: employer ? `Payroll — ${employer}` : "Payroll Deposit",
    confidence: 0.95,
  });
}

export function tryInterest({ raw, amount }: RawTransaction): StageResult | undefined {
  // Interest that was paid for a loan is no income.
  if (amount < 0 || !/INTEREST (?:EARNED|PAYMENT)/i.test(raw)) return undefined;
  return answer({
    type: "INTEREST",
    cat: "Income",
    sub: "Interest",
    tags: ["income", "interest"],
    desc: "Interest Earned",
    confidence: 0.95,
  });
}

export function tryLoanPayment({ raw }: RawTransaction): StageResult | undefined {
  // Compared in upper case only, unlike most checks here.
  if (!raw.includes("DES:LOAN PAYMT")) return undefined;
  // A lender that is not recognised still gives an answer, with housing and mortgage as the
  // fallback labels.
  const lender = matchPayee(raw);
  return answer({
    type: "LOAN_PAYMENT",
    cat: lender?.cat ?? "Housing",
    sub: lender?.sub ?? "Mortgage",
    tags: ["housing", "loan"],
    desc: lender?.name ?? "Mortgage Payment",
    confidence: 0.95,
  });
}

export function tryBankTransfer({ raw }: RawTransaction): StageResult | undefined {
  if (!/Online Banking transfer/i.test(raw)) return undefined;
  return answer({
    type: "BANK_TRANSFER",
    cat: "Transfer",
    sub: "Internal",
    tags: ["transfer"],
    desc: "Online Banking Transfer",
    confidence: 0.95,
  });
}

export function tryCheck({ raw }: RawTransaction): StageResult | undefined {
  const number = readCheckNumber(raw);
  // Without a number the row goes on to the next recogniser.
  if (!number) return undefined;
  return answer({
    type: "CHECK",
    cat: "Transfer",
    sub: "Check",
    tags: ["check"],
    desc: `Check #${number}`,
    needsReview: true,
    confidence: 0.9,
  });
}

export function tryATM({ raw, amount }: RawTransaction): StageResult | undefined {
  // "ATM" alone is not enough: a word for cash moving must be there too, and a fee is refused even
  // if it has one, as in "NON-CHASE ATM FEE-WITHDRAWAL".
  if (!/\bATM\b/i.test(raw) || !/WITHDR|\bWD\b|DEPOSIT/i.test(raw) || isFee(raw)) return undefined;
  // The sign decides, not the word in the line, so zero counts as a deposit.
  const isWithdrawal = amount < 0;
  return answer({
    type: "ATM",
    cat: "Transfer",
    sub: "ATM",
    tags: [isWithdrawal ? "atm-withdrawal" : "atm-deposit"],
    desc: isWithdrawal ? "ATM Withdrawal" : "ATM Deposit",
    confidence: 0.95,
  });
}

export function tryIRS({ raw }: RawTransaction): StageResult | undefined {
  if (!raw.includes("IRS DES:USATAXPYMT")) return undefined;
  return answer({
    type: "TAX_PAYMENT",
    cat: "Taxes",
    sub: "Federal",
    tags: ["tax"],
    desc: "IRS Federal Tax Payment",
    confidence: 0.95,
  });
}
