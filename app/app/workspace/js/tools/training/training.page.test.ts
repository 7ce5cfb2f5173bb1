/*
 * Drives both training screens in a real page, from the stored payments to the body of the
 * request. Before each test the local storage is emptied, the same four payments are stored and
 * the selection is cleared. Requests go to a replaced fetch that stays pending until the test
 * calls answer, which lets the tests look at the state in between. The tests cover the choice of
 * candidates, the screen that offers one example at a time, the review of selected payments, and
 * overlapping openings.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { MARKUP, oddRows } from "#js/odd-rows.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { addAccount } from "#js/store.ts";
import { all, click, one, seriousAxeFindings, shownToasts, texts } from "#js/ui/testing.ts";
import { clearSelection, selectAll, toggleSelection } from "../../actions/selection.ts";
import { withIncome } from "../../model/rows.ts";
import { state } from "../../testing.ts";
import { showStored, storedRows } from "../testing.ts";
import { getTrainingCandidates, getUserNames } from "./candidates.ts";
import { Training } from "./modal.ts";
import { TrainingReview } from "./review.ts";

// With an address set, the build counts as having the service, without which nothing could be
// submitted.
vi.mock("@quibra/common/build-settings", async (original) => ({
  ...(await original<object>()),
  TRAINING_URL: "https://training.test",
}));

/**
 * The three café payments differ in case, a trailing space, digits, tags and type, which decides
 * below what counts as the same description and what as the same example.
 */
const ROWS = [
  { date: "2026-03-01", raw: "CAFE 1234", desc: "Cafe", tags: ["x"] },
  { date: "2026-03-02", raw: "cafe 1234 ", desc: "Cafe", tags: ["work"], type: "PAYMENT" },
  { date: "2026-03-03", raw: "CAFE 5678", desc: "Cafe", tags: ["work"], type: "PAYMENT" },
  {
    ...{ date: "2026-03-04", raw: "", desc: "Rent SILVA-LIMA,ANA me@mail.example", amount: 0 },
    ...{ needsReview: true, parsed: { individualName: "SILVA-LIMA,ANA" } },
  },
].map(sampleRow);

const fetching = vi.spyOn(globalThis, "fetch");
/** Answers the request that waits. */
let answer: (response: Response) => void;

beforeEach(async () => {
  fetching.mockImplementation(
    () =>
      new Promise((resolve) => {
        // A further request would take over this variable, and the earlier one could then no
        // longer be answered.
        answer = resolve;
      }),
  );
  // The sent log and the daily count live here. Left over from an earlier test, they would hide
  // candidates and lower the allowance.
  localStorage.clear();
  await showStored(ROWS);
  clearSelection();
});

afterEach(() => fetching.mockReset());

const press = (keys: string) => userEvent.keyboard(keys);
const textOf = (id: string) => one(`#${id}`).textContent;
const sent = () =>
  fetching.mock.calls.flatMap(([, request]) => JSON.parse(String(request?.body)).submissions);

test("each description is offered once, from its newest payment and without the user's names", async () => {
  await addAccount({ name: "Household Bills Joe 4you  Bills" });
  // "Joe", "4you" and the second "Bills" of the account's name are left out. The payer's name
  // counts as a whole and by its parts, except "ANA".
  expect(await getUserNames()).toEqual(["Household", "Bills", "SILVA-LIMA,ANA", "SILVA", "LIMA"]);
  // Four payments give three candidates: "CAFE 1234" and "CAFE 5678" become the same text, while
  // the spelling in lower case stays separate. The number in a placeholder is the length of what
  // it replaces, 14 for "SILVA-LIMA,ANA".
  expect(await getTrainingCandidates()).toMatchObject([
    {
      raw_anonymized: "Rent $name.14$ $email$",
      amount_sign: "credit",
      source: "unclassified",
    },
    { raw_anonymized: "CAFE $num.4$", amount_sign: "debit", source: "classified" },
    { raw_anonymized: "cafe $num.4$", tags: ["work"], type: "PAYMENT" },
  ]);
});

test("examples are skipped and sent, and none is sent twice or unread", async () => {
  const toasts = shownToasts();
  await press("{Control>}k{/Control}AI Training{Enter}");
  await expect.poll(() => textOf("trainingStatus")).toBe("1 of 3 · 50 submissions left today");
  expect(await seriousAxeFindings()).toEqual([]);
  // Skipping moves on without using up the allowance.
  await press("{Tab}{Enter}");
  expect(textOf("trainingStatus")).toBe("2 of 3 · 50 submissions left today");
  // The second click of the pair must not send the next example, which the user has not read yet.
  // So the position goes up by one and the allowance drops by one.
  await userEvent.dblClick(one("#trainingNav .quib-btn--primary"));
  expect(textOf("trainingStatus")).toBe("3 of 3 · 49 submissions left today");
  // The third example differs from the one just sent only in case, which the log ignores. It is
  // therefore skipped as already submitted, and the count stays at 1.
  await press("{Enter}");
  expect(textOf("trainingCard")).toBe("Done! You contributed 1 transaction today — thank you!");
  expect(document.activeElement?.ariaLabel).toBe("Close");
  await expect.poll(sent).toMatchObject([{ raw_anonymized: "CAFE $num.4$" }]);
  answer(Response.json({}));
  await expect
    .poll(() => toasts)
    .toEqual([
      "Queued — sending in the background…",
      "Already submitted — skipping",
      "Transaction sent — thanks!",
    ]);

  await Training.openTrainingModal();
  expect(textOf("trainingStatus")).toBe("1 of 1 · 49 submissions left today");
  localStorage.setItem("quib_training_submitted_count", "50");
  // The dialog was opened with 49 submissions left, so sending has to read the stored count again
  // to notice the limit.
  await Training.trainingSend();
  expect(textOf("trainingCard")).toBe("Daily limit reached (50). Come back tomorrow!");
  await Training.openTrainingModal();
  expect(textOf("trainingCard")).toContain("You've reached today's limit (50).");
  // A count stored under another day no longer applies, and the full allowance is back.
  localStorage.setItem("quib_training_submitted_date", "2026-01-01");
  await Training.openTrainingModal();
  expect(textOf("trainingStatus")).toBe("1 of 1 · 50 submissions left today");
});

test("what the review shows of each payment is what it sends", async () => {
  const toasts = shownToasts();
  const before = await storedRows();
  selectAll();
  await click("#bulkTrainAI");
  await expect.poll(() => textOf("trlStatus")).toBe("4 transactions · 50 submissions left today");
  expect(await seriousAxeFindings()).toEqual([]);
  expect(texts(".trl-card:first-child header > *")).toEqual([
    "Mar 4",
    "Rent SILVA-LIMA,ANA me@mail.example",
    "+$0.00",
    "unknown",
    "—",
  ]);

  // The suggestion is the most frequent word that goes on like this.
  await userEvent.click(one("#trlSrSearch"));
  await press("ca");
  expect([textOf("trlSrGhost"), textOf("trlSrMatches")]).toEqual(["caFE", "3 matches"]);
  // Tab turns "ca" into "CAFE", and the typed " 5" then leaves only "CAFE 5678" as a match.
  await press("{Tab} 5");
  expect([one<HTMLInputElement>("#trlSrSearch").value, textOf("trlSrMatches")]).toEqual([
    "CAFE 5",
    "1 match",
  ]);
  await userEvent.fill(one("#trlSrSearch"), "cafe");
  // The whole word leaves nothing to complete, so Tab moves on to the replacement. "$&" and "$1"
  // are patterns to String.replace, and the preview must show them literally.
  await press("{Tab}$&$1{Enter}");
  expect(textOf("trl-anon-1")).toBe("$&$1 $num.4$");
  await click(".trl-pii-btn");
  expect(textOf("trl-anon-1")).toBe("$&$1 $num.4$");

  await click("#trl-cat-trigger-1");
  await press("Pets{Tab}{Enter}");
  expect(textOf("trl-cat-trigger-1")).toBe("Pets");
  await userEvent.click(one("#trl-taginput-1"));
  // The payment already has "work", and entering it again must not toggle it off. The space before
  // "Pet food" is trimmed.
  await press("work{Enter} Pet food{Enter}");
  expect(texts("#trl-tags-1 .quib-cut")).toEqual(["work", "Pet food"]);
  await click("#trl-tags-1 [aria-label='Remove work']");
  expect(one("#trl-tagopts-1 [value=work]")).toBeTruthy();
  await userEvent.fill(one("#trl-type-1"), "CHECK");
  TrainingReview._onComment(1, "é".repeat(300));
  expect(textOf("trl-chars-1")).toBe("280/280");
  await click("#trlCards [aria-label='Add new merchant']");
  // Escape closes only the form for the merchant. The dialog stays open for the steps that follow.
  await press("Shop{Escape}");
  expect(one("#trl-add-merchant-0").hidden).toBe(true);
  await press("{Tab}{Enter}Shop{Enter}");
  await expect.poll(() => textOf("trl-merchant-trigger-0")).toBe("Shop");

  await click("#trlOverlay footer .quib-btn");
  expect(one("#trlOverlay").checkVisibility()).toBe(false);
  const flags = { pii: true, ids: true, date: false, amount: false };
  const own = { cat: "Dining", sub: "Coffee" };
  // The three café payments share one text, but their types are "CHECK", "PAYMENT" and empty.
  // Their fingerprints therefore differ, and none is dropped as a duplicate.
  await expect.poll(sent).toMatchObject([
    { raw_anonymized: "", amount_sign: "credit", redaction_flags: flags },
    {
      ...{ raw_anonymized: "$&$1 $num.4$", cat: "Pets", sub: "", tags: ["Pet food"] },
      ...{ type: "CHECK", source: "user_corrected", user_comment: "é".repeat(280) },
      ...{ original_cat: own.cat, original_sub: own.sub, original_type: "PAYMENT" },
    },
    { raw_anonymized: "$&$1 $num.4$", ...own, type: "PAYMENT" },
    { raw_anonymized: "$&$1 $num.4$", ...own, type: "" },
  ]);
  // The corrections were made on the dialog's own rows, so the stored payments are unchanged.
  expect(await storedRows()).toEqual(before);

  // Until the request ends, the next submission does nothing.
  toggleSelection(4);
  await click("#bulkTrainAI");
  await expect.poll(() => texts("#trlCards .trl-card")).toHaveLength(3);
  // The first request is still unanswered. These rows carry none of the earlier corrections, so it
  // is the running request, not the log, that stops them.
  await TrainingReview.submit();
  answer(Response.json({ inserted: 1, skipped: 3 }));
  await expect
    .poll(() => toasts)
    .toEqual([
      "Queued 4 transactions — sending in the background…",
      "Sent 1 transaction (3 server-side duplicates) — thank you!",
    ]);
  expect(fetching).toHaveBeenCalledTimes(1);
});

test("the newer of two openings shows its rows, and odd rows are shown as text", async () => {
  const rows = oddRows().map(withIncome);
  // Not awaited, so that the second opening starts while this one still loads its names. The older
  // one then ends without drawing its row.
  const older = TrainingReview.open(new Set([1]), state.ALL_DATA);
  await TrainingReview.open(new Set(rows.map(({ id }) => id)), rows);
  await older;
  expect(all(".trl-card")).toHaveLength(rows.length);
  // The markup appears as plain text in a card and has created no element in the page.
  expect([texts(".trl-card strong").includes(MARKUP), all(".injected")]).toEqual([true, []]);
  TrainingReview.close();
  // No payment has this id, so the dialog stays closed.
  await TrainingReview.open(new Set([99]), state.ALL_DATA);
  expect(one("#trlOverlay").checkVisibility()).toBe(false);
});
