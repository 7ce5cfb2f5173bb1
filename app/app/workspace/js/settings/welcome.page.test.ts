/*
 * Checks when the welcome appears, how it closes and which answer is saved. Each test starts it
 * through a helper that stands in for the host and steps through the delay with a fake clock.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { all, click, fail, loggedErrors, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { showRows } from "../testing.ts";
import { maybeShowOnboarding } from "./welcome.ts";

const isOpen = () => one("#onboardingOverlay").checkVisibility();

/** Starts the workspace over a host that holds this answer, and returns what is saved. */
async function start(answer: { answer: string } | null) {
  const save = vi.fn(async () => {});
  globalThis.quib = { onboarding: { get: async () => answer, save } };
  onTestFinished(() => {
    globalThis.quib = undefined;
    vi.restoreAllMocks();
  });
  // Only setTimeout is faked. One millisecond before the 800 are over the welcome must still be
  // closed.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  await maybeShowOnboarding();
  vi.advanceTimersByTime(799);
  expect(isOpen()).toBe(false);
  vi.advanceTimersByTime(1);
  // Polling and key presses later in the tests need the real clock.
  vi.useRealTimers();
  return save;
}

beforeEach(() => showRows([]));

test("Escape dismisses the welcome", async () => {
  const save = await start(null);
  await click(".welcome-dot:last-child");
  await userEvent.keyboard("{Escape}");
  expect([isOpen(), save.mock.calls]).toEqual([false, [["skipped"]]]);
});

test("the question is answered with the keyboard, and closes although its save fails", async () => {
  const save = await start(null);
  save.mockImplementation(async () => fail());
  const logged = loggedErrors();
  expect(await seriousAxeFindings()).toEqual([]);
  // Each step focuses its first control, so two presses of Enter go through both Next buttons to
  // the third step, at index 2.
  await userEvent.keyboard("{Enter}{Enter}");
  expect(all(".welcome-dot").findIndex((dot) => dot.matches(".active"))).toBe(2);
  expect(one<HTMLButtonElement>("#onboardingSubmit").disabled).toBe(true);
  await userEvent.keyboard(" {ArrowDown}");
  expect(texts(".onboarding-option.selected")).toEqual(["With a search engine"]);
  await userEvent.keyboard("{Tab}{Enter}");
  expect([isOpen(), save.mock.calls]).toEqual([false, [["search"]]]);
  // The failed save is logged once, after the welcome has closed.
  await expect.poll(() => logged).toHaveLength(1);
});

test("any answer keeps the welcome away", async () => {
  await start({ answer: "skipped" });
  expect(isOpen()).toBe(false);
});
