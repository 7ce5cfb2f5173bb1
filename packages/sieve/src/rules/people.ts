/** Payments through services that people pay each other with. */

import { readPaypalId, readVenmo, readZelle } from "../line-patterns.ts";
import { matchMerchantId } from "../match-merchant.ts";
import type { PaypalContact, RawTransaction, StageResult } from "../records.ts";
import { answer, labels } from "./answer.ts";
import { matchPayee } from "./merchants.ts";

const PERSON = { cat: "Transfer", sub: "Peer-to-Peer" };

/**
 * Matches whole words in any case, so "Nail Salon" counts and "Costa" does not count for its "Co".
 */
const BUSINESS_WORD = /\b(LLC|INC|CORP|CO|SALON|SHOP|STORE|SERVICES|GROUP)\b/i;

export function tryZelle({ raw }: RawTransaction): StageResult | undefined {
  const payment = readZelle(raw);
  if (!payment) return undefined;
  const { isReceived, fullName: name, memo } = payment;
  if (isReceived) {
    return answer({
      type: "ZELLE_IN",
      ...PERSON,
      tags: ["person-payment", "zelle", "income"],
      desc: `Zelle ← ${name}`,
      confidence: 0.85,
    });
  }
  // A name in capitals passes for a business, so "ACME PLUMBING" skips the review and "Acme
  // Plumbing" gets one. A name without any letters equals its own upper case and passes too.
  const isBusiness = BUSINESS_WORD.test(name) || name === name.toUpperCase();
  return answer({
    type: "ZELLE_OUT",
    ...PERSON,
    tags: ["person-payment", "zelle"],
    desc: `Zelle → ${name}${memo && name === payment.name ? ` "${memo}"` : ""}`,
    needsReview: !isBusiness,
    confidence: 0.9,
  });
}

export function tryVenmo({ raw, amount, date }: RawTransaction): StageResult | undefined {
  const payment = readVenmo(raw);
  if (!payment) return undefined;
  const { label, purchaseDay } = payment;
  // Without a purchase day the row is a payment between people, and only the sign of the amount
  // gives its direction. An amount of zero counts as sent.
  if (!purchaseDay) {
    const isReceived = amount > 0;
    return answer({
      type: isReceived ? "VENMO_IN" : "VENMO_OUT",
      ...PERSON,
      tags: ["person-payment", "venmo"],
      desc: `Venmo ${isReceived ? "←" : "→"} ${label}`,
      needsReview: true,
      confidence: 0.85,
    });
  }
  // A match on Venmo itself names the carrier and not the shop, so it is handled like no match:
  // the label is kept and the user is asked.
  const merchant = matchPayee(raw);
  if (!merchant || merchant.name === "Venmo") {
    return answer({
      type: "VENMO_PURCHASE",
      cat: "Shopping",
      sub: "Other",
      tags: ["venmo", "needs-merchant"],
      desc: `${label} via Venmo`,
      needsReview: true,
      confidence: 0.6,
    });
  }
  const dateOverride = nearestDay(purchaseDay, date);
  return answer({
    type: "VENMO_PURCHASE",
    ...labels(merchant, "venmo"),
    desc: `${merchant.name} via Venmo`,
    confidence: 0.88,
    ...(dateOverride && { dateOverride }),
  });
}

/** The date of a "MM/DD" in the year that brings it nearest to another date. */
function nearestDay(monthAndDay: string, date: string): string | undefined {
  // The neighbouring years matter around New Year: "12/31" booked on 2026-01-02 is 2 days away in
  // 2025 but 363 in 2026, so 2025 wins.
  const [month = 0, day = 0] = monthAndDay.split("/").map(Number);
  // Both sides are midnights in UTC, so the time zone of the machine cannot shift the day.
  const booked = Date.parse(`${date.slice(0, 10)}T00:00Z`);
  if (Number.isNaN(booked)) return undefined;
  const year = new Date(booked).getUTCFullYear();
  const [nearest = 0] = [year - 1, year, year + 1]
    .map((candidate) => Date.UTC(candidate, month - 1, day))
    .sort((a, b) => Math.abs(a - booked) - Math.abs(b - booked));
  // A day that the month lacks has run into the next month.
  const result = new Date(nearest);
  // Only the nearest candidate is tested, so "02/30" gives no date at all. Text that is no number
  // fails here as well, before toISOString could throw on it.
  const isReal = result.getUTCMonth() === month - 1 && result.getUTCDate() === day;
  return isReal ? result.toISOString().slice(0, 10) : undefined;
}

export function tryAppleCash({ raw }: RawTransaction): StageResult | undefined {
  const [, direction] = /^APPLE CASH\s+(SENT|RECEIVED)\s+MONEY/i.exec(raw) ?? [];
  if (!direction) return undefined;
  const isReceived = direction.toUpperCase() === "RECEIVED";
  return answer({
    type: isReceived ? "APPLE_CASH_IN" : "APPLE_CASH_OUT",
    ...PERSON,
    tags: ["p2p-transfer", "person-payment", "apple-cash"],
    desc: isReceived ? "Apple Cash Received" : "Apple Cash Payment",
    needsReview: true,
    confidence: 0.9,
  });
}

export function tryPayPal(
  { raw }: RawTransaction,
  paypalMap: Readonly<Record<string, PaypalContact>>,
): StageResult | undefined {
  // The map is searched with the id in upper case, so a key with small letters would not be found.
  const id = readPaypalId(raw)?.toUpperCase();
  if (!id) return undefined;
  // The user's own contacts come before the built-in merchants, so their labels win when both know
  // an id.
  const contact = paypalMap[id];
  if (contact) {
    const isPerson = contact.cat === "Transfer";
    return answer({
      type: isPerson ? "PAYPAL_PERSON" : "PAYPAL_MERCHANT",
      ...labels(contact),
      desc: `PayPal — ${contact.name}`,
      needsReview: isPerson,
      confidence: 0.9,
    });
  }
  const merchant = matchMerchantId(id);
  if (merchant) {
    return answer({
      type: "PAYPAL_MERCHANT",
      ...labels(merchant, "p2p-transfer"),
      desc: `PayPal — ${merchant.name}`,
      confidence: 0.85,
    });
  }
  // An unknown id still gets an answer instead of undefined, with the lowest confidence here and a
  // request for review.
  return answer({
    type: "PAYPAL_UNKNOWN",
    cat: "Shopping",
    sub: "Online Retail",
    tags: ["p2p-transfer"],
    desc: `PayPal — ${id}`,
    needsReview: true,
    confidence: 0.5,
  });
}
