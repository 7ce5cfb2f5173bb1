/*
 * Checks two corrections to classified rows. The PayPal one rewrites the row in place and returns
 * whether it did, so its tests look at both the return value and the row. The one for known people
 * only returns the new category.
 */
import { expect, test } from "vitest";
import { applyPaypalBrand, postModelReclassification } from "./passes.ts";
import { type ClassifiedTransaction, emptyAudit } from "./records.ts";

function paypalPayment(referenceId: string): ClassifiedTransaction {
  return {
    ...{ date: "2025-01-06", raw: "", amount: -9, type: "PAYPAL_UNKNOWN", cat: "Shopping" },
    ...{ sub: "Online Retail", tags: ["p2p-transfer"], desc: "PayPal", needsReview: true },
    ...{ confidence: 0.5, source: "rules", extractedFields: {}, audit: emptyAudit() },
    parsed: { merchant: "Paypal", referenceId, format: "ach" },
  };
}

test("a PayPal payment is named after the brand behind it", () => {
  // The first word, HOME, is what finds the brand.
  const payment = paypalPayment("HOME DEPOT");
  expect(applyPaypalBrand(payment)).toBe(true);
  expect(payment).toMatchObject({
    ...{ type: "PAYPAL_MERCHANT", cat: "Shopping", sub: "Home Improvement" },
    ...{ desc: "PayPal — Home Depot", needsReview: false, tags: ["p2p-transfer"] },
    extractedFields: { merchantName: "Home Depot" },
    audit: {
      reclassifiedBy: "paypal-id-map",
      reclassifiedFrom: { category: "Shopping", subcategory: "Online Retail" },
    },
  });
});

// The lookup is case-sensitive, so "home" misses, and "constructor" must not find an inherited
// property. "KAY" is a known brand, but the user's own contact under that key takes precedence.
test.each(["home", "constructor", "", "KAY"])("a payment to %j stays as it is", (id) => {
  const contact = { name: "Kay", cat: "Transfer", sub: "Peer-to-Peer", tags: [] };
  const payment = paypalPayment(id);
  expect(applyPaypalBrand(payment, { KAY: contact })).toBe(false);
  expect(payment).toStrictEqual(paypalPayment(id));
});

test("payments to a known person are what the user wants them to be", () => {
  const rent = { category: "Housing", subcategory: "Rent" };
  const knownContacts = [{ name: "Ana Silva", reclassifyTo: rent }, { name: "Bo" }];
  const paid = (personName?: string) =>
    postModelReclassification({ extractedFields: { personName } }, { knownContacts });
  expect(paid("ANA SILVA")?.result).toEqual({ cat: "Housing", sub: "Rent" });
  // Bo has no category to change to, "Ana" is only part of a contact's name, and a missing name
  // matches nobody.
  expect([paid("Bo"), paid("Ana"), paid()]).toEqual([undefined, undefined, undefined]);
});
