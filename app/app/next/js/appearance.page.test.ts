/*
 * Starts the page's look from stored preferences, then compares the classes on body and root, what
 * storage holds afterwards, and the theme in the shared state. Valid preferences must survive
 * unchanged, while missing or unknown ones give way to the defaults.
 */
import { beforeEach, expect, test } from "vitest";
import { loadInitialDensity } from "#js/ui/density.ts";
import { state } from "./app-state.ts";
import { loadInitialPagerInfo, loadInitialTheme } from "./appearance.ts";

beforeEach(() => localStorage.clear());

// The cases follow one another on the same page, so each must also undo the look before it.
test.each([
  {
    stored: { "quib-next-theme": "mac-dark", viewDensity: "compact", pagerShowInfo: "true" },
    body: ["pager-show-info", "theme-mac-dark"],
    root: ["density-compact"],
  },
  {
    stored: { "quib-next-theme": "mac-light", viewDensity: "relaxed", pagerShowInfo: "false" },
    body: ["theme-mac-light"],
    root: ["density-relaxed"],
  },
  {
    stored: { "quib-next-theme": "solarized", viewDensity: "huge", pagerShowInfo: "yes" },
    kept: { "quib-next-theme": "quib-default", viewDensity: "default", pagerShowInfo: "false" },
    body: ["theme-quib-default"],
    root: [],
  },
  {
    stored: {},
    kept: { "quib-next-theme": "quib-default", viewDensity: "default", pagerShowInfo: "false" },
    body: ["theme-quib-default"],
    root: [],
  },
])("starts with the look of $stored", ({ stored, kept = stored, body, root }) => {
  // Assigning a property of `localStorage` stores an item, so this must come before the three
  // loaders read it.
  Object.assign(localStorage, stored);
  loadInitialTheme();
  loadInitialDensity();
  loadInitialPagerInfo();
  // Sorted, since the order in which the loaders add their classes does not matter.
  expect([...document.body.classList].sort()).toEqual(body);
  expect([...document.documentElement.classList]).toEqual(root);
  // Loading also writes: with nothing stored, all three defaults are there afterwards.
  expect({ ...localStorage }).toEqual(kept);
  expect(state.theme).toBe(localStorage.getItem("quib-next-theme"));
});
