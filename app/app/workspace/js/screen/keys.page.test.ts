/*
 * Presses the page's shortcuts in a real browser and checks which dialogs are open and which
 * section is shown. Each test starts from two rows in the transactions section. Together they
 * cover the three conditions a shortcut can depend on: an open dialog, a field that is being typed
 * in, and AltGr, which can look like Ctrl and Alt.
 */
import { beforeEach, expect, onTestFinished, test } from "vitest";
import { userEvent } from "vitest/browser";
import { all, one, texts } from "#js/ui/testing.ts";
import { selectAll } from "../actions/selection.ts";
import { openLogViewer } from "../settings/log-viewer.ts";
import { openSettings } from "../settings/settings.ts";
import { getSection, initSections, setSection } from "../state/sections.ts";
import { row, showRows, state } from "../testing.ts";

/**
 * The tests read the last id as the dialog on top, the one that the next Escape closes.
 */
const openDialogs = () => all(".ws-overlay.open").map(({ id }) => id);

beforeEach(async () => {
  localStorage.setItem("quib.section", "transactions");
  await showRows([row(1), row(2)]);
  initSections();
  setSection("transactions");
});

test("each shortcut acts once, over the table too", async () => {
  const press = (keys: string) => userEvent.keyboard(`{Control>}${keys}{/Control}`);
  await press("k");
  expect([openDialogs(), all(".kb-selected")]).toEqual([["cmdOverlay"], []]);
  // The second press closes the palette again, which is why it is missing from the dialogs
  // expected further down.
  await press("k");
  await press(",");
  await press("{Alt>}l{/Alt}");
  // Nobody would see these act behind the dialogs.
  await press("1b{Shift>}h{/Shift}");
  expect(getSection()).toBe("transactions");
  expect(openDialogs()).toEqual(["settingsOverlay", "logViewerOverlay"]);
  await userEvent.keyboard("{Escape}");
  expect(openDialogs()).toEqual(["settingsOverlay"]);
  await press("{Shift>}?{/Shift}");
  expect(texts(".settings-nav-item.active")).toEqual(["Help"]);
  await press(",");
  expect(openDialogs()).toEqual([]);
  // A doubled bracket is how the keyboard helper writes a single "[". So the path is home, bills,
  // back to home, forward to bills, and then the third section.
  for (const [keys, section] of [
    ["1", "home"],
    ["b", "bills"],
    ["[[", "home"],
    ["]", "bills"],
    ["3", "transactions"],
  ] as const) {
    await press(keys);
    expect(getSection(), keys).toBe(section);
  }
});

test("settings and logs that are open already come to the top when they are asked for", async () => {
  await openLogViewer();
  openSettings("general");
  await openLogViewer();
  expect(openDialogs()).toEqual(["settingsOverlay", "logViewerOverlay"]);
  // Asking for the settings again lifts them over the logs, so the first Escape below closes them
  // and leaves the logs.
  openSettings("privacy");
  expect(document.activeElement?.textContent).toBe("Privacy");
  await userEvent.keyboard("{Escape}");
  expect(openDialogs()).toEqual(["logViewerOverlay"]);
  await userEvent.keyboard("{Escape}");
  expect(openDialogs()).toEqual([]);
});

test("text that is typed is no shortcut", async () => {
  const field = document.createElement("input");
  one("section[data-section=transactions]").append(field);
  onTestFinished(() => field.remove());
  field.focus();
  await userEvent.keyboard("{Control>}1b[[{/Control}");
  // Polish types "ł" and German "\\" with AltGr, which some systems report as Ctrl and Alt.
  const { sidebarVisible } = state;
  // These events do not name AltGraph, so only the character itself can tell them from shortcuts.
  // Otherwise "ł" would open the logs through its key code, and the backslash would fold the
  // sidebar.
  for (const typed of [{ key: "ł", code: "KeyL" }, { key: "\\" }]) {
    const altGr = { ctrlKey: true, altKey: true, bubbles: true };
    field.dispatchEvent(new KeyboardEvent("keydown", { ...typed, ...altGr }));
  }
  expect([getSection(), openDialogs()]).toEqual(["transactions", []]);
  expect(state.sidebarVisible).toBe(sidebarVisible);
});

test("the Escape that closes the settings also clears the selection", async () => {
  selectAll();
  await userEvent.keyboard("{Control>},{/Control}{Escape}");
  expect([openDialogs(), state.selectedIds.size]).toEqual([[], 0]);
});
