/*
 * Drives the rule dialog in a browser page against a test database: what Save stores, how the new
 * rule changes the loaded rows, and what is left when storing fails. Before each test, three
 * payments are imported and loaded, two of them with "cafe" in their text in different case. The
 * tests open the dialog with openRuleModal, save with the button or by calling _saveRule, then
 * compare the stored rules, the notices and state.ALL_DATA.
 */
import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { deleteDatabase, failWrites } from "#js/store/test-database.ts";
import { getRules, getTransactions, importTransactions } from "#js/store.ts";
import { click, one, seriousAxeFindings } from "#js/ui/testing.ts";
import { loadData } from "../../actions/load.ts";
import { _applyPendingRules } from "../../actions/rules.ts";
import { withIncome } from "../../model/rows.ts";
import { clearAllNotifications, NOTIFICATIONS } from "../../state/notices.ts";
import { row, showRows, state } from "../../testing.ts";
import { _saveRule, openRuleModal } from "./rule-modal.ts";

beforeEach(async () => {
  await deleteDatabase();
  await showRows([]);
  const raws = ["CAFE 1", "The Cafe", "BOOKS"];
  // The import only fills the database, so loadData has to follow before state.ALL_DATA holds
  // these rows.
  await importTransactions(raws.map((raw, id) => row(id, { raw, tags: ["a"], needsReview: true })));
  await loadData();
  clearAllNotifications();
});

const isOpen = () => one("#ruleOverlay").checkVisibility();
const notices = () => NOTIFICATIONS.map(({ title, body }) => `${title}: ${body}`);

test("a rule is stored once, however often Save is pressed, and applied at once", async () => {
  // Two spaces trim to an empty pattern, so Save stores nothing and leaves the dialog open.
  openRuleModal("  ");
  expect(await seriousAxeFindings()).toEqual([]);
  await click("#ruleOverlay button", "Save rule");
  expect([isOpen(), await getRules()]).toEqual([true, []]);

  await userEvent.fill(one("#rulePattern"), " cafe ");
  await userEvent.selectOptions(one("#ruleCat"), "Pets");
  await userEvent.fill(one("#ruleDesc"), "My Café");
  await userEvent.fill(one("#ruleTags"), "a,  , b c ");
  const sub = one<HTMLSelectElement>("#ruleSub").value;
  // Both calls start before either has stored anything. The second finds isSaving set and returns.
  await Promise.all([_saveRule(), _saveRule()]);
  expect(await getRules()).toMatchObject([
    { pattern: "cafe", cat: "Pets", sub, tags: ["a", "b c"] },
  ]);
  expect(isOpen()).toBe(false);
  await expect
    .poll(notices)
    .toEqual([`Rule applied: "cafe" → Pets/${sub}. Updated 2 transactions.`]);
  const changed = { cat: "Pets", sub, desc: "My Café", tags: ["a", "b c"], needsReview: false };
  // "CAFE 1" and "The Cafe" match whatever their case, and the tag "a" they already had is not
  // doubled. "BOOKS" keeps its category and still needs review.
  expect(state.ALL_DATA).toMatchObject([changed, changed, { cat: "Dining", needsReview: true }]);
  expect(state.ALL_DATA).toEqual((await getTransactions()).map(withIncome));

  await _applyPendingRules();
  expect(notices().at(-1)).toBe("All rules applied: All transactions already match their rules.");
});

test("the dialog stays open if the rule could not be stored", async () => {
  const restore = failWrites("rules");
  openRuleModal("cafe");
  await _saveRule();
  // Writes work again before the first assertion, so a failing one cannot leave the store broken.
  restore();
  expect([isOpen(), notices()]).toEqual([true, ["Rule not saved: The disk is broken"]]);
  expect(state.ALL_DATA).toMatchObject([{ cat: "Dining" }, { cat: "Dining" }, { cat: "Dining" }]);
});
