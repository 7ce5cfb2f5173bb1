/*
 * Checks that a stored preference becomes a class on the root element and a colour in the
 * theme-color tag, and when a change of the system's look gets through. The browser's debugging
 * protocol plays the system, and local storage holds the preference, so storage has to be filled
 * before startTheme reads it. One meta element serves all the tests.
 */
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { cdp } from "vitest/browser";
import { h } from "#js/lib/dom.ts";
import { startTheme } from "./theme.ts";

const frame = h("meta", { name: "theme-color" });

// Appending the same element again moves it, so the page never gains a second one from here.
beforeEach(async () => {
  document.head.append(frame);
  await prefer("light");
});

async function prefer(value: string): Promise<void> {
  const features = [{ name: "prefers-color-scheme", value }];
  await cdp().send("Emulation.setEmulatedMedia", { features });
}

test.each([
  ["dark", "dark", "dark"],
  ["light", "light", "light"],
  [null, "", "light"],
  ["quib-default", "", "light"],
])("with %s stored, the page is %j", (stored, rootClass, scheme) => {
  onTestFinished(() => localStorage.clear());
  if (stored) localStorage.setItem("theme", stored);
  startTheme();
  const { classList } = document.documentElement;
  expect(["dark", "light"].filter((name) => classList.contains(name)).join()).toBe(rootClass);
  expect(getComputedStyle(document.body).colorScheme).toBe(rootClass || "light dark");
  expect(frame.content).toBe(scheme === "dark" ? "#1C1917" : "#D4A574");
});

test("only the automatic look follows the system", async () => {
  onTestFinished(() => prefer(""));
  localStorage.setItem("theme", "auto");
  startTheme();
  await prefer("dark");
  await expect.poll(() => frame.content).toBe("#1C1917");
  localStorage.setItem("theme", "light");
  startTheme();
  // The system is still dark here, and only a switch from light to dark fires a change that could
  // wrongly recolour the frame.
  await prefer("light");
  await prefer("dark");
  expect(frame.content).toBe("#D4A574");
});
