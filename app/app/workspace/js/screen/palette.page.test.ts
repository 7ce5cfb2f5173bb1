/*
 * Drives the command palette by keyboard alone, as a user would: Ctrl+K opens it, typing reorders
 * the list, and the arrows and Enter pick a command. Each test starts with two rows in two
 * accounts and the palette already open. The effects are read from the state and from which
 * overlays are still shown.
 */
import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { all, one, texts } from "#js/ui/testing.ts";
import { row, showRows, state } from "../testing.ts";

const type = (keys: string) => userEvent.keyboard(keys);
const openPalette = () => type("{Control>}k{/Control}");
const rows = () => texts("#cmdList [role=option]");

beforeEach(async () => {
  await showRows([row(1, { account: "Joint" }), row(2, { account: "Savings" })]);
  await openPalette();
});

test("what matches the typed text comes first, and the highlight runs over the whole list", async () => {
  const whole = rows();
  await type("per page");
  expect(texts("#cmdList .palette__group")[0]).toBe("Matches");
  expect(rows().slice(0, 3)).toEqual(["25 per page", "50 per page", "100 per page"]);
  // Typing only moves the matches to the front; no command is lost or added.
  expect(rows().toSorted()).toEqual(whole.toSorted());
  await type("{ArrowUp}");
  expect(one("#cmdList .is-active").textContent).toBe(whole.at(-1));
  // ArrowUp wrapped from the first entry to the last. The first ArrowDown wraps back to "25 per
  // page" and the second reaches "50 per page".
  await type("{ArrowDown}{ArrowDown}{Enter}");
  expect([state.pageSize, one("#cmdOverlay").checkVisibility()]).toEqual([50, false]);
  await openPalette();
  await type("no such command");
  // If nothing matches, the whole list stands in its usual order with the first entry highlighted.
  expect([rows(), one("#cmdList .is-active").textContent]).toEqual([whole, whole[0]]);
  await type("{Escape}");
});

test("every account can be shown or hidden", async () => {
  // Enter runs the first match, "Select all accounts", so both accounts start out marked.
  await type("accounts{Enter}");
  await openPalette();
  await type("accounts");
  const commands = () => rows().slice(0, 4);
  expect(commands()).toEqual(["Select all accounts", "Clear all accounts", "✓ Joint", "✓ Savings"]);
  // Two steps down from the first entry is "Joint". Switching it off leaves only row 2, from
  // "Savings".
  await type("{ArrowDown}{ArrowDown}{Enter}");
  expect(state.filtered.map(({ id }) => id)).toEqual([2]);
  await openPalette();
  await type("accounts");
  expect(commands().slice(2)).toEqual(["Joint", "✓ Savings"]);
  await type("{Escape}");
});

test("one Escape closes the palette and the settings below it", async () => {
  // The first Escape closes the palette from beforeEach; then the settings open, and the palette
  // over them.
  await type("{Escape}{Control>},k{/Control}");
  expect(all(".ws-overlay.open")).toHaveLength(2);
  await type("{Escape}");
  expect(all(".ws-overlay.open")).toEqual([]);
});
