/*
 * Runs both training screens in a build that has no training service. One stored row is shown in
 * the dialog and in the review, each with its notice and its anonymized text. Then sending is
 * tried on both, which must fail before any request, count, log entry or id is made.
 */
import { expect, test, vi } from "vitest";
import { sampleRow } from "#js/store/sample-rows.ts";
import { all, one, texts } from "#js/ui/testing.ts";
import { state } from "../../testing.ts";
import { showStored } from "../testing.ts";
import { Training } from "./modal.ts";
import { TrainingReview } from "./review.ts";

test("a build without the service shows the examples, and sends and notes nothing", async () => {
  const fetching = vi.spyOn(globalThis, "fetch");
  await showStored([sampleRow({ raw: "CAFE 1234" })]);
  await Training.openTrainingModal();
  await TrainingReview.open(new Set([1]), state.ALL_DATA);
  const notice = "Training is not set up in this build. Nothing is sent.";
  expect(texts(".trn-notice")).toEqual([notice, notice]);
  expect([one("#trainingCard").textContent, one("#trl-anon-0").textContent]).toEqual([
    expect.stringContaining("CAFE $num.4$"),
    "CAFE $num.4$",
  ]);
  const senders = all<HTMLButtonElement>(":is(#trainingOverlay, #trlOverlay) .quib-btn--primary");
  expect(senders.map(({ disabled }) => disabled)).toEqual([true, true]);
  // Called directly, because a click on the disabled buttons would do nothing.
  for (const send of [Training.trainingSend, TrainingReview.submit]) {
    await expect(send()).rejects.toThrow("Training is not configured");
  }
  expect(fetching).not.toHaveBeenCalled();
  // Opening the dialog writes this "0" when it starts the day's count. A counted submission would
  // have made it "1".
  expect(localStorage.getItem("quib_training_submitted_count")).toBe("0");
  expect(localStorage.getItem("quib_training_sent_log")).toBeNull();
  expect(localStorage.getItem("quib_analytics_id")).toBeNull();
});
