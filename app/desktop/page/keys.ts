/** What the keys mean in an application window. */

/** Tabs, bookmarks, downloads, the page's source and the like: an application has none of these. */
const BROWSER_KEYS = "bdeghjklnoprstuw";
const BROWSER_KEYS_WITH_SHIFT = "acim";
const BROWSER_FUNCTION_KEYS = ["f1", "f3", "f5", "f6", "f7", "f12"];

/** Whether the keys of a menu item's shortcut ("Z", "Shift+Z", "F11") are pressed. */
export function isShortcut(event: KeyboardEvent, shortcut: string, isMac: boolean): boolean {
  const key = shortcut.replace("Shift+", "").toLowerCase();
  const pressed = keyOf(event);
  if (event.altKey || hasCommand(event, isMac) === isFunctionKey(key)) return false;
  // Where a sign lies, and whether it takes Shift, depends on the keyboard.
  if (!/^[a-z]/.test(key)) return pressed === key || (key === "+" && pressed === "=");
  return pressed === key && event.shiftKey === shortcut.startsWith("Shift+");
}

export function shortcutText(shortcut: string, isMac: boolean): string {
  if (isFunctionKey(shortcut)) return shortcut;
  return isMac ? `${shortcut.replace("Shift+", "⇧")}`.replace(/.$/, "⌘$&") : `Ctrl+${shortcut}`;
}

/** The keys of the clipboard, and in a text field those of undo, are the browser's to handle. */
export function isEditingKey(event: KeyboardEvent, isMac: boolean): boolean {
  if (!hasCommand(event, isMac) || event.altKey) return false;
  const key = keyOf(event);
  if (!event.shiftKey && ["a", "c", "v", "x"].includes(key)) return true;
  const [target] = event.composedPath();
  return ["y", "z"].includes(key) && target instanceof Element && target.matches(":read-write");
}

/** Whether the browser would do something that makes no sense in an application. */
export function isBrowserKey(event: KeyboardEvent, isMac: boolean): boolean {
  const key = keyOf(event);
  if (!hasCommand(event, isMac)) return !isMac && BROWSER_FUNCTION_KEYS.includes(key);
  // These two hide the application and close its window there.
  if (isMac && ["h", "w"].includes(key)) return false;
  // Clears the browser's data, and with them the user's records.
  if (key === "delete") return event.shiftKey;
  if (key.length !== 1) return false;
  return BROWSER_KEYS.includes(key) || (event.shiftKey && BROWSER_KEYS_WITH_SHIFT.includes(key));
}

/** What the key types, or on a keyboard without Latin letters what it would type on one with them. */
export function keyOf(event: KeyboardEvent): string {
  const key = /^[!-~]$/.test(event.key) ? event.key : event.code.replace(/^(Key|Digit)/, "");
  return key.toLowerCase();
}

function hasCommand(event: KeyboardEvent, isMac: boolean): boolean {
  return isMac ? event.metaKey && !event.ctrlKey : event.ctrlKey && !event.metaKey;
}

function isFunctionKey(key: string): boolean {
  return /^f\d+$/i.test(key);
}
