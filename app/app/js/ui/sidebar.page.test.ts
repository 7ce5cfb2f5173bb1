/*
 * Tests the sidebar in a real browser page, from reading shortcuts to collapsing. Apart from the
 * refused configs, sidebars are mounted through a helper that turns each `onChange` call into a
 * line such as "a→b click", so the order, the previous section and the cause are compared
 * together. Callbacks that throw are checked through the logged errors.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { h } from "../lib/dom.ts";
import { createSidebar, parseShortcut, type SidebarConfig } from "./sidebar.ts";
import {
  box,
  click,
  fail,
  loggedErrors,
  one,
  pointAt,
  stage,
  texts,
  untilTheEnd,
} from "./testing.ts";

function sidebar(config: SidebarConfig) {
  const changes: string[] = [];
  const made = createSidebar(
    stage("position: relative; margin-left: 300px; width: 250px; height: 400px"),
    {
      onChange: (id, { prev, cause }) => changes.push(`${prev}→${id} ${cause}`),
      ...config,
    },
  );
  return { ...untilTheEnd(made), changes };
}

const section = (id: string) => `.ui-sidebar__btn[data-section-id=${id}]`;

// Glyphs count only at the start, so "k⌘" is a key name. Among words, the last one that is no
// modifier wins: "control" is not a known name, so it becomes the key until "k" replaces it.
test.each([
  ["⇧⌘K", { meta: true, shift: true, key: "k" }],
  ["Ctrl + option  j K", { ctrl: true, alt: true, key: "k" }],
  ["control+k", { key: "k" }],
  ["k⌘", { key: "k⌘" }],
  ["⌘+", null],
  ["", null],
])("reads the shortcut %j", (text, shortcut) => {
  const none = { meta: false, ctrl: false, shift: false, alt: false };
  expect(parseShortcut(text)).toEqual(shortcut && { ...none, ...shortcut });
});

test.each<[SidebarConfig, string]>([
  [{}, "createSidebar: at least one section required"],
  [{ sections: [null as never] }, "Section must be an object"],
  [{ footerSections: [{} as never] }, "Section at index 1000 missing id"],
  [{ sections: [{ id: 1 }], footerSections: [{ id: "1" }] }, 'duplicate section id "1"'],
])("refuses %j", (config, message) => {
  const host = stage();
  expect(() => createSidebar(host, config)).toThrow(message);
  expect(host.children).toHaveLength(0);
});

test("a choice marks its button and shows its pane, unless the section is transient", async () => {
  const onSelect = vi.fn();
  const { changes, setPane, setActiveSection } = sidebar({
    sections: [{ id: "a", pane: "<b>A</b>" }, { id: "b" }, { id: "off", disabled: true }],
    footerSections: [{ id: "t", transient: true, onSelect }],
  });
  expect(texts(".is-active")).toEqual(["a", "A"]);
  setPane("b", h("i", {}, "B"));
  // The second click on "b" is reported as "b→b". The transient "t" calls its `onSelect` with "b"
  // as the previous section and leaves the mark where it is.
  for (const id of ["b", "b", "t"]) await click(section(id));
  one(section("off")).click();
  setActiveSection("none");
  expect([texts(".is-active"), texts("[aria-current]")]).toEqual([["b", "B"], ["b"]]);
  expect(onSelect.mock.calls).toEqual([["t", { prev: "b", cause: "click" }]]);
  // `disabled` stops the button and the shortcut, but not a choice made through the API.
  setActiveSection("off");
  expect(changes).toEqual(["a→b click", "b→b click", "b→off api"]);
});

test("a section's callback can neither start another choice nor stop this one", () => {
  const errors = loggedErrors();
  // The call back into `setActiveSection` is ignored because a choice is under way, and the error
  // is logged, so `onChange` still reports "a→b".
  const onSelect = () => {
    made.setActiveSection("a");
    fail();
  };
  const made = sidebar({
    sections: [
      { id: "a", pane: fail },
      { id: "b", onSelect },
    ],
  });
  made.setActiveSection("b");
  made.setActiveSection("a");
  expect(made.changes).toEqual(["a→b api", "b→a api"]);
  expect(errors).toEqual(["ui-sidebar pane render error", "ui-sidebar onSelect error"]);
});

test("a shortcut must match exactly, and does not count in a field or after the end", async () => {
  const sections = [
    { id: "a" },
    ...["off", "b", "c"].map((id) => ({ id, shortcut: "⌥j", disabled: id === "off" })),
  ];
  const { el, changes, destroy } = sidebar({ sections });
  await click(section("a"));
  // Plain j and Alt+Shift+J match nothing. Alt+J goes to "b", the first enabled section of those
  // that share it.
  await userEvent.keyboard("j{Alt>}{Shift>}j{/Shift}j{/Alt}");
  el.appendChild(h("input")).focus();
  await userEvent.keyboard("{Alt>}j{/Alt}");
  // This also removes the focused input, so the last press tests that the listener is gone and not
  // the check for typing.
  destroy();
  await userEvent.keyboard("{Alt>}j{/Alt}");
  expect(changes).toEqual(["a→a click", "a→b shortcut"]);
});

test.each([
  ["list", ["A", "A", "A"]],
  ["rail", []],
] as const)("a %s has the headings %j", (layout, headings) => {
  // The section without a group breaks the run of "A", and the footer starts afresh, hence three
  // headings in the list.
  const sections = ["A", "A", undefined, "A"].map((group, id) => ({ id, group }));
  sidebar({ layout, sections, footerSections: [{ id: "f", group: "A" }] });
  expect(texts(".ui-sidebar__group-heading")).toEqual(headings);
});

test("collapsing is told when it changes, and the pointer unfolds it meanwhile", async () => {
  let peeks = false;
  const onCollapseChange = vi.fn();
  await pointAt(0, 0);
  const made = sidebar({
    layout: "list",
    sections: [{ id: "a" }],
    peekOnHover: () => peeks,
    onCollapseChange,
  });
  const width = () => box(made.el).width;
  made.setCollapsed(true);
  made.setCollapsed(true);
  await pointAt(310, 200);
  expect(made.el.matches(".is-peek")).toBe(false);
  // The pointer has to leave and enter again, because `peekOnHover` is asked on entering and not
  // while the pointer rests.
  await pointAt(0, 0);
  peeks = true;
  await pointAt(310, 200);
  await expect.poll(width).toBe(200);
  await pointAt(0, 0);
  await expect.poll(width).toBe(40);
  made.toggle();
  made.destroy();
  made.toggle();
  expect(onCollapseChange.mock.calls).toEqual([[true], [false]]);
});
