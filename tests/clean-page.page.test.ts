/*
 * Runs one body twice, where each run first demands a page without toasts or overlays and then
 * leaves both behind for the next to find removed.
 */
import { expect, test } from "vitest";
import { topOverlay } from "#js/lib/overlays.ts";
import { all } from "#js/ui/testing.ts";
import { showToast } from "#js/ui/toast.ts";
import { openModal } from "../app/app/next/js/ui/modal.ts";

test.each(["first", "second"])("the %s of two untidy tests finds a clean page", () => {
  expect(all(".quib-toast, .modal")).toEqual([]);
  expect(topOverlay()).toBeUndefined();
  showToast("Left behind", { duration: 0 });
  openModal({ title: "Below" });
  openModal({ title: "Above" });
});
