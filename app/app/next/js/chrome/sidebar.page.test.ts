/*
 * Mounts the real sidebar with its splitter and measures it in a browser: its starting width,
 * collapsing and expanding, dragging, navigation by click, and peeking. Preferences go into
 * storage before the mount, because the width and the collapsed state are read only then.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { h } from "#js/lib/dom.ts";
import { box, click, grab, one, pointAt, stage } from "#js/ui/testing.ts";
import { state } from "../app-state.ts";
import { mountSidebar } from "./sidebar.ts";

/**
 * Takes the keys without their common prefix: `width` is stored as "quib-next-nav-width".
 */
function mount(prefs: Record<string, string> = {}) {
  const mounts = [h("div", { id: "nav-mount" }), h("div", { id: "nav-splitter-mount" })];
  stage("height: 600px").append(h("div", { id: "shell" }, ...mounts));
  for (const [key, value] of Object.entries(prefs))
    localStorage.setItem(`quib-next-nav-${key}`, value);
  const go = vi.fn();
  return { ...mountSidebar(go), go };
}

const width = () => box(one("#nav-mount")).width;
const storedWidth = () => Number(localStorage.getItem("quib-next-nav-width"));

// The columns are the preferences, the width at the start and the width once expanded. Collapsed
// with no stored width, it expands to the minimum of 160 and not to the usual 200; 9999 is held to
// the maximum of 360.
test.each([
  [{}, 200, 200],
  [{ collapsed: "true" }, 54, 160],
  [{ collapsed: "true", width: "300" }, 54, 300],
  [{ width: "9999" }, 360, 360],
])("with %o it starts %i wide, and expands to %i", (prefs, start, expanded) => {
  const { setCollapsed } = mount(prefs);
  expect(width()).toBe(start);
  setCollapsed(true);
  expect([width(), state.sidebarCollapsed, one(".ui-splitter").checkVisibility()]).toEqual([
    54,
    true,
    false,
  ]);
  setCollapsed(false);
  expect([width(), storedWidth()]).toEqual([expanded, expanded]);
  expect(localStorage.getItem("quib-next-nav-collapsed")).toBe("false");
});

// From 200 the first move widens it to 250. The second would leave 100, the collapse threshold, so
// it collapses, and the stored width stays 250.
test("dragged to the edge it collapses, and comes back as wide as it was", async () => {
  const { toggle } = mount();
  const pointer = await grab(one(".ui-splitter"));
  await pointer.moveBy(50);
  await pointer.moveBy(-150);
  await pointer.release();
  expect([width(), storedWidth()]).toEqual([54, 250]);
  toggle();
  expect(width()).toBe(250);
});

test("a click navigates, also on the marked section, and the shell's own marking does not", async () => {
  const { go, setActiveSection } = mount();
  // Selects the section too, but with a cause other than "click", so `go` must hear of the real
  // click alone.
  setActiveSection("review");
  await click("[data-section-id=review]");
  expect(go.mock.calls).toEqual([["review"]]);
});

test("whether the rail peeks is asked each time the pointer comes", async () => {
  // The pointer starts away from the sidebar, so that the hover is a true entry.
  await pointAt(500, 300);
  const { el } = mount({ collapsed: "true", "peek-disabled": "true" });
  await userEvent.hover(el);
  expect(box(el).width).toBe(40);
  await pointAt(500, 300);
  localStorage.removeItem("quib-next-nav-peek-disabled");
  await userEvent.hover(el);
  // The preference changed without a new mount. Peeking widens the sidebar itself to 200, while
  // its column keeps the rail's 54 and the view beside it does not move.
  expect([box(el).width, width()]).toEqual([200, 54]);
});
