/*
 * Exercises the section history against the real document and `localStorage`. The current section
 * and the back and forward lists live in the module, so they carry over from one test to the next,
 * and the order of the tests matters. The first one needs a module in which `initSections` has not
 * run yet.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { h } from "#js/lib/dom.ts";
import { loggedErrors, stage, texts } from "#js/ui/testing.ts";
import {
  getNavState,
  getSection,
  initSections,
  navBack,
  navForward,
  onNavChange,
  onSectionChange,
  setSection,
} from "./sections.ts";

test("a section that is asked for too early is shown as soon as the sections are there", () => {
  setSection("bills");
  const shown = () => [getSection(), document.body.dataset.section, localStorage.length];
  // Before `initSections` the name is only noted: nothing is drawn and no preference is written.
  expect(shown()).toEqual([undefined, undefined, 0]);
  initSections();
  expect(shown()).toEqual(["bills", "bills", 1]);
  // `initSections` went from Home to Bills, so this step empties the back list for the later
  // tests. It also stores "home", hence the clearing.
  navBack();
  localStorage.clear();
});

// A key that starts with "quib." marks a known user, even with an empty value. The section's own
// key does not count, so an unknown stored section alone leads to Home.
test.each([
  ["home", {}],
  ["transactions", { "quib.deviceId.v1": "a user of before" }],
  ["bills", { "quib.section": "bills" }],
  ["home", { "quib.section": "settings" }],
  ["transactions", { "quib.section": "settings", "quib.deviceId.v1": "" }],
])("the page starts with %s for the preferences %o", (section, prefs) => {
  const host = stage();
  for (const name of ["home", "transactions", "bills"]) {
    host.append(h("section", { "data-section": name }, name));
  }
  for (const [key, value] of Object.entries(prefs)) localStorage.setItem(key, value);
  initSections();
  expect([getSection(), document.body.dataset.section]).toEqual([section, section]);
  expect(texts("section.section-active", host)).toEqual([section]);
  // The first section is shown without being stored, so the number of preferences stays the same.
  expect(localStorage.length).toBe(Object.keys(prefs).length);
});

test("Back and Forward go through the visited sections, and a new one ends the way forward", () => {
  stage();
  initSections();
  const visited: (string | undefined)[] = [];
  const go = (...steps: (() => void)[]) => {
    for (const step of steps) step();
    const { canBack, canForward } = getNavState();
    return [getSection(), canBack, canForward, localStorage.getItem("quib.section")];
  };
  const errors = loggedErrors();
  // Registered first, so the listener below is reached only if the emitter carries on after an
  // error.
  onTestFinished(onSectionChange(() => expect.fail("a listener of another part is broken")));
  onTestFinished(onSectionChange((next) => visited.push(next)));
  const onNav = vi.fn();
  onTestFinished(onNavChange(onNav));

  const toBills = () => setSection("bills");
  const toTransactions = () => setSection("transactions");
  expect(go(toTransactions, toBills, toBills, navBack)).toEqual([
    "transactions",
    true,
    true,
    "transactions",
  ]);
  // The second step finds the back list empty and does nothing.
  expect(go(navBack, navBack)).toEqual(["home", false, true, "home"]);
  expect(go(navForward, navForward, navForward)).toEqual(["bills", true, false, "bills"]);
  expect(go(navBack, () => setSection("accounts"))).toEqual(["accounts", true, false, "accounts"]);
  expect(onNav).toHaveBeenLastCalledWith({ canBack: true, canForward: false });
  // The calls that changed nothing are not counted: 3 changes in the first `go`, then 1, 2 and 2.
  expect(visited).toHaveLength(8);
  expect(errors[0]).toBe("[sections] listener threw");
});

test("an unknown section is refused", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  const before = getSection();
  // Every object inherits "constructor", so a lookup that is not limited to own keys would accept
  // it.
  setSection("constructor");
  expect(getSection()).toBe(before);
  expect(warn).toHaveBeenCalledWith('[sections] setSection("constructor") — not in VALID set');
  warn.mockRestore();
});
