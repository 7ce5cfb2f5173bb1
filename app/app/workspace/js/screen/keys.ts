/** The keys that work on the whole page. */

import { toggleSidebar } from "../actions/sidebar.ts";
import { isDialogOpen, type Overlay } from "../kit/overlay.ts";
import { FAQ } from "../settings/help.ts";
import { logViewer } from "../settings/log-viewer.ts";
import { settings } from "../settings/settings.ts";
import { navBack, navForward, SECTION_NAMES, setSection } from "../state/sections.ts";
import { _openSearchReplace } from "../tools/openers.ts";
import { closeCmdPalette, isCmdPaletteOpen, openCmdPalette } from "./palette.ts";

interface Shortcut {
  /** Cmd or Ctrl is held as well. */
  isPressed(event: KeyboardEvent): boolean;
  worksWhileTyping?: boolean;
  /** The others change the page, which an open dialog hides. */
  worksOverDialogs?: boolean;
  run(event: KeyboardEvent): void;
}

const SHORTCUTS: readonly Shortcut[] = [
  { isPressed: hasKey("\\"), worksWhileTyping: true, run: toggleSidebar },
  {
    isPressed: ({ key, shiftKey, altKey }) => /^[1-4]$/.test(key) && !shiftKey && !altKey,
    run: ({ key }) => setSection(SECTION_NAMES[Number(key) - 1] ?? ""),
  },
  {
    isPressed: hasKey("k"),
    worksWhileTyping: true,
    worksOverDialogs: true,
    run: () => (isCmdPaletteOpen() ? closeCmdPalette() : openCmdPalette()),
  },
  {
    // With Shift held, the key's value is a capital everywhere but on macOS.
    isPressed: ({ key, shiftKey }) => shiftKey && key.toLowerCase() === "h",
    worksWhileTyping: true,
    run: _openSearchReplace,
  },
  {
    isPressed: ({ key, code, altKey, shiftKey }) =>
      altKey && !shiftKey && (key.toLowerCase() === "l" || code === "KeyL"),
    worksWhileTyping: true,
    worksOverDialogs: true,
    run: () => toggle(logViewer),
  },
  {
    isPressed: hasKey(","),
    worksWhileTyping: true,
    worksOverDialogs: true,
    run: () => toggle(settings),
  },
  {
    isPressed: hasKey("?"),
    worksWhileTyping: true,
    worksOverDialogs: true,
    run: () => FAQ.open(),
  },
  { isPressed: hasKey("b"), run: () => setSection("bills") },
  { isPressed: ({ key, altKey }) => key === "[" && !altKey, run: navBack },
  { isPressed: ({ key, altKey }) => key === "]" && !altKey, run: navForward },
];

export function wireKeys(): void {
  document.addEventListener("keydown", (event) => {
    const isHeld = event.metaKey || event.ctrlKey;
    if (!isHeld || event.defaultPrevented || isTypedWithAltGr(event)) return;
    const shortcut = SHORTCUTS.find(({ isPressed }) => isPressed(event));
    if (!shortcut || (!shortcut.worksWhileTyping && isTyping(event))) return;
    // Otherwise the window's menu would act on the key too.
    event.preventDefault();
    if (shortcut.worksOverDialogs || !isDialogOpen()) shortcut.run(event);
  });
}

function hasKey(wanted: string): Shortcut["isPressed"] {
  return ({ key }) => key.toLowerCase() === wanted;
}

/**
 * Some systems report AltGr, with which ordinary characters are typed, as Ctrl and Alt, and not all of
 * them name it too. Of its characters, a backslash and letters such as "ł" would be shortcuts.
 */
function isTypedWithAltGr(event: KeyboardEvent): boolean {
  const { key, ctrlKey, altKey } = event;
  return ctrlKey && altKey && (event.getModifierState("AltGraph") || /^[\\À-ɏ]$/.test(key));
}

function isTyping({ target }: KeyboardEvent): boolean {
  return target instanceof HTMLElement && target.matches(":read-write");
}

function toggle(overlay: Overlay): void {
  if (overlay.isOpen()) overlay.close();
  else overlay.open();
}
