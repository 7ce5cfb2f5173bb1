/*
 * Drives the mounted family view in a real browser and checks what the user sees and can reach by
 * keyboard, pointer and focus. Each test seeds messages, opens the thread "home" and reads the
 * DOM. Results of asynchronous writes and reloads are polled, while effects that must be immediate
 * are asserted directly.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import * as history from "#js/family-chat/history.ts";
import { familyChat } from "#js/family-chat/index.ts";
import { clearTyping, setTyping } from "#js/family-chat/presence.ts";
import { FAMILY_MEMBER_COLOR_PALETTE, type FamilyContentPart } from "#js/family-chat/records.ts";
import { at, peerMember, saying } from "#js/family-chat/testing.ts";
import { all, box, click, frames, grab, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { applyTheme } from "../../appearance.ts";
import { DEFAULT_THEME_ID, THEMES } from "../../theme-registry.ts";
import { bubbleTexts, field, mountFamily, openHome, openThread, seedHousehold } from "./testing.ts";

/**
 * Icon entries have no text, so they are named by their title. The emoji entries have no title and
 * fall back to their text.
 */
const menuEntries = () => all("[role=menuitem]").map((entry) => entry.title || entry.textContent);

test("a long thread opens at its end, keeps its place when scrolled back, and comes to rest", async () => {
  // With pages of 50, the first boundary lies between 69 and 70 and the second between 19 and 20.
  // Dividing by 3 and rounding down gives 23 for both of the first pair and 6 for both of the
  // second.
  const numbers = Array.from({ length: 120 }, (_, index) => index);
  // Three messages share each stamp, so both page boundaries fall among such messages.
  await seedHousehold(
    numbers.map((n) => ({
      id: `m${100 + n}`,
      contents: saying(`${n}`),
      sentAt: at(Math.floor(n / 3)),
    })),
  );
  await mountFamily();
  // The pane marks the thread read once per draw, so these calls count the draws.
  const draws = vi.spyOn(familyChat, "markThreadRead");
  await openThread("home");
  await expect.poll(() => draws.mock.settledResults[1]?.type).toBe("fulfilled");
  const list = one(".family-active__messages");
  // A precision of -1 accepts a difference of less than 5 pixels.
  expect(box(list).bottom - box(one("[data-message-id=m219]")).bottom).toBeCloseTo(16, -1);

  for (const loaded of [100, 120]) {
    list.scrollTop = 40;
    // The element is held across the redraw, so the check below also fails if the bubble is
    // rebuilt instead of reused.
    const first = one(".family-bubble");
    const { top } = box(first);
    await expect.poll(bubbleTexts).toHaveLength(loaded);
    await frames();
    expect(box(first).top).toBeCloseTo(top, -1);
  }
  // All 120 messages must be there once and in order. Two draws mean that the second found nothing
  // left to mark, and that loading older pages did not redraw the pane.
  expect([bubbleTexts(), draws.mock.calls.length]).toEqual([numbers.map(String), 2]);
});

test("reacting, replying and deleting work from the keyboard", async () => {
  const self = await openHome([{ reactions: [{ emoji: "👍", memberId: "ben" }] }]);
  one(".family-bubble").focus();
  await userEvent.keyboard("{ContextMenu}{Escape}");
  expect(menuEntries().slice(5)).toEqual(["👀", "Reply", "Copy"]);
  expect(await seriousAxeFindings()).toEqual([]);
  await userEvent.keyboard("{ArrowRight}{Enter}");
  await expect.poll(() => texts(".family-reaction-pill.is-mine")).toEqual(["👍2"]);
  expect(one(".family-reaction-pill").title).toBe("Ben, Anna");
  // Enter on the pill takes the user's own reaction back. The pill is redrawn by this, yet the
  // focus must still be on it.
  await userEvent.keyboard("{Tab}{Enter}");
  await expect.poll(() => texts(".family-reaction-pill:not(.is-mine):focus")).toEqual(["👍"]);

  // End reaches Copy, the last entry for another member's message, and ArrowLeft steps back to
  // Reply. The typed text then has to land in the composer.
  await userEvent.keyboard("{Shift>}{Tab}{/Shift}{Enter}{End}{ArrowLeft}{Enter}Hi{Enter}");
  await expect.poll(bubbleTexts).toEqual(["Hello👍", "BenHelloHi"]);
  expect((await familyChat.listMessages("home"))[1]).toMatchObject({
    senderId: self.id,
    replyTo: "hello",
  });
  await click(".family-bubble__reply");
  expect(one(".flash").dataset.messageId).toBe("hello");

  // The user's own message has a Delete entry at the end, so here End lands on that.
  await userEvent.keyboard("{ArrowDown}{Enter}{End}{Enter}");
  await expect.poll(bubbleTexts).toEqual(["Hello👍"]);
});

test("a long press opens the menu above the bubble, and it closes when the focus leaves", async () => {
  await openHome([{}]);
  await click(".family-bubble");
  expect(menuEntries()).toEqual([]);
  const press = await grab(one(".family-bubble__avatar-slot"));
  // Eight entries are six emoji, Reply and Copy. The press is held on the avatar slot, which must
  // count as part of the bubble.
  await expect.poll(menuEntries).toHaveLength(8);
  await press.release();
  expect(box(one(".family-bubble")).top - box(one("[role=menu]")).bottom).toBeCloseTo(6, 0);
  field().focus();
  expect(menuEntries()).toEqual([]);
});

test("every kind of part draws, whatever a peer has put into it", async () => {
  const contents = [
    { type: "text", text: "<img src=x>" },
    { type: "poll" },
    { type: "image", attachmentId: "elsewhere" },
    { type: "tx_link", txId: 12_345_678 },
    { type: "account_link", accountId: "\ud800", snippet: "Savings" },
    { type: "system", event: "joined" },
  ] as FamilyContentPart[];
  // The sender is unknown, the send time cannot be parsed and the quoted message is not loaded.
  // None of this may stop the drawing.
  await openHome([
    { contents, senderId: "gone", sentAt: "never", edited: { at: at(1) }, replyTo: "old" },
  ]);
  // The poll is missing here because an unknown kind draws nothing. The transaction id arrives as
  // a number and is cut to six digits.
  const parts = ["<img src=x>", "Photo", "Transaction 123456", "Savings", "joined", "· edited"];
  await expect.poll(() => texts(".family-bubble__body > *")).toEqual(parts);
  expect(texts(".family-run__head-name, .family-bubble .family-avatar")).toEqual(["?", "?"]);
});

test("another member's typing shows and goes without a reload", async () => {
  await openHome([{}]);
  setTyping("home", "ben");
  expect(all(".family-typing:last-child")).toHaveLength(1);
  clearTyping("home", "ben");
  expect(all(".family-typing")).toEqual([]);
});

test("names and initials are readable in any colour and any theme", async () => {
  const colors = [...FAMILY_MEMBER_COLOR_PALETTE, "#fff", "#000", "#777", "transparent", "url(x)"];
  // Each colour gets a sender of its own, so every message starts a new run with its own name and
  // avatar.
  await seedHousehold(colors.map((color) => ({ id: color, senderId: color })));
  for (const color of colors) await history.upsertMember(peerMember({ id: color, color }));
  const { host } = await mountFamily();
  // The check passes over whatever is scrolled out of sight.
  host.style.height = "1400px";
  await openThread("home");
  onTestFinished(() => applyTheme(DEFAULT_THEME_ID));
  for (const { id } of THEMES) {
    applyTheme(id);
    expect(await seriousAxeFindings()).toEqual([]);
  }
});
